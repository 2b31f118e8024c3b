#include "host/app/OneViewer.h"

#include <gio/gio.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <list>
#include <sstream>

#include "host/api/PreferenceTypes.h"
#include "host/core/IdleCalls.h"
#include "host/core/files/SpecialFolders.h"
#include "host/net/Address.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/view/OtherViewers.h"
#include "host/view/input/Input.h"
#include "host/view/window/DocumentCommands.h"
#include "host/widgets/Screen.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace viewer {
namespace {

namespace fs = std::filesystem;

constexpr const char *kObject = "/marqel/Viewer", *kInterface = "marqel.Viewer";
constexpr const char *kOpen = "Open", *kReview = "Review";
constexpr const char* kArguments =
    "<arg type='aay' name='files' direction='in'/>"
    "<arg type='s' name='startupId' direction='in'/>"
    "<arg type='x' name='latest' direction='in'/>";  // monotonic microseconds: then the caller has opened them itself

constexpr int64_t kPatience = 5 * G_USEC_PER_SEC;       // with a viewer that runs
constexpr int64_t kLongestStart = 30 * G_USEC_PER_SEC;  // of one that has the name, and does not listen yet
constexpr int64_t kTimeForAnswer = G_USEC_PER_SEC / 2;  // for its way back
constexpr int64_t kTimeBetweenTries = G_USEC_PER_SEC / 5;

constexpr guint32 kMayBeReplaced = 1, kReplaces = 2, kDoesNotQueue = 4;  // as the bus numbers them

GDBusConnection* gBus = nullptr;

struct Wish {
  std::string file;       // or its address; empty: just a window
  bool isReview = false;  // which it opens for
};

// The files and addresses that are to open soon.
std::list<Wish>& wishes() {
  static auto& waiting = *new std::list<Wish>;
  return waiting;
}

// --- Finding each other ------------------------------------------------------------------------------------

// Answers null when no session bus is running: asking the library for it would start one.
GDBusConnection* sessionBus() {
  std::error_code ignored;
  if (!std::getenv("DBUS_SESSION_BUS_ADDRESS") && !fs::exists(fs::path(g_get_user_runtime_dir()) / "bus", ignored))
    return nullptr;
  GDBusConnection* const bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
  if (bus) g_dbus_connection_set_exit_on_close(bus, FALSE);  // documents may be open
  return bus;
}

std::string nameFor(std::string display) {
  if (display.find('.', display.rfind(':')) == display.npos) display += ".0";  // the first screen
  std::error_code ignored;
  const std::string text = fs::weakly_canonical(userFolder(kRootFolder), ignored).string() + '\n' + display;
  gchar* const digest = g_compute_checksum_for_string(G_CHECKSUM_SHA256, text.c_str(), -1);
  const std::string name = std::string("marqel.Viewer.on") + digest;
  g_free(digest);
  return name;
}

// Answers false when another process has the name.
bool takeName(const std::string& name, guint32 flags) {
  GVariant* const answer =
      g_dbus_connection_call_sync(gBus, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus",
                                  "RequestName", g_variant_new("(su)", name.c_str(), flags | kMayBeReplaced),
                                  G_VARIANT_TYPE("(u)"), G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
  constexpr guint32 kTaken = 3;
  guint32 result = 0;
  if (answer) g_variant_get(answer, "(u)", &result);
  if (answer) g_variant_unref(answer);
  return result != kTaken;
}

// --- Handing over ------------------------------------------------------------------------------------------

enum class Answer { Taken, NotYet, Silence };

Answer askToOpen(const std::string& name, const std::vector<std::string>& files, bool isReview) {
  std::vector<const char*> pointers;
  for (const std::string& file : files) pointers.push_back(file.c_str());
  const char* const startupId = std::getenv("DESKTOP_STARTUP_ID");
  const bool isText = startupId && g_utf8_validate(startupId, -1, nullptr);
  GError* error = nullptr;
  GVariant* const answer = g_dbus_connection_call_sync(
      gBus, name.c_str(), kObject, kInterface, isReview ? kReview : kOpen,
      g_variant_new("(@aaysx)", g_variant_new_bytestring_array(pointers.data(), gssize(pointers.size())),
                    isText ? startupId : "", gint64(g_get_monotonic_time() + kPatience)),
      nullptr, G_DBUS_CALL_FLAGS_NO_AUTO_START, int((kPatience + kTimeForAnswer) / 1000), nullptr, &error);
  if (answer) {
    g_variant_unref(answer);
    return Answer::Taken;
  }
  const bool isSilent = g_error_matches(error, G_IO_ERROR, G_IO_ERROR_TIMED_OUT);
  g_error_free(error);
  return isSilent ? Answer::Silence : Answer::NotYet;
}

// --- Taking over -------------------------------------------------------------------------------------------

void open(const Wish& wish) { openFiles({wish.file}, wish.isReview ? &openForReview : &openShown); }

// Opens one file at a time: in between, later starts get their answer. The next one does not wait for a question about
// this one.
void openNext(void*) {
  std::list<Wish> own;  // until the end: this call is known by its place
  own.splice(own.begin(), wishes(), wishes().begin());
  if (!wishes().empty()) callDeferred(&openNext, &wishes().front());
  open(own.front());
}

void openSoon(Wish wish) {
  wishes().push_back(std::move(wish));
  if (wishes().size() == 1) callDeferred(&openNext, &wishes().front());
}

void asked(GDBusConnection*, const gchar*, const gchar*, const gchar*, const gchar* method, GVariant* parameters,
           GDBusMethodInvocation* call, gpointer) {
  GVariant* list = nullptr;
  const gchar* startupId = nullptr;
  gint64 latest = 0;
  g_variant_get(parameters, "(@aay&sx)", &list, &startupId, &latest);
  if (g_get_monotonic_time() > latest) {
    g_dbus_method_invocation_return_dbus_error(call, "marqel.Viewer.TooLate", "The caller waits no longer.");
  } else {
    gsize count = 0;
    const gchar** const files = g_variant_get_bytestring_array(list, &count);
    noteAskedOutside(startupId);
    for (gsize i = 0; i < count; ++i) openSoon({files[i], std::strcmp(method, kReview) == 0});
    if (count == 0) openSoon({});
    endShape();
    g_free(files);
    g_dbus_method_invocation_return_value(call, nullptr);
  }
  g_variant_unref(list);
}

void listen() {
  static const GDBusInterfaceVTable methods = {
      .method_call = &asked, .get_property = {}, .set_property = {}, .padding = {}};
  std::ostringstream description;
  description << "<node><interface name='" << kInterface << "'>";
  for (const char* method : {kOpen, kReview})
    description << "<method name='" << method << "'>" << kArguments << "</method>";
  description << "</interface></node>";
  GDBusNodeInfo* const node = g_dbus_node_info_new_for_xml(description.str().c_str(), nullptr);
  g_dbus_connection_register_object(gBus, kObject, node->interfaces[0], &methods, nullptr, nullptr, nullptr);
  g_dbus_node_info_unref(node);
}

}  // namespace

void noteAskedOutside(const std::string& startupId) {
  constexpr const char* kTime = "_TIME";
  GtkWidget* const widget = topLevelWidget();
  gtk_widget_add_events(widget, GDK_PROPERTY_CHANGE_MASK);  // with such an event comes the time of the display
  gtk_widget_realize(widget);
  GdkWindow* const window = gtk_widget_get_window(widget);
  const size_t place = startupId.rfind(kTime);
  const guint32 time = place == startupId.npos
                           ? gdk_x11_get_server_time(window)
                           : guint32(std::strtoul(startupId.c_str() + place + std::strlen(kTime), nullptr, 10));
  gdk_x11_window_set_user_time(window, time);
  if (!startupId.empty()) gdk_notify_startup_complete_with_id(startupId.c_str());
}

bool isTakenByRunningViewer(const CommandLine& line) {
  const char* const display = std::getenv("DISPLAY");
  gBus = display && *display ? sessionBus() : nullptr;
  if (!gBus) return false;
  std::vector<std::string> files;
  for (const std::string& file : line.files)
    files.push_back(looksLikeAddress(file) ? file : fs::absolute(file).string());
  const std::string name = nameFor(display);
  const int64_t end = g_get_monotonic_time() + kLongestStart;
  while (!takeName(name, kDoesNotQueue)) {
    const Answer answer = askToOpen(name, files, line.isReview);
    if (answer == Answer::Taken) return true;
    if (answer == Answer::Silence || g_get_monotonic_time() > end) {
      takeName(name, kReplaces);
      break;
    }
    g_usleep(kTimeBetweenTries);
  }
  takeName(name, 0);  // from now on in the queue: when one that has replaced this viewer ends, the name comes back
  return false;
}

void openForStarts(const CommandLine& line) {
  if (gBus) listen();  // opening may come to a question
  for (size_t i = 1; i < line.files.size(); ++i) openSoon({line.files[i], line.isReview});
  open(line.files.empty() ? Wish() : Wish{line.files.front(), line.isReview});
}

void leaveRestToNextViewer() {
  for (const FileToOpen& file : takeFilesThatWait()) wishes().push_back({file.path, file.open == &openForReview});
  for (const Wish& wish : wishes()) {
    std::vector<std::string> arguments;
    if (wish.isReview) arguments.push_back("--review");
    if (!wish.file.empty()) arguments.push_back(wish.file);
    startViewer(arguments);
  }
}

}  // namespace viewer

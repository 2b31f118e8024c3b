// Following links: a PDF file on a server opens here, for review; all else goes to the desktop's own programs.
#include <gio/gio.h>

#include <cstring>
#include <memory>

#include "host/api/Pathlet.h"
#include "host/api/viewer/Commands.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/net/Address.h"
#include "host/net/NetStart.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

bool hasScheme(const char* url, const char* scheme) { return g_strcmp0(g_uri_peek_scheme(url), scheme) == 0; }

// Links come from strangers, and xdg-open would start a file that is a program or a launcher. A browser only shows it.
void showFileInBrowser(const char* url) {
  // Asks for the program of "http", not for the one of the file's type, so that the file reaches
  // the browser whatever it holds.
  const std::unique_ptr<GAppInfo, void (*)(void*)> browser(g_app_info_get_default_for_uri_scheme("http"),
                                                           &g_object_unref);
  GList urls{const_cast<char*>(url), nullptr, nullptr};
  if (!browser || !g_app_info_launch_uris(browser.get(), &urls, nullptr, nullptr))
    raise(kErrorGeneric, "The link cannot be opened: there is no web browser.");
}

// xdg-open ends with an error when the desktop has no program for it.
void showOnDesktop(const char* url) {
  // The URL travels as one argument and no shell reads it, so a "&" or ";" in it stays a plain
  // character.
  const char* command[] = {"xdg-open", url, nullptr};
  GPid program = 0;
  // G_SPAWN_DO_NOT_REAP_CHILD leaves the exit status to the watch below; without it GLib would
  // collect the child itself.
  if (!g_spawn_async(nullptr, const_cast<char**>(command), nullptr,
                     GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_DO_NOT_REAP_CHILD | G_SPAWN_STDERR_TO_DEV_NULL), nullptr,
                     nullptr, &program, nullptr))
    raise(kErrorGeneric, "Links cannot be opened: the program xdg-open is missing.");
  // The watch runs later, from the main loop, when the caller's text may be gone. So it gets a
  // copy, which g_free releases with the watch.
  g_child_watch_add_full(
      G_PRIORITY_DEFAULT, program,
      [](GPid, int status, void* url) {
        if (status != 0)
          shielded([&] {
            showMessage({}, kAlertWrong,
                        std::string("No web browser could be started. The address of the link is:\n") +
                            withoutLogIn(static_cast<const char*>(url)));
          });
      },
      g_strdup(url), &g_free);
}

bool openUrl(HVDoc, const char* url) {
  HVDoc opened;
  return url && shielded([&] { opened = openForReview(url); }) && opened;
}

bool namesPDF(const std::string& url) {
  const std::string path = url.substr(0, url.find_first_of("?#"));
  return path.size() > 4 && g_ascii_strcasecmp(path.c_str() + path.size() - 4, ".pdf") == 0;
}

void showForReview(const char* url) {
  if (!shielded([&] { openForReview(url); }) && lastErrorCode() != kErrorNeedsNoMessage)
    showError({}, lastErrorCode(), "\"" + withoutLogIn(url) + "\" could not be opened.");
}

void openUrlInBrowser(const char* url, const PTTargetWindow*) {
  if (url && hasScheme(url, "file")) return showFileInBrowser(url);
  // Other schemes, such as "mailto", and relative links end here without a message; this check
  // keeps them from xdg-open.
  if (!url || !(hasScheme(url, "http") || hasScheme(url, "https"))) return;
  if (namesPDF(url)) return showForReview(url);
  showOnDesktop(url);
}

// "Name?key=value&key=value". The values stay as they are written.
void runCommandOfLink(std::string_view link) {
  const std::string_view name = link.substr(0, link.find('?'));
  // Each run has a command of its own: a link may be followed while the question of another one is open.
  const HVCommand command = HavrView::newCommand(atom(std::string(name).c_str()));
  if (!command) raise(kErrorBadState, "No command is known for this link.");
  const std::unique_ptr<const HVCommand, void (*)(const HVCommand*)> owner(
      &command, [](const HVCommand* ended) { HavrView::destroyCommand(*ended); });
  const OwnedCabinet properties = newCabinet(), parameters = newCabinet();
  // A handler may have no getProperties. Then the cabinet stays empty, the default false applies
  // below, and the command is refused.
  if (auto* getProperties = HavrView::commandHandler(HavrView::commandName(command))->getProperties)
    getProperties(command, properties.get());
  if (!properties->valueOr("IsURLCommand", false)) raise(kErrorBadState, "No command is known for this link.");

  // Each round starts on a separator. "?a=1&b=2" gives "a=1" and leaves "&b=2"; that gives "b=2"
  // and leaves nothing. Without a further "&" the length wraps to a huge number, and substr stops
  // at the end.
  for (std::string_view rest = link.substr(name.size()); !rest.empty();) {
    const std::string_view pair = rest.substr(1, rest.find('&', 1) - 1);
    rest.remove_prefix(pair.size() + 1);
    // A pair without "=" is all key. The minimum then keeps the start of the value at the end of
    // the pair, as substr throws for a place beyond it.
    const std::string key(pair.substr(0, pair.find('='))), value(pair.substr(std::min(key.size() + 1, pair.size())));
    const HSListEntry entry[] = {{key.c_str(), value.c_str()}, {}};
    if (!key.empty() && key.find(':') == key.npos) HSExtra::putEntryList(parameters.get(), entry);
  }
  // Put in after the pairs of the link, so that a "UIPolicy" written there does not have the last
  // word.
  HSExtra::putInteger(parameters.get(), "UIPolicy", kCommandSilent);
  HavrView::setCommandParameters(command, parameters.get());
  HavrView::executeCommand(command);
}

void runURLCommand(const char* url) {
  // A scheme was found, so there is a colon and strchr cannot answer null.
  if (url && hasScheme(url, "havrela")) return runCommandOfLink(std::strchr(url, ':') + 1);
  openUrlInBrowser(url, nullptr);
}

}  // namespace

void provideLinks() {
  gPTHFT->provide<Pathlet::openUrl, &openUrl>();
  gPTHFT->provide<Pathlet::openUrlInBrowser, &openUrlInBrowser>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::runURLCommand, &runURLCommand>();
}

}  // namespace viewer

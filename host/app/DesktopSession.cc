#include "host/app/DesktopSession.h"

#include <X11/SM/SMlib.h>
#include <fcntl.h>
#include <glib.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <string>
#include <utility>

#include "host/app/OneViewer.h"
#include "host/core/IdleCalls.h"
#include "host/view/input/Input.h"
#include "host/view/window/DocumentCommands.h"
#include "host/view/window/LongWork.h"
#include "host/widgets/ParentWindow.h"

namespace viewer {
namespace {

SmcConn gSession = nullptr;
bool owesAnswer = false;  // to a request to save everything
bool mayAsk = false;      // the person: it is this program's turn

// --- The connection ------------------------------------------------------------------------------

// After an error the library would end the program, but documents may be open.
void takeErrorsCalmly() {
  IceSetErrorHandler([](IceConn, Bool, int, unsigned long, int, int, IcePointer) {});
  IceSetIOErrorHandler([](IceConn) {});
  SmcSetErrorHandler([](SmcConn, Bool, int, unsigned long, int, int, SmPointer) {});
}

gboolean messageCame(GIOChannel*, GIOCondition, gpointer data) {
  const auto connection = static_cast<IceConn>(data);
  if (IceProcessMessages(connection, nullptr, nullptr) != IceProcessMessagesIOError) return G_SOURCE_CONTINUE;
  gSession = nullptr;
  IceSetShutdownNegotiation(connection, False);
  IceCloseConnection(connection);  // ends this watch
  return G_SOURCE_CONTINUE;
}

void watch(IceConn connection, IcePointer, Bool opens, IcePointer* watcher) {
  if (!opens) {
    g_source_remove(GPOINTER_TO_UINT(*watcher));
    return;
  }
  fcntl(IceConnectionNumber(connection), F_SETFD, FD_CLOEXEC);
  GIOChannel* const channel = g_io_channel_unix_new(IceConnectionNumber(connection));
  *watcher =
      GUINT_TO_POINTER(g_io_add_watch(channel, GIOCondition(G_IO_IN | G_IO_HUP | G_IO_ERR), &messageCame, connection));
  g_io_channel_unref(channel);
}

void setTexts(const char* name, const char* type, std::string text) {
  SmPropValue value{int(text.size()), text.data()};
  SmProp property{const_cast<char*>(name), const_cast<char*>(type), 1, &value};
  SmProp* all[] = {&property};
  SmcSetProperties(gSession, 1, all);
}

// Tells the session manager what the protocol wants to know of each program. The next session does not start this one
// by itself.
void introduce() {
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  const passwd* const user = getpwuid(getuid());
  setTexts(SmProgram, SmARRAY8, kViewerName);  // people read it when a question keeps them from logging out
  setTexts(SmCloneCommand, SmLISTofARRAY8, program);
  setTexts(SmRestartCommand, SmLISTofARRAY8, program);
  setTexts(SmUserID, SmARRAY8, user ? user->pw_name : std::to_string(getuid()));
  setTexts(SmProcessID, SmARRAY8, std::to_string(getpid()));
  setTexts(SmRestartStyleHint, SmCARD8, std::string(1, char(SmRestartNever)));
}

// --- The end of the session ----------------------------------------------------------------------

void answer() {
  if (std::exchange(owesAnswer, false)) SmcSaveYourselfDone(gSession, True);
}

// Asks outside of the library's call: the question runs a main loop.
void askAboutDocuments(void*) {
  static bool isAsking = false;
  if (endShape()) return callDeferred(&askAboutDocuments, nullptr);
  if (stopLongWorkFirst({}, [] { askAboutDocuments(nullptr); })) return;
  noteAskedOutside("");
  const bool wasAsking = std::exchange(isAsking, true);
  const bool mayEnd = mayQuit();
  if (wasAsking) return;  // that question is in front now, and its answer holds for this time, too
  isAsking = false;
  if (!gSession || !std::exchange(mayAsk, false)) return;  // the session goes on already
  SmcInteractDone(gSession, !mayEnd);
  answer();
}

void saveYourself(SmcConn session, SmPointer, int, Bool endsSession, int questions, Bool) {
  owesAnswer = true;
  const auto turnCame = [](SmcConn, SmPointer) {
    mayAsk = true;
    g_idle_add(
        [](gpointer) -> gboolean {
          askAboutDocuments(nullptr);
          return G_SOURCE_REMOVE;
        },
        nullptr);
  };
  const bool asks =
      endsSession && questions == SmInteractStyleAny && SmcInteractRequest(session, SmDialogNormal, turnCame, nullptr);
  if (!asks) answer();
}

void sessionGoesOn(SmcConn, SmPointer) {
  mayAsk = false;
  answer();
  openFilesThatWait();
}

}  // namespace

void joinDesktopSession() {
  if (!std::getenv("SESSION_MANAGER")) return;
  takeErrorsCalmly();
  IceAddConnectionWatch(&watch, nullptr);
  SmcCallbacks callbacks{};
  callbacks.save_yourself.callback = &saveYourself;
  callbacks.die.callback = [](SmcConn, SmPointer) { endMainLoop(); };
  callbacks.save_complete.callback = [](SmcConn, SmPointer) {};
  callbacks.shutdown_cancelled.callback = &sessionGoesOn;
  constexpr unsigned long kAll =
      SmcSaveYourselfProcMask | SmcDieProcMask | SmcSaveCompleteProcMask | SmcShutdownCancelledProcMask;
  char* id = nullptr;
  char error[200] = "";
  gSession = SmcOpenConnection(nullptr, nullptr, SmProtoMajor, SmProtoMinor, kAll, &callbacks, nullptr, &id,
                               sizeof error, error);
  std::free(id);
  if (gSession) introduce();
}

void leaveDesktopSession() {
  if (gSession) SmcCloseConnection(std::exchange(gSession, nullptr), 0, nullptr);
}

}  // namespace viewer

/*
 * Opens and closes documents on behalf of the person, and decides when the viewer ends. Closing
 * and quitting first let long work stop, handing over a callback to go on with, and then ask about
 * unsaved documents. While the question about quitting is open, isAskedToQuit is set: a second
 * request just brings that question forward, and files to open wait in a list. If the viewer
 * stays, they are opened; if it ends, they remain there for whoever takes them.
 */
#include "host/view/window/DocumentCommands.h"

#include <gtk/gtk.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <utility>

#include "host/core/Errors.h"
#include "host/net/Address.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/view/PasswordDialog.h"
#include "host/view/window/LongWork.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {
namespace {

bool isAskedToQuit = false;
std::vector<FileToOpen>& waitingFiles() {
  static auto& all = *new std::vector<FileToOpen>;
  return all;
}

void bringQuestionToFront() {
  if (GtkWidget* const question = gtk_grab_get_current())
    gtk_window_present(GTK_WINDOW(gtk_widget_get_toplevel(question)));
}

// Asks about all documents, also about those that a script opens meanwhile.
bool mayCloseAll() {
  std::set<HVDoc> asked;
  while (true) {
    // The list is read anew after each question, because documents can open or close while one is
    // on the screen. The set of those already asked about brings the loop to an end.
    const std::vector<HVDoc> all = shownDocuments();
    const auto next = std::ranges::find_if(all, [&](HVDoc document) { return !asked.contains(document); });
    if (next == all.end()) return true;
    asked.insert(*next);
    if (!mayClose(*next)) return false;
  }
}

}  // namespace

void openWithDialog() {
  const ShownDocument* front = findShown(activeDocument());
  openFiles(askFilesToOpen(activeDocument(), front ? front->path() : ""));
}

void openFiles(const std::vector<std::string>& paths, DocumentOpener* open) {
  for (const std::string& path : paths) {
    if (isAskedToQuit) {
      waitingFiles().push_back({path, open});
      bringQuestionToFront();
      continue;
    }
    if (path.empty()) {
      openEmptyWindow();
      continue;
    }
    const int cancelledBefore = cancelledPasswordQuestions();
    if (shielded([&] { open(path); })) continue;
    // Taken right after the failure, before opening a window below can leave another error.
    const std::string reason = textOfError(lastErrorCode());
    const bool isKnown = cancelledPasswordQuestions() != cancelledBefore || lastErrorCode() == kErrorNeedsNoMessage;
    // Below a question an outer call is under way, which sees to a window when it ends.
    if (shownDocuments().empty() && !gtk_grab_get_current()) openEmptyWindow();
    if (isKnown) continue;
    // A log-in within an address must not show up in the alert. For a path that ends in a slash
    // the file name is empty, and the whole path is shown instead.
    const std::string name =
        looksLikeAddress(path) ? withoutLogIn(path) : std::filesystem::path(path).filename().string();
    showMessage(activeDocument(), kAlertWrong, "\"" + (name.empty() ? path : name) + "\" could not be opened.", reason);
  }
}

void closeFromWindow(HVDoc document) {
  const auto close = [document] {
    if (findShown(document)) closeFromWindow(document);  // whoever waits may have asked twice
  };
  if (document && stopLongWorkFirst(document, close)) return;
  if (findShown(document) && !mayClose(document)) return;
  // Counted before closing, while this window is still among them.
  const bool isLast = countWindows() == 1;
  document ? closeShown(document) : closeWindow({});
  if (isLast) quitViewer();
}

void quitViewer() {
  if (stopLongWorkFirst({}, &quitViewer)) return;
  if (mayQuit()) endMainLoop();
}

bool mayQuit() {
  if (std::exchange(isAskedToQuit, true)) {
    bringQuestionToFront();
    return false;
  }
  bool mayQuit = false;
  // An error raised by a question is caught here, so the answer stays false and the flag is still
  // reset below.
  shielded([&] { mayQuit = mayCloseAll(); });
  isAskedToQuit = false;
  if (!mayQuit) openFilesThatWait();
  return mayQuit;
}

void endMainLoop() {
  // gtk_main_quit may be called only while a main loop runs.
  if (gtk_main_level() == 0) return;
  stopLongWorkFirst({}, {});
  // After the program's end, people can still paste what they copied here: when its main loop ends, GTK leaves it to
  // the desktop.
  gtk_clipboard_set_can_store(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), nullptr, 0);
  gtk_main_quit();
}

std::vector<FileToOpen> takeFilesThatWait() { return std::exchange(waitingFiles(), {}); }

void openFilesThatWait() {
  // The list is emptied before the first file opens, so files that have to wait again go into a
  // fresh list and not into the one being walked.
  for (const FileToOpen& file : takeFilesThatWait()) openFiles({file.path}, file.open);
}

}  // namespace viewer

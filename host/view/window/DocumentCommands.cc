#include "host/view/window/DocumentCommands.h"

#include <gtk/gtk.h>

#include <filesystem>

#include "host/core/Errors.h"
#include "host/net/Address.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/view/PasswordDialog.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"

namespace viewer {

void openWithDialog() {
  const ShownDocument* front = findShown(activeDocument());
  openFiles(askFilesToOpen(activeDocument(), front ? front->path() : ""));
}

void openFiles(const std::vector<std::string>& paths, DocumentOpener* open) {
  for (const std::string& path : paths) {
    const int cancelledBefore = cancelledPasswordQuestions();
    if (shielded([&] { open(path); })) continue;
    const std::string reason = textOfError(lastErrorCode());
    const bool isKnown = cancelledPasswordQuestions() != cancelledBefore || lastErrorCode() == kErrorNeedsNoMessage;
    // Below a question an outer call is under way, which sees to a window when it ends.
    if (shownDocuments().empty() && !gtk_grab_get_current()) openEmptyWindow();
    if (isKnown) continue;
    const std::string name =
        looksLikeAddress(path) ? withoutLogIn(path) : std::filesystem::path(path).filename().string();
    showMessage(activeDocument(), kAlertWrong, "\"" + name + "\" could not be opened.", reason);
  }
}

void closeFromWindow(HVDoc document) {
  if (document && !askAndClose(document)) return;
  if (shownDocuments().empty()) quitViewer();
}

void quitViewer() {
  for (HVDoc document : shownDocuments())
    if (!mayClose(document)) return;
  if (gtk_main_level() > 0) gtk_main_quit();
}

}  // namespace viewer

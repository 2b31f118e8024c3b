// Asks before a document closes: plug-ins, and the person when something is unsaved.
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Callback.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

constexpr int32_t kClosedByPerson = 0;

using CanClose = Callback<HavrView::CanCloseProcedure>;
// Lives until the process ends; nothing takes a procedure out again.
std::vector<CanClose>& canCloseProcedures() {
  static auto& procedures = *new std::vector<CanClose>;
  return procedures;
}

enum SaveAnswer { kSaveIt = 1, kLoseIt = 2, kKeepOpen = 3 };

// Tells whether closing may go on. A failed save keeps the document open, and so does any answer
// other than the first two.
bool askAboutChanges(ShownDocument& shown) {
  const HVDoc handle = shown.handle();
  Alert alert{handle,
              "",
              kAlertCaution,
              "Save the changes to \"" + shown.title() + "\" before closing?",
              "Changes that are not saved will be lost.",
              {{kSaveIt, "&Save"}, {kKeepOpen, "&Cancel"}, {kLoseIt, "Close &without Saving"}}};
  switch (showAlert(alert)) {
    case kSaveIt:
      return saveShown(handle);
    case kLoseIt:
      return true;
    default:
      return false;
  }
}

// Asks neither plug-ins nor the person: changes are saved unless the caller gives them up, and a
// save that fails leaves the document open.
void closeDocument(HVDoc handle, bool withoutSaving) {
  if (!withoutSaving && findShown(handle) && shownOf(handle).isModified() && !saveShown(handle)) return;
  closeShown(handle);
}

void closeDocumentDeferred(HVDoc handle, bool withoutSaving) {
  struct Request {
    HVDoc document;
    bool withoutSaving;
  };
  callDeferred(
      [](void* data) {
        // Takes the request over, so it is freed even if closing raises. The document may have
        // gone before this runs, which is why closeDocument looks it up before using it.
        const std::unique_ptr<Request> request(static_cast<Request*>(data));
        closeDocument(request->document, request->withoutSaving);
      },
      new Request{handle, withoutSaving});
}

}  // namespace

// Asks the procedures in the order of their registration. The first that decides settles the
// matter, also against the question about unsaved changes, which is reached only if none does.
bool mayClose(HVDoc handle) {
  // A copy, as a procedure may register another one while it runs.
  for (const CanClose& canClose : std::vector(canCloseProcedures())) {
    bool decided = false;
    bool closes = true;
    // If the procedure raises, decided stays false and the next one is asked.
    shielded([&] { decided = canClose.procedure(handle, kClosedByPerson, &closes, canClose.clientData); });
    // The procedure may have closed the document itself; shownOf must not be asked for it then.
    if (!findShown(handle)) return true;
    if (decided) return closes;
  }
  ShownDocument& shown = shownOf(handle);
  return !shown.isModified() || askAboutChanges(shown);
}

// True means that the document is gone, also when it was not shown to begin with.
bool askAndClose(HVDoc handle) {
  if (!findShown(handle)) return true;
  if (!mayClose(handle)) return false;
  closeShown(handle);
  return true;
}

void provideMayClose() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::registerCanClose, [](HavrView::CanCloseProcedure* procedure, void* clientData) {
    canCloseProcedures().push_back({procedure, clientData});
  }>();
  view.provide<HavrView::closeDocument, &closeDocument>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::closeDocumentDeferred, &closeDocumentDeferred>();
}

}  // namespace viewer

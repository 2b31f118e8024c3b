// Follows what happens to the review of a document.
#include "host/api/viewer/Collaboration.h"

#include "host/api/viewer/TypedComments.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/documents/Documents.h"
#include "host/view/ViewStart.h"
#include "host/view/input/Selections.h"
#include "host/view/properties/Properties.h"
#include "host/view/text/PageTyping.h"
#include "host/view/window/Windows.h"

namespace viewer {

// Fills entries of two host tables with captureless lambdas, as each one is given as a template
// argument. The entries can be called through the tables only once this has run.
void provideCollaboration() {
  // One callback serves both events, before and after a change to the review. It ignores which
  // document is meant, so the interface and the properties are refreshed as a whole.
  constexpr auto askAgain = [](HVDoc) {
    interfaceChanged();
    propertiesChanged();  // new comments may have another author
  };
  gHavrViewHFT->provide<HavrView::afterCollaborationChange, askAgain>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::collaborationDidBegin, askAgain>();
  // All that the viewer knows of a certification, it knows when the document opens.
  gHavrViewHFT->provide<HavrView::defersCollaboration, [](HVDoc) { return false; }>();
  // A view document that has no model document behind it has nothing to review, so it refuses.
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::refusesCollaboration,
                                     [](HVDoc document) { return !HavrView::modelDocumentOf(document); }>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::commentIsTyped, [](HVDoc document, bool isTyped) {
    // The lookup gives null when no Document belongs to the handle; then only the interface is
    // told.
    if (Document* const typedIn = findDocument(HavrView::modelDocumentOf(document)))
      typedIn->unsavedChanges().setTyping(isTyped);
    // Sent when typing starts, not when it ends.
    if (isTyped) notify(Notifications::popupContentsWillChange, document);
    interfaceChanged();
  }>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::endTyping, [](PDDoc document) {
    const HVDoc shown = HavrView::documentShowing(document);
    // Composing ends before the selection is cleared. A document that no view shows gives a null
    // handle, and there is no selection to clear then.
    finishComposing(shown);
    if (shown) clearSelection(shown);
  }>();
  gHavrViewUserInterfaceHFT
      ->provide<HavrViewUserInterface::tellInPassing, [](HVDoc document, HSText message, bool isFailure) {
        showInWindow(document, utf8Of(message), isFailure);
      }>();
}

}  // namespace viewer

/*
 * Makes the calls that set up the host's view side, from idle calls and menus to page views, input
 * and window drawing, in one fixed sequence.
 */
#include "host/view/ViewStart.h"

#include "host/view/window/LongWork.h"
#include "host/view/window/ProgressLine.h"
#include "host/view/window/SomebodyTyping.h"

namespace viewer {

// To be run before plug-ins initialise. A new part needs its call here, since declaring it in the
// header does not run it. watchTyping, provideProgress and provideLongWork are declared by the
// window headers included above.
void provideView() {
  provideIdleCalls();
  provideMenus();
  provideToolbars();
  provideTools();
  provideSelectTool();
  provideCursors();
  provideIcons();
  provideInput();
  watchTyping();
  provideKeyboardScript();
  provideAlerts();
  provideFontMessages();
  provideFileDialogs();
  providePasswordDialog();
  provideSelections();
  provideSelectedComments();
  provideSelectionServers();
  provideSelectionVisuals();
  provideAuthoringServer();
  provideCommentPointer();
  provideSelectionObjects();
  provideProperties();
  provideFind();
  providePackages();
  provideProgress();
  provideLongWork();
  providePanels();
  provideShownDocuments();
  provideOpenShown();
  provideSaveShown();
  provideMayClose();
  provideCollaboration();
  providePageViews();
  providePageInput();
  providePageDrawing();
  provideCanvases();
  provideFloatingEffects();
  provideDragging();
  provideEditControls();
  provideOpenNotes();
  provideAttachedFiles();
  provideHowToPages();
  provideDesktop();
  provideWindowDrawing();
}

}  // namespace viewer

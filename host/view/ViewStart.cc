#include "host/view/ViewStart.h"

namespace viewer {

void provideView() {
  provideIdleCalls();
  provideMenus();
  provideToolbars();
  provideTools();
  provideSelectTool();
  provideCursors();
  provideIcons();
  provideInput();
  provideAlerts();
  provideFontMessages();
  provideFileDialogs();
  providePasswordDialog();
  provideSelections();
  provideSelectedComments();
  provideSelectionObjects();
  provideFind();
  provideShownDocuments();
  providePageViews();
  providePageInput();
  providePageDrawing();
  provideCanvases();
  provideEditControls();
  provideOpenNotes();
  provideDesktop();
  provideWindowDrawing();
  addHostMenus();
  addHostToolbars();
}

}  // namespace viewer

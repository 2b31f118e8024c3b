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
  providePanels();
  provideShownDocuments();
  providePageViews();
  providePageInput();
  providePageDrawing();
  provideCanvases();
  provideEditControls();
  provideOpenNotes();
  provideAttachedFiles();
  provideHowToPages();
  provideDesktop();
  provideWindowDrawing();
  addHostMenus();
  addHostToolbars();
}

}  // namespace viewer

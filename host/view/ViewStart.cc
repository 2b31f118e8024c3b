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
  provideFileDialogs();
  providePasswordDialog();
  provideSelections();
  provideShownDocuments();
  providePageViews();
  providePageInput();
  providePageDrawing();
  provideCanvases();
  provideDesktop();
  addHostMenus();
  addHostToolbars();
}

}  // namespace viewer

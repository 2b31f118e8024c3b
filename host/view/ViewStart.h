// Fills the tables of host/view. This works without a display; see Screen.h for windows.
#pragma once

namespace viewer {

// Calls all of the following, and makes what plug-ins expect to find when they initialise: menus, toolbars, tools.
void provideView();

void provideIdleCalls();
void provideMenus();
void provideToolbars();
void provideTools();
void provideSelectTool();
void provideCursors();
void provideIcons();
void provideInput();
void provideKeyboardScript();
void provideAlerts();
void provideFontMessages();
void provideFileDialogs();
void providePasswordDialog();
void provideSelections();
void provideSelectedComments();
void provideSelectionServers();
void provideSelectionVisuals();
void provideAuthoringServer();
void provideCommentPointer();
void provideSelectionObjects();
void provideProperties();
void provideFind();
void providePackages();
void providePanels();
void provideShownDocuments();
void provideOpenShown();
void provideSaveShown();
void provideMayClose();
void provideCollaboration();
void providePageViews();
void providePageInput();
void provideEditControls();
void provideOpenNotes();
void providePageDrawing();
void provideCanvases();
void provideFloatingEffects();
void provideDragging();
void provideAttachedFiles();
void provideHowToPages();
void provideDesktop();
void provideWindowDrawing();

}  // namespace viewer

// What dialogs know of the windows of documents: which of them they lie above.
#pragma once

#include <gtk/gtk.h>

#include "host/api/HavrView.h"

struct HVWindowRec {
  GtkWidget* widget = nullptr;
};

namespace viewer {

inline constexpr const char* kViewerName = "Marqel Viewer";

// For dialogs: the window of the document, else the one that had the keyboard last, which may also be one of those that
// stand beside documents. A dialog lifts its parent above all others. Null when there is none.
GtkWindow* parentWindow(HVDoc document);
void noteKeyboard(GtkWindow* window);  // of documents, and of what stands beside them

// Answers the window of the document, for none the front one; null when there is none.
using DocumentWindowFinder = GtkWindow*(HVDoc document);
void findDocumentWindowsBy(DocumentWindowFinder* finder);

}  // namespace viewer

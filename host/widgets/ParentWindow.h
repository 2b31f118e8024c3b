// Finds the window of a document above which a dialog lies.
#pragma once

#include <gtk/gtk.h>

#include "host/api/HavrView.h"

struct HVWindowRec {
  GtkWidget* widget = nullptr;
};

namespace viewer {

inline constexpr const char* kViewerName = "Marqel Viewer";

// Answers the window that a dialog belongs to: that of the document, else the one that had the keyboard last, which may
// also be one of those that stand beside documents. A dialog lifts its parent above all others. Null when there is
// none.
GtkWindow* parentWindow(HVDoc document);
void noteKeyboard(GtkWindow* window);  // of documents, and of what stands beside them
// Answers the window above which all others lie that belong with the widget: dialogs and palettes go with a document's.
GtkWindow* lowestWindowOf(GtkWidget* widget);

// Answers the window of the document, for none the front one; null when there is none.
using DocumentWindowFinder = GtkWindow*(HVDoc document);
void findDocumentWindowsBy(DocumentWindowFinder* finder);

}  // namespace viewer

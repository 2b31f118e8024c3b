// The modal state of documents, and help.
#include "host/api/dialogs/DialogWindows.h"

#include "host/dialogs/Help.h"
#include "host/dialogs/suites/Suites.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

// Each holds a grab of GTK: a modal window's own, or that of an unseen widget, over which later dialogs take theirs.
// There is none while somebody has a menu open or a mouse button down, for it would end that.
struct ModalState {
  HVDoc document;
  GtkWidget* grabber;
};
std::vector<ModalState> gModalStates;

void beginModal(HVWindow window, HVDoc document) {
  GtkWidget* grabber = nullptr;
  if (window && window->widget) {
    grabber = GTK_WIDGET(g_object_ref(window->widget));
    gtk_window_set_modal(GTK_WINDOW(grabber), TRUE);
  } else if (hasScreen() && !isMouseInUse()) {
    grabber = GTK_WIDGET(g_object_ref(gtk_invisible_new()));
    gtk_grab_add(grabber);
  }
  gModalStates.push_back({document, grabber});
}

void endModal(HVDoc document) {
  const auto last = std::ranges::find(gModalStates.rbegin(), gModalStates.rend(), document, &ModalState::document);
  if (last == gModalStates.rend()) return;
  GtkWidget* grabber = last->grabber;
  gModalStates.erase(std::next(last).base());
  if (!grabber) return;
  if (GTK_IS_WINDOW(grabber)) {
    gtk_window_set_modal(GTK_WINDOW(grabber), FALSE);
  } else {
    gtk_grab_remove(grabber);
    gtk_widget_destroy(grabber);
  }
  g_object_unref(grabber);
}

}  // namespace

void provideDialogWindows() {
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::beginModal, &beginModal>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::endModal, &endModal>();
  gHavrViewHFT->provide<HavrView::showHelp, [](void*, const char* id) { showHelpPage(id); }>();
}

}  // namespace viewer

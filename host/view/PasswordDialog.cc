#include "host/view/PasswordDialog.h"

#include <gtk/gtk.h>

#include <optional>
#include <string>

#include "host/api/HavrView.h"
#include "host/pdf/Documents.h"
#include "host/view/IdleCalls.h"
#include "host/view/Screen.h"
#include "host/view/TestSwitches.h"
#include "host/view/ViewStart.h"
#include "host/view/Windows.h"

namespace viewer {
namespace {

std::optional<std::string> showDialog(bool isRepeated) {
  const ModalLoop modal;
  GtkWidget* dialog = gtk_message_dialog_new(parentWindow({}), GTK_DIALOG_MODAL, GTK_MESSAGE_OTHER, GTK_BUTTONS_NONE,
                                             "This document is protected by a password.");
  gtk_message_dialog_format_secondary_text(GTK_MESSAGE_DIALOG(dialog), "%s",
                                           isRepeated ? "That was not the right one. Please try again." : " ");
  gtk_window_set_title(GTK_WINDOW(dialog), kViewerName);
  gtk_dialog_add_buttons(GTK_DIALOG(dialog), "_Cancel", GTK_RESPONSE_CANCEL, "_Open", GTK_RESPONSE_ACCEPT, nullptr);
  gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
  GtkWidget* entry = gtk_entry_new();
  gtk_entry_set_visibility(GTK_ENTRY(entry), FALSE);
  gtk_entry_set_activates_default(GTK_ENTRY(entry), TRUE);
  gtk_box_pack_end(GTK_BOX(gtk_dialog_get_content_area(GTK_DIALOG(dialog))), entry, FALSE, FALSE, 6);
  gtk_widget_show(entry);
  gtk_widget_grab_focus(entry);
  std::optional<std::string> password;
  if (gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_ACCEPT) password = gtk_entry_get_text(GTK_ENTRY(entry));
  gtk_widget_destroy(dialog);
  return password;
}

}  // namespace

bool askForPassword(PDDoc document) {
  for (bool isRepeated = false;; isRepeated = true) {
    std::optional<std::string> password = takePasswordAnswer();
    if (!password && hasScreen()) password = showDialog(isRepeated);
    if (!password) return false;
    if (unlock(document, *password)) return true;
  }
}

void providePasswordDialog() {
  gHavrViewHFT->provide<HavrView::authenticationProcedure, [] { return &askForPassword; }>();
}

}  // namespace viewer

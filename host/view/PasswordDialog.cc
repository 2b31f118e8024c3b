/*
 * Asks for the password of a protected document until it opens or the question is given up. An
 * answer waiting in gAnswerer is taken before a dialog is shown. Since the dialog runs the main
 * loop, the same document can come up again meanwhile; the map of open questions catches that.
 */
#include "host/view/PasswordDialog.h"

#include <gtk/gtk.h>

#include <map>
#include <optional>
#include <string>

#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/pdf/documents/Documents.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

int cancelled = 0;  // questions

// The questions that are open, with their windows: a later start of the viewer may ask for the same file meanwhile.
std::map<PDDoc, GtkWidget*> questions;

std::optional<std::string> showDialog(PDDoc document, bool isRepeated) {
  const std::string file = nameOfFile(documentOf(document).file());
  const ModalLoop modal;
  // The name is passed as an argument of the format, so a percent sign in it does no harm.
  GtkWidget* dialog = gtk_message_dialog_new(parentWindow({}), GTK_DIALOG_MODAL, GTK_MESSAGE_OTHER, GTK_BUTTONS_NONE,
                                             "\"%s\" is protected by a password.", file.c_str());
  gtk_message_dialog_format_secondary_text(GTK_MESSAGE_DIALOG(dialog), "%s",
                                           isRepeated ? "That was not the right one. Please try again." : " ");
  gtk_window_set_title(GTK_WINDOW(dialog), kViewerName);
  gtk_dialog_add_buttons(GTK_DIALOG(dialog), "_Cancel", GTK_RESPONSE_CANCEL, "_Open", GTK_RESPONSE_ACCEPT, nullptr);
  gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
  GtkWidget* entry = gtk_entry_new();
  gtk_entry_set_visibility(GTK_ENTRY(entry), FALSE);
  // Enter in the field then works like Open, the default response.
  gtk_entry_set_activates_default(GTK_ENTRY(entry), TRUE);
  gtk_box_pack_end(GTK_BOX(gtk_dialog_get_content_area(GTK_DIALOG(dialog))), entry, FALSE, FALSE, 6);
  gtk_widget_show(entry);
  gtk_widget_grab_focus(entry);
  questions[document] = dialog;
  std::optional<std::string> password;
  // The text belongs to the entry and is copied before the dialog is destroyed. Closing the window
  // counts as Cancel, as does each response other than Open.
  if (gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_ACCEPT) password = gtk_entry_get_text(GTK_ENTRY(entry));
  // Cleared before the window is destroyed, so that a second request cannot bring a dead window to
  // the front.
  questions[document] = nullptr;
  gtk_widget_destroy(dialog);
  return password;
}

std::optional<std::string> ask(PDDoc document, bool isRepeated) {
  // An empty answer means Cancel. Without an answer and without a screen the question counts as
  // given up too.
  if (const auto answer = gAnswerer->givePassword()) return answer->empty() ? std::nullopt : answer;
  if (!hasScreen()) return std::nullopt;
  return showDialog(document, isRepeated);
}

bool askUntilOpen(PDDoc document) {
  // Wrong passwords lead to another round, with the hint in the dialog from the second on.
  for (bool isRepeated = false;; isRepeated = true) {
    const std::optional<std::string> password = ask(document, isRepeated);
    if (!password) ++cancelled;
    if (!password) return false;
    if (unlock(document, *password)) return true;
  }
}

}  // namespace

bool askForPassword(PDDoc document) {
  // The entry marks the document as being asked for, even before a window exists; null means that
  // there is none to present.
  const auto [question, isNew] = questions.try_emplace(document, nullptr);
  if (!isNew) {
    if (question->second) gtk_window_present(GTK_WINDOW(question->second));
    return false;
  }
  bool isOpen = false;
  // Errors are held back until the entry is erased, then raised again. An entry left behind would
  // make later requests for this document return false at once.
  const bool isAnswered = shielded([&] { isOpen = askUntilOpen(document); });
  questions.erase(document);
  if (!isAnswered) raise(lastErrorCode(), lastErrorMessage());
  return isOpen;
}

int cancelledPasswordQuestions() { return cancelled; }

void providePasswordDialog() {
  gHavrViewHFT->provide<HavrView::authenticationProcedure, [] { return &askForPassword; }>();
}

}  // namespace viewer

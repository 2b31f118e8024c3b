/*
 * Shows the question about a long-running script and turns the answer into the result of a
 * process. The asking side only leaves the command line with ScriptHeap::Patience; the process
 * started with that argument is the one to call runStopQuestion.
 */
#include "host/script/StopQuestion.h"

#include <gtk/gtk.h>

#include "host/script/ScriptHeap.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"

namespace viewer {

int runStopQuestion() {
  constexpr int kStop = 1;
  // Without a screen the answer is 0, the same as for waiting.
  if (!startScreen()) return 0;
  GtkWidget* const dialog = gtk_message_dialog_new(nullptr, GTK_DIALOG_MODAL, GTK_MESSAGE_QUESTION, GTK_BUTTONS_NONE,
                                                   "A script keeps the viewer busy. Stop it?");
  gtk_message_dialog_format_secondary_text(GTK_MESSAGE_DIALOG(dialog),
                                           "No window of the viewer can answer until it ends. Your documents stay as "
                                           "they are, but what scripts have defined since the start is forgotten.");
  gtk_window_set_title(GTK_WINDOW(dialog), kViewerName);
  gtk_window_set_position(GTK_WINDOW(dialog), GTK_WIN_POS_CENTER_ALWAYS);
  gtk_window_set_keep_above(GTK_WINDOW(dialog), TRUE);  // the desktop takes it for another program's
  gtk_dialog_add_button(GTK_DIALOG(dialog), "_Stop the Script", kStop);
  gtk_dialog_add_button(GTK_DIALOG(dialog), "_Wait", GTK_RESPONSE_CANCEL);
  // Enter therefore waits. Closing the dialog gives another response than kStop and so waits too;
  // just the button itself stops the script.
  gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_CANCEL);
  return gtk_dialog_run(GTK_DIALOG(dialog)) == kStop ? ScriptHeap::Patience::kStop : 0;
}

void askAboutLongScripts(const std::string& viewerProgram) {
  ScriptHeap::Patience::askBy({viewerProgram, kAskToStopScript});
}

}  // namespace viewer

/*
 * Brings questions, messages and errors to a person and returns the number of the pressed button.
 * The entry points build an Alert and hand it to showAlert, which tries the Answerer, then a modal
 * dialog, then standard error. While a dialog with a choice runs for a document, it stands in
 * gOpenQuestions, through which dropQuestionsAbout can end it from inside the dialog's own loop.
 * Answers of 0 or less from GTK all become 0, so button numbers have to be positive.
 */
#include "host/widgets/Alerts.h"

#include <gtk/gtk.h>

#include <cstdio>

#include "host/api/FileSystemRecord.h"
#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/Texts.h"
#include "host/core/Waits.h"
#include "host/widgets/Answerer.h"
#include "host/widgets/Labels.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Typing.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

constexpr size_t kLongestText = 1000;  // names from files may be in it

GtkMessageType messageType(int32_t icon) {
  switch (icon) {
    case kAlertWrong:
      return GTK_MESSAGE_ERROR;
    case kAlertCaution:
      return GTK_MESSAGE_WARNING;
    case kAlertNote:
      return GTK_MESSAGE_INFO;
    case kAlertQuestion:
      return GTK_MESSAGE_QUESTION;
    default:
      return GTK_MESSAGE_OTHER;
  }
}

struct OpenQuestion {
  HVDoc document;
  GtkWidget* dialog;
};
// An entry stays only while its dialog runs: showDialog adds it just before and erases it before
// the dialog is destroyed. Several can be open at once, one inside the loop of another.
std::vector<OpenQuestion> gOpenQuestions;

// The window of a document that has just opened may get its size after the question, as a maximized one does.
void keepInMiddleOfParent(GtkWidget* dialog) {
  GtkWindow* const parent = gtk_window_get_transient_for(GTK_WINDOW(dialog));
  const auto move = +[](GtkWindow* question, const GdkEventConfigure* now, GtkWindow* around) -> gboolean {
    GtkAllocation before;
    gtk_widget_get_allocation(GTK_WIDGET(around), &before);
    // The handler sees the event before the window takes its new size, so the allocation still
    // holds the old one. A parent that only moves leaves the question where it is.
    if (before.width == now->width && before.height == now->height) return FALSE;  // people may have moved it
    int x = 0, y = 0, width = 0, height = 0;
    gtk_window_get_position(around, &x, &y);
    gtk_window_get_size(question, &width, &height);
    // A parent at (100, 50) that becomes 1000 by 800 puts a question of 400 by 200 at (100 + 300,
    // 50 + 300), which is (400, 350).
    gtk_window_move(question, x + (now->width - width) / 2, y + (now->height - height) / 2);
    return FALSE;
  };
  // Tied to the dialog, the connection ends when the dialog does, though the parent lives on.
  // Swapped, it passes the dialog as the first argument.
  if (parent) g_signal_connect_object(parent, "configure-event", G_CALLBACK(move), dialog, G_CONNECT_SWAPPED);
}

int showDialog(Alert& alert) {
  const ModalLoop modal;
  // The text goes in through "%s", since a percent sign in it would otherwise be read as a format.
  GtkWidget* dialog =
      gtk_message_dialog_new(parentOfQuestion(alert.document), GTK_DIALOG_MODAL, messageType(alert.icon),
                             GTK_BUTTONS_NONE, "%s", abridged(alert.message, kLongestText).c_str());
  gtk_window_set_title(GTK_WINDOW(dialog), alert.title.empty() ? kViewerName : alert.title.c_str());
  if (!alert.detail.empty())
    gtk_message_dialog_format_secondary_text(GTK_MESSAGE_DIALOG(dialog), "%s",
                                             abridged(alert.detail, kLongestText).c_str());
  for (auto button = alert.buttons.rbegin(); button != alert.buttons.rend(); ++button)  // the first stands at the right
    gtk_dialog_add_button(GTK_DIALOG(dialog), withMnemonic(button->label).c_str(), button->number);
  if (!alert.buttons.empty()) gtk_dialog_set_default_response(GTK_DIALOG(dialog), alert.buttons[0].number);
  GtkWidget* box = nullptr;
  if (!alert.checkBoxLabel.empty()) {
    box = gtk_check_button_new_with_mnemonic(withMnemonic(alert.checkBoxLabel).c_str());
    gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(box), alert.checkBox);
    gtk_box_pack_end(GTK_BOX(gtk_message_dialog_get_message_area(GTK_MESSAGE_DIALOG(dialog))), box, FALSE, FALSE, 0);
    gtk_widget_show(box);
    // The check box could otherwise have the keyboard when the dialog opens, and take the keys
    // meant for the first button.
    if (GtkWidget* first = gtk_window_get_default_widget(GTK_WINDOW(dialog))) gtk_widget_grab_focus(first);
  }
  gtk_container_foreach(
      GTK_CONTAINER(gtk_message_dialog_get_message_area(GTK_MESSAGE_DIALOG(dialog))),
      [](GtkWidget* part, gpointer) {
        // Breaks inside a word where needed, so a long file name without spaces does not stretch
        // the dialog.
        if (GTK_IS_LABEL(part)) gtk_label_set_line_wrap_mode(GTK_LABEL(part), PANGO_WRAP_WORD_CHAR);
      },
      nullptr);
  keepInMiddleOfParent(dialog);
  if (alert.beep) gdk_beep();
  // One button leaves nothing to decide, so such an alert is not listed and dropQuestionsAbout
  // passes it by.
  if (alert.document && alert.buttons.size() > 1) gOpenQuestions.push_back({alert.document, dialog});
  const EarlyKeys keys(GTK_WINDOW(dialog), alert.buttons.size() < 2);
  const int answer = gtk_dialog_run(GTK_DIALOG(dialog));
  std::erase_if(gOpenQuestions, [dialog](const OpenQuestion& one) { return one.dialog == dialog; });
  // Must be read before the dialog is destroyed, as the box goes with it.
  if (box) alert.checkBox = gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(box));
  gtk_widget_destroy(dialog);
  // GTK answers with negative numbers when the dialog is closed or dropped:
  // GTK_RESPONSE_DELETE_EVENT and GTK_RESPONSE_NONE both give 0.
  return answer > 0 ? answer : 0;
}

std::vector<AlertButton> buttonsOfKind(int32_t kind) {
  switch (kind) {
    case kAlertOKCancel:
      return {{1, "&OK"}, {2, "&Cancel"}};
    case kAlertYesNo:
      return {{1, "&Yes"}, {2, "&No"}};
    case kAlertYesNoCancel:
      return {{1, "&Yes"}, {2, "&No"}, {3, "&Cancel"}};
    default:
      return {{1, "&OK"}};
  }
}

// A number is the button's place in the record, not in the row: with the first and third shown,
// the answers are 1 and 3. When the record shows none of its own, the buttons come from its kind.
// Labels in the record replace the standard ones for other kinds too.
std::vector<AlertButton> buttonsOf(const HVAlert& record) {
  std::vector<AlertButton> buttons;
  if (record.kind == kAlertOwnButtons) {
    constexpr const char* labels[] = {"&OK", "&Cancel", "&Help"};
    for (int i = 0; i < 3; ++i)
      if (record.buttons[i].shown) buttons.push_back({i + 1, labels[i]});
  }
  if (buttons.empty()) buttons = buttonsOfKind(record.kind);
  for (AlertButton& button : buttons)
    if (HSText label = record.buttons[button.number - 1].label) button.label = utf8Of(label);
  return buttons;
}

// The state of the check box goes both ways: the record gives the start and gets back what the
// alert was left with. Without a label of its own, a shown box gets the standard one.
int showRecord(HVAlert* record) {
  Alert alert{record->document, utf8Of(record->title), record->icon, utf8Of(record->message), "", buttonsOf(*record)};
  alert.beep = record->beep;
  if (record->checkBoxShown)
    alert.checkBoxLabel = record->checkBoxLabel ? utf8Of(record->checkBoxLabel) : kDoNotShowAgain;
  alert.checkBox = record->checkBox;
  const int answer = showAlert(alert);
  record->checkBox = alert.checkBox;
  return answer;
}

int showButtons(int32_t icon, const char* message, const char* button1, const char* button2, const char* button3,
                bool) {
  Alert alert{{}, "", icon, message};
  int number = 0;
  for (const char* label : {button1, button2, button3}) {
    // Counts absent labels too, so button3 answers 3 even when button2 is null.
    ++number;
    if (label) alert.buttons.push_back({number, label});
  }
  return showAlert(alert);
}

}  // namespace

bool canAsk() { return hasScreen() || gAnswerer != &gNoAnswers; }

// The order matters. QuietAlerts and a refused wait end the call with 0 and write nothing, and an
// Answerer comes before the screen. Standard error is reached only when there is no screen and the
// Answerer gave no answer.
int showAlert(Alert& alert) {
  if (QuietAlerts::count > 0) return 0;
  if (canAsk()) {
    // Held until the function returns, so the wait covers the whole time the dialog is open.
    const auto wait = beginWait(WaitFor::Dialog);
    if (wait->isRefused()) return 0;
    if (const std::optional<int> answer = gAnswerer->answerAlert(alert)) return *answer;
    if (hasScreen()) return showDialog(alert);
  }
  std::fprintf(stderr, "marqel-viewer: %s%s%s\n", alert.message.c_str(), alert.detail.empty() ? "" : " ",
               alert.detail.c_str());
  return 0;
}

void dropQuestionsAbout(HVDoc document) {
  // Walks a copy, since a response may lead to a change of the list. The response only ends the
  // dialog's loop; showDialog erases the entry and destroys the dialog once control is back there.
  for (const OpenQuestion& question : std::vector(gOpenQuestions))
    if (question.document == document) gtk_dialog_response(GTK_DIALOG(question.dialog), GTK_RESPONSE_NONE);
}

void showMessage(HVDoc document, int32_t icon, const std::string& message, const std::string& detail) {
  Alert alert{document, "", icon, message, detail, {{1, "&OK"}}};
  showAlert(alert);
}

void showError(HVDoc document, int32_t code, const std::string& what) {
  if (code == kErrorSaveCancelled || code == kErrorNeedsNoMessage) return;
  const std::string text = textOfError(code);
  // With what given, it becomes the message and the text of the error the detail below; otherwise
  // that text is the message itself.
  if (what.empty())
    showMessage(document, kAlertWrong, text);
  else
    showMessage(document, kAlertWrong, what, text);
}

bool startedByPerson(const std::function<void()>& work, HVDoc document, const std::string& what) {
  if (shielded(work)) return true;
  // Showing the error may fail in its turn. Shielded as well, that does not reach the caller, who
  // gets false either way.
  shielded([&] { showError(document, lastErrorCode(), what); });
  return false;
}

// Enters the alert functions in the host's table. They end in showAlert as well, so QuietAlerts
// and the Answerer apply to them too.
void provideAlerts() {
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::showButtonAlert, &showButtons>();
  view.provide<HavrView::showApplicationAlert, [](const char* message) { showMessage({}, kAlertCaution, message); }>();
  view.provide<HavrView::showDocumentAlert,
               [](HVDoc document, const char* message) { showMessage(document, kAlertCaution, message); }>();
  view.provide<HavrView::showAlert, &showRecord>();
  view.provide<HavrView::showKindAlert, [](int32_t icon, int32_t kind, const char* message, bool beep) {
    Alert alert{{}, "", icon, message, "", buttonsOfKind(kind)};
    alert.beep = beep;
    return showAlert(alert);
  }>();
  view.provide<HavrView::showErrorAlert, [](HVDoc document, int32_t code) { showError(document, code); }>();
}

}  // namespace viewer

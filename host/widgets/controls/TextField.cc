/*
 * Edits text or a number in a GTK entry, spin button, combo box or text view. text_ is the text
 * that counts, and the GTK editor may show a shortened copy of it. What the user types comes in
 * through typed(); text from the program or from a proposal goes out through showText(). commit()
 * compares text_ with committedText_, corrects or takes back numbers, and sends Changed only for a
 * real difference. For a combo box, the text and the selected entry follow each other, and
 * isMatching_ stops that from going round in circles.
 */
#include "host/widgets/controls/TextField.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <clocale>
#include <cmath>

#include "host/widgets/Window.h"

namespace viewer {
namespace {

// GTK lays out all of a text at every key. The field keeps the whole text until the user changes it.
constexpr size_t kLongestLine = 4000;
constexpr size_t kLongestText = 100000;

// Pango takes quadratic time to wrap a paragraph with hardly a blank in it, so the text is cut in such a one.
std::string shownLines(const std::string& text) {
  std::string shown = abridged(text, kLongestText);
  for (size_t start = 0, end; start < shown.size(); start = end + 1) {
    end = std::min(shown.find('\n', start), shown.size());
    const std::string paragraph = shown.substr(start, end - start);
    // A paragraph keeps the high limit only with more than one blank in 100 bytes: of 5000 bytes,
    // 51 must be blanks.
    const size_t limit =
        size_t(std::ranges::count(paragraph, ' ')) * 100 > paragraph.size() ? kLongestText : kLongestLine;
    // The shown text ends with the first paragraph that had to be cut; what comes after it is left
    // out.
    if (const std::string cut = abridged(paragraph, limit); cut != paragraph) return shown.substr(0, start) + cut;
  }
  return shown;
}

// Answers the text without blanks, and with the digits and the decimal point of any language as those of English.
std::string plainNumber(std::string_view text) {
  // "1 234,5" becomes "1234.5".
  std::string plain;
  for (const char* at = text.data(); at < text.data() + text.size(); at = g_utf8_next_char(at)) {
    const gunichar letter = g_utf8_get_char(at);
    if (const int digit = g_unichar_digit_value(letter); digit >= 0)
      plain += char('0' + digit);
    else if (letter == U',' || letter == U'٫')
      plain += '.';
    else if (!g_unichar_isspace(letter))
      plain.append(at, g_utf8_next_char(at) - at);
  }
  return plain;
}

bool isSpinKey(guint key) {
  return key == GDK_KEY_Up || key == GDK_KEY_Down || key == GDK_KEY_Page_Up || key == GDK_KEY_Page_Down ||
         key == GDK_KEY_KP_Up || key == GDK_KEY_KP_Down;
}

}  // namespace

TextField::TextField(Kind kind) : kind_(kind) {
  // A spin field has a format from the start, so the code for its arrows uses format_ without
  // asking.
  if (kind == Kind::Spin) format_.emplace();
}

// --- The text

std::string TextField::text() const { return text_; }

void TextField::setText(std::string text) {
  showText(std::move(text));
  // Text from the program counts as committed, so leaving the field afterwards sends nothing.
  committedText_ = text_;
  if (const auto number = parsed(text_)) number_ = *number;
  resetArrows();
}

void TextField::showText(std::string text) {
  text_ = std::move(text);
  selectMatchingEntry();
  if (editor_) showTextInEditor();
}

void TextField::showTextInEditor() {
  const Quiet quiet(*this);
  const std::string shown = kind_ == Kind::Lines ? shownLines(text_) : abridged(text_, kLongestLine);
  // Setting the same text again would lose the user's cursor and selection.
  if (shown == editorText()) return;
  if (kind_ == Kind::Lines) {
    GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(editor_));
    gtk_text_buffer_set_text(buffer, shown.c_str(), -1);
    GtkTextIter start;
    gtk_text_buffer_get_start_iter(buffer, &start);
    gtk_text_buffer_place_cursor(buffer, &start);
  } else {
    gtk_entry_set_text(GTK_ENTRY(editor_), shown.c_str());
    if (gtk_widget_is_focus(editor_)) gtk_editable_select_region(GTK_EDITABLE(editor_), 0, -1);
  }
}

std::string TextField::editorText() const {
  if (kind_ != Kind::Lines) return gtk_entry_get_text(GTK_ENTRY(editor_));
  gchar* all = nullptr;
  g_object_get(gtk_text_view_get_buffer(GTK_TEXT_VIEW(editor_)), "text", &all, nullptr);
  const std::string text = all;
  g_free(all);
  return text;
}

void TextField::setReadOnly(bool on) {
  isReadOnly_ = on;
  refresh(false);
}

void TextField::setMaxLength(int characters) { maxLength_ = std::max(0, characters); }

void TextField::select(int from, int to) {
  // Kept until update(), because the editor may not be built yet, and showing the text there would
  // undo a selection made earlier.
  pendingSelection_ = {from, to};
  refresh(false);
}

void TextField::type(std::string text) {
  if (!isEnabled() || isReadOnly_) return;
  showText(std::move(text));
  commit();
}

void TextField::commit() {
  // Return followed by leaving the field commits twice, but the second time finds nothing new.
  if (text_ == committedText_) return;
  if (format_) {
    const std::optional<double> entered = parsed(text_);
    const bool isCorrected = kind_ == Kind::Spin || kind_ == Kind::Combo;
    // With a range of 0 to 100, an entered 150 becomes 100 in a spin or combo box. In another
    // field the last committed text comes back.
    if (!entered || (!isCorrected && clamped(*entered) != *entered)) return showText(committedText_);
    // setNumber() overwrites committedText_, so the old text is copied first. If 100 was committed
    // and 150 is corrected to 100, nothing has changed and nothing is sent.
    const std::string before = committedText_;
    setNumber(clamped(*entered));
    if (text_ == before) return;
  }
  committedText_ = text_;
  send(WidgetEvent::Changed);
}

// --- Numbers

NumberFormat& TextField::format() {
  if (!format_) format_.emplace();
  return *format_;
}

// Infinity and NaN empty the field, and number_ keeps the last real number.
void TextField::setNumber(double number) { setText(std::isfinite(number) ? formatted(number) : ""); }

double TextField::number() const {
  const std::optional<double> shown = parsed(text_);
  // Text not yet committed is answered as if brought into the range, while a committed number is
  // answered as it stands.
  return !shown ? number_ : text_ == committedText_ ? *shown : clamped(*shown);
}

double TextField::clamped(double number) const {
  return format_ ? std::clamp(number, format_->minimum, std::max(format_->minimum, format_->maximum)) : number;
}

std::string TextField::formatted(double number) const {
  const NumberFormat format = format_.value_or(NumberFormat{});
  char digits[400];
  std::snprintf(digits, sizeof digits, "%.*f", format.decimals, number);
  std::string text = digits;
  if (format.decimals > 0) {
    // With two decimals "2.50" becomes "2.5". "3.00" becomes "3.", and the loop then takes off the
    // decimal point, whatever sign the locale uses for it.
    text.erase(text.find_last_not_of('0') + 1);
    while (!g_ascii_isdigit(text.back())) text.pop_back();
  }
  // A number such as -0.001 rounds to "-0.00", is shortened to "-0", and is shown as "0".
  return (text == "-0" ? "0" : text) + format.unit;
}

// The unit may follow.
std::optional<double> TextField::parsed(const std::string& text) const {
  if (text.size() > 400) return std::nullopt;
  const std::string digits = plainNumber(text);
  const size_t length = std::min(digits.find_first_not_of("+-.0123456789"), digits.size());
  const std::string front = digits.substr(0, length);
  char* end = nullptr;
  const double number = g_ascii_strtod(front.c_str(), &end);
  // What follows the number must be the beginning of the unit. With " pt", the texts "12", "12 p"
  // and "12pt" all give 12, but "12x" gives nothing. Blanks do not matter, as plainNumber() drops
  // them on both sides.
  if (front.empty() || *end || !plainNumber(format_ ? format_->unit : "").starts_with(digits.substr(length)))
    return std::nullopt;
  return number;
}

// The arrows only count steps from the number that is shown, so GTK never reads, corrects or rewrites the text.
void TextField::resetArrows() {
  if (kind_ != Kind::Spin || !editor_) return;
  const Quiet quiet(*this);
  const double from = parsed(text_).value_or(number_);
  // The adjustment stands at 0 and its limits are the steps that remain. From 10, in a range of 0
  // to 100 with step 5, they are -2 and 18.
  gtk_adjustment_configure(gtk_spin_button_get_adjustment(GTK_SPIN_BUTTON(editor_)), 0,
                           std::min(0.0, (format_->minimum - from) / format_->step),
                           std::max(0.0, (format_->maximum - from) / format_->step), 1, 10, 0);
}

void TextField::spun() {
  const double steps = gtk_spin_button_get_value(GTK_SPIN_BUTTON(editor_));
  // Being set back to 0 is no step by the user.
  if (steps == 0) return;
  // Two steps of 5 from 10 show 20. The text is then the new start, so the count must go back to 0
  // below.
  showText(formatted(clamped(parsed(text_).value_or(number_) + steps * format_->step)));
  resetArrows();
  // While an arrow is held, the commit waits for its release; the mouse wheel holds nothing and
  // commits at once.
  isHeld_ ? send(WidgetEvent::Editing) : commit();
}

// --- The proposals of a combo box

void TextField::selectMatchingEntry() {
  if (kind_ != Kind::Combo || isMatching_) return;
  Entry* match = nullptr;
  const std::optional<double> number = format_ ? parsed(text_) : std::nullopt;
  entries_.forEach([&](Entry& entry) {
    // The first entry with the same text or the same number wins, so "12,0" finds "12" in a field
    // for numbers.
    if (!match && !entry.isSeparator() && (entry.text() == text_ || (number && parsed(entry.text()) == number)))
      match = &entry;
  });
  isMatching_ = true;
  entries_.selectOnly(match);
  isMatching_ = false;
}

// An entry that the program selects is shown in the field.
void TextField::entriesChanged(EntryList::Change change) {
  if (change == EntryList::Change::Contents) return ListControl::entriesChanged(change);
  const Entry* entry = entries_.firstSelected();
  if (!entry || isMatching_) return;
  // Keeps setText() from searching for a match, which could select an earlier entry with the same
  // text instead of this one.
  isMatching_ = true;
  const std::optional<double> number = format_ ? parsed(entry->text()) : std::nullopt;
  number ? setNumber(*number) : setText(entry->text());
  isMatching_ = false;
}

void TextField::choose(Entry& entry) {
  if (!isEnabled()) return;
  showText(entry.text());
  commit();
}

void TextField::showModel(GtkTreeModel* model) {
  if (kind_ != Kind::Combo) return;
  GtkComboBox* combo = GTK_COMBO_BOX(gtk());
  gtk_combo_box_set_model(combo, model);
  // The column is -1 until it is first set, so later models leave it alone.
  if (gtk_combo_box_get_entry_text_column(combo) < 0) gtk_combo_box_set_entry_text_column(combo, kTextColumn);
}

void TextField::proposalChosen() {
  GtkTreeIter row;
  // Typing a text of one's own also sends "changed", but then no row is active and there is
  // nothing to choose.
  if (!gtk_combo_box_get_active_iter(GTK_COMBO_BOX(gtk()), &row)) return;
  if (Entry* entry = entryAt(gtk_combo_box_get_model(GTK_COMBO_BOX(gtk())), &row)) choose(*entry);
}

// --- GTK

GtkWidget* TextField::buildLines() {
  editor_ = gtk_text_view_new();
  // Tab moves on to the next control instead of being typed.
  g_object_set(editor_, "wrap-mode", GTK_WRAP_WORD_CHAR, "accepts-tab", FALSE, "left-margin", 4, "right-margin", 4,
               "pixels-above-lines", 2, nullptr);
  GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(editor_));
  listen<&TextField::typed>(buffer, "changed");
  listen<&TextField::insertingLines>(buffer, "insert-text");
  listen<&TextField::focusLeft>(editor_, "focus-out-event");
  GtkWidget* scroller = gtk_scrolled_window_new(nullptr, nullptr);
  // Lines wrap at the width of the field, so it only ever scrolls up and down.
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_scrolled_window_set_shadow_type(GTK_SCROLLED_WINDOW(scroller), GTK_SHADOW_IN);
  gtk_container_add(GTK_CONTAINER(scroller), editor_);
  gtk_widget_show(editor_);
  return scroller;
}

GtkWidget* TextField::build() {
  if (kind_ == Kind::Lines) return buildLines();
  GtkWidget* outer = nullptr;
  if (kind_ == Kind::Combo) {
    outer = gtk_combo_box_new_with_entry();
    editor_ = gtk_bin_get_child(GTK_BIN(outer));
    gtk_combo_box_set_row_separator_func(GTK_COMBO_BOX(outer), &isSeparator, nullptr, nullptr);
    GList onlyStop{editor_, nullptr, nullptr};  // for Tab; Alt+Down opens the list
    gtk_container_set_focus_chain(GTK_CONTAINER(outer), &onlyStop);
    listen<&TextField::proposalChosen>(outer, "changed");
  } else if (kind_ == Kind::Spin) {
    outer = editor_ = gtk_spin_button_new(nullptr, 0, 0);
    // TRUE tells GTK that the text is already shown. Without this and the "input" handler, the
    // spin button would write its count of steps over a text such as "12 pt".
    g_signal_connect(editor_, "output", G_CALLBACK(gtk_true), nullptr);
    g_signal_connect(editor_, "input", G_CALLBACK(+[](GtkSpinButton* spin, double* value, gpointer) {
                       *value = gtk_spin_button_get_value(spin);
                       return gint(TRUE);
                     }),
                     nullptr);
    listen<&TextField::spun>(editor_, "value-changed");
    listen<&TextField::buttonPressed>(editor_, "button-press-event");
    listen<&TextField::buttonReleased>(editor_, "button-release-event");
    listen<&TextField::keyPressed>(editor_, "key-press-event");
    listen<&TextField::keyReleased>(editor_, "key-release-event");
  } else {
    outer = editor_ = gtk_entry_new();
  }
  gtk_entry_set_visibility(GTK_ENTRY(editor_), kind_ != Kind::Password);
  // widthFor() relies on these two characters: it subtracts them from GTK's width to get that of
  // the frame.
  gtk_entry_set_width_chars(GTK_ENTRY(editor_), 2);
  listen<&TextField::typed>(editor_, "changed");
  listen<&TextField::inserting>(editor_, "insert-text");
  listen<&TextField::returnPressed>(editor_, "activate");
  listen<&TextField::focusLeft>(editor_, "focus-out-event");
  return outer;
}

void TextField::update() {
  showEntriesNow();
  showTextInEditor();
  resetArrows();
  g_object_set(editor_, "editable", gboolean(!isReadOnly_), nullptr);
  // The selection comes after the text, which would otherwise reset it, and is used only once.
  const auto selection = std::exchange(pendingSelection_, std::nullopt);
  if (!selection) return;
  if (kind_ != Kind::Lines)
    return gtk_editable_select_region(GTK_EDITABLE(editor_), selection->first, selection->second);
  GtkTextBuffer* buffer = gtk_text_view_get_buffer(GTK_TEXT_VIEW(editor_));
  GtkTextIter from, to;
  gtk_text_buffer_get_iter_at_offset(buffer, &from, selection->first);
  gtk_text_buffer_get_iter_at_offset(buffer, &to, selection->second);
  // The cursor goes to the end of the selection; an offset of -1 gives the end of the text.
  gtk_text_buffer_select_range(buffer, &to, &from);
}

int TextField::widthFor(int textWidth) {
  const int frame = kind_ == Kind::Lines ? 30 : Widget::measureWidths().least - 2 * characterWidth();
  return textWidth + std::max(frame, 12) + 2;
}

Widths TextField::measureWidths() {
  const int characters = kind_ == Kind::Lines ? 32 : format_ ? 6 : 20;
  return {widthFor(2 * characterWidth()), widthFor(characters * characterWidth())};
}

int TextField::measureHeight(int width) {
  if (kind_ != Kind::Lines) return std::max(Widget::measureHeight(width), controlHeight());
  // Four lines are the usual height, but one is enough when the placement sets a minimum. A line
  // height of 16 gives 78 or 24.
  return (placement().minHeight > 0 ? 1 : 4) * (lineHeight() + 2) + 6;
}

void TextField::typed() {
  // committedText_ stays as it was, so that commit() can tell that the user has changed something.
  text_ = editorText();
  selectMatchingEntry();
  resetArrows();
  send(WidgetEvent::Editing);
}

bool TextField::refuses(std::string_view inserted, int present) const {
  // Counts characters, not bytes. An insertion that is too long is refused whole: with a limit of
  // 5 and 4 present, pasting two adds neither.
  if (maxLength_ && present + g_utf8_strlen(inserted.data(), gssize(inserted.size())) > maxLength_) return true;
  // Letters of the unit pass as well, so that a number can be pasted with its unit; a sign or a
  // decimal point does not, unless the unit has it.
  return format_ && format_->takesOnlyDigits && !std::ranges::all_of(plainNumber(inserted), [&](char c) {
           return g_ascii_isdigit(c) || format_->unit.find(c) != std::string::npos;
         });
}

void TextField::inserting(const char* text, int length, int*) {
  // A negative length means that the text ends with a zero byte.
  if (refuses(length < 0 ? std::string_view(text) : std::string_view(text, size_t(length)),
              gtk_entry_get_text_length(GTK_ENTRY(editor_))))
    g_signal_stop_emission_by_name(editor_, "insert-text");
}

void TextField::insertingLines(GtkTextIter* place, const char* text, int length) {
  GtkTextBuffer* buffer = gtk_text_iter_get_buffer(place);
  if (refuses({text, size_t(length)}, gtk_text_buffer_get_char_count(buffer)))
    g_signal_stop_emission_by_name(buffer, "insert-text");
}

void TextField::returnPressed() {
  // The commit comes first, so that whoever handles Activated or the default button finds the
  // corrected number.
  commit();
  send(WidgetEvent::Activated);
  if (Window* window = ancestor<Window>()) window->pressDefaultButton();
}

gboolean TextField::focusLeft(GdkEventFocus*) {
  // The release of an arrow may never arrive once the focus is gone, so the hold ends here.
  isHeld_ = false;
  commit();
  return FALSE;
}

gboolean TextField::buttonPressed(GdkEventButton* event) {
  // The panel is the GDK window of the arrows; a press in the text is no hold.
  isHeld_ = event->window == GTK_SPIN_BUTTON(editor_)->panel;
  if (isHeld_) resetArrows();
  return FALSE;
}

gboolean TextField::buttonReleased(GdkEventButton*) {
  if (std::exchange(isHeld_, false)) commit();
  return isDying();
}

gboolean TextField::keyPressed(GdkEventKey* event) {
  // Any other key ends the hold, so letting it go commits nothing.
  isHeld_ = isSpinKey(event->keyval);
  if (isHeld_) resetArrows();
  return FALSE;
}

gboolean TextField::keyReleased(GdkEventKey*) { return buttonReleased(nullptr); }

}  // namespace viewer

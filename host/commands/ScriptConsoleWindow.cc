/*
 * Gives a window in which lines of script are typed and run on the active document, with the
 * console's output above them. While the object exists it is the place where the console prints:
 * the constructor hands print and clear to setConsoleWindow and the destructor withdraws them.
 * Closing only hides the window, so the text and the earlier lines last until GTK destroys the
 * widget, which also deletes the object.
 */
#include "host/commands/ScriptConsoleWindow.h"

#include <gdk/gdkkeysyms.h>
#include <gtk/gtk.h>

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/HavrView.h"
#include "host/core/Console.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Signals.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kMostLines = 10'000;       // a script that prints for ever shall not fill the memory
constexpr size_t kLongestLine = 10'000;  // one that prints all in a line shall not keep the window busy

// Answers the text that GTK can show: for it, a zero is no character.
std::string showable(std::string_view text) {
  std::string all;
  while (!text.empty()) {
    // Without a further line break find answers npos, and the minimum makes that the length of the
    // rest. For "ab\ncd" the first round takes 2 bytes and removes 3, the second takes the last 2.
    const size_t length = std::min(text.find('\n'), text.size());
    // A cut inside a UTF-8 character would leave text that GTK does not accept, so the cut moves
    // back to where the character begins. If one fills bytes 9998 to 10000, shown goes from 10000
    // to 9998 and the whole character is left out.
    size_t shown = std::min(length, kLongestLine);
    while (shown < length && (text[shown] & 0xC0) == 0x80) --shown;
    all += text.substr(0, shown);
    if (shown < length) all += "\u2026";
    if (length < text.size()) all += '\n';
    text.remove_prefix(std::min(length + 1, text.size()));
  }
  std::erase(all, '\0');
  return all;
}

class ScriptConsoleWindow {
 public:
  ScriptConsoleWindow() {
    window_ = gtk_window_new(GTK_WINDOW_TOPLEVEL);
    gtk_window_set_title(GTK_WINDOW(window_), "Script Console");
    gtk_window_set_default_size(GTK_WINDOW(window_), scaled(640), scaled(360));
    GtkWidget* column = gtk_vbox_new(FALSE, 0);
    gtk_container_add(GTK_CONTAINER(window_), column);
    gtk_box_pack_start(GTK_BOX(column), newOutput(), TRUE, TRUE, 0);
    gtk_box_pack_start(GTK_BOX(column), newInput(), FALSE, FALSE, 0);
    connect<&ScriptConsoleWindow::destroyed>(window_, "destroy", this);
    connect<&ScriptConsoleWindow::closeAsked>(window_, "delete-event", this);
    connect<&ScriptConsoleWindow::keyPressed>(window_, "key-press-event", this);
    // Comes after newOutput, since print and clear need the text view. Both hold this object's
    // address, so the destructor has to withdraw them.
    setConsoleWindow({[this](std::string_view text) { print(text); }, [this] { clear(); }});
    gtk_widget_grab_focus(input_);
    gtk_widget_show_all(window_);
  }
  ~ScriptConsoleWindow() { setConsoleWindow({}); }
  ScriptConsoleWindow(const ScriptConsoleWindow&) = delete;
  ScriptConsoleWindow& operator=(const ScriptConsoleWindow&) = delete;

  // Also brings back a window that was hidden, with all it showed.
  void present() { gtk_window_present(GTK_WINDOW(window_)); }

 private:
  GtkWidget* newOutput() {
    output_ = gtk_text_view_new();
    gtk_text_view_set_editable(GTK_TEXT_VIEW(output_), FALSE);
    gtk_text_view_set_cursor_visible(GTK_TEXT_VIEW(output_), FALSE);
    gtk_text_view_set_wrap_mode(GTK_TEXT_VIEW(output_), GTK_WRAP_WORD_CHAR);
    gtk_text_view_set_left_margin(GTK_TEXT_VIEW(output_), 6);
    useFixedFont(output_);
    GtkWidget* scroller = gtk_scrolled_window_new(nullptr, nullptr);
    gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_NEVER, GTK_POLICY_ALWAYS);
    gtk_container_add(GTK_CONTAINER(scroller), output_);
    return scroller;
  }

  // The window is only hidden: what it shows is there again when it opens the next time.
  gboolean closeAsked(GdkEvent*) { return gtk_widget_hide_on_delete(window_); }
  // Escape hides the window, and the TRUE from GTK ends the event there. Other keys go on to the
  // input.
  gboolean keyPressed(GdkEventKey* event) {
    return event->keyval == GDK_KEY_Escape && gtk_widget_hide_on_delete(window_);
  }

  GtkWidget* newInput() {
    GtkWidget* row = gtk_hbox_new(FALSE, 6);
    gtk_container_set_border_width(GTK_CONTAINER(row), 4);
    input_ = gtk_entry_new();
    useFixedFont(input_);
    connect<&ScriptConsoleWindow::run>(input_, "activate", this);
    connect<&ScriptConsoleWindow::typed>(input_, "key-press-event", this);
    gtk_box_pack_start(GTK_BOX(row), gtk_label_new("Run:"), FALSE, FALSE, 4);
    gtk_box_pack_start(GTK_BOX(row), input_, TRUE, TRUE, 0);
    return row;
  }

  static void useFixedFont(GtkWidget* widget) {
    PangoFontDescription* const font = pango_font_description_from_string("monospace");
    const PangoFontDescription* const usual = pango_context_get_font_description(textContext());
    // Only the family is fixed; the size follows the font used elsewhere in the window. GTK copies
    // the description, so it is freed here.
    pango_font_description_set_size(font, pango_font_description_get_size(usual));
    gtk_widget_modify_font(widget, font);
    pango_font_description_free(font);
  }

  void run() {
    // A copy, because the text belongs to the entry and is gone once the entry is cleared.
    const std::string line = gtk_entry_get_text(GTK_ENTRY(input_));
    if (line.empty()) return;
    gtk_entry_set_text(GTK_ENTRY(input_), "");
    // The same line run twice in a row is kept once. Afterwards recalled_ stands behind the last
    // line, so the next Up brings back the newest.
    if (lines_.empty() || lines_.back() != line) lines_.push_back(line);
    recalled_ = lines_.size();
    // Printed before the script runs, so that its output comes below the line that caused it.
    print("> " + line + '\n');
    const HVDoc document = activeDocument();
    const ScriptReport report = runTrustedScript(
        TrustedEvent::kConsole, document ? HavrView::modelDocumentOf(document) : PDDoc(), line, "console");
    if (!report.text.empty()) printLine(report.text);
  }

  // The arrow keys bring earlier lines back.
  gboolean typed(GdkEventKey* event) {
    // With 2 lines kept, Up goes from 2 to 1 to 0 and stays there; Down leads back to 2, where the
    // entry is empty. At either end the key is still taken, or GTK would use it to move the focus.
    if (event->keyval == GDK_KEY_Up && recalled_ > 0)
      --recalled_;
    else if (event->keyval == GDK_KEY_Down && recalled_ < lines_.size())
      ++recalled_;
    else
      return event->keyval == GDK_KEY_Up || event->keyval == GDK_KEY_Down;
    gtk_entry_set_text(GTK_ENTRY(input_), recalled_ < lines_.size() ? lines_[recalled_].c_str() : "");
    gtk_editable_set_position(GTK_EDITABLE(input_), -1);
    return TRUE;
  }

  GtkTextBuffer* buffer() const { return gtk_text_view_get_buffer(GTK_TEXT_VIEW(output_)); }

  void print(std::string_view text) {
    const std::string shown = showable(text);
    GtkTextIter end;
    gtk_text_buffer_get_end_iter(buffer(), &end);
    gtk_text_buffer_insert(buffer(), &end, shown.data(), int(shown.size()));
    if (const int extra = gtk_text_buffer_get_line_count(buffer()) - kMostLines; extra > 0) {
      GtkTextIter begin, kept;
      gtk_text_buffer_get_start_iter(buffer(), &begin);
      gtk_text_buffer_get_iter_at_line(buffer(), &kept, extra);
      gtk_text_buffer_delete(buffer(), &begin, &kept);
    }
    // Fetched again, because a deletion makes earlier iterators invalid. The cursor moves to the
    // end so that the view can scroll to its mark.
    gtk_text_buffer_get_end_iter(buffer(), &end);
    gtk_text_buffer_place_cursor(buffer(), &end);
    gtk_text_view_scroll_mark_onscreen(GTK_TEXT_VIEW(output_), gtk_text_buffer_get_insert(buffer()));
  }

  void clear() { gtk_text_buffer_set_text(buffer(), "", 0); }
  void destroyed();

  GtkWidget* window_;
  GtkWidget* output_ = nullptr;
  GtkWidget* input_ = nullptr;
  std::vector<std::string> lines_;
  size_t recalled_ = 0;  // an index into them; their number for the line that is being written
};

std::unique_ptr<ScriptConsoleWindow> gConsole;

// Deletes the object whose method this is, so nothing may use a member afterwards. The next
// openScriptConsole makes a new one.
void ScriptConsoleWindow::destroyed() { gConsole.reset(); }

}  // namespace

void openScriptConsole() {
  if (gConsole)
    gConsole->present();
  else
    gConsole = std::make_unique<ScriptConsoleWindow>();
}

}  // namespace viewer

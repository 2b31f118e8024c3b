// Typing at the text cursor, for the tool "TextEdits". Keys go through the desktop's input method, so that dead keys
// and composed characters work, and the finished characters go to the key procedures of plug-ins.
//
// The first of them opens a note, which takes the keyboard. So what a method composes waits until it has nothing
// unfinished, and shows at the cursor meanwhile.
//
// The Menu key for the page's text is answered here too.
#pragma once

#include <gtk/gtk.h>

#include <string>

#include "host/api/HavrView.h"
#include "host/widgets/InputMethods.h"

namespace viewer {

class PageArea;
class TextCursor;

// Whether letters that are typed while this tool is active correct the text of the page. They then press no button,
// also while there is no text cursor.
bool correctsTextByTyping(HVTool* tool);
// What is being composed on the pages of the document becomes text now. Call this before anything that looks at its
// comments, or chooses a tool.
void finishComposing(HVDoc document);

class PageTyping {
 public:
  PageTyping(PageArea& area, GtkWidget* canvas);
  ~PageTyping();
  PageTyping(const PageTyping&) = delete;
  PageTyping& operator=(const PageTyping&) = delete;

  void finish();  // what is being composed becomes text
  void drop();    // it is lost
  void paint(cairo_t* cairo) const;

 private:
  TextCursor* cursor() const;  // null unless it has the keyboard
  bool takesText() const;
  void listen();
  bool filter(GdkEventKey* event);
  bool showMenu();

  gboolean pressed(GdkEventKey* event);
  gboolean released(GdkEventKey* event);
  gboolean clicked(GdkEventButton* event);
  gboolean focusChanged(GdkEventFocus* event);
  void committed(gchar* text);
  void unfinishedChanged();
  bool isComposing() const { return !finished_.empty() || !unfinished_.text.empty(); }
  void handOverWhenDone();
  void handOver();
  void clear();
  void focusLost();
  void showComposed();

  PageArea& area_;
  GtkWidget* const canvas_;
  GtkIMContext* const inputMethod_;
  bool isListening_ = false;  // the input method knows that the keyboard is ours
  std::string finished_;      // by the input method, and not handed over yet
  UnfinishedText unfinished_;
  bool wasUnfinished_ = false;  // since something was handed over
  HVDoc typedIn_;               // which knows that somebody types there
  guint handOver_ = 0, focusCheck_ = 0;
};

}  // namespace viewer

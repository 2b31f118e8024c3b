// Typing at the text cursor, for the tool "TextEdits". Keys go through the desktop's input method, so that dead keys
// and composed characters work, and the finished characters go to the key procedures of plug-ins.
//
// The Menu key for the page's text is answered here too.
#pragma once

#include <gtk/gtk.h>

#include "host/api/HavrView.h"

namespace viewer {

class PageArea;
class TextCursor;

// Whether letters that are typed while this tool is active correct the text of the page. They then press no button,
// also while there is no text cursor.
bool correctsTextByTyping(HVTool* tool);

class PageTyping {
 public:
  PageTyping(PageArea& area, GtkWidget* canvas);
  ~PageTyping();
  PageTyping(const PageTyping&) = delete;
  PageTyping& operator=(const PageTyping&) = delete;

 private:
  TextCursor* cursor() const;  // null unless it has the keyboard
  bool takesText() const;
  bool filter(GdkEventKey* event);
  bool showMenu();

  gboolean pressed(GdkEventKey* event);
  gboolean released(GdkEventKey* event);
  gboolean clicked(GdkEventButton* event);
  gboolean focusChanged(GdkEventFocus* event);
  void committed(gchar* text);

  PageArea& area_;
  GtkWidget* const canvas_;
  GtkIMContext* const inputMethod_;
  bool isListening_ = false;  // the input method knows that the keyboard is ours
};

}  // namespace viewer

// One window of the viewer: menus, toolbars, the pages of a document or none, and a line for messages.
#pragma once

#include <gtk/gtk.h>

#include <memory>
#include <string>
#include <vector>

#include "host/view/howto/HowToPanel.h"
#include "host/view/menus/ToolbarWidgets.h"
#include "host/view/page/PageArea.h"
#include "host/view/panels/PanelArea.h"
#include "host/view/window/FindBar.h"
#include "host/view/window/MessageBar.h"
#include "host/view/window/StatusLine.h"
#include "host/view/window/Windows.h"

namespace viewer {

class EditControl;
class PropertiesBar;

class DocumentWindow {
 public:
  DocumentWindow();  // appears with the first `show`
  ~DocumentWindow();
  DocumentWindow(const DocumentWindow&) = delete;
  DocumentWindow& operator=(const DocumentWindow&) = delete;

  HVWindow handle() { return &record_; }
  GtkWindow* widget() const { return GTK_WINDOW(record_.widget); }
  HVDoc document() const { return document_; }  // null for an empty window
  void show(ShownDocument* document);
  void becomeActive();  // the person works in it
  void mousePressed();  // somewhere in the window, which has not dealt with that yet
  bool wasActiveAfter(const DocumentWindow& other) const { return activityOrder_ > other.activityOrder_; }

  void showInStatusLine(const std::string& text, bool isError);
  void showMeasures(const std::string& text) { status_.showMeasures(text); }
  PageArea& pages() { return *pages_; }
  ProgressLine& progress() { return status_.progress(); }
  bool isFullScreen() const { return isFullScreen_; }
  void setFullScreen(bool on);  // only with a document
  void keepSize() const;        // for the windows that open after this one
  void openFindBar(FindIn where) { findBar_.open(document_, where); }
  void showPanel();  // the one that its document shows now
  void editPageNumber() { gtk_widget_grab_focus(pageEntry_); }

  bool isTypingText() const;
  bool typeIntoText(char key, uint16_t modifiers);  // false: the text has no use for the key

  // Brings title, menus, buttons and fields up to date.
  void refresh();

 private:
  void takeSize();
  void keepStatusFromCaret();
  GtkWidget* newPageField();
  GtkWidget* newZoomField();
  void refreshTitle();
  void refreshMenuBar();
  void refreshToolbars();
  void refreshFields();
  void pageEntered();
  void zoomChosen();
  void zoomTyped();
  gboolean closed(GdkEventAny* event);
  gboolean typed(GdkEventKey* event);
  void useKey(GdkEventKey* event);
  gboolean pagesTouched(GdkEvent* event);
  bool isRestOfWord(const GdkEventKey& event);
  void keepLetter(guint keyval, char key);
  void forgetLetter();
  void pressButtonOfLetter();
  void refuseText();
  EditControl* edit() const;      // on the page, or null
  bool isTypingInWidget() const;  // a note or a field
  bool offerToText(GdkEventKey* event);
  gboolean focused(GdkEventFocus* event);
  void dropped(GdkDragContext* context, gint x, gint y, GtkSelectionData* data, guint info, guint time);

  HVWindowRec record_;
  HVDoc document_;
  GtkWidget* menuBox_;
  GtkWidget* toolbarBox_;
  GtkWidget* openButton_;  // in the empty window
  GtkWidget* welcome_;
  GtkWidget* pageEntry_ = nullptr;
  GtkWidget* pageCount_ = nullptr;
  GtkWidget* zoom_ = nullptr;
  std::unique_ptr<PageArea> pages_;
  std::unique_ptr<PropertiesBar> propertiesBar_;
  std::unique_ptr<PanelArea> panel_;
  FindBar findBar_{[this] { pages_->takeFocus(); }};
  MessageBar messageBar_;
  HowToPanel howTo_;
  StatusLine status_;
  std::vector<HVMenuItem> shownMenus_;
  std::vector<std::unique_ptr<ToolbarWidget>> toolbars_;
  uint64_t activityOrder_ = 0;
  struct {
    guint keyval = 0;
    guint32 until = 0;  // then the next letter begins something new
    size_t notes = SIZE_MAX;
  } lostLetter_;             // the last one that no text has taken, or a double click with so many notes open
  size_t notesAtPress_ = 0;  // of a mouse button
  struct {
    guint keyval = 0;
    char key = 0;
    int times = 0;
    guint timer = 0;
  } letter_;  // the last key, if it has a button and may yet begin a word
  bool isRefreshing_ = false;
  bool isFullScreen_ = false;
};

}  // namespace viewer

// The rows of a panel on the screen, with their scroll bar, mouse and keyboard.
//
// Only the rows that can be seen have views, and the one that is being typed into. The others have an estimated height,
// or the one that they had last. Positions are counted from a row on the screen, so that nothing jumps there when rows
// come, go or change their height elsewhere.
#pragma once

#include <gtk/gtk.h>

#include <map>
#include <memory>
#include <optional>

#include "host/view/menus/MenuWidgets.h"
#include "host/view/panels/Panel.h"
#include "host/widgets/Box.h"

namespace viewer {

class PanelList final : public Panel::Display, public std::enable_shared_from_this<PanelList> {
 public:
  explicit PanelList(std::shared_ptr<Panel> panel);
  ~PanelList();
  PanelList(const PanelList&) = delete;
  PanelList& operator=(const PanelList&) = delete;
  // Takes the list off the screen. A call of the plug-in may lead here, so the object itself lasts until that has
  // returned.
  void close();

  GtkWidget* widget() const { return widget_; }
  const std::shared_ptr<Panel>& panel() const { return panel_; }
  size_t viewCount() const { return rows_.size(); }
  void update();  // now; otherwise it runs before the next repaint

  void takeFocus() override;
  bool hasFocus() const override;
  bool useKey(const GdkEventKey& event);  // while the list itself has the keyboard
  void followCaret();                     // after a key was typed into an editor
  void showMenu(HVPanelMenu which, const MenuPlace& place);

 private:
  struct Row {
    WidgetPtr<Box> view;
    int64_t y = 0;  // on the screen
    bool isPlaced = false;
  };
  struct Anchor {
    HVPanelItem item;
    int64_t y = 0;
  };

  void rowsChanged() override;
  void rowWillGo(HVPanelItem item) override { detach(item); }
  bool hasView(HVPanelItem item) const override { return rows_.contains(item); }
  void reveal(HVPanelItem item) override;

  // Rows and their places.
  int width() const;
  int height() const;
  void attach(HVPanelItem item);
  void detach(HVPanelItem item);
  void measure(HVPanelItem item);
  Anchor anchorOnScreen();
  Anchor anchorToReveal(HVPanelItem item, const Anchor& present);
  void settleOn(const Anchor& anchor);
  void fillScreen(const Anchor& anchor);
  void dropUnseen();
  void placeRows();
  void updateScrollBar();
  void scrollBy(int64_t distance);
  GtkTextView* editor() const;  // the one in a row that has the keyboard, or null
  void putCaretAt(const GdkPoint& click);
  void scrollToCaret();
  void describeCursorRow();

  // Events.
  void resized(GtkAllocation* place);
  void scrolled();
  gboolean paintBelowRows(GdkEventExpose* event);
  gboolean paintAboveRows(GdkEventExpose* event);
  gboolean wheelTurned(GdkEventScroll* event);
  gboolean pressedBesideRows(GdkEventButton* event);
  gboolean focusChanged(GdkEventFocus* event);
  void focusEntered(GtkWidget* child);
  void rowClicked(HVPanelItem item, const Click& click);
  const PanelItem* cursorRow();
  const PanelItem* rowFor(guint key, Panel::Choice choice);
  void showMenuAtCursor();

  const std::shared_ptr<Panel> panel_;
  GtkWidget* widget_;
  GtkWidget* canvas_;
  GtkAdjustment* adjustment_;
  std::map<HVPanelItem, Row> rows_;
  int64_t top_ = 0;  // of the screen, in the whole list
  HVPanelItem toReveal_;
  std::pair<int, int> size_;  // at the last update
  std::optional<GdkPoint> clickIntoText_;
  guint updateSource_ = 0;
  bool showsKeyboard_ = false;
  bool hidesCursor_ = false;  // since a click beside the rows
  bool isUpdating_ = false, isClosed_ = false, staysAtEnd_ = false, followsCaret_ = false;
};

}  // namespace viewer

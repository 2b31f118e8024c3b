// The panel of one document, without a widget: its items, and what a person's clicks and keys do to them.
//
// It tells the plug-in's handler of every change. Any such call may add and remove items, so that they are held by
// their handles here. A PanelList shows it.
#pragma once

#include <vector>

#include "host/core/Errors.h"
#include "host/view/panels/ItemTree.h"

namespace viewer {

class Panel {
 public:
  // Whoever shows the panel.
  class Display {
   public:
    virtual void rowsChanged() = 0;
    virtual void rowWillGo(HVPanelItem item) = 0;
    virtual bool hasView(HVPanelItem item) const = 0;
    virtual void reveal(HVPanelItem item) = 0;
    virtual void takeFocus() = 0;
    virtual bool hasFocus() const = 0;  // the list, or an editor in it

   protected:
    ~Display() = default;
  };

  enum class Choice {
    kAlone,     // this row and no other
    kToggle,    // this row as well, or no more
    kRange,     // from the row chosen last to this one
    kAddRange,  // those as well
    kPass,      // the keys go on from this row; the selection stays
  };

  Panel(HVDoc document, const HVPanelHandler& handler);
  Panel(const Panel&) = delete;
  Panel& operator=(const Panel&) = delete;

  HVPanelView handle() const { return {serial_, serial_}; }
  HVDoc document() const { return document_; }
  const HVPanelHandler& handler() const { return handler_; }
  ItemTree& items() { return items_; }
  PanelItem& item(HVPanelItem handle);  // raises for a stale one

  // Calls a procedure of the handler, if there is one; a failure ends here.
  template <class Result, class... Parameters, class... Arguments>
  Result ask(Result (*procedure)(HVPanelView, Parameters...), Arguments... arguments) const {
    const HVPanelView self = handle();
    if constexpr (std::is_void_v<Result>) {
      if (procedure) shielded([&] { procedure(self, arguments...); });
    } else {
      Result answer{};
      if (procedure) shielded([&] { answer = procedure(self, arguments...); });
      return answer;
    }
  }

  // --- For the plug-in -----------------------------------------------------------------------------
  HVPanelItem insert(HVPanelItemType position, HVPanelItem relative);
  void remove(HVPanelItem item);  // null: all
  void setFlag(HVPanelItem item, HVPanelItemState state, bool value);
  void layOut(HVPanelItem item);  // null: all
  void reveal(HVPanelItem item);
  void suspend() { suspensions_++; }
  void resume();

  // --- For the display -----------------------------------------------------------------------------
  Display* display() const { return display_; }
  void setDisplay(Display* display) { display_ = display; }
  bool isSuspended() const { return suspensions_ > 0; }
  void estimateHeights();  // of the rows that are new or have changed, and have no view

  HVPanelItem cursor() const { return cursor_; }  // the row that keys act on; may be stale
  void choose(HVPanelItem item, Choice choice);
  void selectAll();  // also the rows under closed ones
  void selectNone();
  bool canOpen(HVPanelItem item);
  void deleteSelection();

  void* clientData = nullptr;
  bool isShown = false;

 private:
  void changed();
  void removeLeaf(HVPanelItem handle);
  void moveCursorOff(const PanelItem& item);
  std::vector<HVPanelItem> rowsBetween(const PanelItem& one, const PanelItem& other) const;
  void select(const std::vector<HVPanelItem>& chosen, bool keepsOthers);

  const uint32_t serial_;
  const HVDoc document_;
  const HVPanelHandler& handler_;
  ItemTree items_;
  Display* display_ = nullptr;
  int suspensions_ = 0;
  std::vector<HVPanelItem> unestimated_;
  bool allUnestimated_ = false;
  HVPanelItem cursor_, rangeStart_;
  bool hasLostCursor_ = true;  // its row has gone, or there was none yet
};

}  // namespace viewer

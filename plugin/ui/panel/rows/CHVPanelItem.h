// One row of the comments list. It is the client data of its item in the host's panel, and ends with that item.
//
// A row has views only while it is on the screen: init() builds them inside the view that the host attaches, and
// willDetach() lets them go. All that fills the views does nothing while there are none.
#pragma once

#include <map>
#include <memory>

#include "host/api/viewer/Panels.h"
#include "plugin/ui/framework/views/CHVBaseView.h"
#include "plugin/ui/panel/CommentOrder.h"

class CHVAnnotPanelHandler;
class CHVPanelAnnotItem;

class CHVPanelItem {
 public:
  enum Type { kAnnot, kText, kProperty, kState, kStatus, kSort };
  using CommentRows = std::multimap<CommentPlace, CHVPanelAnnotItem*>;

  explicit CHVPanelItem(CHVAnnotPanelHandler& handler) : handler_(handler) {}
  virtual ~CHVPanelItem() = default;
  CHVPanelItem(const CHVPanelItem&) = delete;
  CHVPanelItem& operator=(const CHVPanelItem&) = delete;

  // The row of a comment or of a review state; null when it has none.
  static CHVPanelItem* of(CPDAnnot* annot);
  // Makes the row's item; from then on the host's panel owns the row.
  void insert(HVPanelItemType position, CHVPanelItem* relative);

  virtual Type getType() const = 0;
  bool isNotice() const { return getType() == kProperty; }  // about the whole list: nobody works with it
  virtual CPDAnnot* getData() const { return nullptr; }     // the comment or review state that it shows
  HVPanelItem item() const { return item_; }
  CHVPanelItem* parent() const { return parent_; }
  CHVPanelItem* firstChild() const;
  CHVPanelItem* nextSibling() const;
  CommentRows& commentRows() { return commentRows_; }  // those of its children that are comments, in their order

  bool isOpen() const;
  bool isSelected() const;
  void setOpen(bool open);
  void setSelected(bool selected);
  virtual bool canOpen() const { return firstChild(); }
  virtual void execute() { setOpen(canOpen() && !isOpen()); }  // a double click, or Return

  void attach(HVView view);
  virtual void willDetach() = 0;
  virtual void refresh() = 0;
  virtual void openStateChanged() {}
  virtual void selectedStateChanged() {}
  virtual void childrenChanged() {}  // rows came or went, perhaps below this one

  // Gives the view one width with those of the row's siblings that join the same column.
  void alignWithSiblings(HSAtom column, const CHVBaseView& view) const;
  int32_t depth() const;

 protected:
  virtual void init(HVView view) = 0;
  virtual void didAttach() {}

  HVPanelView panel() const;

  CHVAnnotPanelHandler& handler_;

 private:
  struct DestroyWidthGroup {
    void operator()(HVWidthGroup group) const { HavrViewUserInterface::destroyWidthGroup(group); }
  };
  using CHVMaxWidthGroupMax = std::unique_ptr<HVWidthGroupRec, DestroyWidthGroup>;

  HVPanelItem item_;
  CHVPanelItem* parent_ = nullptr;
  CommentRows commentRows_;
  std::map<HSAtom, CHVMaxWidthGroupMax> columns_;  // of its children
};

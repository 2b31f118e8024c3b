// The rows of one line of text: headers of groups, and notices about the whole list.
#pragma once

#include "plugin/ui/panel/rows/CHVPanelItem.h"

// Holds the views and the look shared by the kinds of row derived from it. These pass their brush
// and font up and add the value they stand for, while the handler supplies the text.
class CHVPanelTextItem : public CHVPanelItem {
 public:
  CHVPanelTextItem(CHVAnnotPanelHandler& handler, HVBrush background, HVFontFlags font);
  ~CHVPanelTextItem() override;

  Type getType() const override { return kText; }
  void refresh() override;
  void openStateChanged() override { refresh(); }
  void selectedStateChanged() override;
  void willDetach() override;

 private:
  struct Views;
  void init(HVView view) override;

  const HVBrush background_;
  const HVFontFlags font_;
  // Null before init and after willDetach.
  std::unique_ptr<Views> views_;
};

class CHVPanelSortItem final : public CHVPanelTextItem {
 public:
  CHVPanelSortItem(CHVAnnotPanelHandler& handler, CommentGroup group)
      : CHVPanelTextItem(handler, kBrushHeader, kFontHeading), group_(std::move(group)) {}

  Type getType() const override { return kSort; }
  // The reference is good only as long as the row lives.
  const CommentGroup& group() const { return group_; }

 private:
  // Fixed at construction: a row stands for one group as long as it lives.
  const CommentGroup group_;
};

class CHVPanelPropertyItem final : public CHVPanelTextItem {
 public:
  CHVPanelPropertyItem(CHVAnnotPanelHandler& handler, CEStr value, HVBrush background)
      : CHVPanelTextItem(handler, background, kFontPlain), value_(std::move(value)) {}

  Type getType() const override { return kProperty; }
  const CEStr& value() const { return value_; }

 private:
  const CEStr value_;
};

// The views that all kinds of row are built from.
#pragma once

#include "plugin/core/text/CEStr.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/StaticViews.h"

class CHVPanelItem;

// Makes the wrapper's view. Clicks on it go on to the parent, and so to the row, which they select.
void CreateFwded(const CHVBaseView& parent, CHVTableContainerView& table, uint32_t columns);
void CreateFwded(const CHVBaseView& parent, CHVStaticIconView& icon);
void CreateFwded(const CHVBaseView& parent, CHVStaticTextView& text, HVFontFlags font = kFontPlain);
void CreateFwded(const CHVBaseView& parent, CHVRichStaticTextView& text, int16_t lines);  // 0: all lines

void setText(const CHVStaticTextView& view, const CEStr& text);

// The outer part of a row: indented by its depth, with a line below it, or a frame while it is selected.
class RowFrame {
 public:
  // The row's own views go into line().
  void create(HVView attached, const CHVPanelItem& row, int32_t padding);
  const CHVTableContainerView& line() const { return line_; }

  void setBackground(HVBrush brush) const { frame_.SetBackgroundBrush(brush); }
  void setEdges(bool isSelected, bool hasLine = true);

 private:
  CHVTableContainerView outer_, frame_, line_;
  int32_t padding_ = 0;              // above and below
  int32_t side_ = -1, bottom_ = -1;  // as thick as the border is
};

// Opens and closes its row. The click also selects the row.
class OpenTriangle {
 public:
  void create(const CHVBaseView& parent, CHVPanelItem& row);
  void refresh() const;

 private:
  static void OpenTriAutoProc(HVView view, void* row);

  CHVStaticIconView icon_;
  const CHVPanelItem* row_ = nullptr;
};

/*
 * Makes the nested views of a row and keeps its border and its triangle up to date. A row has
 * three tables, one in the other: the outer one indents, the middle one carries border and
 * background, and the inner one takes the row's own views. Static views made by CreateFwded hand
 * their clicks to the parent; OpenTriangle then puts its own click handler over that. In both
 * classes create must run before the other methods.
 */
#include "plugin/ui/panel/rows/RowViews.h"

#include <algorithm>

#include "plugin/core/text/CHSText.h"
#include "plugin/ui/panel/rows/CHVPanelItem.h"
#include "plugin/viewer/IconBundles.h"

namespace {

constexpr int32_t kIndentation = 24;
constexpr int32_t kDeepestIndentation = 8;
constexpr int32_t kFrameWidth = 2;
constexpr int32_t kGap = 6;
constexpr int32_t kFrameColor = 5;
constexpr int32_t kHandCursor = 1100;

void ForwardClickProc(HVView view, void*) { HVBaseView::forwardClickToParent(view); }
void ForwardRightClickProc(HVView view, void*) { HVBaseView::forwardRightClickToParent(view); }

template <class Wrapper>
void bindFwded(Wrapper& wrapper, HVView view) {
  wrapper.SetHVBaseView(view);
  wrapper.SetClickProc(&ForwardClickProc);
  // A double click is passed on as a plain click.
  wrapper.SetDoubleClickProc(&ForwardClickProc);
  wrapper.SetRightClickProc(&ForwardRightClickProc);
}

void createTable(HVView parent, CHVTableContainerView& table, uint32_t columns) {
  table.SetHVBaseView(HVTableContainerView::create(parent, 0, 0));
  table.SetForwardClicksToParent(true);
  table.SetNumColumns(columns);
  table.SetGutters(kGap, 0);
}

}  // namespace

void CreateFwded(const CHVBaseView& parent, CHVTableContainerView& table, uint32_t columns) {
  createTable(parent.view(), table, columns);
}

void CreateFwded(const CHVBaseView& parent, CHVStaticIconView& icon) {
  bindFwded(icon, HVStaticIconView::create(parent.view(), 0));
}

void CreateFwded(const CHVBaseView& parent, CHVStaticTextView& text, HVFontFlags font) {
  bindFwded(text, HVStaticTextView::create(parent.view(), 0));
  text.SetFontFlags(font);
}

void CreateFwded(const CHVBaseView& parent, CHVRichStaticTextView& text, int16_t lines) {
  bindFwded(text, HVRichStaticTextView::create(parent.view(), 0, lines, 0, 0));
  text.SetFontFlags(kFontContents);
}

void setText(const CHVStaticTextView& view, const CEStr& text) { view.SetText(CHSText(text.utf16()).get()); }

// --- RowFrame ------------------------------------------------------------------------------------------

void RowFrame::create(HVView attached, const CHVPanelItem& row, int32_t padding) {
  createTable(attached, outer_, 1);
  // A row at depth 3 is indented by 72; from depth 8 on it stays at 192, so that deep rows keep
  // some width.
  outer_.SetGlobalOffsets({.left = kIndentation * std::min(row.depth(), kDeepestIndentation)});
  CreateFwded(outer_, frame_, 1);
  frame_.SetBorderColor(HavrViewUserInterface::interfaceColor(kFrameColor));
  if (row.getType() != CHVPanelItem::kState) frame_.SetCursor(HavrView::standardCursor(kHandCursor));
  CreateFwded(frame_, line_, kOneLine);
  line_.SetVAlign(kAlignCentre);
  for (const CHVTableContainerView* each : {&outer_, &frame_, &line_}) each->SetExpandAndPadHorizontally(true);
  padding_ = padding;
}

// The padding gives what the border takes, so that nothing moves when a row is selected.
void RowFrame::setEdges(bool isSelected, bool hasLine) {
  const int32_t side = isSelected ? kFrameWidth : 0;
  const int32_t bottom = isSelected ? kFrameWidth : hasLine;
  // Both fields start at -1, which no border has, so the first call gets through.
  if (side == side_ && bottom == bottom_) return;
  side_ = side;
  bottom_ = bottom;
  frame_.SetBorderThicknesses(side, side, side, bottom);
  // With a padding of 4, a selected row has a border of 2 all round and offsets of 4, 2, 4, 2.
  // Unselected with a line, the border is 0, 0, 0, 1 and the offsets are 6, 4, 6, 3. Each pair
  // adds up to 6 or 4.
  line_.SetGlobalOffsets({kGap - side, padding_ - side, kGap - side, padding_ - bottom});
}

// --- OpenTriangle --------------------------------------------------------------------------------------

void OpenTriangle::create(const CHVBaseView& parent, CHVPanelItem& row) {
  row_ = &row;
  CreateFwded(parent, icon_);
  // These must come after CreateFwded, which sets procs that merely forward. Right clicks still
  // just go to the parent.
  icon_.SetClickProc(&OpenTriAutoProc);
  icon_.SetClickData(&row);
  icon_.SetDoubleClickProc(&OpenTriAutoProc);
  icon_.SetDoubleClickData(&row);
}

void OpenTriangle::refresh() const {
  const char* const name = row_->isOpen() ? "C_CollapseWidget_N.png" : "C_ExpandWidget_N.png";
  icon_.SetIcon(miGetIconBundle6FromName(name));
  icon_.Show(row_->canOpen());
}

void OpenTriangle::OpenTriAutoProc(HVView view, void* data) {
  // The parent gets the click first, so the row is selected before it opens or closes.
  HVBaseView::forwardClickToParent(view);
  auto& row = *static_cast<CHVPanelItem*>(data);
  row.setOpen(!row.isOpen());
}

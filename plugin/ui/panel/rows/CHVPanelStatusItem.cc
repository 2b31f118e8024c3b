/*
 * Shows the heading over a comment's several states, with a triangle that opens the list and a
 * count that stands in for it while it is closed. init builds the views; refresh, which also runs
 * when the row opens or closes, sets count, triangle and edges, and does nothing after willDetach.
 */
#include "plugin/ui/panel/rows/CHVPanelStatusItem.h"

#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/RowViews.h"
#include "resources/strings/comments-list.h"

namespace {
constexpr int32_t kPadding = 4;
}

struct CHVPanelStatusItem::Views {
  RowFrame frame;
  OpenTriangle openTriangle;
  CHVStaticTextView headerText, countText;
};

CHVPanelStatusItem::CHVPanelStatusItem(CHVAnnotPanelHandler& handler) : CHVPanelItem(handler) {}

CHVPanelStatusItem::~CHVPanelStatusItem() = default;

void CHVPanelStatusItem::init(HVView view) {
  views_ = std::make_unique<Views>();
  views_->frame.create(view, *this, kPadding);
  views_->openTriangle.create(views_->frame.line(), *this);
  CreateFwded(views_->frame.line(), views_->headerText, kFontHeading);
  CreateFwded(views_->frame.line(), views_->countText, kFontCount);
  setText(views_->headerText, localized(IDS_PANEL_STATE_HEADER));
}

void CHVPanelStatusItem::willDetach() { views_.reset(); }

void CHVPanelStatusItem::refresh() {
  if (!views_) return;
  const CEStr count(handler_.classifyChildren(this).states);
  setText(views_->countText, localized(IDS_PANEL_STATUS_PLURAL_COUNT).replace("{nStatus}", count));
  views_->countText.Show(!isOpen());
  views_->openTriangle.refresh();
  selectedStateChanged();
}

void CHVPanelStatusItem::selectedStateChanged() {
  // While open and not selected the row has no line below it, since the last state row draws one
  // under the whole list.
  if (views_) views_->frame.setEdges(isSelected(), !isOpen());
}

/*
 * Draws a row made of an open triangle, an icon and one text. Brush and font are fixed at
 * construction and applied in init; icon, colour and text are asked of the handler anew at each
 * refresh, which ends by setting the edges. Between willDetach and the next init there are no
 * views, and refresh and selectedStateChanged do nothing.
 */
#include "plugin/ui/panel/rows/CHVPanelTextItem.h"

#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/RowViews.h"

namespace {
constexpr int32_t kPadding = 5;
constexpr int32_t kLongestText = 200;
}  // namespace

struct CHVPanelTextItem::Views {
  RowFrame frame;
  OpenTriangle openTriangle;
  CHVStaticIconView icon;
  CHVStaticTextView text;
};

CHVPanelTextItem::CHVPanelTextItem(CHVAnnotPanelHandler& handler, HVBrush background, HVFontFlags font)
    : CHVPanelItem(handler), background_(background), font_(font) {}

CHVPanelTextItem::~CHVPanelTextItem() = default;

void CHVPanelTextItem::init(HVView view) {
  views_ = std::make_unique<Views>();
  views_->frame.create(view, *this, kPadding);
  views_->frame.setBackground(background_);
  views_->openTriangle.create(views_->frame.line(), *this);
  CreateFwded(views_->frame.line(), views_->icon);
  CreateFwded(views_->frame.line(), views_->text, font_);
}

void CHVPanelTextItem::willDetach() { views_.reset(); }

void CHVPanelTextItem::refresh() {
  if (!views_) return;
  const HVIconBundle icon = handler_.getItemIcon(item());
  PDColorValue color;
  // The colour counts only if getItemColor returns true; otherwise the icon is given null.
  views_->icon.SetColor(handler_.getItemColor(item(), &color) ? &color : nullptr);
  views_->icon.SetIcon(icon);
  views_->icon.Show(icon != nullptr);
  views_->openTriangle.refresh();
  setText(views_->text, shortened(handler_.getItemText(item(), 0), kLongestText));
  selectedStateChanged();
}

void CHVPanelTextItem::selectedStateChanged() {
  // A notice gets no frame even when selected, just the line below that setEdges draws by default.
  if (views_) views_->frame.setEdges(isSelected() && !isNotice());
}

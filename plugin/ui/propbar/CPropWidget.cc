/*
 * Connects a widget to its toolbar: subject and permission are read through it at each call, and
 * getParams and setParams add the default type and the tool's intent. Derived widgets also get
 * help with menu items and with drawing samples. attach has to come first, since the accessors
 * follow toolbar_, which is null until then.
 */
#include "plugin/ui/propbar/CPropWidget.h"

#include <algorithm>

#include "host/api/viewer/Toolbars.h"
#include "host/api/views/Pickers.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/Defaults.h"
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"

void CPropWidget::attach(CMarqelPropsToolbar& toolbar, HVView row) {
  toolbar_ = &toolbar;
  init(row);
}

// The copied pointer keeps the subject alive for the caller even if the toolbar takes a new one
// meanwhile.
std::shared_ptr<const CPropsSubject> CPropWidget::getSubject() const { return toolbar_->getSubject(); }

HVDoc CPropWidget::getDoc() const { return getSubject()->getDoc(); }

bool CPropWidget::mayEdit() const { return toolbar_->isEnabled(); }

// Straight and squiggly underlines share their tool, and keep defaults of their own.
HSAtom CPropWidget::getDefaultType() const { return type_ == Underline_K ? DefaultsGetUnderlineStyle() : type_; }

CAgg CPropWidget::getParams(std::initializer_list<HSAtom> keys) const {
  return getSubject()->getParams(keys, getDefaultType(), getSubject()->getToolIntent());
}

void CPropWidget::setParams(CAgg params) const {
  if (mayEdit()) getSubject()->setParams(std::move(params), getDefaultType(), getSubject()->getToolIntent());
}

bool CPropWidget::hasZeroWidth() const {
  const CAgg params = getParams({width_K});
  // Without a common width the answer is false.
  return params.has(width_K) && params[width_K].todouble() == 0;
}

void CPropWidget::AddMenu(HVMenu menu, MenuItem parts) {
  // The host gets this address as data, so it must point into the list, whose elements stay put as
  // it grows, and not to parts, which ends with this call.
  MenuItem* const kept = &menuItems_.emplace_back(std::move(parts));
  const HVMenuItem item =
      HavrView::newMenuItemWithText(kept->title.get(), kept->name.c_str(), nullptr, 0, 0, kept->icon, gExtensionID);
  HavrView::setMenuItemExecute(
      item, [](void* data) { static_cast<MenuItem*>(data)->execute(); }, kept);
  HavrView::setMenuItemMarked(
      item, [](void* data) { return static_cast<MenuItem*>(data)->isMarked(); }, kept);
  if (kept->draw)
    HavrViewUserInterface::setMenuItemDrawing(
        item,
        [](HVCanvas canvas, const PDColorValue*, int32_t width, int32_t height, void* data) {
          static_cast<MenuItem*>(data)->draw(canvas, width, height);
        },
        [](HVCanvas canvas, int32_t* width, int32_t* height, void* data) {
          static_cast<MenuItem*>(data)->measure(canvas, *width, *height);
        },
        kept);
  HavrView::addMenuItem(menu, item, HavrView::kMenuEnd);
  HavrView::releaseMenuItem(item);
}

void CPropWidget::drawSample(HVCanvas canvas, HVIconBundle picture, int32_t width, int32_t height) {
  constexpr int32_t kNormal = 1;
  if (!picture) return;
  int32_t ownWidth = 0, ownHeight = 0;
  HavrViewUserInterface::measureIcon(canvas, picture, &ownWidth, &ownHeight);
  // A picture of 60 by 10 in an area of 80 by 16 starts at 10, 3. One that is wider than the area
  // starts at 0, not left of it.
  HavrViewUserInterface::drawIcon(canvas, picture, kNormal, std::max(0, (width - ownWidth) / 2),
                                  std::max(0, (height - ownHeight) / 2), nullptr);
}

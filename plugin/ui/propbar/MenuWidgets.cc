/*
 * Builds buttons whose menu entries are closures. Each init makes the button and adds entries that
 * hold the widget's pointer and copies of their own values; resetAux later stores the current
 * value in members, which the entries compare with their own to decide whether they are marked.
 * The entries outlive init, so they must not capture its locals by reference, and the widget must
 * live as long as its menu can call back. Arrow and icon entries also measure and draw themselves.
 */
#include "plugin/ui/propbar/MenuWidgets.h"

#include <algorithm>

#include "host/api/viewer/HostIcons.h"
#include "host/api/views/CanvasText.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/Defaults.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/properties/values/CPropsSubject.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/properties.h"
#include "resources/strings/text-edits.h"

HVMenu CMenuWidget::makeButton(HVView parent, const Button& button) {
  constexpr int32_t kLabelPriority = 3;
  button_.SetHVBaseView(HVPropertyButtonView::create(parent, button.id));
  button_.SetIcon(miGetIconBundle6FromName(button.icon));
  button_.SetTextAttributes(miGetZString(button.label).c_str(), true, kLabelPriority);
  button_.SetHelpText(miGetZString(button.toolTip).c_str());
  // The short name serves as the title, and with the prefix as the name: "ArrowMenu" becomes
  // "Marqel:ArrowMenu".
  const HVMenu menu =
      HavrView::newMenu(button.menuName, (std::string("Marqel:") + button.menuName).c_str(), gExtensionID);
  button_.SetMenu(menu);
  // Our own reference goes only after the button has taken the menu. The handle answered is
  // therefore borrowed: callers may add entries to it but must not release it.
  HavrView::releaseMenu(menu);
  return menu;
}

// --- CArrowListWidget ----------------------------------------------------------------------------

void CArrowListWidget::init(HVView parent) {
  // "End" is the end of the arrow, its tip, which lies at the first point of the line. The pictures show that one left.
  const struct ArrowStyleRec {
    const char* picture;
    HSAtom begin, end;
    StrIDS label;
  } kStyles[] = {
      {"C_ArrowStyleNone_N.png", None_K, None_K, IDS_ARROWSTYLE_NONE},
      {"C_ArrowStyleEnd_N.png", ClosedArrow_K, None_K, IDS_ARROWSTYLE_END},
      {"C_ArrowStyleStart_N.png", None_K, ClosedArrow_K, IDS_ARROWSTYLE_START},
      {"C_ArrowStyleBoth_N.png", ClosedArrow_K, ClosedArrow_K, IDS_ARROWSTYLE_BOTH},
      {"C_ArrowStyleCircle_N.png", Circle_K, None_K, IDS_ARROWSTYLE_CIRCLE},
      {"C_ArrowStyleSquare_N.png", Square_K, None_K, IDS_ARROWSTYLE_SQUARE},
      {"C_ArrowStyleTee_N.png", Butt_K, None_K, IDS_ARROWSTYLE_BUTT},
  };
  const HVMenu menu = makeButton(parent, {viewId("alpb"), "C_ArrowheadPicker_Md_N.png", IDS_PROPBAR_LABEL_ARROWS,
                                          IDS_PROPBAR_LABEL_ARROWS_TOOLTIP, "ArrowMenu"});
  // The loop variable must stay a reference into the array, because its address gives the index in
  // the name: the first entry is "Marqel:Arrow0", the seventh "Marqel:Arrow6". The closures copy
  // the record, since the array ends with init; the picture names in it are literals and stay
  // valid.
  for (const ArrowStyleRec& style : kStyles) {
    AddMenu(menu, {
                      .title = miGetZString(style.label),
                      .name = "Marqel:Arrow" + std::to_string(&style - kStyles),
                      .execute =
                          [this, style] {
                            // Both ends are set in one call, so choosing a style replaces the
                            // whole pair. "None" writes None_K at both ends rather than leaving
                            // them out.
                            setParams(CAgg::HSAtomMap{{arrowBegin_K, style.begin}, {arrowEnd_K, style.end}});
                          },
                      .isMarked = [this, style] { return begin_ == style.begin && end_ == style.end; },
                      .measure =
                          [](HVCanvas, int32_t& width, int32_t& height) {
                            width = HavrViewUserInterface::scaledToText(kSampleWidth);
                            height = HavrViewUserInterface::scaledToText(kSampleHeight);
                          },
                      .draw =
                          [style](HVCanvas canvas, int32_t width, int32_t height) {
                            drawSample(canvas, miGetIconBundle6FromName(style.picture), width, height);
                          },
                  });
  }
}

// An entry is marked only if both ends match. Where the comments differ in one end, that member is
// none, so no entry is marked, even if the other end is common to them.
void CArrowListWidget::resetAux(bool enable) {
  const CAgg params = getParams({arrowBegin_K, arrowEnd_K});
  begin_ = params[arrowBegin_K].toHSAtom();
  end_ = params[arrowEnd_K].toHSAtom();
  button_.Enable(enable);
}

// --- CUnderlineStyleWidget -----------------------------------------------------------------------

void CUnderlineStyleWidget::init(HVView parent) {
  const HVMenu menu = makeButton(parent, {viewId("ulpb"), "C_UnderlineStyles_Lg_N.png", IDS_PROPBAR_LABEL_UNDERLINES,
                                          IDS_PROPBAR_LABEL_UNDERLINES_TOOLTIP, "StyleMenu"});
  // This helper may capture by reference because it runs only within init. The closures that it
  // hands to the menu copy the subtype instead.
  const auto add = [&](HSAtom subtype, StrIDS label, const char* name, const char* icon) {
    AddMenu(menu, {.title = miGetZString(label),
                   .name = name,
                   .icon = miGetIconBundle6FromName(icon),
                   .execute = [this, subtype] { onSelected(subtype); },
                   .isMarked = [this, subtype] { return current_ == subtype; }});
  };
  add(Underline_K, IDS_STRAIGHT_UINAME, "Normal", "A_UnderlineStraight_Lg_N.png");
  add(Squiggly_K, IDS_SQUIGGLY_UINAME, "Squiggly", "C_UnderlineSquiggly_Lg_N.png");
}

void CUnderlineStyleWidget::resetAux(bool enable) {
  // A tool has no comments to read a subtype from, so the default that onSelected stores is shown
  // for it.
  current_ = getSubject()->isTool() ? getDefaultType() : getParams({type_K})[type_K].toHSAtom();
  button_.Show(!MarqelPropsUIUtil::analyzeMarkupSubtypes(getSubject()->getAnnots()).hasOther);
  button_.Enable(enable);
}

// The menu's choice is checked against the present subject, not against what the last reset saw.
// If editing is not allowed or other comments are among the selected ones, neither the default nor
// the comments change. Otherwise the default is set too, so that the next underline takes the same
// style.
void CUnderlineStyleWidget::onSelected(HSAtom subtype) const {
  const auto subject = getSubject();
  if (!mayEdit() || MarqelPropsUIUtil::analyzeMarkupSubtypes(subject->getAnnots()).hasOther) return;
  DefaultsSetUnderlineStyle(subtype);
  subject->setSubtype(subtype);
}

// --- CIconListWidget -----------------------------------------------------------------------------

namespace {

constexpr int32_t kIconMargin = 3, kLabelGap = 8;

}  // namespace

CIconListWidget::CIconListWidget(HSAtom type) : CMenuWidget(type), family_(type) {}

void CIconListWidget::init(HVView parent) {
  const HVMenu menu = makeButton(parent, {viewId("ilpb"), "C_GeneralMarkup_Lg_N.png", IDS_PROPBAR_LABEL_ICONS,
                                          IDS_PROPBAR_LABEL_ICONS_TOOLTIP, "IconMenu"});
  for (const CEStr& name : family_.names()) {
    const CHSText label = PDIconMgrInit().getDisplayName(name)->utf8();
    AddMenu(menu, {
                      .title = label,
                      .name = name.utf8(),
                      .execute =
                          [this, name] {
                            setParams(CAgg::HSAtomMap{{family_.key, name}});
                          },
                      .isMarked = [this, name] { return current_ == name; },
                      .measure = [this, label](HVCanvas canvas, int32_t& width,
                                               int32_t& height) { onMeasureItem(canvas, label, width, height); },
                      .draw = [this, name, label](HVCanvas canvas, int32_t width,
                                                  int32_t height) { onDrawItem(canvas, name, label, width, height); },
                  });
  }
}

void CIconListWidget::resetAux(bool enable) {
  // The stroke colour is fetched along with the icon's name because the samples in the menu are
  // drawn in it.
  const CAgg params = getParams({family_.key, strokeColor_K});
  current_ = params[family_.key].toEStr();
  color_ = IconFamily::sampleColor(params);
  button_.Enable(enable);
}

// Room is kept for the largest icon of the family, so that the labels of all entries line up. With
// a label of 60 by 12 and a largest icon of 24 by 24, the entry is 60 + 24 + 16 = 100 wide and 24
// + 6 = 30 high.
void CIconListWidget::onMeasureItem(HVCanvas canvas, const CHSText& label, int32_t& width, int32_t& height) const {
  const PDIconSize largest = PDIconMgrInit().getMaxDimensions(family_.kind);
  HavrViewUserInterface::measureTextInRect(canvas, label.get(), kOneLineOfText, &width, &height);
  width += largest.width + 2 * kLabelGap;
  height = std::max(height, largest.height) + 2 * kIconMargin;
}

// The icons stand in the middle of a column, the labels beside it.
void CIconListWidget::onDrawItem(HVCanvas canvas, const CEStr& name, const CHSText& label, int32_t width,
                                 int32_t height) const {
  const CPDIconMgr& icons = PDIconMgrInit();
  const int32_t column = icons.getMaxDimensions(family_.kind).width;
  // Centres something of its own height in the entry: 20 in an entry of 30 spans 5 to 25.
  // Something taller than the entry starts at 0, not above it.
  const auto place = [height](int32_t left, int32_t right, int32_t ownHeight) {
    const int32_t top = std::max(0, (height - ownHeight) / 2);
    return HVRect{left, top, right, top + ownHeight};
  };

  const PDIconSize size = *icons.measureIcon(name);
  // An icon 16 wide in a column of 24 spans 4 to 20. The column must come from the same largest
  // dimensions that onMeasureItem used, or the label would not fit the width it reserved.
  const HVRect iconRect = place((column - size.width) / 2, (column + size.width) / 2, size.height);
  HavrViewUserInterface::drawForm(canvas, icons.getIcon(PDModel::objectStore(GetScratchPDDoc(true)), name, color_),
                                  &iconRect, 0, 0);

  // Only the height is needed here, to centre the label. Its rectangle runs to the right edge of
  // the entry, which leaves the second gap of onMeasureItem behind the text.
  int32_t textWidth = 0, textHeight = 0;
  HavrViewUserInterface::measureTextInRect(canvas, label.get(), kOneLineOfText, &textWidth, &textHeight);
  const HVRect textRect = place(column + kLabelGap, width, textHeight);
  HavrViewUserInterface::drawTextInRect(canvas, label.get(), &textRect, kOneLineOfText);
}

/*
 * These edits show one property of the subject as a choice from a list and write the user's choice
 * back. The shared base numbers the choices in the order they are added, and each subclass keeps a
 * table in that same order, so an index is all that passes between them. On reset() a subclass
 * reads the panel's parameters, searches its table and calls showChoice(). A user's change runs
 * the other way, through changed() to chosen(), which sets the parameters or the subtype. Lists
 * with pictures register a draw callback that finds its edit again through the client data.
 */
#include "plugin/ui/properties/edits/ListEdits.h"

#include <algorithm>

#include "plugin/appearance/layout/DrawLineEnding.h"
#include "plugin/ui/framework/dialogs/CUITItem.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "plugin/ui/properties/CTDMMarqelPropsPanel.h"
#include "resources/strings/properties.h"
#include "resources/strings/text-edits.h"

// --- CTDMListEdit --------------------------------------------------------------------------------

namespace {

// Ids are this number plus the index of the choice: the third choice has 102, from which
// UITDrawProc gets 2 again.
constexpr int32_t kFirstEntryId = 100;  // the entry for differing values has none

}  // namespace

void CTDMListEdit::addChoice(const CHSText& label) {
  // All choices must be added before the first showChoice(), which takes whatever lies beyond
  // count_ for the entry that says the values differ.
  TDMUtils::AddStringToItemList(item_, label, false, kFirstEntryId + count_++);
}

void CTDMListEdit::showChoice(std::ptrdiff_t choice, bool varies) {
  const ITDMList list = item_.getList();
  // With 4 choices a list of 5 entries holds the extra one, at index 4.
  const bool saysVaries = list.getCount() > count_;
  if (varies && !saysVaries) TDMUtils::AddStringToItemList(item_, MarqelPropsUIUtil::getVaryingText());
  // This has to come before the selection. A failed search passes count_ as the choice, and that
  // index would otherwise select the extra entry.
  if (!varies && saysVaries) list.removeEntry(count_);
  list.setActiveEntry(list.getEntry(varies ? count_ : int32_t(choice)));
  item_.enable(isEnabled());
}

void CTDMListEdit::changed() {
  const int32_t choice = TDMUtils::GetIndexOfSelectedEntry(item_);
  // The entry for differing values sits at index count_ and is no choice, so selecting it sets
  // nothing.
  if (choice >= 0 && choice < count_ && isEnabled()) chosen(std::size_t(choice));
}

void CTDMListEdit::drawChoices(int32_t width, int32_t height) {
  const UITItem item = CUITItem(item_).item();
  // The item may be either a pop-up list or a list box, and each has its own suite for drawn
  // entries.
  if (const UITPopupList popup = UITPopupListSuite::fromItem(item)) {
    UITPopupListSuite::setDrawnEntries(popup, width, height);
  } else {
    UITHierarchyListBoxSuite::setDrawnEntries(UITHierarchyListBoxSuite::fromItem(item), width, height);
  }
  // The callback receives this pointer, so the edit must stay at its address for as long as the
  // item can draw.
  UITItemSuite::registerEvent(item, kUITDraw, &UITDrawProc, this);
}

void CTDMListEdit::UITDrawProc(UITEvent event) {
  const CUITEventInfo info(event);
  const CTDMListEdit& self = *info.clientData<CTDMListEdit>();
  const int32_t choice = info.entryId() - kFirstEntryId;
  // An entry without an id of ours comes out negative here and gets no picture.
  if (choice >= 0 && choice < self.count_ && info.port()) self.UITDraw(std::size_t(choice), info.port(), info.rect());
}

// --- CTDMLineEndingEdit --------------------------------------------------------------------------

CTDMLineEndingEdit::CTDMLineEndingEdit(CTDMMarqelPropsPanel& panel, const char* id, HSAtom key)
    : CTDMListEdit(panel, id, {key}) {
  for (const LineEndingStyle& style : LineEndingStyles()) addChoice(miGetZString(style.label));
}

void CTDMLineEndingEdit::reset() {
  const CAgg params = panel_.getParams({key()});
  // For comments a missing key means that they differ. A tool has nothing to differ from, so there
  // it falls back to None_K below.
  const bool varies = !params.has(key()) && !panel_.getSubject()->isTool();
  const HSAtom name = params.has(key()) ? params[key()].toHSAtom() : HSAtom(None_K);
  const auto styles = LineEndingStyles();
  showChoice(
      std::ranges::find_if(styles, [&](const LineEndingStyle& one) { return one.name == name; }) - styles.begin(),
      varies);
}

void CTDMLineEndingEdit::chosen(std::size_t choice) {
  panel_.setParams(CAgg::HSAtomMap{{key(), LineEndingStyles()[choice].name}});
}

// --- CTDMUnderlineStyleEdit ----------------------------------------------------------------------

CTDMUnderlineStyleEdit::CTDMUnderlineStyleEdit(CTDMMarqelPropsPanel& panel) : CTDMListEdit(panel, "styl", {type_K}) {
  addChoice(miGetZString(IDS_STRAIGHT_UINAME));
  addChoice(miGetZString(IDS_SQUIGGLY_UINAME));
}

void CTDMUnderlineStyleEdit::reset() {
  const auto found = MarqelPropsUIUtil::analyzeMarkupSubtypes(panel_.getSubject()->getAnnots());
  // Only squiggly gives 1, only straight gives 0, and both together give the entry for differing
  // values.
  showChoice(found.hasSquiggly ? 1 : 0, found.hasSquiggly && found.hasUnderline);
}

void CTDMUnderlineStyleEdit::chosen(std::size_t choice) {
  panel_.getSubject()->setSubtype(choice == 1 ? Squiggly_K : Underline_K);
}

// --- CTDMStrokeStyle -----------------------------------------------------------------------------

CTDMStrokeStyle::CTDMStrokeStyle(CTDMMarqelPropsPanel& panel, uint32_t kinds)
    : CTDMListEdit(panel, "styl", {style_K, dash_K, borderEffectStyle_K, borderEffectIntensity_K, width_K}),
      styles_(MarqelPropsUIUtil::getStrokeStyles(kinds)),
      withNoBorder_(kinds & MarqelPropsUIUtil::kNoBorderStyle) {
  drawChoices(64, 16);
  for (const CLineStyle* style : styles_) addChoice(style->getLabel());
}

void CTDMStrokeStyle::reset() {
  const CAgg params = panel_.getParams({style_K, dash_K, borderEffectStyle_K, borderEffectIntensity_K, width_K});
  const std::optional<CLineStyle> present = CLineStyle::fromParams(params, withNoBorder_);
  // An empty `present` equals no style, so the search then ends at styles_.size(), which is no
  // choice.
  const auto found = std::ranges::find_if(styles_, [&](const CLineStyle* style) { return *style == present; });
  // fromParams() returns nothing in two cases. If the parameters are not common, the comments
  // differ; if they are, their style is one this class can't express, and nothing is chosen.
  showChoice(found - styles_.begin(), !present && !CLineStyle::isCommon(params, withNoBorder_));
}

void CTDMStrokeStyle::chosen(std::size_t choice) {
  // The width is read along because store() may change it: to 0 for no border, or from 0 to 1 for
  // a visible one.
  CAgg params = panel_.getParams({width_K});
  styles_[choice]->store(params);
  if (styles_[choice]->getLineStyleType() != CLineStyle::kDashed) params.remove(dash_K);  // the pattern is kept
  panel_.setParams(std::move(params));
}

void CTDMStrokeStyle::UITDraw(std::size_t choice, UITPort port, const HVRect& rect) const {
  if (const HVIconBundle icon = styles_[choice]->getIcon()) HavrViewUserInterface::drawIconInRect(port, &rect, icon, 1);
}

// --- CTDMIconEdit --------------------------------------------------------------------------------

CTDMIconEdit::CTDMIconEdit(CTDMMarqelPropsPanel& panel, const IconFamily& family)
    : CTDMListEdit(panel, "icns", {family.key, strokeColor_K}), names_(family.names()) {
  drawChoices(24, 24);
  for (const CEStr& name : names_) addChoice(PDIconMgrInit().getDisplayName(name)->utf8());
}

void CTDMIconEdit::reset() {
  const CAgg params = panel_.getParams({key(), strokeColor_K});
  // UITDraw() paints with this colour, so it is set before the redraw is asked for.
  color_ = IconFamily::sampleColor(params);
  showChoice(std::ranges::find(names_, params[key()].toEStr()) - names_.begin(), false);
  // A new colour can leave the chosen entry the same, yet the pictures must change.
  UITItemSuite::setRedrawing(CUITItem(item_).item(), true);
}

void CTDMIconEdit::chosen(std::size_t choice) { panel_.setParams(CAgg::HSAtomMap{{key(), names_[choice]}}); }

// The icon is fitted into the rectangle with its proportions, and stands in its middle.
void CTDMIconEdit::UITDraw(std::size_t choice, UITPort port, const HVRect& rect) const {
  const PDIconSize size = PDIconMgrInit().measureIcon(names_[choice]).value_or(PDIconSize());
  if (size.width <= 0 || size.height <= 0) return;
  // One unit is left free on each side: a rectangle of 24 by 24 gives a box of 22 by 22.
  const HVRect box{rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1};
  PDIconMgrInit().drawSample(names_[choice], color_, port, rect, box);
}

#include "plugin/ui/propbar/CAuthorWidget.h"

#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"
#include "resources/strings/properties.h"

namespace {

constexpr std::size_t kLongestName = 12;  // UTF-16 units

CHSText shortened(const CHSText& name) {
  std::u16string_view units = name.units();
  if (units.size() <= kLongestName + 1) return name;  // the sign for what is left out would take as much room
  const bool endsInHalfAPair = (units[kLongestName - 1] & 0xFC00) == 0xD800;
  return CHSText(units.substr(0, kLongestName - endsInHalfAPair)) + "\u2026";
}

}  // namespace

void CAuthorWidget::init(HVView parent) {
  const CHVTableContainerView table(HVTableContainerView::create(parent, 0, 0));
  table.SetNumColumns(2);
  table.SetLeftOffset(CMarqelPropsToolbar::GAP_BUTTON_LABELS_HORZ);
  const CHVStaticTextView label(HVStaticTextView::create(table.view(), 0));
  label.SetText(CHSText(miGetZString(IDS_PROPBAR_LABEL_AUTHOR)).get());
  table.SetRightOffset(CMarqelPropsToolbar::GAP_BUTTON_LABELS_HORZ);
  view_.SetHVBaseView(HVStaticTextView::create(table.view(), viewId("attx")));
}

CHSText CAuthorWidget::getAuthor() const {
  if (getSubject()->isTool()) return CAgg(authorOfNewAnnots(getDoc())).toCHSText();
  const CAgg params = getParams({author_K});
  if (params.has(author_K)) return params[author_K].toCHSText();
  return getSubject()->getAnnots().size() > 1 ? MarqelPropsUIUtil::getVaryingText() : CHSText();
}

void CAuthorWidget::resetAux(bool) {
  CHSText author = getAuthor();
  author.normalizeEndOfLineFast();
  author.replace("\n", " ");  // the toolbar has one line
  CHSText shown = shortened(author);
  view_.SetText(shown.ensure());
  view_.SetHelpText(shown == author ? "" : author.utf8().c_str());
}

/*
 * Shows an author's name behind a label on the toolbar, cut to fit, with the whole name as help
 * text. getAuthor picks the name and resetAux shows it; nothing is written back, so resetAux
 * ignores its flag.
 */
#include "plugin/ui/propbar/CAuthorWidget.h"

#include "plugin/core/text/CutAfter.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"
#include "resources/strings/properties.h"

namespace {

constexpr int32_t kLongestName = 12;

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
  // There is no shared author: several comments show the text for differing values, a single one
  // without an author shows nothing.
  return getSubject()->getAnnots().size() > 1 ? MarqelPropsUIUtil::getVaryingText() : CHSText();
}

void CAuthorWidget::resetAux(bool) {
  CHSText author = getAuthor();
  author.normalizeEndOfLineFast();
  author.replace("\n", " ");                                  // the toolbar has one line
  // A name of 13 characters is shown whole; one of 14 is cut after 12.
  const bool isShort = author.charLen() <= kLongestName + 1;  // the sign for what is left out takes room, too
  CHSText shown = isShort ? author : cutAfter(author, kLongestName);
  view_.SetText(shown.ensure());
  // The help text is there only for a name that was cut or otherwise altered for display.
  view_.SetHelpText(shown == author ? "" : author.utf8().c_str());
}

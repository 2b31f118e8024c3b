// The text, icon and colours of each row of the comments list.
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/StateModels.h"
#include "plugin/model/SubtypeInfo.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"
#include "plugin/ui/panel/PanelTexts.h"
#include "plugin/ui/panel/rows/CHVPanelAnnotItem.h"
#include "plugin/ui/panel/rows/CHVPanelTextItem.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/comments-list.h"

namespace {

// These numbers go to interfaceColor() as they are, so they can't be renumbered freely.
enum InterfaceColor : int32_t { kHalfPrints = 1, kDoesNotPrint = 2, kListText = 13 };

// Empty parts keep their separators, so that each part stays at its place: "Ann", "" and "Hi" give
// Ann, two separators, Hi. The first part is recognised by its address and not by its text,
// because a later part may have the same text.
CEStr joined(std::initializer_list<CEStr> parts) {
  CEStr text("");
  for (const CEStr& part : parts) text += (&part != parts.begin() ? localized(IDS_PANEL_SEPARATOR) : CEStr("")) + part;
  return text;
}

CEStr textOf(const CHVPanelItem& row, const CommentSorting& sorting) {
  switch (row.getType()) {
    case CHVPanelItem::kAnnot: {
      CAgg params = row.getData()->getParams({author_K, subject_K, contents_K});
      return joined({params[author_K].toEStr(), params[subject_K].toEStr(), params[contents_K].toEStr()});
    }
    case CHVPanelItem::kState: {
      CAgg params = row.getData()->getParams({author_K, stateModel_K, state_K});
      // The model is null when the document has none of that name. The title is then left blank,
      // and stateName() has to cope with a null model.
      const CHVActionHandler* const model = findStateModel(row.getData()->getDoc(), params[stateModel_K].toHSAtom());
      return joined({localized(IDS_PANEL_STATE_HEADER), params[author_K].toEStr(),
                     model ? withoutMnemonic(CEStr(model->getTitle().get())) : CEStr(),
                     stateName(model, params[state_K].toHSAtom())});
    }
    case CHVPanelItem::kStatus:
      // Only a heading: the states themselves are rows below this one.
      return localized(IDS_PANEL_STATE_HEADER);
    case CHVPanelItem::kProperty:
      return static_cast<const CHVPanelPropertyItem&>(row).value();
    case CHVPanelItem::kSort:
      return static_cast<const CHVPanelSortItem&>(row).group().title(sorting);
    case CHVPanelItem::kText:
      break;
  }
  // A text row has no text to give here. The null string, unlike an empty one, makes getItemText()
  // return a null pointer.
  return {};
}

// Says in words what the icons at the beginning of a comment's row show, and the status, which may stand below it.
std::string marksOf(const CHVPanelAnnotItem& row) {
  const CPDAnnot& annot = *row.getData();
  std::vector<std::string> marks;
  if (row.isReply())
    marks.push_back(localized(IDS_PANEL_REPLY_LABEL).utf8());
  else
    withSubtypeInfo(listedSubtype(annot), [&](const HVAnnotHandlerInfo& info) { marks.push_back(info.name); });
  if (CHVAnnotPanelHandler::isMarked(annot)) marks.push_back(localized(IDS_PANEL_MARK_LABEL).utf8());
  for (const auto& [name, model] : stateModelsOf(annot.getDoc())) {
    // Hidden models are left out here just as they get no state rows in the list.
    if (model.isHidden()) continue;
    for (const auto& [author, record] : model.getCurrentState(&annot))
      if (const HSAtom state = record[state_K].toHSAtom(); state != model.getDefaultState())
        marks.push_back(localized(IDS_PANEL_STATE_HEADER).utf8() + " " + stateName(&model, state).utf8());
  }
  std::string text;
  // The comma after the last mark is wanted, because getItemText() puts the row's text straight
  // behind it: the marks "Reply" and "Marked" give "Reply, Marked, ".
  for (const std::string& mark : marks) text += mark + ", ";
  return text;
}

bool isLocked(HVDoc document, CPDAnnot* annot) {
  return !gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot);
}

// A file attachment shows the icon of its kind of file, which has colours of its own, unless it is locked.
bool showsFileIcon(HVDoc document, CPDAnnot* annot) {
  return annot->getSubtype() == FileAttachment_K && !isLocked(document, annot);
}

bool isPrivate(HVDoc document, const CPDAnnot* annot) {
  // The model has to be found before it can be asked, and a private state counts only where the
  // rules allow private comments.
  const CHVActionHandler* const privacy = findStateModel(annot->getDoc(), Privacy_K);
  return privacy && gCHVReviewRules->getPrivateAnnotsAllowed(document) && privacy->isStateSet(annot, Private_K);
}

// The order of the tests matters: a reply gets the reply icon whatever its subtype is. Null when
// no handler is known for the subtype.
HVIconBundle plainIconOf(HVDoc document, const CHVPanelAnnotItem& row) {
  CPDAnnot* const annot = row.getData();
  if (row.isReply()) return miGetIconBundle6FromName("C_ReplyDyn_Lg_N.bundle");
  CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(annot->getSubtype());
  if (!handler) return nullptr;
  // For an attachment, showsFileIcon() is false just when it is locked. So this is the locked
  // case, which gets the general icon of its subtype instead of the one made for this comment.
  if (annot->getSubtype() == FileAttachment_K && !showsFileIcon(document, annot))
    return handler->getIcon(CHVAnnotHandler::kLargeIcon);
  return handler->getIconFromAnnot(annot->getAnnot(), CHVAnnotHandler::kLargeIcon);
}

HVIconBundle iconOf(HVDoc document, const CHVPanelAnnotItem& row) {
  // Each overlay is laid on the result of the one before, so a locked, private comment shows both
  // marks, the private one on top.
  HVIconBundle icon = plainIconOf(document, row);
  if (isLocked(document, row.getData())) icon = layerOnIcon(icon, "A_LockOverlay_Lg_N.png");
  if (row.getData()->getDriver() != kNoAtom) icon = layerOnIcon(icon, "A_3DCube_Lg_N.png");
  if (isPrivate(document, row.getData())) icon = layerOnIcon(icon, "A_PrivateOverlay_Lg_N.png");
  return icon;
}

// Comment and pop-up each print or not: both give kListText, one of them kHalfPrints, neither
// kDoesNotPrint. Without a pop-up the comment's own flag is used twice, so the middle case can't
// arise.
InterfaceColor getAnnotTextColor(const CPDAnnot& annot) {
  const PDAnnot popup = annot.getPresentPopup();
  const bool prints = PDModel::annotationFlags(annot.getAnnot()) & kAnnotPrint;
  const bool popupPrints = popup ? PDModel::annotationFlags(popup) & kAnnotPrint : prints;
  return prints && popupPrints ? kListText : prints || popupPrints ? kHalfPrints : kDoesNotPrint;
}

// A header shows the kind or colour of its first comment.
const CPDAnnot* sampleOf(const CHVPanelItem& row) {
  // Null for rows that are no headers, and for a header with nothing below it yet. Callers thereby
  // learn in one test that the row is a header with a sample.
  const CHVPanelItem* const first = row.getType() == CHVPanelItem::kSort ? row.firstChild() : nullptr;
  return first ? first->getData() : nullptr;
}

}  // namespace

// The pointer returned points into text_, a member that the next call overwrites, so it has to be
// used or copied before then.
const char* CHVAnnotPanelHandler::getItemText(HVPanelItem item, int16_t selector) {
  constexpr int16_t kSpoken = 1;
  const CHVPanelItem& row = *getCHVPanelItem(item);
  const CEStr text = textOf(row, sorting_);
  text_ = text.utf8();
  if (selector == kSpoken && row.getType() == CHVPanelItem::kAnnot)
    text_ = marksOf(static_cast<const CHVPanelAnnotItem&>(row)) + text_;
  // Asks the original string whether it is null, because text_ can't tell a null text from an
  // empty one.
  return text.isNull() ? nullptr : text_.c_str();
}

HVIconBundle CHVAnnotPanelHandler::getItemIcon(HVPanelItem item) {
  const CHVPanelItem& row = *getCHVPanelItem(item);
  if (row.getType() == CHVPanelItem::kAnnot) return iconOf(getHVDoc(), static_cast<const CHVPanelAnnotItem&>(row));
  // From here on only headers can get an icon, and only in a list sorted by type or colour. With
  // any other sorting the result stays null.
  const CPDAnnot* const sample = sampleOf(row);
  HVIconBundle icon = nullptr;
  if (sample && sorting_.type == SortType::kSortByType)
    withSubtypeInfo(listedSubtype(*sample), [&](const HVAnnotHandlerInfo& info) { icon = info.icon; });
  if (sample && sorting_.type == SortType::kSortByColor)
    icon = miGetIconBundle6FromName("C_GenColorPicker_Md_N.bundle");
  return icon;
}

bool CHVAnnotPanelHandler::getItemIconColor(HVPanelItem item, PDColorValue* color) {
  const CHVPanelItem& row = *getCHVPanelItem(item);
  // On false the colour is left unset, and a file's icon keeps its own colours. A locked
  // attachment shows the general icon and is therefore coloured like other comments.
  if (row.getType() != CHVPanelItem::kAnnot || showsFileIcon(getHVDoc(), row.getData())) return false;
  *color = listedColor(*row.getData());
  return true;
}

// For a colour header this is the colour it stands for, for a comment that of its text. Other rows
// have the ordinary list colour written as well, but return false.
bool CHVAnnotPanelHandler::getItemColor(HVPanelItem item, PDColorValue* color) {
  const CHVPanelItem& row = *getCHVPanelItem(item);
  if (const CPDAnnot* const sample = sampleOf(row); sample && sorting_.type == SortType::kSortByColor) {
    *color = listedColor(*sample);
    return true;
  }
  const bool isComment = row.getType() == CHVPanelItem::kAnnot;
  *color = HavrViewUserInterface::interfaceColor(isComment ? getAnnotTextColor(*row.getData()) : kListText);
  return isComment;
}

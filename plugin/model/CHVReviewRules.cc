/*
 * Answers whether comments may be changed and which review states are offered, as it stands for a
 * document in no review. should() puts a modification through mayModify() first, and then the
 * comment filter decides, as it does alone for the other categories. The checks ask virtual
 * methods, so the same path gives other answers once CHVReviewRulesReplace has put a derived
 * object into gCHVReviewRules.
 */
#include "plugin/model/CHVReviewRules.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/PrepNewAnnotParams.h"

namespace {

CHVReviewRules gOutsideReviews;

bool isInFullScreen(HVDoc document) {
  constexpr int32_t kFullScreen = 6;
  const HVPageView pageView = HavrView::pageViewOf(document);
  return pageView && HavrView::pageViewMode(pageView) == kFullScreen;
}

// Privacy_K goes by the permission alone, whatever isHidden says. With options 0x5 a hidden model
// is offered to a menu, through bit 0x1, but to nobody else, because bit 0x4 is tested first.
bool offersState(HSAtom model, bool isHidden, bool forMenu, int32_t options, bool privacyAllowed) {
  constexpr int32_t kWithHidden = 0x1, kOnlyForMenus = 0x4;
  if (!forMenu && options & kOnlyForMenus) return false;
  return model == Privacy_K ? privacyAllowed : !isHidden || options & kWithHidden;
}

}  // namespace

CHVReviewRules* gCHVReviewRules = &gOutsideReviews;

bool CHVReviewRules::should(HVDoc document, CPDFilterCategory category, const std::vector<CPDAnnot*>& annots) const {
  if (category == CPDFilterCategory::kFilterModify && !mayModify(document, annots)) return false;
  return gCPDAnnotFilter->should(category, annots);
}

bool CHVReviewRules::should(HVDoc document, CPDFilterCategory category, CPDAnnot* annot) const {
  // A null comment becomes an empty list. all_of is true for that, so ownAnnots and collabAnnots
  // here do not object.
  return should(document, category, annot ? std::vector{annot} : std::vector<CPDAnnot*>());
}

bool CHVReviewRules::mayModify(HVDoc document, const std::vector<CPDAnnot*>& annots) const {
  if (!document || isInFullScreen(document)) return false;
  if (isOpenForCollab(document)) {
    if (!ownAnnots(document, annots) || !collabAnnots(document, annots)) return false;
  } else if (!getReviewerName(document).isEmpty() && !isOpenForEMailCollab(document)) {
    if (!ownAnnots(document, annots)) return false;  // a copy offline, which sends only one's own back
  } else if (HavrView::isInBrowser(document)) {
    // Only the first comment is looked at: typewriter text there passes without the preference.
    const bool isTyped = !annots.empty() && annots.front()->getIntent() == FreeTextTypewriter_K;
    if (!isTyped && !getShowAnnotToolsWhenNoCollab(document)) return false;
  }
  return HavrView::documentPermits(document, kPermAnnotations, kPermCreate);
}

CEStr CHVReviewRules::getUserName(HVDoc) const {
  CHSText login;
  HavrView::identityText(kLoginName, login.get());
  return CEStr(login.get());
}

HVStateFilterProc CHVReviewRules::getStateFilterProc(HVDoc document) const {
  // A function pointer cannot capture the document, so without one the permission is asked at each
  // call, for the document active then. With one it is settled now.
  if (!document)
    return [](HSAtom model, HSAtom, bool isHidden, bool forMenu, int32_t options) {
      return offersState(model, isHidden, forMenu, options,
                         gCHVReviewRules->getPrivateAnnotsAllowed(HavrView::activeDocument()));
    };
  if (!getPrivateAnnotsAllowed(document)) return nullptr;
  return [](HSAtom model, HSAtom, bool isHidden, bool forMenu, int32_t options) {
    return offersState(model, isHidden, forMenu, options, true);
  };
}

bool CHVReviewRules::ownAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const {
  const std::u16string user = authorOfNewAnnots(document).utf16();
  return std::ranges::all_of(annots,
                             [&](const CPDAnnot* annot) { return annot->getParam(author_K).toEStr().utf16() == user; });
}

bool CHVReviewRules::collabAnnots(HVDoc, const std::vector<CPDAnnot*>& annots) const {
  return std::ranges::all_of(annots, &CPDAnnot::wasAdded);
}

bool CHVReviewRules::getShowAnnotToolsWhenNoCollab(HVDoc) const {
  return gCHVPrefMgr->getPref("showAnnotToolsWhenNoCollab").toHSBool();
}

// Only the pointer is kept. Whoever passes rules owns them and must replace them before destroying
// them.
void CHVReviewRulesReplace(CHVReviewRules* rules) { gCHVReviewRules = rules ? rules : &gOutsideReviews; }

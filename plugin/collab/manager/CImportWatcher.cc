#include "plugin/collab/manager/CImportWatcher.h"

#include "host/api/Notifications.h"
#include "host/api/viewer/Panels.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/manager/CCollisionWarning.h"
#include "plugin/collab/manager/CIdleTasks.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/StateAnnots.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/NameOfContents.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

constexpr int32_t kBeforeOthers = -100, kAfterOthers = 100;

// Null outside of reviews.
ReviewedDocument* findReviewed(PDDoc document) {
  CAsyncAnnotStore* const store = gCHVCollabMgr->getSharedReviewAnnotStore(HavrView::documentShowing(document));
  return store ? store : static_cast<ReviewedDocument*>(CWorkflowMgr::get().findFollowed(document));
}

}  // namespace

CImportWatcher::CImportWatcher(CIdleTasks& idleTasks, CCollisionWarning& collisionWarning,
                               std::function<bool(HVDoc document)> isStoreAtWork)
    : idleTasks_(idleTasks), collisionWarning_(collisionWarning), isStoreAtWork_(std::move(isStoreAtWork)) {
  gCPDAnnotFactory->addObserver(this);
  Notifications::commentsWillBeImported.listen(gExtensionID, &WillImportAnnotsEBR, this);
  Notifications::commentsWereImported.listen(gExtensionID, &DidImportAnnots, this, kBeforeOthers);
  Notifications::commentsWereImported.listen(gExtensionID, &DidImportAnnotsEBR, this, kAfterOthers);
}

CImportWatcher::~CImportWatcher() {
  gCPDAnnotFactory->removeObserver(this);
  guarded([this] {
    Notifications::commentsWillBeImported.stopListening(gExtensionID, &WillImportAnnotsEBR, this);
    Notifications::commentsWereImported.stopListening(gExtensionID, &DidImportAnnots, this);
    Notifications::commentsWereImported.stopListening(gExtensionID, &DidImportAnnotsEBR, this);
  });
}

void CImportWatcher::willPaste(PDDoc document, CAgg& params) {
  gCHVCollabMgr->prepNewAnnotParams(HavrView::documentShowing(document), params);
}

// At a web address nobody can change what the store has from somebody else, so newer words for it become an answer.
std::optional<bool> CImportWatcher::takesIn(PDDoc document, int32_t page, PDAnnot incoming) {
  const HVDoc shown = HavrView::documentShowing(document);
  const CEStr name = CPDAnnotMgr::getName(incoming);
  const CEStr author = CEStr::adopt(EStrMoxDictGet(PDModel::annotationObject(incoming), T_K));
  if (gCHVCollabMgr->isSharedReview(shown) || !gCHVCollabMgr->announcesImports(document) ||
      author == gCHVCollabMgr->getUserName(shown)) {
    ReviewedDocument* const reviewed = findReviewed(document);
    return reviewed && !name.isEmpty() ? reviewed->takesIn({name, page}, incoming) : std::nullopt;
  }
  if (name.isEmpty()) {  // it would not be found again for the take-over
    if (CPDAnnotMgr::nameExists(document, page, CEStr(NameOfContents(incoming)))) return false;
    NameAfterContents(page, incoming);
    return true;
  }
  const CPDAnnotID id(document, page, name);
  const CPDAnnot* const present = id.getCPDAnnot();
  if (!present || gCHVCollabMgr->ownAnnot(shown, present)) return std::nullopt;
  HSTimeRec date;
  const bool isDated = miTimeMoxDictGetDate(PDModel::annotationObject(incoming), M_K, date);
  const int64_t written = isDated ? miTimeSeconds(date) : 0;
  if (written < SecondsOfDate(present->getParam(modDate_K))) return false;
  answers_[document].push_back({id, TextsOf(incoming)});
  return false;
}

void CImportWatcher::willImportAnnot(PDDoc document, PDPage page, const CEStr& name) {
  toTakeOver_[document].emplace_back(document, PDModel::pageNumber(page), name);
}

void CImportWatcher::WillImportAnnotsEBR(PDDoc document, void* self) {
  static_cast<CImportWatcher*>(self)->collisionWarning_.importBegins(document);
}

void CImportWatcher::DidImportAnnotsEBR(PDDoc document, void* self) {
  static_cast<CImportWatcher*>(self)->collisionWarning_.importEnds(document);
}

void CImportWatcher::DidImportAnnots(PDDoc document, void* self) {
  CImportWatcher& watcher = *static_cast<CImportWatcher*>(self);
  watcher.DoTakeover(document);
  const HVDoc shown = HavrView::documentShowing(document);
  if (ReviewedDocument* const reviewed = findReviewed(document)) reviewed->didImport();
  if (shown && !watcher.isStoreAtWork_(shown) && gCHVPrefMgr->getPref("commentPanelOnImport").toHSBool())
    watcher.idleTasks_.add(shown, [shown] { HavrViewUserInterface::showPanel(shown, AnnotManager_K); });
}

void CImportWatcher::DoTakeover(PDDoc document) {
  if (const auto imported = toTakeOver_.extract(document))
    for (const CPDAnnotID& id : imported.mapped())
      if (CPDAnnot* annot = id.getCPDAnnot()) guarded([&] { AssumeAuthorshipSingle(annot); });
  if (auto answers = answers_.extract(document))
    for (Answer& answer : answers.mapped())
      if (const CPDAnnot* annot = answer.comment.getCPDAnnot())
        guarded([&] {
          answer.words[author_K] = gCHVCollabMgr->getUserName(HavrView::documentShowing(document));
          answer.words[subject_K] = kSubjectOfImportedText;
          KeepWordsInAnswer(*annot, std::move(answer.words), kUserEdit);
        });
}

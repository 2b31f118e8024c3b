#include "plugin/collab/stores/CAnnotStore.h"

#include <algorithm>
#include <string>
#include <utility>

#include "host/api/HavrView.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/stores/CJSAnnotStore.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Clock.h"

namespace {

using Key = std::pair<int32_t, std::u16string>;  // page and name, in whatever encoding that came

template <class Comment>
using Keyed = std::vector<std::pair<Key, Comment>>;

template <class Comment>
Keyed<Comment> inOrder(Keyed<Comment> comments) {
  std::ranges::stable_sort(comments, {}, &std::pair<Key, Comment>::first);
  return comments;
}

// Without one it is no comment that could be found again.
bool hasName(const CAgg& record) { return !record[name_K].toEStr().isEmpty(); }

// Of two records with one page and name the first counts.
Keyed<CAgg> recordsOf(CAnnotEnum& stored) {
  Keyed<CAgg> records;
  for (CAgg record; stored.next(record); record = {}) {
    if (!hasName(record)) continue;
    const CAnnotRef ref = CAnnotRef::of(record);
    records.emplace_back(Key(ref.page, ref.name.utf16()), std::move(record));
  }
  records = inOrder(std::move(records));
  records.erase(std::ranges::unique(records, {}, &std::pair<Key, CAgg>::first).begin(), records.end());
  return records;
}

Keyed<CPDAnnot*> commentsUnderReview(PDDoc document) {
  if (gCHVCollabMgr->isSharedReview(HavrView::documentShowing(document))) gCPDAnnotFactory->internPDDoc(document);
  std::vector<CPDAnnot*> annots = gCPDAnnotFactory->getAnnotVector(document);
  gCPDAnnotFilter->keep(CPDFilterCategory::kFilterPublish, annots);
  Keyed<CPDAnnot*> comments;
  for (CPDAnnot* annot : annots)
    comments.emplace_back(Key(annot->getPage(), annot->getParam(name_K).toEStr().utf16()), annot);
  return inOrder(std::move(comments));
}

// Null once it is deleted, which a store's script or an observer may do at any time.
CPDAnnot* handleOf(PDAnnot annot) { return gCPDAnnotFactory->fromPDAnnot(CPDAnnotFactory::kOnlyKnown, annot); }

bool isAuthor(const CEStr& user, const CAgg& author) { return author.toEStr().utf16() == user.utf16(); }

void makeAtomKeyed(CAnnotStore::Records& records) {
  for (CAgg& record : records) record.toHSAtomMap();
}

}  // namespace

std::shared_ptr<CAnnotStore> CAnnotStore::newFromDoc(PDDoc document, const CEStr& userName) {
  const HVDoc shown = HavrView::documentShowing(document);
  if (gCHVCollabMgr->isSharedReview(shown)) return gCHVCollabMgr->holdSharedReviewAnnotStore(shown);
  if (CollabDisabled(shown) || !CPDDoc(document).isPermitted(kPermAnnotations, kPermCreate)) return nullptr;

  QSContext application = QSHFT::applicationContext();
  const ScriptBracket bracket(application);
  for (QSObject scripted : {QSHFT::documentObjectFor(application, document), QSHFT::objectOfOwnScripts(document)})
    if (QSValue store = scripted ? scriptProperty(scripted, "collabStore") : nullptr;
        store && QSHFT::valueType(store) == kQSObject)
      return std::make_shared<CJSAnnotStore>(document, userName, ScriptObject(store));
  return gCHVCollabMgr->createAnnotStore(gCHVCollabMgr->getDefaultAnnotStore(), document, userName);
}

// --- The first load ------------------------------------------------------------------------------

bool CAnnotStore::init(bool skipOwn) {
  const std::unique_ptr<CAnnotEnum> stored = enumerate(false);
  if (!stored) return false;
  Records records;
  for (CAgg record; stored->next(record); record = {})
    if (hasName(record) && !(skipOwn && isAuthor(userName_, std::as_const(record)[author_K])))
      records.push_back(std::move(record));
  if (stored->hasFailed()) return false;
  complete(records);
  addCommentsToDocument(records);
  applyDocInfo();
  return true;
}

void CAnnotStore::addCommentsToDocument(Records& records) {
  makeAtomKeyed(records);
  AddReceivedComments(document_, records);
}

void CAnnotStore::applyDocInfo() {
  CAgg info = CAgg::Map();
  if (!getDocInfo(info)) return;
  const HVDoc shown = HavrView::documentShowing(document_);
  const auto setting = [&](const char* key) {
    const CAgg& value = std::as_const(info)[key];
    return value.getType() == CAgg::kVoid ? nullptr : &value;
  };
  CHVCollabMgr& manager = *gCHVCollabMgr;
  if (const CAgg* feed = setting("comments")) manager.setCommentFeed(shown, feed->toEStr());
  if (const CAgg* name = setting("trackerUI")) manager.setTrackerUI(shown, name->toEStr());
  if (const CAgg* allowed = setting("privateAnnotsAllowed"))
    manager.setPrivateAnnotsAllowed(shown, allowed->toHSBool());
  if (const CAgg* isAdmin = setting("isAdmin")) manager.setHaveAdminPrivs(shown, isAdmin->toHSBool());
  if (const CAgg* user = setting("collabUser"); user && !user->toEStr().isEmpty())
    manager.setUserName(shown, user->toEStr());
  if (CWorkflowInfo* review = CWorkflowMgr::get().findInfoForDoc(document_)) review->updateOnlineInfo();
}

// --- The merge -----------------------------------------------------------------------------------

struct CAnnotStore::Differences {
  Refs deleted;  // for the store
  Records added, changed;

  Records created;  // for the document
  std::vector<PDAnnot> removed, outdated;
  Records newer;  // one for each that is outdated
};

bool CAnnotStore::sync(bool send, bool receive) {
  if (!send && !receive) return true;
  const std::unique_ptr<CAnnotEnum> stored = enumerate(true);
  if (!stored) return false;
  Differences differences = compare(*stored, send);
  if (stored->hasFailed()) return false;
  if (send && !update(differences.deleted, differences.added, differences.changed)) return false;
  if (receive) receiveChanges(differences);
  return true;
}

CAnnotStore::Differences CAnnotStore::compare(CAnnotEnum& stored, bool send) {
  const bool isAdmin = gCHVCollabMgr->getHaveAdminPrivs(HavrView::documentShowing(document_));
  const auto isOwn = [&](const CAgg& author) { return isAdmin || isAuthor(userName_, author); };
  Differences found;

  const auto onlyInStore = [&](CAgg& record) {
    if (send && !keepsOwnComments_ && isOwn(std::as_const(record)[author_K]))
      return found.deleted.push_back(CAnnotRef::of(record));
    found.created.push_back(std::move(record));
  };
  const auto onlyInDocument = [&](CPDAnnot* annot) {
    if (!isOwn(annot->getParam(author_K))) {
      if (shouldRemoveOnSync(annot)) found.removed.push_back(annot->getAnnot());
    } else if (send) {
      found.added.push_back(annot->getParams());
    }
  };
  const auto inBoth = [&](CAgg& record, const CPDAnnot* annot) {
    const int64_t storeIsAhead =
        mdDiffTime(std::as_const(record)[modDate_K].toHSTimeRec(), annot->getParam(modDate_K).toHSTimeRec());
    if (storeIsAhead == 0) return;
    const bool isEditable = isOwn(annot->getParam(author_K));
    if (isEditable && storeIsAhead < 0 && send) found.changed.push_back(annot->getParams());
    if (isEditable || storeIsAhead < 0) return;
    found.outdated.push_back(annot->getAnnot());
    found.newer.push_back(std::move(record));
  };

  Keyed<CAgg> records = recordsOf(stored);
  const Keyed<CPDAnnot*> comments = commentsUnderReview(document_);
  auto record = records.begin();
  for (const auto& [key, annot] : comments) {
    for (; record != records.end() && record->first < key; ++record) onlyInStore(record->second);
    record != records.end() && record->first == key ? inBoth(record++->second, annot) : onlyInDocument(annot);
  }
  for (; record != records.end(); ++record) onlyInStore(record->second);
  return found;
}

void CAnnotStore::receiveChanges(Differences& differences) {
  for (PDAnnot removed : differences.removed)
    if (CPDAnnot* annot = handleOf(removed)) annot->destroy(false);

  complete(differences.created);
  makeAtomKeyed(differences.created);
  AddReceivedComments(document_, differences.created);

  complete(differences.newer);
  makeAtomKeyed(differences.newer);
  for (std::size_t i = 0; i < std::min(differences.outdated.size(), differences.newer.size()); ++i)
    if (CPDAnnot* annot = handleOf(differences.outdated[i])) RefreshReceivedComment(*annot, differences.newer[i]);
}

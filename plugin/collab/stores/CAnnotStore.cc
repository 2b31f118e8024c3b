/*
 * Brings the comments of a document and its store together. The first load goes from init()
 * through load(), which lists, completes and adds the store's records and then applies its
 * settings. Later merges go through sync(): both sides are sorted by page and name and walked side
 * by side, stepOf() judges each comment, and the store is updated before the document. gIncomplete
 * links the two paths: it remembers failed loads, so that a later merge does not take missing own
 * comments for deleted ones.
 */
#include "plugin/collab/stores/CAnnotStore.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "host/api/HavrView.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/CommentDates.h"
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

// The sort is stable so that records with equal keys stay in the order the store listed them;
// recordsOf() relies on that to keep the first.
template <class Comment>
Keyed<Comment> inOrder(Keyed<Comment> comments) {
  std::ranges::stable_sort(comments, {}, &std::pair<Key, Comment>::first);
  return comments;
}

// Without a name, a comment could not be found again.
bool hasName(const CAgg& record) { return !record[name_K].toEStr().isEmpty(); }

// If two records have one page and name, the first counts.
Keyed<CAgg> recordsOf(CAnnotEnum& stored) {
  Keyed<CAgg> records;
  for (CAgg record; stored.next(record); record = {}) {
    if (!hasName(record)) continue;
    // Taken before the record is moved away, since the key is built from it.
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

// Documents that did not get what their stores have. Own comments that they lack were not deleted there.
std::set<PDDoc> gIncomplete;

// Notes whether the document got everything, and hands the result through. The mark of a failed
// load stays until a later load or a receiving merge succeeds.
bool noteLoad(PDDoc document, bool isDone) {
  isDone ? void(gIncomplete.erase(document)) : void(gIncomplete.insert(document));
  return isDone;
}

// Compared as UTF-16, so that the encodings in which the two names came do not matter.
bool isAuthor(const CEStr& user, const CAgg& author) { return author.toEStr().utf16() == user.utf16(); }

void makeAtomKeyed(CAnnotStore::Records& records) {
  for (CAgg& record : records) record.toHSAtomMap();
}

}  // namespace

std::shared_ptr<CAnnotStore> CAnnotStore::newFromDoc(PDDoc document, const CEStr& userName) {
  const HVDoc shown = HavrView::documentShowing(document);
  // A shared review uses the store that the manager holds for it, before the permission check that
  // the other kinds must pass.
  if (gCHVCollabMgr->isSharedReview(shown)) return gCHVCollabMgr->holdSharedReviewAnnotStore(shown);
  if (CollabDisabled(shown) || !CPDDoc(document).isPermitted(kPermAnnotations, kPermCreate)) return nullptr;

  QSContext application = QSHFT::applicationContext();
  const ScriptBracket bracket(application);
  // The document's own script object is asked before the object of the own scripts. A
  // "collabStore" that is not an object is passed over, and the default type is used if neither
  // has one.
  for (QSObject scripted : {QSHFT::documentObjectFor(application, document), QSHFT::objectOfOwnScripts(document)})
    if (QSValue store = scripted ? scriptProperty(scripted, "collabStore") : nullptr;
        store && QSHFT::valueType(store) == kQSObject)
      return std::make_shared<CJSAnnotStore>(document, userName, ScriptObject(store));
  return gCHVCollabMgr->createAnnotStore(gCHVCollabMgr->getDefaultAnnotStore(), document, userName);
}

// --- The first load ------------------------------------------------------------------------------

bool CAnnotStore::init(bool skipOwn) { return noteLoad(document_, load(skipOwn)); }

// Nothing reaches the document until the listing has ended without failure and all records are
// complete, so false means that no comment was added.
bool CAnnotStore::load(bool skipOwn) {
  const std::unique_ptr<CAnnotEnum> stored = enumerate(false);
  if (!stored) return false;
  Records records;
  for (CAgg record; stored->next(record); record = {})
    if (hasName(record) && !(skipOwn && isAuthor(userName_, std::as_const(record)[author_K])))
      records.push_back(std::move(record));
  // next() answers false both at the end and after a failure; only hasFailed() tells them apart.
  if (stored->hasFailed() || !complete(records)) return false;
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
  // Null for a setting that the store does not give, so that the manager keeps the value it has.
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

struct CAnnotStore::Changes {
  Refs deleted;  // for the store
  Records added, changed;

  Records created;  // for the document
  // Handles and not CPDAnnot pointers, because a comment may vanish before apply() reaches it;
  // knownComment() looks each one up again.
  std::vector<PDAnnot> removed, outdated;
  Records newer;  // one for each that is outdated
};

// Sending comes first: if update() fails, the document has not been touched. A merge that only
// sends leaves the mark in gIncomplete alone, for it brings the document nothing.
bool CAnnotStore::sync(bool send, bool receive) {
  if (!send && !receive) return true;
  const std::unique_ptr<CAnnotEnum> stored = enumerate(true);
  if (!stored) return false;
  // After a failed load, an own comment that only the store has probably never arrived. Nothing
  // clears this flag, so it holds for the life of the store object.
  if (gIncomplete.contains(document_)) keepOwnComments();
  Changes changes = changesFrom(*stored, send);
  if (stored->hasFailed()) return false;
  if (send && !update(changes.deleted, changes.added, changes.changed)) return false;
  return !receive || noteLoad(document_, apply(changes));
}

bool CAnnotStore::isAdmin() const { return gCHVCollabMgr->getHaveAdminPrivs(HavrView::documentShowing(document_)); }

// Somebody else's comment follows the store: it is added, refreshed or removed here. An own one
// follows the document: it is published, changed or deleted there.
MergeStep CAnnotStore::stepOf(const CAgg* record, const CPDAnnot* annot, bool sends) {
  const CAgg known = annot ? annot->getParams({author_K, modDate_K}) : CAgg();
  const CAgg& author = annot ? known[author_K] : (*record)[author_K];
  const bool mayChange = isAuthor(userName_, author) || isAdmin();
  if (!record) return mayChange ? MergeStep::kPublish : MergeStep::kRemove;
  // An own comment is deleted from the store only when this merge sends and the document is known
  // to have had it. Otherwise it is added to the document again.
  if (!annot) return mayChange && sends && !keepsOwnComments_ ? MergeStep::kPublishDeletion : MergeStep::kAdd;
  const int64_t stored = SecondsOfDate((*record)[modDate_K]), here = SecondsOfDate(known[modDate_K]);
  // With 100 stored and 160 here, an own comment is published as changed. With 160 stored and 100
  // here it is left alone, while somebody else's would be refreshed.
  if (mayChange) return here > stored ? MergeStep::kPublishChange : MergeStep::kNothing;
  return stored > here ? MergeStep::kRefresh : MergeStep::kNothing;
}

CAnnotStore::Changes CAnnotStore::changesFrom(CAnnotEnum& stored, bool sends) {
  Changes changes;
  // Sorts one comment into the lists. The steps kAdd, kRefresh and kPublishDeletion need a record,
  // and kRefresh, kRemove and the other publishing steps a comment; an override of stepOf() must
  // keep to that, as neither pointer is checked here.
  const auto note = [&](CAgg* record, CPDAnnot* annot) {
    switch (stepOf(record, annot, sends)) {
      case MergeStep::kAdd:
        return changes.created.push_back(std::move(*record));
      case MergeStep::kRefresh:
        changes.outdated.push_back(annot->getAnnot());
        return changes.newer.push_back(std::move(*record));
      case MergeStep::kRemove:
        return changes.removed.push_back(annot->getAnnot());
      case MergeStep::kPublish:
        return sends ? changes.added.push_back(annot->getParams()) : void();
      case MergeStep::kPublishChange:
        return sends ? changes.changed.push_back(annot->getParams()) : void();
      case MergeStep::kPublishDeletion:
        return changes.deleted.push_back(CAnnotRef::of(*record));
      case MergeStep::kNothing:
      case MergeStep::kOfferToAdopt:
        return;
    }
  };

  Keyed<CAgg> records = recordsOf(stored);
  auto record = records.begin();
  for (const auto& [key, annot] : commentsUnderReview(document_)) {
    // For records A and C and comments B and C, A is noted as only in the store, B as only in the
    // document, and C as a pair. Both lists must be sorted by the same key for this.
    for (; record != records.end() && record->first < key; ++record) note(&record->second, nullptr);
    note(record != records.end() && record->first == key ? &record++->second : nullptr, annot);
  }
  // These records sort after the last comment, so the document has none of them.
  for (; record != records.end(); ++record) note(&record->second, nullptr);
  return changes;
}

bool CAnnotStore::apply(Changes& changes) {
  // Both lists are completed before the first change, so that a failure leaves the document as it
  // was.
  if (!complete(changes.created) || !complete(changes.newer)) return false;
  // A store's script or an observer may delete comments at any time.
  for (PDAnnot removed : changes.removed)
    if (CPDAnnot* annot = knownComment(removed)) RemoveDeletedComment(*annot);

  makeAtomKeyed(changes.created);
  AddReceivedComments(document_, changes.created);

  makeAtomKeyed(changes.newer);
  // The lists are matched by index, so complete() must keep the order of its records. It could
  // change their number, hence the smaller size.
  for (std::size_t i = 0; i < std::min(changes.outdated.size(), changes.newer.size()); ++i)
    if (CPDAnnot* annot = knownComment(changes.outdated[i])) RefreshReceivedComment(*annot, changes.newer[i]);
  return true;
}

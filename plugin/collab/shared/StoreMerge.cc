// What differs between the review and the document, and the store's side of the merge.
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Clock.h"

namespace {

// A reply lies in another feed than what it answers, and may have come first.
void linkReplies(const ReviewComments& comments, DocumentComments& document) {
  for (const auto& [reference, comment] : comments.all()) {
    const CAgg& record = comment->record;
    const CEStr answered = record[inReplyTo_K].toEStr();
    const DocumentComments::Local* parent = answered.isEmpty() ? nullptr : document.find({answered, reference.page});
    const DocumentComments::Local* reply = parent ? document.find(reference) : nullptr;
    if (!reply || reply->modified != comment->modified || reply->wasEdited) continue;
    CPDAnnot& annot = *reply->annot;
    if (annot.getReferencedAnnot()) continue;
    annot.setParam(inReplyTo_K, "", kNoTrace);  // it may still name one that was deleted, and has come back
    annot.setParams(CAgg::HSAtomMap{{inReplyTo_K, answered}, {refType_K, record[refType_K]}}, kNoTrace);
  }
}

}  // namespace

// Gives only what the merge compares.
class CAsyncAnnotStore::CAsyncAnnotEnum : public CAnnotEnum {
 public:
  explicit CAsyncAnnotEnum(CAsyncAnnotStore& store) : store_(store), position_(store.comments_.all().begin()) {}

  bool next(CAgg& record) override {
    while (position_ != store_.comments_.all().end()) {
      const auto& [reference, comment] = *position_++;
      if (!store_.isOffered(*comment, store_.local_.find(reference))) continue;
      record = CAgg::HSAtomMap{{name_K, reference.name},
                               {page_K, reference.page},
                               {author_K, comment->author},
                               {modDate_K, std::as_const(comment->record)[modDate_K]}};
      return true;
    }
    return false;
  }

 private:
  CAsyncAnnotStore& store_;
  ReviewComments::All::const_iterator position_;
};

std::unique_ptr<CAnnotEnum> CAsyncAnnotStore::enumerate(bool) { return std::make_unique<CAsyncAnnotEnum>(*this); }

// Not what cannot become a comment here, nor what another feed has under the name of one of this person's comments.
bool CAsyncAnnotStore::isOffered(const Comment& comment, const Local* local) const {
  if (!local) {
    const CAgg& record = comment.record;
    return record[page_K].toHSInt32() < PDModel::countPages(document_) &&
           !gCPDAnnotFactory->isGenericType(record[type_K].toHSAtom());
  }
  return comment.isOwnFeeds || local->author != userName_ ||
         (comment.author == userName_ && comment.modified == local->modified);
}

bool CAsyncAnnotStore::isAdmin() const {
  const HVDoc view = CPDDoc(document_).getHVDoc();
  return view && gCHVCollabMgr->getHaveAdminPrivs(view);
}

// --- Merging ---------------------------------------------------------------------------------------

bool CAsyncAnnotStore::init(bool skipOwn) {
  if (busy_) return false;
  bool isDone = false;
  {
    const Temporarily busy(busy_, true);
    isDone = CAnnotStore::init(skipOwn);
    linkReplies(comments_, local_);
    local_.didReceive();
  }
  handleReports();
  return isDone;
}

bool CAsyncAnnotStore::sync(bool send, bool receive) {
  if (busy_) return false;
  bool isDone = false;
  {
    const Temporarily busy(busy_, true);
    if (send) {
      connect();  // before the merge looks: a Synchronizer that has lost the review may have forgotten the own feed too
      prepareToPublish();
    }
    isDone = CAnnotStore::sync(send, receive);
    if (isDone && receive) {
      linkReplies(comments_, local_);
      local_.didReceive();
      if (!send) noteRefusals();
    }
  }
  handleReports();
  return isDone;
}

bool CAsyncAnnotStore::complete(Records& records) {
  for (CAgg& record : records) {
    const CAnnotRef reference = CAnnotRef::of(record);
    const Comment* comment = comments_.find(reference);
    if (!comment) continue;
    const Local* local = local_.find(reference);
    record = comment->record;
    record[popupOpen_K] = false;
    if (!local || local->modified < comment->modified) attachments_.fill(record, comment->enclosure);
  }
  return true;
}

// Those that the document was saved with stay as they are, and count as the review's again.
void CAsyncAnnotStore::addCommentsToDocument(Records& records) {
  Records missing;
  for (CAgg& record : records) {
    const CAnnotRef reference = CAnnotRef::of(record);
    if (reference.name.isEmpty() || !record.has(page_K)) continue;
    if (const Local* local = local_.find(reference); !local) {
      missing.push_back(std::move(record));
    } else if (local->author == record[author_K].toEStr()) {
      local->annot->setWasAdded(true);
    }
  }
  AddReceivedComments(document_, missing);
}

// What has just been received and still differs would be announced for ever.
void CAsyncAnnotStore::noteRefusals() {
  for (const auto& [reference, comment] : comments_.all()) {
    const Local* local = local_.find(reference);
    comment->isRefused = !local || local->modified < comment->modified;
  }
  differences_.reset();
}

// --- Comments that no feed has ---------------------------------------------------------------------

// Its author has no feed, or has written the comment after that. Any other was deleted.
bool CAsyncAnnotStore::isUnpublished(const CAnnotRef& reference, const CEStr& author, const HSTimeRec& modDate) const {
  if (comments_.find(reference) || comments_.hasVanished(reference)) return false;
  const auto reviewer = reviewers_.find(author);
  return reviewer == reviewers_.end() ||
         mdDiffTime(miTimeInLocalZone(modDate), miTimeInLocalZone(reviewer->second)) >= 0;
}

bool CAsyncAnnotStore::shouldTakeOwnership(const CAgg& params) const {
  return isUnpublished(CAnnotRef::of(params), params[author_K].toEStr(), params[modDate_K].toHSTimeRec());
}

bool CAsyncAnnotStore::shouldRemoveOnSync(CPDAnnot* annot) {
  return !shouldTakeOwnership(annot->getParams({name_K, page_K, author_K, modDate_K}));
}

// --- What a merge would do -------------------------------------------------------------------------

const CAsyncAnnotStore::Differences& CAsyncAnnotStore::differences() {
  Differences found{
      .documentVersion = local_.getVersion(), .reviewVersion = comments_.getVersion(), .isAdmin = isAdmin()};
  if (differences_ && differences_->documentVersion == found.documentVersion &&
      differences_->reviewVersion == found.reviewVersion && differences_->isAdmin == found.isAdmin)
    return *differences_;

  const auto isEditable = [&](const Local& local) { return found.isAdmin || local.author == userName_; };
  const auto onlyInReview = [&](const CAnnotRef& reference, const Comment& comment) {
    if (local_.wasDeleted(reference)) {
      found.outgoing += comment.isOwnFeeds;
    } else {
      found.incoming.added += !comment.isRefused && isOffered(comment, nullptr);
    }
  };
  const auto onlyInDocument = [&](const CAnnotRef& reference, const Local& local) {
    if (local.author == userName_ || isUnpublished(reference, local.author, local.modDate)) {
      found.outgoing++;
    } else {
      found.incoming.deleted += !found.isAdmin;  // who keeps it
    }
  };
  const auto inBoth = [&](const Comment& comment, const Local& local) {
    if (isEditable(local)) {
      found.outgoing += local.modified > comment.modified || local.wasEdited || !isOffered(comment, &local);
    } else {
      found.incoming.changed += comment.modified > local.modified && !comment.isRefused;
    }
  };

  const CAnnotRefLess less;
  auto stored = comments_.all().begin();
  const auto end = comments_.all().end();
  for (const auto& [reference, local] : local_.all()) {
    for (; stored != end && less(stored->first, reference); ++stored) onlyInReview(stored->first, *stored->second);
    if (stored == end || less(reference, stored->first)) {
      onlyInDocument(reference, local);
    } else {
      inBoth(*stored++->second, local);
    }
  }
  for (; stored != end; ++stored) onlyInReview(stored->first, *stored->second);
  return differences_.emplace(found);
}

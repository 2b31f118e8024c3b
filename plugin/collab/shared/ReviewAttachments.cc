/*
 * Moves the objects that comments carry between the document and the files of the Synchronizer.
 * For sending, an object is written to a scratch file and replaces the stored one unless that is
 * the same and has been sent or is on its way. For receiving, expect() notes which comments name
 * an address and didTransfer() hears of the file, in either order; both lead to bindAttachment(),
 * which changes comments that exist, while fill() serves records that are still to become one. A
 * periodic check of the pending ones makes up for reports that got lost.
 */
#include "plugin/collab/shared/ReviewAttachments.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/viewer/LongWork.h"
#include "plugin/appearance/objects/ObjectFile.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/collab/records/DocumentComments.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/files/CScratchFile.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/stamps/store/CStamps.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/SizeLimits.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr int32_t kPollPeriod = 120;

CResourceManager& resources() { return *CResourceManager::sm_instance; }

std::string keyOfAddress(const CAgg& enclosure) { return ResourceUrl::keyOf(enclosure[URL_K].toEStr().utf8()); }

ResourceID resourceOf(const CAgg& enclosure) {
  const CResource* resource =
      enclosure.has(URL_K) ? resources().findInDependencyCache(enclosure[URL_K].toEStr()) : nullptr;
  return resource ? resource->getID() : kNoResource;
}

// Zero of zero bytes would pass the second test alone, so the first keeps a transfer without any
// data from counting as complete.
bool isComplete(const CCommands::Progress& progress) { return progress.done > 0 && progress.done == progress.size; }

bool isStored(ResourceID id, CHSFile& file) {
  CHSFile stored(ResourcePath(id), kFileRead);
  // With equal lengths the loop may stop at the end of one file: the other cannot have more.
  if (stored.getEOF() != file.getEOF()) return false;
  constexpr int32_t kBlock = 64 * 1024;
  file.setPos(0);
  for (std::string block = file.readBytes(kBlock); !block.empty(); block = file.readBytes(kBlock))
    if (stored.readBytes(kBlock) != block) return false;
  return true;
}

std::string writtenOut(MoxObj object) {
  CScratchFile file;
  ObjectFile::write(object, file);
  file.setPos(0);
  return file.readBytes(int32_t(file.getEOF()));
}

// Whether the object is what that property needs: anybody may have written the file that it comes from.
bool isOfKind(MoxObj object, HSAtom key) {
  return Mox::objectType(object) == (key == FSMoxObj_K ? kMoxDictionary : kMoxStream);
}

CFPRect boxOf(MoxObj form) { return CFPRect::fromFixed(PIMoxGetRect(Mox::streamDictionary(form), BBox_K)); }

// A stamp without its picture shows a crossed box, which lies where the stamp is.
bool isStandIn(MoxObj present, MoxObj arrived, HSAtom key) {
  // For stamps the kind alone does not tell, as a crossed box is a valid picture too. Its bounding
  // box gives it away, because it differs from that of the picture that arrived.
  return !isOfKind(present, key) || (key == APMoxObj_K && boxOf(present) != boxOf(arrived));
}

}  // namespace

ReviewAttachments::~ReviewAttachments() {
  // The idle procedure is registered with a bare pointer to this object, so it has to go before
  // the object does.
  guarded([this] { HavrView::unregisterIdle(&UpdatePendingAttachments, this); });
}

HSAtom ReviewAttachments::keyOf(const CAgg& record) {
  const HSAtom type = record[type_K].toHSAtom();
  if (type == FileAttachment_K) return FSMoxObj_K;
  if (type == Sound_K) return SMoxObj_K;
  return type == Stamp_K ? APMoxObj_K : kNoAtom;
}

bool ReviewAttachments::isShippedStamp(const CAgg& record) {
  const CStamp* const stamp = keyOf(record) == APMoxObj_K ? CStamps()->getStamp(record[AP_K].toEStr()) : nullptr;
  if (!stamp || stamp->IsDynamic() || stamp->IsUserCreatedStamp()) return false;
  // Stays false when the comparison cannot be completed; the stamp then counts as one with a
  // picture of its own.
  bool isShipped = false;
  guarded([&] {
    const MoxObj picture = record[APMoxObj_K].toMoxObj();
    const auto rotation = int16_t(record[rotate_K].toHSInt32());
    const MoxObj shipped = stamp->getAP(PDModel::objectStore(GetScratchPDDoc(true)), rotation, {}, false);
    // A record without a picture has nothing that differs from the shipped one. Otherwise both are
    // written out and compared byte by byte, since they are separate objects in different stores.
    isShipped = !picture || (shipped && writtenOut(picture) == writtenOut(shipped));
  });
  return isShipped;
}

// --- Sending ---------------------------------------------------------------------------------------

std::optional<ReviewAttachments::Pushed> ReviewAttachments::pushAnnotAttachment(ResourceID feed, const std::string& url,
                                                                                MoxObj object) {
  CScratchFile made;
  ObjectFile::write(object, made);
  const int64_t size = made.getEOF();
  if (size > kLargestEnclosure) return {};
  const ResourceID id = resources().addResource(feed, url, CResource::kSuspend, 0);
  const CAgg enclosure =
      CAgg::HSAtomMap{{URL_K, url}, {ContentLength_K, int32_t(size)}, {ContentType_K, "application/octet"}};
  // Asked before the file is touched, since the state decides whether identical bytes need another
  // upload. When the last attempt failed and nothing is on its way, the file is written again even
  // though it is the same.
  const ResourceInfo before = resources().commands().getResourceInfo(id);
  const bool isOnItsWay = isUploadState(before.state);
  if ((isOnItsWay || ResourceStatus::isGood(before.status)) && isStored(id, made)) {
    if (isOnItsWay) resources().requestResource(id, false);  // at once, also when it has failed before
    // The id is returned only while there is an upload to wait for.
    return Pushed{isOnItsWay ? id : kNoResource, enclosure};
  }
  CHSFile file(ResourcePath(id), kFileWrite | kFileCreate);
  made.copyFile(file);
  file.close();
  return Pushed{id, enclosure};
}

bool ReviewAttachments::hasArrived(const CAgg& enclosure) {
  const ResourceID id = resourceOf(enclosure);
  return id != kNoResource && isComplete(resources().commands().getProgress(id));
}

// --- Receiving -------------------------------------------------------------------------------------

void ReviewAttachments::expect(ResourceID feed, const CAnnotRef& reference, const CAgg& enclosure) {
  // Feeds are read again and again; a comment already noted for this address ends here. The note
  // is made before the resource is looked up, so that didTransfer() finds the comment even if the
  // resource is not known yet.
  const bool isNew = attachmentRefs_[keyOfAddress(enclosure)].insert(reference).second;
  const ResourceID id = resourceOf(enclosure);
  if (!isNew || !resources().hasDependency(feed, id, true)) return;
  const CCommands::Progress progress = resources().commands().getProgress(id);
  if (isComplete(progress)) {
    // Noted before binding: when didTransfer() later reports the same version, it finds no new one
    // and leaves the comment alone.
    boundVersions_[id] = resources().findInDependencyCache(id, false)->getVersion();
    return bindAttachment(id, reference, false);
  }
  if (progress.status != ResourceStatus::kNotTried) return;
  // The Synchronizer fetches by itself only what feeds in a folder name.
  if (resources().commands().getResourceInfo(id).state == kSuspend) resources().requestResource(id, false);
  // The first pending one starts the polling, and updatePendingAttachments() ends it when none is
  // left.
  if (pendingAttachments_.empty()) HavrView::registerIdle(&UpdatePendingAttachments, this, kPollPeriod);
  pendingAttachments_.insert(id);
}

bool ReviewAttachments::isAttachment(ResourceID id) const {
  const CResource* resource = resources().findInDependencyCache(id, false);
  return resource && attachmentRefs_.contains(ResourceUrl::keyOf(resource->getURL().utf8()));
}

void ReviewAttachments::didTransfer(ResourceID id) {
  pendingAttachments_.erase(id);
  if (!isAttachment(id)) return;
  const CResource& resource = *resources().findInDependencyCache(id, false);
  const auto [bound, isFirst] = boundVersions_.emplace(id, resource.getVersion());
  // The exchange stores the current version and yields the former one. If the first report brings
  // version 3, it binds; another report of 3 does nothing; version 4 with a good status binds
  // again, this time as a new file.
  const bool isNew = std::exchange(bound->second, resource.getVersion()) != resource.getVersion();
  if (!isFirst && !(isNew && ResourceStatus::isGood(resource.getStatus()))) return;
  for (const CAnnotRef& reference : attachmentRefs_[ResourceUrl::keyOf(resource.getURL().utf8())])
    bindAttachment(id, reference, !isFirst);
}

void ReviewAttachments::UpdatePendingAttachments(void* attachments) {
  if (!HavrViewUserInterface::isAtWork({})) static_cast<ReviewAttachments*>(attachments)->updatePendingAttachments();
}

// Looks for those that have arrived while their report was lost with the link to the Synchronizer.
void ReviewAttachments::updatePendingAttachments() {
  // Goes through a copy, because didTransfer() erases from the set itself.
  for (const ResourceID id : std::set(pendingAttachments_)) {
    const CCommands::Progress progress = resources().commands().getProgress(id);
    // A transfer that was tried and failed is handed on too, as is one that no comment names, so
    // that neither is polled forever.
    if (isComplete(progress) || progress.status != ResourceStatus::kNotTried || !isAttachment(id)) didTransfer(id);
  }
  if (pendingAttachments_.empty()) HavrView::unregisterIdle(&UpdatePendingAttachments, this);
}

void ReviewAttachments::fill(CAgg& record, const CAgg& enclosure) const {
  const HSAtom key = keyOf(record);
  const ResourceID id = key == kNoAtom ? kNoResource : resourceOf(enclosure);
  if (id == kNoResource) return;
  guarded([&] {
    // The object belongs to this file, which is closed at the end of the block, so the record gets
    // a copy in the document's own store. A file of the wrong kind leaves the record as it was.
    const ObjectFile file(ResourcePath(id));
    if (isOfKind(file.object(), key))
      record[key] = Mox::copyObject(file.object(), PDModel::objectStore(document_), true);
  });
}

// Gives the attachment to a comment that is in the document already. A new file takes the place of the old one only in
// the comments of others, and only when their changes have been accepted.
void ReviewAttachments::bindAttachment(ResourceID id, const CAnnotRef& reference, bool isNewFile) {
  const ReviewComments::Comment* comment = comments_.find(reference);
  const DocumentComments::Local* local = local_.find(reference);
  // Names may collide and an enclosure may change after the transfer began. The file is used only
  // if both sides have the same author and the published comment still names this very resource.
  if (!comment || !local || !IsSameReviewer(comment->author, local->author) || resourceOf(comment->enclosure) != id)
    return;
  const HSAtom key = keyOf(comment->record);
  CPDAnnot& annot = *local->annot;
  if (key == kNoAtom || annot.getSubtype() != comment->record[type_K].toHSAtom()) return;
  const bool isAsPublished = comment->modified == local->modified && !local_.hasChanged(reference);
  // A new file overwrites what is there only in a comment from another feed whose local state
  // equals the published one; otherwise it can only fill a gap.
  const bool replaces = isNewFile && isAsPublished && !comment->isInOwnFeed;
  guarded([&] {
    const MoxObj present = annot.getParam(key).toMoxObj();
    // An attached file or sound that is present stays. A stamp goes on to the tests below, since
    // its picture may be a mere substitute.
    if (!replaces && key != APMoxObj_K && isOfKind(present, key)) return;
    const ObjectFile file(ResourcePath(id));
    if (!isOfKind(file.object(), key)) return;
    const bool mayStandIn = isAsPublished && key == APMoxObj_K;
    // A stamp may show the shipped picture of its name although its author used another one. That
    // picture gives way as well, but only while the comment is as published.
    if (!replaces && !isStandIn(present, file.object(), key) && !(mayStandIn && isShippedStamp(annot.getParams())))
      return;
    CAgg params = key == APMoxObj_K ? annot.getParams({AP_K, rotate_K, rect_K}) : CAgg();
    params[key] = Mox::copyObject(file.object(), PDModel::objectStore(document_), true);
    // Has to live until the changes below are done, or DocumentComments would take them for edits
    // by the person.
    const Temporarily notByThePerson = local_.receiving();
    annot.setParams(std::move(params), kNoTrace);
    if (key == APMoxObj_K) annot.generateAppearance(true);
  });
}

// What comments carry besides their properties: attached files, sounds, the pictures of people's own stamps. Each
// travels as a file of its own beside the feeds, and may arrive before its comment or after it.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "plugin/collab/shared/ReviewComments.h"
#include "synchronizer/shared/ResourceState.h"

class DocumentComments;

class ReviewAttachments {
 public:
  ReviewAttachments(PDDoc document, const ReviewComments& comments, DocumentComments& local)
      : document_(document), comments_(comments), local_(local) {}
  ~ReviewAttachments();
  ReviewAttachments(const ReviewAttachments&) = delete;
  ReviewAttachments& operator=(const ReviewAttachments&) = delete;

  // The property of a record that holds it; kNoAtom for a kind of comment that carries nothing.
  static HSAtom keyOf(const CAgg& record);
  // A stamp with the picture that comes with the program, and that everybody has. The name alone does not tell: other
  // programs use the same ones.
  static bool isShippedStamp(const CAgg& record);

  // --- Sending -------------------------------------------------------------------------------------
  struct Pushed {
    ResourceID id;   // of the upload; none when the server has the file already
    CAgg enclosure;  // for the feed's item
  };
  // Hands the object to the Synchronizer, as a resource below the feed; it sends only what has changed. No result for
  // one that is too large to be fetched by the others. Raises when it could not be written.
  std::optional<Pushed> pushAnnotAttachment(ResourceID feed, const std::string& url, MoxObj object);
  static bool hasArrived(const CAgg& enclosure);

  // --- Receiving -----------------------------------------------------------------------------------
  void expect(ResourceID feed, const CAnnotRef& reference, const CAgg& enclosure);  // a feed has named it
  bool isAttachment(ResourceID id) const;
  void didTransfer(ResourceID id);
  // Puts the object into a record that is about to become a comment, if it has arrived.
  void fill(CAgg& record, const CAgg& enclosure) const;

 private:
  static void UpdatePendingAttachments(void* attachments);
  void updatePendingAttachments();
  void bindAttachment(ResourceID id, const CAnnotRef& reference, bool isNewFile);

  const PDDoc document_;
  const ReviewComments& comments_;
  DocumentComments& local_;
  std::map<std::string, std::set<CAnnotRef, CAnnotRefLess>> attachmentRefs_;  // by the key of the address
  std::map<ResourceID, uint64_t> boundVersions_;
  std::set<ResourceID> pendingAttachments_;  // on their way
};

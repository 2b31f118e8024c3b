/*
 * Turns the outcome of a check or a publish into a localized sentence. Changes pick their text by
 * the announcement and the number of new comments, failures by a status that is either one of the
 * store's own codes or an HTTP status. Both then fill the placeholders in braces.
 */
#include "plugin/collab/status/StatusMessages.h"

#include <cctype>

#include "host/api/HavrView.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/shared-review.h"

namespace {

// The texts of each announcement: for no new comment, for one, for more.
constexpr StrIDS kTexts[][3] = {
    {IDS_SHARED_REVIEW_STATUS_WAITING_NONE, IDS_SHARED_REVIEW_STATUS_WAITING_ONE,
     IDS_SHARED_REVIEW_STATUS_WAITING_MANY},
    {IDS_SHARED_REVIEW_STATUS_ADDED_NONE, IDS_SHARED_REVIEW_STATUS_ADDED_ONE, IDS_SHARED_REVIEW_STATUS_ADDED_MANY},
    {IDS_SHARED_REVIEW_STATUS_QUEUED_NONE, IDS_SHARED_REVIEW_STATUS_QUEUED_ONE, IDS_SHARED_REVIEW_STATUS_QUEUED_MANY},
    {IDS_SHARED_REVIEW_STATUS_PUBLISHED_NONE, IDS_SHARED_REVIEW_STATUS_PUBLISHED_ONE,
     IDS_SHARED_REVIEW_STATUS_PUBLISHED_MANY},
    {IDS_SHARED_REVIEW_STATUS_FOLDER_NONE, IDS_SHARED_REVIEW_STATUS_FOLDER_ONE, IDS_SHARED_REVIEW_STATUS_FOLDER_MANY},
    {IDS_SHARED_REVIEW_STATUS_WAITING_OWN, IDS_SHARED_REVIEW_STATUS_WAITING_OWN, IDS_SHARED_REVIEW_STATUS_WAITING_OWN},
    {IDS_SHARED_REVIEW_STATUS_WAITING_MIXED, IDS_SHARED_REVIEW_STATUS_WAITING_MIXED,
     IDS_SHARED_REVIEW_STATUS_WAITING_MIXED}};

// Named statuses come first, then the rest of the HTTP error range, then everything else as a
// connection problem. Several statuses read differently when publishing, since there the write
// failed and not the read.
StrIDS textOfStatus(int32_t status, bool whilePublishing, bool hasConnectedOnce) {
  switch (status) {
    case CAsyncAnnotStore::kStatusNoIdentity:
      return IDS_SHARED_REVIEWER_STATUS_IDENTITY_ERROR;
    case CAsyncAnnotStore::kStatusNotWritten:
      return IDS_SHARED_REVIEWER_STATUS_DISK_ERROR;
    case CAsyncAnnotStore::kStatusTooLarge:
      return IDS_SHARED_REVIEWER_STATUS_TOO_LARGE_FOR_ALL;
    case CAsyncAnnotStore::kStatusFeedTooLarge:
      return IDS_SHARED_REVIEWER_STATUS_FEED_TOO_LARGE;
    case CAsyncAnnotStore::kStatusFeedsNotRead:
      return whilePublishing ? IDS_SHARED_REVIEWER_STATUS_OWN_FILE_ERROR : IDS_SHARED_REVIEWER_STATUS_FILES_ERROR;
    case 401:
      return IDS_SHARED_REVIEWER_STATUS_LOGIN_ERROR;
    case 402:
    case 403:
    case 407:
      return whilePublishing ? IDS_SHARED_REVIEWER_STATUS_WRITE_ERROR : IDS_SHARED_REVIEWER_STATUS_READ_ERROR;
    case 404:
    case 410:
      return IDS_SHARED_REVIEWER_STATUS_MISSING_ERROR;
    case 408:
      return IDS_SHARED_REVIEWER_STATUS_CONNECTION_ERROR;
    case 409:
      return IDS_SHARED_REVIEWER_STATUS_FOLDER_ERROR;
    case 413:
      // When reading, this leaves the switch for the range test below, so a 413 ends as
      // SERVER_READ_ERROR. 507 goes the same way.
      if (whilePublishing) return IDS_SHARED_REVIEWER_STATUS_TOO_LARGE_ERROR;
      break;
    case 507:
      if (whilePublishing) return IDS_SHARED_REVIEWER_STATUS_FULL_ERROR;
      break;
    case ResourceStatus::kBadCertificate:
      return IDS_SHARED_REVIEWER_STATUS_CERTIFICATE_ERROR;
  }
  if (status >= 400 && status < 600)
    return whilePublishing ? IDS_SHARED_REVIEWER_STATUS_SERVER_ERROR : IDS_SHARED_REVIEWER_STATUS_SERVER_READ_ERROR;
  // Reached by statuses outside 400 to 599 that have no case above. Once a connection has worked,
  // the text is only a warning.
  return hasConnectedOnce ? IDS_SHARED_REVIEWER_STATUS_CONNECTION_WARNING : IDS_SHARED_REVIEWER_STATUS_CONNECTION_ERROR;
}

}  // namespace

CHSText MessageOfChanges(Announcement what, const CAsyncAnnotStore::Changes& changes) {
  const bool hasSummary = changes.changed + changes.deleted > 0;
  // With added 0 and changed 2, a waiting announcement would otherwise take its "none" text
  // although there is news.
  const bool areOnlyChanges = what == Announcement::kWaiting && changes.added == 0 && hasSummary;
  // The rows of kTexts must keep the order of the Announcement enumerators. Counts of 0, 1 and 5
  // choose columns 0, 1 and 2; a negative count has no column.
  CHSText text(miGetZString(areOnlyChanges ? IDS_SHARED_REVIEW_STATUS_WAITING_CHANGES
                                           : kTexts[int(what)][std::min(changes.added, 2)]));
  // Replaced before the numbers, so that number placeholders inside the summary are filled too.
  text.replace("{cChangeSummary}", !hasSummary            ? ""
                                   : changes.deleted == 0 ? miGetZString(IDS_SHARED_REVIEW_STATUS_SUMMARY_UPDATED)
                                   : changes.changed == 0 ? miGetZString(IDS_SHARED_REVIEW_STATUS_SUMMARY_DELETED)
                                                          : miGetZString(IDS_SHARED_REVIEW_STATUS_SUMMARY));
  text.replace("{nComments}", CHSText(changes.added));
  text.replace("{nUpdated}", CHSText(changes.changed));
  text.replace("{nDeleted}", CHSText(changes.deleted));
  return text;
}

CHSText MessageOfFailure(int32_t status, bool whilePublishing, const CEStr& server, bool hasConnectedOnce) {
  CHSText text(miGetZString(textOfStatus(status, whilePublishing, hasConnectedOnce)));
  CHSText product;
  HavrView::productName(product.get());
  text.replace("{cProductVariant}", product);
  const CHSText place(server.isEmpty() ? miGetZString(IDS_SHARED_REVIEWER_STATUS_THIS_COMPUTER) : server.utf8());
  // Must be found out before the replacement, which removes the placeholder. Only the phrase for
  // this computer gets a capital; a server name stays as it is written.
  const bool beginsSentence = server.isEmpty() && text.find("{cServerName}") == 0;
  text.replace("{cServerName}", place);
  if (beginsSentence) text = CHSText(std::string(1, char(std::toupper(place.utf8()[0]))) + text.utf8().substr(1));
  return text;
}

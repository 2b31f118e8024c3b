/*
 * Turns one reviewer's feed into a channel record and reads such a record back. Comments travel as
 * articles by way of CRSSAnnotCollection, while what concerns the whole feed, such as deletions,
 * adoptions and marks, goes as text into one review info element. Writing and reading share the
 * element names and text formats, so a change to one side needs the same change to the other.
 * Reading sets neither isAtItsAddress nor hasVanished, which stay false.
 */
#include "plugin/collab/shared/ReviewFeed.h"

#include "host/api/HavrView.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/shared-review.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/ReviewFeedFormat.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

namespace {

constexpr int32_t kUsualTTL = 120;  // minutes

CEStr element(const char* name) { return qualifiedName(kReviewsNamespace, name); }

CEStr described(StrIDS text, const CWorkflowInfo& review) {
  return CEStr(miGetZString(text))
      .replace("{COLLAB_USER}", IdentityText(kEmail))
      .replace("{COLLAB_DOC}", review.getDocName());
}

// Those of comments that never changed say nothing.
CommentMarks marksOf(const ReviewComments::Feed& feed) {
  // Starts with the marks kept for deleted comments and adds those of the present ones, which win
  // under the same reference. FeedOfChannel takes the two apart again.
  CommentMarks marks = feed.marks;
  for (const auto& [reference, comment] : feed.comments)
    if (History history = comment.version().history; !history.isPlain()) marks[reference] = std::move(history);
  return marks;
}

// The address comes from the feed's reviewer, but name, organisation and title from the present
// identity. reviewerOf joins name and address into an ID again, so both must belong to the same
// person.
CAgg reviewInfoOf(const ReviewComments::Feed& feed, const CWorkflowInfo& review) {
  CAgg info = CAgg::Map{{element("reviewID"), review.getDocID()},
                        {element("reviewer"), CAgg::Map{{element("email"), AddressOfReviewer(feed.reviewer)},
                                                        {element("corporation"), IdentityText(kOrganisation)},
                                                        {element("title"), IdentityText(kJobTitle)},
                                                        {element("displayName"), IdentityText(kName)},
                                                        {element("isAdmin"), feed.isAdmin}}}};
  if (const CHSText initiator = review.getInitiator(); !initiator.isEmpty()) info[element("initiator")] = initiator;
  if (const CWorkflowInfo::Date deadline = review.getDeadDate()) info[element("deadline")] = *deadline;
  info[element(kDeletionsElement)] = TextOfDates(feed.deletions);  // also without any: what it lacks was never there
  if (!feed.adoptions.empty()) info[element(kAdoptionsElement)] = TextOfDates(feed.adoptions);
  if (const CommentMarks marks = marksOf(feed); !marks.empty()) info[element(kWordsElement)] = TextOfMarks(marks);
  return info;
}

// The enclosure with a whole address.
CAgg usableEnclosure(CAgg enclosure, const ResourceUrl& feed) {
  const std::string given = enclosure[URL_K].toEStr().utf8();
  const ResourceUrl url = feed.resolve(given);
  // Tested after resolving, so that steps upwards count: for a feed at /r/anna.xml, "files/a.png"
  // becomes /r/files/a.png and is kept, while "../b.png" becomes /b.png and is dropped. An empty
  // address would resolve to the feed itself, which does lie in the folder, hence its own test.
  if (given.empty() || url.pathBelow(feed.resolve(".")).empty()) return {};
  enclosure[URL_K] = url.text();
  return enclosure;
}

CEStr reviewerOf(const CAgg& reviewInfo) {
  const CAgg& reviewer = reviewInfo[element("reviewer")];
  const CEStr name = reviewer[element("displayName")].toEStr();
  // An address without a name makes no reviewer.
  return name.isEmpty() ? CEStr() : ReviewerID(name, reviewer[element("email")].toEStr());
}

}  // namespace

CAgg ChannelOfFeed(const ReviewComments::Feed& feed, const CWorkflowInfo& review) {
  CRSSAnnotCollection collection;
  for (const auto& [reference, comment] : feed.comments) {
    collection.addAnnot(comment.record);
    // The record comes without its file, so the enclosure goes beside it under the same reference.
    if (comment.enclosure.has(URL_K)) collection.enclosures[reference] = comment.enclosure;
  }
  CAgg channel =
      CAgg::HSAtomMap{{Title_K, described(IDS_RSS_COLLAB_TITLE, review)},
                      {TTL_K, HavrView::integerPreference("Tracker", "DefaultFeedTTL", kUsualTTL)},
                      {Link_K, "havrela:Review?reviewID=" + review.getDocID()},
                      {VerboseExtension_K, CAgg::Map{{element(kReviewInfoElement), reviewInfoOf(feed, review)}}},
                      {Description_K, described(IDS_RSS_COLLAB_DESCRIPTION, review)},
                      {ModDate_K, miTimeGetTime()}};
  collection.convertToArticles(channel[Items_K].toVector());
  return channel;
}

ReviewComments::Feed FeedOfChannel(const CAgg& channel, const CAgg::Vector& items, const std::string& feedURL) {
  CRSSAnnotCollection collection;
  for (const CAgg& item : items) collection.addArticle(item);
  const ResourceUrl url(feedURL);
  const CAgg& info = channel[Extension_K][element(kReviewInfoElement)];
  ReviewComments::Feed feed{.deletions = DatesOfText(info[element(kDeletionsElement)].toEStr()),
                            .adoptions = DatesOfText(info[element(kAdoptionsElement)].toEStr()),
                            .marks = MarksOfText(info[element(kWordsElement)].toEStr()),
                            .reviewer = reviewerOf(info),
                            .isAdmin = info[element("reviewer")][element("isAdmin")].toHSBool()};
  // reviewInfoOf writes this element even for an empty list, so only its absence tells of a feed
  // that does not list deletions. In all other feeds the field stays 0.
  if (!info.has(element(kDeletionsElement))) feed.publishedUnlisted = SecondsOfDate(channel[ModDate_K]);
  for (CAgg& record : collection.annotations) {
    // Must be read before the record is moved into the comment below.
    const CAnnotRef reference = CAnnotRef::of(record);
    if (reference.name.isEmpty() || CHVActionHandler::isPrivate(record)) continue;
    const auto named = collection.enclosures.find(reference);
    CAgg enclosure = named == collection.enclosures.end() ? CAgg() : usableEnclosure(named->second, url);
    ReviewComments::Comment comment(std::move(record), std::move(enclosure));
    // Moves the marks over to their comment. What remains in feed.marks belongs to references
    // without a comment here, such as deleted ones.
    if (auto marks = feed.marks.extract(reference)) comment.history = std::move(marks.mapped());
    feed.comments.insert_or_assign(feed.comments.end(), reference, std::move(comment));
  }
  return feed;
}

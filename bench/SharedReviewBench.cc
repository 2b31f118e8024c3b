// A shared review of 20 people in a folder, with the real Synchronizer. The time for each comment should be the same at
// all three sizes.
#include <fstream>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "plugin/collab/shared/ReviewFeed.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/CRSSWriter.h"
#include "plugin/xml/CAgg2XML.h"
#include "tests/support/sync/Reviewer.h"

namespace {

// With the user's own feed there are 20.
constexpr int kOthers = 19, kPages = 200;

// Writes a feed for each reviewer straight into the folder, lets one check fetch them all, and
// leaves the document closed with the changes waiting.
class BusyReview {
 public:
  // The others' feeds are on this computer, and the document is closed.
  explicit BusyReview(int commentsEach) : commentsEach_(commentsEach) {
    std::filesystem::create_directories(folder_);
    me.sitDown();
    const CPDAnnot* const model = me.addNote("model", "This paragraph says the opposite of the one before it.");
    // The parameters of one real note become the pattern for every comment in the feeds, so that
    // these have whatever a note made by the plug-in has.
    record_ = model->getParams();
    for (int other = 0; other < kOthers; other++) writeFeed(std::to_string(other), "Other " + std::to_string(other), 0);
    // The user's own comments come from a feed too. `publishOne` finds one of them by this name
    // with "-0" after it.
    writeFeed("me.at.example.org", me.author(), 0);
    me.check();
    // It is over as soon as the folder has been listed; the feeds may still be on their way.
    const auto areAllHere = [&] { return me.store().getWaitingChanges().added == (kOthers + 1) * commentsEach_; };
    if (!me.wait(areAllHere)) std::abort();
    // Closes the document again before anything is measured; `joined` then opens it with all
    // comments waiting.
    me.leave(false);
  }

  // Writes the whole feed anew. Names and pages depend only on the number, so `more` adds comments
  // at the end and leaves the earlier ones as they were: with 100 each and `more` at 2, the new
  // ones end in -100 and -101.
  void writeFeed(const std::string& name, const std::string& author, int more) const {
    ReviewComments::Feed feed{.reviewer = author};
    for (int number = 0; number < commentsEach_ + more; number++) {
      CAgg record = record_;
      record.combine(
          CAgg::HSAtomMap{{name_K, name + "-" + std::to_string(number)}, {page_K, number % kPages}, {author_K, author}},
          false);
      feed.comments.emplace(CAnnotRef::of(record), ReviewComments::Comment(record, {}));
    }
    const CAgg channel = ChannelOfFeed(feed, *me.store().getWorkflowInfo());
    // The temporary stream closes at the end of this statement, so the file is complete before a
    // check can follow.
    std::ofstream(folder_ / (name + ".xml"))
        << HostStream(CAgg2XML::openStream(CRSSWriter(channel).writeMessage())).readToEnd();
  }

 private:
  const int commentsEach_;
  const SynchronizerHome place_{"shared"};
  // The order of these members matters: the folder is named from `place_`, and `me` below takes
  // its address from the folder.
  const std::filesystem::path folder_ = place_.path() / "review";
  CAgg record_;

 public:
  Reviewer me{"Me", "file://" + folder_.string() + "/", Reviewer::emptyPages(kPages)};
};

// Gives a review whose document is open and has every comment in it, 2,000 for 100 each. The exact
// count also shows that the model note is not among them.
std::shared_ptr<BusyReview> joined(int commentsEach) {
  bench::startPlugin();
  const auto review = std::make_shared<BusyReview>(commentsEach);
  review->me.sitDown();
  if (std::ssize(gCPDAnnotFactory->getAnnotVector(review->me.document())) != (kOthers + 1) * commentsEach) std::abort();
  return review;
}

template <int Each>
bench::Measurement::Work firstLoad() {
  // Each round begins with the document open, so it is closed first, outside the measured time.
  return [review = joined(Each)] {
    bench::uncounted([&] { review->me.leave(false); });
    review->me.sitDown();
  };
}

template <int Each>
bench::Measurement::Work checkFindsNothing() {
  return [review = joined(Each)] {
    if (!review->me.check() || review->me.store().getWaitingChanges().total() != 0) std::abort();
  };
}

// The changes found are never taken into the document, so they add up: the third round writes
// three more comments than at first and expects three to be waiting. The counter must therefore
// rise by one in each round.
template <int Each>
bench::Measurement::Work checkFindsOne() {
  return [review = joined(Each), more = 0]() mutable {
    bench::uncounted([&] { review->writeFeed("0", "Other 0", ++more); });
    if (!review->me.check() || review->me.store().getWaitingChanges().added != more) std::abort();
  };
}

template <int Each>
bench::Measurement::Work publishOne() {
  return [review = joined(Each), number = 0]() mutable {
    // A new number each time, so that there is a real change to publish in every round.
    review->me.comment("me.at.example.org-0")->setParam(contents_K, CEStr(++number), kUserEdit);
    if (!review->me.publish() || review->me.store().getPublishedChanges().total() != 1) std::abort();
  };
}

const bench::Measurement measurements[] = {
    {"shared review: first load, 20 x 100", &firstLoad<100>},
    {"shared review: first load, 20 x 1,000", &firstLoad<1000>},
    {"shared review: first load, 20 x 5,000", &firstLoad<5000>},
    {"shared review: a check finds nothing, 20 x 100", &checkFindsNothing<100>},
    {"shared review: a check finds nothing, 20 x 1,000", &checkFindsNothing<1000>},
    {"shared review: a check finds nothing, 20 x 5,000", &checkFindsNothing<5000>},
    {"shared review: a check finds one, 20 x 100", &checkFindsOne<100>},
    {"shared review: a check finds one, 20 x 1,000", &checkFindsOne<1000>},
    {"shared review: a check finds one, 20 x 5,000", &checkFindsOne<5000>},
    {"shared review: publish one change, 20 x 100", &publishOne<100>},
    {"shared review: publish one change, 20 x 1,000", &publishOne<1000>},
    {"shared review: publish one change, 20 x 5,000", &publishOne<5000>},
    {"shared review: is there something to publish, 20 x 1,000",
     [] { return [review = joined(1000)] { bench::keep(review->me.store().hasSomethingToPublish()); }; }},
};

}  // namespace

// Measures what "Collab" and the viewer's own scripts add to the opening of a document, and the joining of a large
// review.
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "bench/StartPlugin.h"
#include "host/core/IdleCalls.h"
#include "host/script/DocumentScripts.h"
#include "host/script/ScriptRunner.h"
#include "plugin/core/HostStream.h"
#include "plugin/feeds/CRSSWriter.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/xml/CAgg2XML.h"
#include "synchronizer/shared/FeedNames.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/DAVServer.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

// The last measurement's name states the product, 20 * 100 = 2,000, and has to change with these.
// Each reviewer puts five comments on each page.
constexpr int kReviewers = 20, kCommentsOfEach = 100, kPages = 20;

// The script goes into a PDF string in parentheses without escaping, so its own parentheses must
// balance and it must hold no backslash. An empty script leaves out /OpenAction altogether.
bench::Measurement::Work opening(const std::string& script) {
  bench::startPlugin();
  viewer::runScriptsOfOpenedDocuments();
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R " +
           (script.empty() ? "" : "/OpenAction << /S /JavaScript /JS (" + script + ") >>") + " >>");
  text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  // The text of the file is made once. The document is a local of the run, so closing it is timed
  // along with opening it.
  return [file = text.file(1)] { const bench::ShownDocument document(file); };
}

// Makes what a reviewer would have on the server: comments become articles of a channel, which is
// marked with the reviewer's address and name and written as RSS. Names such as "r3-17" are unique
// over all feeds. Comments on the same page are 20 numbers and hence 100 points apart, so they do
// not overlap.
std::string feedOf(const std::string& name) {
  CRSSAnnotCollection comments;
  for (int i = 0; i < kCommentsOfEach; ++i)
    comments.addAnnot(CAgg::HSAtomMap{{type_K, Text_K},
                                      {page_K, i % kPages},
                                      {name_K, name + "-" + std::to_string(i)},
                                      {author_K, name + " (" + name + "@example.org)"},
                                      {rect_K, CAgg::Vector{5.0 * i, 700.0, 5.0 * i + 20, 720.0}},
                                      {contents_K, "Please check this figure against the table on the next page."}});
  CAgg channel;
  comments.convertToArticles(channel[Items_K].toVector());
  channel[VerboseExtension_K].toMap()[MARQEL_REVIEWS_NAMESPACE ":reviewInfo"] = CAgg::Map{
      {MARQEL_REVIEWS_NAMESPACE ":reviewer", CAgg::Map{{MARQEL_REVIEWS_NAMESPACE ":email", name + "@example.org"},
                                                       {MARQEL_REVIEWS_NAMESPACE ":displayName", name}}}};
  return HostStream(CAgg2XML::openStream(CRSSWriter(std::move(channel)).writeMessage())).readToEnd();
}

// Each joining is that of a review of which the Synchronizer has nothing yet.
class LargeReviews {
 public:
  LargeReviews() {
    bench::startPlugin();
    run({}, "viewer.name = 'A'; viewer.email = 'a@example.org';");
    for (int i = 0; i < kReviewers; ++i) feeds_.push_back(feedOf("r" + std::to_string(i)));
  }

  // The body runs before the members are destroyed, so the server still answers while the
  // Synchronizer ends.
  ~LargeReviews() { endSynchronizer(); }

  void join() {
    // A new id for each run gives a new folder on the server as well.
    const std::string id = "plan" + std::to_string(++count_);
    // The file names carry the reviewers' addresses with ".at." in place of the "@".
    bench::uncounted([&] {
      for (int i = 0; i < kReviewers; ++i)
        server_.put(id + "/r" + std::to_string(i) + ".at.example.org.xml", feeds_[i]);
    });
    // Has as many pages as the feeds refer to, so page numbers 0 to 19 all exist.
    const bench::ShownDocument document(bench::fileWithPages(kPages));
    run(document,
        "Collab.registerReview({doc: this, ui: false,"
        "initiator: 'r0@example.org', id: '" +
            id + "', source: '" + server_.url(id + "/") + "'})");
    // Asked repeatedly, in two stages. First the review must report all 2,000 comments, compared
    // as text because run() returns text. Then a sync brings them into the document, and the
    // annotations there are counted.
    const auto hasAll = [&] {
      viewer::runIdleWork();
      if (run(document, "Collab.getReviewInfo('" + id + "').nComments") != std::to_string(kReviewers * kCommentsOfEach))
        return false;
      run(document, "this.Collab.sync({cUser: this.Collab.user, bUpdateStore: false})");
      return gCPDAnnotFactory->getAnnotVector(document).size() >= kReviewers * kCommentsOfEach;
    };
    // A joining that never completes ends the program, so that it cannot pass for a figure.
    if (!eventually(hasAll)) std::abort();
    // The document is still open here, as the script needs it. It closes at the end of join(), and
    // that does count.
    bench::uncounted([&] { run(document, "Collab.unregisterReview('" + id + "')"); });
  }

 private:
  static std::string run(PDDoc document, const std::string& source) {
    return viewer::runTrustedScript(viewer::TrustedEvent::kBatch, document, source, "bench").text;
  }

  const DAVServer server_;
  std::vector<std::string> feeds_;
  int count_ = 0;
};

const bench::Measurement all[] = {
    {"Collab: open and close a document without scripts", [] { return opening(""); }},
    {"Collab: the same with a script", [] { return opening("Collab.isEmailReview(this)"); }},
    {"Collab: the same, joining a review by mail",
     [] { return opening("Collab.registerReview(this, 'a@example.org')"); }},
    {"Collab: join 20 reviewers with 2,000 comments on WebDAV",
     [] { return [reviews = std::make_shared<LargeReviews>()] { reviews->join(); }; }},
};

}  // namespace

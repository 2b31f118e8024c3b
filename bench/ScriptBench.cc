// Compares scripts with the same work in C++.
#include <cstdlib>
#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/script/ScriptRunner.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

// With 100 pages this makes 100 comments on each.
constexpr int kComments = 10'000;

// An empty document with enough pages that no list of comments grows long.
class Pages {
 public:
  PDDoc document() const { return document_; }
  // Aborts if the script fails, as a script that stops early would otherwise pass for a fast one.
  void run(const std::string& source) const {
    const viewer::ScriptReport report =
        viewer::runTrustedScript(viewer::TrustedEvent::kBatch, document_, source, "bench");
    if (!report.isDone) std::abort();
  }

 private:
  bench::ShownDocument document_{bench::fileWithPages(100)};
};

// Has the same type, pages, rectangle, color and contents as `addAll`. Change both together, or
// the two measurements no longer compare the same work.
const std::string kAddAll = "for (var i = 0; i < " + std::to_string(kComments) +
                            "; ++i) this.addAnnot({type: 'Square', page: i % 100, rect: [100, 100, 200, 160], "
                            "strokeColor: ['RGB', 1, 0, 0], contents: 'Check this figure'});";

void addAll(PDDoc document) {
  for (int i = 0; i < kComments; ++i)
    gCPDAnnotFactory->newAnnot(document,
                               CAgg::HSAtomMap{{type_K, "Square"},
                                               {page_K, i % 100},
                                               {rect_K, CAgg::Vector{100.0, 100.0, 200.0, 160.0}},
                                               {strokeColor_K, CAgg::Vector{"RGB", 1.0, 0.0, 0.0}},
                                               {contents_K, "Check this figure"}},
                               kStampModDate);
}

// The left edge moves by a thousandth with each assignment, from 0 to 99.999 in 100,000 rounds. So
// no assignment repeats the value before it, and the edge stays left of the right one at 400.
template <int Times>
bench::Measurement::Work moveOne() {
  // The temporary document lives until the script has ended, so opening and closing it is part of
  // the measured time.
  return [] {
    Pages().run(
        "var one = this.addAnnot({type: 'Square', page: 0, rect: [10, 10, 100, 100]});"
        "for (var i = 0; i < " +
        std::to_string(Times) + "; ++i) one.rect = [i / 1000, 10, 400, 100];");
  };
}

const bench::Measurement all[] = {
    {"Script: add 10,000 comments, in C++", [] { return [] { addAll(Pages().document()); }; }},
    {"Script: add 10,000 comments, addAnnot", [] { return [] { Pages().run(kAddAll); }; }},
    {"Script: move one comment   1,000 times", &moveOne<1'000>},
    {"Script: move one comment 100,000 times", &moveOne<100'000>},
    {"Script: getAnnots of 10,000 comments",
     [] {
       // Made and filled before the work is returned, so that only the script with getAnnots is
       // measured. The work shares ownership and keeps the document open between rounds.
       const auto pages = std::make_shared<Pages>();
       addAll(pages->document());
       return [pages] { pages->run("this.getAnnots()"); };
     }},
};

}  // namespace

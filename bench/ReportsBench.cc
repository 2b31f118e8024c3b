// Summaries, printing, and the scan for comments.
#include <cstdlib>
#include <memory>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/commands/BatchCommand.h"
#include "host/core/IdleCalls.h"
#include "host/print/PrintedPage.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScannerMgr.h"

namespace {

using bench::ShownDocument;

bench::Measurement::Work summarizing(int pages, std::vector<std::string> settings) {
  const auto document = std::make_shared<ShownDocument>(bench::fileWithPages(pages));
  // Puts ten comments on a page, each 40 points high at steps of 70, so they do not overlap.
  // Comment 13 is a Square on page 1, from 210 to 250.
  for (int i = 0; i < 10 * pages; ++i)
    gCPDAnnotFactory->newAnnot(
        *document,
        CAgg::HSAtomMap{{type_K, i % 2 ? "Square" : "Text"},
                        {page_K, i / 10},
                        {rect_K, CAgg::Vector{100.0, 70.0 * (i % 10), 200.0, 70.0 * (i % 10) + 40}},
                        {contents_K, "This figure does not agree with the table above it."}},
        kStampModDate);
  return [document, settings] {
    if (!viewer::BatchCommand("Summarize", settings).run(*document)) std::abort();
  };
}

// Draws page 0 whatever the length of the file, so the two rows differ only in what the other
// pages add. The print job is built within the work and counts as well.
bench::Measurement::Work printing(int pages) {
  return [document = std::make_shared<ShownDocument>(bench::fileWithPages(pages))] {
    viewer::PrintJob job(viewer::documentOf(*document), document->shown(), 0, 0);
    const viewer::PrintedPage page(viewer::documentOf(*document), 0, job.annotationsOf(0));
    if (!page.picture(1, [] { return true; }).isComplete) std::abort();
  };
}

// Measures how long a key or a click has to wait at worst.
bench::Measurement::Work scanning() {
  const std::string file = bench::fileWithComments(50'000, [](int) { return "/Subtype /Square /Rect [10 10 50 50]"; });
  // Starts without a document, so the first run opens one. Later runs go on with the same scan,
  // one call of runIdleWork each, until it has ended; then a new document is opened, uncounted, so
  // that there is always a scan to take a step in.
  return [file, document = std::shared_ptr<ShownDocument>()]() mutable {
    if (!document || !CAnnotScannerScanningPDDoc(*document))
      bench::uncounted([&] { document = std::make_shared<ShownDocument>(file); });
    viewer::runIdleWork();
  };
}

const bench::Measurement all[] = {
    {"reports: summary of 1,000 comments on 100 pages", [] { return summarizing(100, {}); }},
    {"reports: the same with lines on single pages",
     [] {
       // The same 1,000 comments as in the row above, so the difference comes from these two
       // settings alone.
       return summarizing(100, {"UseSeqNum=false", "TwoUp=true"});
     }},
    {"reports: summary of 10,000 comments on 1,000 pages", [] { return summarizing(1000, {}); }},
    {"reports: draw one page of 1 for printing", [] { return printing(1); }},
    {"reports: draw one page of 720 for printing", [] { return printing(720); }},
    {"reports: one step of the scan of 50,000 comments", &scanning},
};

}  // namespace

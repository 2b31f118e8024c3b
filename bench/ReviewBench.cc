// Comments out of a document and into another one, and onto a new version: the time for each must not grow.
#include <memory>
#include <string>

#include "bench/Bench.h"
#include "bench/ReviewedFile.h"
#include "bench/ShownDocument.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/review/migration/Migration.h"
#include "tests/fixtures/TaggedText.h"

namespace {

using Document = std::shared_ptr<bench::ShownDocument>;

// Right after the document was opened: the first export has to read all comments.
bench::Measurement::Work exporting(int count) {
  return [file = bench::fileOfReview(count)] {
    Document source;
    // A document that was exported once may have its comments read already, so each run opens its
    // own.
    bench::uncounted([&] { source = std::make_shared<bench::ShownDocument>(file); });
    // Removes the written file at once, so that repeated runs do not fill the disk.
    FDFSaveToFile(MarqelExportNotes(*source).fdf).rmFile();
    bench::uncounted([&] { source = nullptr; });
  };
}

bench::Measurement::Work importing(int count, const std::string& target) {
  // The notes are exported once, from a temporary document that is closed before the first run.
  // They therefore have to stand on their own, and all runs share them.
  return [target, notes = std::make_shared<ExportedNotes>(
                      MarqelExportNotes(bench::ShownDocument(bench::fileOfReview(count))))] {
    Document document;
    // A new target for each run, as comments left by an earlier import would turn this into the
    // case of replacing().
    bench::uncounted([&] { document = std::make_shared<bench::ShownDocument>(target); });
    CollabImportMoxDocNotes(*document, notes->fdf);
    bench::uncounted([&] { document = nullptr; });
  };
}

// Each comes over an older one of the same name.
bench::Measurement::Work replacing(int count) {
  // Exports from the very document it imports into, so every name is already there. The same
  // document can then serve all runs.
  const auto document = std::make_shared<bench::ShownDocument>(bench::fileOfReview(count, true));
  return [document, notes = std::make_shared<ExportedNotes>(MarqelExportNotes(*document))] {
    CollabImportMoxDocNotes(*document, notes->fdf);
  };
}

// 400 words a page. The new version has a line more on each.
Document version(int pageCount, bool isNew) {
  std::vector<TaggedPage> pages(size_t(pageCount), isNew ? TaggedPage{"A new heading"} : TaggedPage());
  // Starts from 1 in every call, so the old and the new version get the same words and differ only
  // by the heading. The first word is w1838: 1103527590 / 65536 = 16838, and 16838 % 5000 = 1838.
  // Unsigned arithmetic wraps by definition, so the sequence is the same everywhere.
  unsigned random = 1;
  for (TaggedPage& page : pages)
    for (int word = 0; word < 400; ++word) {
      // Also true for word 0, so back() has a line to add to even on a page that started empty.
      // The 400 words make 31 lines.
      if (word % 13 == 0) page.emplace_back();
      page.back() += "w" + std::to_string((random = random * 1103515245 + 12345) / 65536 % 5000) + " ";
    }
  return std::make_shared<bench::ShownDocument>(taggedText(pages).file(1));
}

bench::Measurement::Work migrating(int pageCount) {
  const Document source = version(pageCount, false);
  // Spreads 1,000 marks evenly: 100 on each of 10 pages, or 2 on each of 500. The tops go down
  // from 708 to 128 in steps of 20 and then start again, so mark 31 has its top at 688.
  for (int i = 0; i < 1000; ++i) {
    const double top = 708 - i % 30 * 20;
    gCPDAnnotFactory->newAnnot(
        *source,
        CAgg::HSAtomMap{{type_K, i % 2 ? Highlight_K : Square_K},
                        {page_K, i * pageCount / 1000},
                        {rect_K, CFPRect{.bottom = top - 10, .left = 100, .right = 250, .top = top}}},
        kNoTrace);
  }
  return [source, pageCount] {
    Document target;
    // Migration works on the target, so each run gets a new one, while the source with its marks
    // is made once and shared.
    bench::uncounted([&] { target = version(pageCount, true); });
    bench::keep(Migration::migrate(*source, *target, true));
    bench::uncounted([&] { target = nullptr; });
  };
}

// Where a pair of rows differs only in the number of comments, the import target keeps its 720
// pages, so the growth comes from the comments alone. The migrations keep 1,000 comments and vary
// the pages.
const bench::Measurement all[] = {
    {"Review: export  1,000 comments", [] { return exporting(1'000); }},
    {"Review: export 50,000 comments", [] { return exporting(50'000); }},
    {"Review: import  1,000 comments", [] { return importing(1'000, bench::fileWithPages(720)); }},
    {"Review: import 50,000 comments", [] { return importing(50'000, bench::fileWithPages(720)); }},
    {"Review: replace  1,000 comments on one page", [] { return replacing(1'000); }},
    {"Review: replace 50,000 comments on one page", [] { return replacing(50'000); }},
    {"Review: migrate 1,000 comments,  10 pages", [] { return migrating(10); }},
    {"Review: migrate 1,000 comments, 500 pages", [] { return migrating(500); }},
};

}  // namespace

// Measures what redaction costs those who do not redact, and the looking for a phrase.
#include <memory>

#include "bench/Bench.h"
#include "bench/ShownDocument.h"
#include "host/pdf/pages/PhraseSearch.h"
#include "plugin/stamps/redaction/CHVRedact.h"

namespace {

const bench::Measurement question("redaction marks: is a question due before saving 10,000 comments", [] {
  const auto document = std::make_shared<bench::ShownDocument>(
      bench::fileWithComments(10'000, [](int) { return "/Subtype /Text /Rect [10 10 30 30]"; }));
  CHVRedact::instance()->mVerifySave(document->shown());  // reads them, once
  return [document] { bench::keep(CHVRedact::instance()->mVerifySave(document->shown())); };
});

const bench::Measurement search("redaction marks: look for a name in the text of a page", [] {
  std::u32string page;
  for (int line = 0; line < 50; ++line) page += U"The chair thanked Ann Miller, and all who had come, for their pa-\n";
  return [page, search = viewer::PhraseSearch(U"Ann Miller", {})] { bench::keep(search.hitsIn(page)); };
});

}  // namespace

// Wrapping and editing a comment of 100,000 characters in ten looks.
#include <iterator>
#include <memory>
#include <string>

#include "bench/Bench.h"
#include "host/api/Core.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/richtext/flow/EStrWrap.h"
#include "plugin/richtext/flow/RichTextWrapMonitor.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

// These give 500 runs of 200 characters. Five runs make a paragraph of 1,000 characters, so there
// are 100 paragraphs.
constexpr std::size_t kCharacters = 100'000, kRunLength = 200, kRunsOfParagraph = 5;
constexpr HSFixed kWidth = 400 * kFixedOne;
constexpr const char* kFonts[] = {"Helv", "HeBo", "TiRo", "TiIt", "Cour"};

// Font and size change with every run, in cycles of five and two. As these share no factor, the
// looks repeat only after ten runs.
std::vector<CAgg> longText(MoxObj store) {
  const std::string words = "Should this not be the other way round, as it was in the last edition? ";
  std::vector<CAgg> records;
  for (std::size_t i = 0; i < kCharacters / kRunLength; ++i) {
    std::string text;
    while (text.size() < kRunLength) text += words;
    // Cuts in the middle of a word if need be, so that the place of each run and paragraph can be
    // calculated.
    text.resize(kRunLength);
    const HSAtom font = Core::atomFromText(kFonts[i % std::size(kFonts)]);
    FontGetOrNew(store, font);
    CAgg& record = records.emplace_back(
        CAgg::HSAtomMap{{CRichTextRun::sm_textFontKey, font}, {CRichTextRun::sm_textSizeKey, i % 2 ? 12.0 : 10.0}});
    if (i % kRunsOfParagraph == kRunsOfParagraph - 1) {
      // Replaces the last character instead of adding one, which keeps the run at 200.
      text.back() = '\r';
      record[CRichTextRun::sm_endParagraphKey] = true;
    }
    record[CRichTextRun::sm_textKey] = text;
  }
  return records;
}

struct Text {
  // The store comes from the document, and the records and runs need the store. The first wrap
  // leaves lines for the measurement that edits them.
  Text() {
    document.create();
    store = FontGetDefaultStore(document.getMoxDoc());
    records = longText(store);
    runs.setRunsFromCAgg(records, store);
    wrap(0);
  }
  // Wraps from the character `start` on. It doesn't clear `lines` first; the measurement that
  // wraps everything does so itself.
  void wrap(int32_t start) {
    CRichTextStringTraverser traverser(runs, store, true);
    RichTextWrapMonitor monitor(traverser, lines);
    EStrWrapRichText(traverser, kWidth, nullptr, &monitor, start);
  }

  // Declared first and so destroyed last, after the runs and lines that were made with its store.
  CPDDoc document;
  MoxObj store;
  std::vector<CAgg> records;
  CRichTextRunVector runs;
  CRichTextLines lines;
};

const bench::Measurement all[] = {
    {"Styled text of 100,000 characters: make its runs",
     [] {
       return [text = std::make_shared<Text>()] {
         CRichTextRunVector runs;
         runs.setRunsFromCAgg(text->records, text->store);
         bench::keep(runs);
       };
     }},
    {"Styled text of 100,000 characters: wrap it",
     [] {
       return [text = std::make_shared<Text>()] {
         text->lines.clear();
         CRichTextStringTraverser traverser(text->runs, text->store);
         RichTextWrapMonitor monitor(traverser, text->lines);
         EStrWrapRichText(traverser, kWidth, nullptr, &monitor);
         bench::keep(text->lines);
       };
     }},
    {"Styled text of 100,000 characters: type one in the middle",
     [] {
       return [text = std::make_shared<Text>(), isThere = false]() mutable {
         constexpr int32_t kMiddle = kCharacters / 2;  // begins a paragraph
         // Inserts at 50,300 and takes the character out again in the next round, where `isThere`
         // counts as 1 in the end position. So the text never grows beyond 100,001 characters. The
         // place is inside the paragraph that begins at `kMiddle`, from which the text is then
         // wrapped again.
         text->runs.replaceText(isThere ? "" : "x", kMiddle + 300, kMiddle + 300 + isThere);
         text->wrap(kMiddle);
         isThere = !isThere;
       };
     }},
};

}  // namespace

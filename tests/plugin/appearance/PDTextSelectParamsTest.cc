/*
 * Replaces the host's text selection operations with ones that read a vector of words, then checks
 * the records that markupParamsFromPDTextSelect makes of it. The PDTextSelect handle passed around
 * is the address of that vector, and the replaced operations cast it back. The fixture saves the
 * table entries it overrides and writes them back when it is destroyed. A shared counter follows
 * the opening and closing of batches.
 */
#include <gtest/gtest.h>

#include "host/api/CoreTool.h"
#include "plugin/appearance/HFFixedRect.h"
#include "plugin/appearance/PDTextSelectParams.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

namespace {

struct Word {
  int32_t page;
  int left, bottom, right;
  std::u16string text;

  // Shifting by 16 turns whole units into 16.16 fixed-point numbers; each word is 10 units high.
  HSFixedQuad quad() const {
    return HFFixedRectToFixedQuad(HFFixedRectSet(left << 16, bottom << 16, right << 16, (bottom + 10) << 16));
  }
};
using Words = std::vector<Word>;

// Nothing is copied here, so the words have to outlive the handle.
PDTextSelect selectionOf(Words& words) { return reinterpret_cast<PDTextSelect>(&words); }
Words& wordsOf(PDTextSelect selection) { return *reinterpret_cast<Words*>(selection); }

int openBatches = 0;

// Selections made of the words above, in place of the host's, for as long as the test runs.
class SelectedWords : public testing::Test {
 protected:
  SelectedWords() : models_(*gPDModelHFT), tools_(*gCoreToolHFT) {
    models_.replace<PDModel::enumerateSelectionQuads,
                    [](PDTextSelect selection, PDModel::QuadVisitor* visit, void* clientData) {
                      for (const Word& word : wordsOf(selection)) {
                        const HSFixedQuad quad = word.quad();
                        visit(word.page, &quad, clientData);
                      }
                    }>();
    models_.replace<PDModel::enumerateSelectionText,
                    [](PDTextSelect selection, PDModel::TextVisitor* visit, void* clientData) {
                      for (const Word& word : wordsOf(selection)) {
                        std::string bytes;
                        // Text goes out as UTF-16 with the high byte first: u"a" becomes the bytes
                        // 00 61.
                        for (char16_t unit : word.text) bytes += {char(unit >> 8), char(unit)};
                        visit(reinterpret_cast<const uint8_t*>(bytes.data()), int32_t(bytes.size()), clientData);
                      }
                    }>();
    models_.replace<PDModel::countSelectionRanges,
                    [](PDTextSelect selection) { return int32_t(wordsOf(selection).size()); }>();
    models_.replace<PDModel::selectionRange, [](PDTextSelect, int32_t index, PDTextSelectRange* range) {
      *range = {.firstWord = index, .lastWord = index, .startOffset = 0, .endOffset = 1};
    }>();
    // Deletes the vector, so it suits only selections made with new, as textSelectionOnPage makes
    // them, and not the words on a test's stack.
    models_.replace<PDModel::destroyTextSelection, [](PDTextSelect selection) { delete &wordsOf(selection); }>();
    // 0 opens a batch and any other value closes one, so balanced calls bring the counter back to
    // 0.
    tools_
        .replace<CoreTool::batchTextSelection, [](PDTextSelect, int32_t when) { openBatches += when == 0 ? 1 : -1; }>();
    tools_.replace<CoreTool::textSelectionOnPage, [](PDTextSelect selection, int32_t page) {
      if (page == 666) raiseHostError(kErrorGeneric);
      auto* part = new Words;
      for (const Word& word : wordsOf(selection))
        if (word.page == page) part->push_back(word);
      return selectionOf(*part);
    }>();
  }

 private:
  class Slots {
   public:
    explicit Slots(HostTable& table) : table_(table) {}
    ~Slots() {
      for (const auto& [selector, procedure] : replaced_) table_.setEntry(selector, procedure);
    }
    template <const auto& Operation, auto Implementation>
    void replace() {
      // The old entry has to be read before provide() overwrites it, or the destructor would put
      // back the replacement.
      replaced_.emplace_back(Operation.selector, table_.entry(Operation.selector));
      table_.provide<Operation, Implementation>();
    }

   private:
    HostTable& table_;
    std::vector<std::pair<int, HostProcedure>> replaced_;
  };
  Slots models_, tools_;
};

}  // namespace

TEST_F(SelectedWords, GiveOneRecordAPage) {
  Words words{{3, 0, 0, 20, u"late"}, {1, 25, 100, 40, u" two\r\n"}, {1, 0, 100, 20, u"one"}, {1, 0, 80, 30, u"three"}};
  std::vector<CAgg> records = markupParamsFromPDTextSelect(selectionOf(words), true, true);
  ASSERT_EQ(records.size(), 2u);
  EXPECT_EQ(records[0][page_K].toHSInt32(), 1);
  EXPECT_EQ(records[1][page_K].toHSInt32(), 3);
  // The words from 0 to 20 and from 25 to 40 stand at the same height and merge into one quad from
  // 0 to 40; the word at height 80 makes the second quad.
  const Word firstLine{1, 0, 100, 40, u""};
  ASSERT_EQ(records[0][quads_K].toVector().size(), 2u);
  EXPECT_EQ(records[0][quads_K][0].toFixedQuad(), firstLine.quad());
  // The text keeps the order of the selection, not that on the page, and \r\n shrinks to \r.
  EXPECT_EQ(records[0][contents_K].toEStr(), " two\ronethree");
  EXPECT_EQ(records[0][TargetText_K].toVector().size(), 3u);
  EXPECT_FALSE(markupParamsFromPDTextSelect(selectionOf(words), false, false)[0].has(contents_K));
}

TEST_F(SelectedWords, EndTheirBatchWhenAPageFails) {
  Words words{{1, 0, 0, 20, u"a"}, {666, 0, 0, 20, u"b"}};
  // The error is raised while the part for page 666 is being made; the batch has to be closed on
  // that way out too.
  EXPECT_FALSE(guarded([&] { markupParamsFromPDTextSelect(selectionOf(words), true, false); }));
  EXPECT_EQ(openBatches, 0);
}

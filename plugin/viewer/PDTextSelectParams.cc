/*
 * Turns a host text selection into plain values: its quads, its text, and one property record for
 * each page it touches. The record builder first collects the pages, then has the host cut the
 * selection page by page, and runs the quad and text conversions on each cut. Host enumerations
 * fill local containers through a void pointer, so their callbacks are lambdas without captures.
 */
#include "plugin/viewer/PDTextSelectParams.h"

#include <memory>
#include <set>
#include <string>
#include <utility>

#include "host/api/CoreTool.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/TextEncoding.h"

namespace {

// Each page's cut is owned here and has to go back to the host; as a deleter this happens even
// when an exception leaves the loop.
struct DestroySelection {
  void operator()(PDTextSelect selection) const { PDModel::destroyTextSelection(selection); }
};
using OwnedSelection = std::unique_ptr<std::remove_pointer_t<PDTextSelect>, DestroySelection>;

// The host keeps a selection ready for work on it in the meantime.
class SelectionBatch {
 public:
  explicit SelectionBatch(PDTextSelect selection) : selection_(selection) {
    CoreTool::batchTextSelection(selection, 0);
  }
  ~SelectionBatch() {
    // A destructor must not let an exception out, so a failure of the host ends here.
    guarded([this] { CoreTool::batchTextSelection(selection_, 1); });
  }
  SelectionBatch(const SelectionBatch&) = delete;
  SelectionBatch& operator=(const SelectionBatch&) = delete;

 private:
  PDTextSelect selection_;
};

std::set<int32_t> pagesOf(PDTextSelect selection) {
  // The set drops repeats and sorts: quads on pages 4, 2 and 4 give 2, 4, which is the order of
  // the records.
  std::set<int32_t> pages;
  PDModel::enumerateSelectionQuads(
      selection,
      [](int32_t page, const HSFixedQuad*, void* found) {
        static_cast<std::set<int32_t>*>(found)->insert(page);
        return true;
      },
      &pages);
  return pages;
}

std::vector<PDTextSelectRange> rangesOf(PDTextSelect selection) {
  std::vector<PDTextSelectRange> ranges(std::size_t(PDModel::countSelectionRanges(selection)));
  for (std::size_t index = 0; index < ranges.size(); ++index)
    PDModel::selectionRange(selection, int32_t(index), &ranges[index]);
  return ranges;
}

// Some fonts give quads whose top edge runs leftwards above the bottom.
HSFixedQuad corrected(HSFixedQuad quad) {
  if (quad.topLeft.h > quad.topRight.h && quad.topLeft.v > quad.bottomLeft.v) std::swap(quad.topLeft, quad.bottomRight);
  return quad;
}

}  // namespace

FixedQuadVector PDTextSelectToFixedQuadVector(PDTextSelect selection) {
  FixedQuadVector quads;
  PDModel::enumerateSelectionQuads(
      selection,
      [](int32_t, const HSFixedQuad* quad, void* found) {
        static_cast<FixedQuadVector*>(found)->push_back(corrected(*quad));
        return true;
      },
      &quads);
  return quads;
}

FixedQuadVector PDTextSelectToGlommedFixedQuadVector(PDTextSelect selection) {
  FixedQuadVector quads = PDTextSelectToFixedQuadVector(selection);
  FixedQuadVectorGlom(quads);
  return quads;
}

CEStr PDTextSelectToEStr(PDTextSelect selection) {
  std::string bytes;
  guarded([&] {
    PDModel::enumerateSelectionText(
        selection,
        [](const uint8_t* text, int32_t count, void* gathered) {
          static_cast<std::string*>(gathered)->append(reinterpret_cast<const char*>(text), std::size_t(count));
          return true;
        },
        &bytes);
  });
  std::u16string text = UTF16FromBigEndian(bytes);
  // The search resumes at the "\r" that was kept. "a\r\nb" has its pair at 1, loses index 2 and
  // becomes "a\rb".
  for (std::size_t at = text.find(u"\r\n"); at != text.npos; at = text.find(u"\r\n", at)) text.erase(at + 1, 1);
  return CEStr(text);
}

std::vector<CAgg> markupParamsFromPDTextSelect(PDTextSelect selection, bool withContents, bool withTargetText) {
  std::vector<CAgg> records;
  const std::set<int32_t> pages = pagesOf(selection);
  // Declared outside the loop so that it ends only after the last cut has been destroyed.
  const SelectionBatch batch(selection);
  for (int32_t page : pages) {
    const OwnedSelection part(CoreTool::textSelectionOnPage(selection, page));
    // The reference holds for this round only; the next emplace_back can move the records.
    CAgg& record = records.emplace_back();
    record[quads_K] = PDTextSelectToGlommedFixedQuadVector(part.get());
    record[page_K] = page;
    if (withContents) record[contents_K] = PDTextSelectToEStr(part.get());
    if (withTargetText) record[TargetText_K] = rangesOf(part.get());
  }
  return records;
}

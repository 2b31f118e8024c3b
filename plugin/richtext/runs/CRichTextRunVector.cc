// Whole styled texts: as records and as characters, finding runs, measuring. Editing lies in
// CRichTextRunVectorEditing.cc; what only laying text out needs lies in richtext/flow.
#include "plugin/richtext/runs/CRichTextRunVector.h"

#include <algorithm>

#include "plugin/core/geometry/HFFixedNumber.h"

// push_back, insert and erase leave the stored offsets as they were, so this has to run after
// them, before a run is asked for its offset. Runs of 3, 0 and 4 characters begin at 0, 3 and 3.
void CRichTextRunVector::updateIndices() {
  int32_t start = 0;
  for (CRichTextRun& run : runs_) {
    run.setIndices(start);
    start = run.getEndIndex();
  }
}

void CRichTextRunVector::setRunsFromCAgg(const std::vector<CAgg>& records, MoxObj resources) {
  for (const CAgg& record : records) {
    // Begins at 0 for now; updateIndices then counts through the whole list, with the runs that
    // stood there before.
    runs_.emplace_back(record, 0, resources);
    runs_.back().setChangeMarker();
  }
  updateIndices();
}

void CRichTextRunVector::getCAggFromRuns(std::vector<CAgg>& records) const {
  records.clear();
  for (const CRichTextRun& run : runs_) records.push_back(run.getRecord());
}

std::u16string CRichTextRunVector::getUnits() const {
  std::u16string text;
  text.reserve(std::size_t(getCharLen()));
  for (const CRichTextRun& run : runs_) text += run.getUnits();
  return text;
}

bool CRichTextRunVector::hasChanged(bool clear) {
  const bool changed = std::ranges::any_of(runs_, &CRichTextRun::hasChanged);
  if (changed && clear) clearChangeMarkers();
  return changed;
}

void CRichTextRunVector::clearChangeMarkers() { std::ranges::for_each(runs_, &CRichTextRun::clearChangeMarker); }

// --- Finding and measuring ----------------------------------------------------------------------------------------

CRichTextRunVector::iterator CRichTextRunVector::getRunAtIndex(int32_t index, bool split, bool preferPrevious) {
  // Counts down through the lengths, so the walk works even while stored offsets are out of date;
  // only preferPrevious reads those. With runs of 3 and 4 characters, index 5 leaves 2 in the
  // second run, where a split would cut. Index 3 uses up the first run exactly, and the step below
  // moves on to the second.
  int32_t rest = index;
  iterator run = begin();
  for (; run != end() && rest > run->getNChars(); ++run) rest -= run->getNChars();
  if (run != end() && rest > 0) {
    if (rest == run->getNChars())
      ++run;
    else if (split)
      run = insert(std::next(run), run->split(rest));
  }
  if (preferPrevious && run != begin() && (run == end() || run->isIndexAtStart(index))) --run;
  return run;
}

int32_t CRichTextRunVector::getIndexFromOffset(HSFixed x) const {
  HSFixed start = 0;
  for (const CRichTextRun& run : runs_) {
    // A point on a border belongs to the run before it. With widths of 30 and 50, x = 45 lies 15
    // into the second run.
    const HSFixed end = HFFixedSum(start, run.getRunWidth(false));
    if (end >= x) return run.getCharOffset() + run.getIndexFromOffset(HFFixedDifference(x, start));
    start = end;
  }
  return getCharLen();
}

HSFixed CRichTextRunVector::getOffsetFromIndex(int32_t index, bool includeTrailing) {
  const iterator target = getRunAtIndex(index, false, false);
  HSFixed offset = 0;
  for (iterator run = begin(); run != target; ++run) {
    // The walk passes the last run only when the target is end(); otherwise the target run itself
    // deals with trailing space.
    const bool trim = !includeTrailing && std::next(run) == end();
    offset = HFFixedSum(offset, run->getRunWidth(trim));
  }
  if (target == end() || target->isIndexAtStart(index)) return offset;
  return HFFixedSum(offset, target->getOffsetFromIndex(index - target->getCharOffset(), includeTrailing));
}

CRichTextState CRichTextRunVector::getStateInRange(int32_t a, int32_t b) {
  // The indexes may come in either order. For an empty range the loop below adds no run to the
  // first.
  const auto [from, to] = std::minmax(a, b);
  CRichTextState state;
  iterator run = getRunAtIndex(from, false, false);
  if (run == end()) return state;
  state.set(*run);
  while (++run != end() && run->getCharOffset() < to) state.update(*run);
  return state;
}

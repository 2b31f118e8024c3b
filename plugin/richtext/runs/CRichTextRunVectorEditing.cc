// Editing styled text: every character keeps its look, or takes that of the character whose place it takes.
#include <algorithm>

#include "plugin/richtext/runs/CRichTextRunVector.h"

void CRichTextRunVector::replaceText(const CEStr& text, int32_t from, int32_t to) {
  const std::u16string units = text.utf16();
  from = std::clamp(from, 0, getCharLen());
  to = std::clamp(to, from, getCharLen());
  if (from == to) return insertText(units, from);

  const int32_t count = size();
  // Splitting at both ends makes the range consist of whole runs. A list that has grown tells that
  // the border was made here, which the merge at the end needs to know.
  iterator first = getRunAtIndex(from, true, false);
  const bool wasSplitBefore = size() > count;
  const iterator behind = getRunAtIndex(to, true, false);
  const bool wasSplitBehind = size() > count + wasSplitBefore;

  std::u16string_view rest = units;
  for (iterator run = first; run != behind;) {
    const bool isLast = std::next(run) == behind;
    // Seven new characters over runs of 2 and 3 are shared out as 2 and 5; with two new ones the
    // first run takes both and the other goes.
    const std::size_t share = isLast ? rest.size() : std::min(rest.size(), std::size_t(run->getNChars()));
    if (share > 0) {
      run->setText(rest.substr(0, share));
      rest.remove_prefix(share);
      ++run;
    } else {
      // Nothing is left for this run. If it is the first, its paragraph end goes with it; a later
      // one hands its paragraph end to the run before, which holds new text by then.
      if (run == first)
        first = std::next(run);
      else if (run->getParagraphTag())
        std::prev(run)->insertParagraphTag();
      run = erase(run);
    }
  }
  // mergeRuns puts its two ends in order by offset, so the offsets have to be right first.
  updateIndices();
  if (empty()) return;
  // Text was only removed: no new run has a mark that tells of the change, so a neighbour gets one.
  if (units.empty()) (behind == end() ? back() : *behind).setChangeMarker();
  // An outer border is merged away only if it was made above or if text was just removed; one that
  // stood there before stays beside new text.
  const bool joinsBefore = wasSplitBefore || units.empty(), joinsBehind = wasSplitBehind || units.empty();
  mergeRuns(joinsBefore && first != begin() ? std::prev(first) : first,
            joinsBehind || behind == begin() ? behind : std::prev(behind));
}

void CRichTextRunVector::insertText(std::u16string_view text, int32_t at) {
  iterator run = getRunAtIndex(at, false, true);
  if (run == end() || text.empty()) return;
  if (run->isIndexAtEnd(at) && run->isCharTerminated(u'\r') && std::next(run) != end()) ++run;  // begins a line
  run->insertText(text, at - run->getCharOffset());
  updateIndices();
}

void CRichTextRunVector::mergeRuns(iterator first, iterator last) {
  if (empty()) return;
  if (first == end()) --first;
  if (last == end()) --last;
  // An empty run shares its offset with the next one, so such a pair is not put in order here; the
  // check for end() then stops the walk.
  if (last->getCharOffset() < first->getCharOffset()) std::swap(first, last);
  while (first != last) {
    const iterator next = std::next(first);
    if (next == end()) return;
    if (first->getParagraphTag() || !first->compareState(*next)) {
      first = next;
      continue;
    }
    first->merge(*next);
    // The run that last points to is about to be erased.
    if (next == last) last = first;
    erase(next);
  }
}

void CRichTextRunVector::insertRun(const CRichTextRun& run, int32_t from, int32_t to) {
  // An empty run is put in only where it takes the place of the whole text; elsewhere this just
  // removes the range.
  if (run.getNChars() == 0 && (from > 0 || to < getCharLen())) return replaceText({}, from, to);
  CRichTextRunVector source;
  source.push_back(run);
  // Done on the copy, so the caller's run keeps its tag. With an empty range insertRunVector would
  // leave the tag on.
  source.back().removeParagraphTag();
  insertRunVector(source, from, to);
  const iterator inserted = getRunAtIndex(from, false, false);
  if (inserted != end()) mergeRuns(inserted == begin() ? inserted : std::prev(inserted), std::next(inserted));
}

void CRichTextRunVector::insertRunVector(const CRichTextRunVector& source, int32_t from, int32_t to) {
  iterator place = getRunAtIndex(from, true, false);
  bool endedParagraph = false;
  if (from < to) {
    const iterator behind = getRunAtIndex(to, true, false);
    while (place != behind) {
      // Ends up as the tag of the last run removed, which the last new run takes over below.
      endedParagraph = place->getParagraphTag();
      place = erase(place);
    }
  }
  // Inserting before the same place each time keeps the order. The source has to be another
  // vector, as this list grows during the walk.
  for (const CRichTextRun& run : source) {
    const iterator inserted = insert(place, run);
    inserted->setChangeMarker();
    inserted->clearEndsLine();
    if (from < to && &run == &source.back()) {
      inserted->removeParagraphTag();
      if (endedParagraph) inserted->insertParagraphTag();
    }
  }
  // The neighbour is marked too, so that hasChanged also tells of a removal with nothing put in.
  if (!empty()) (place == end() ? back() : *place).setChangeMarker();
  updateIndices();
}

void CRichTextRunVector::copyRunsInRange(CRichTextRunVector& destination, int32_t from, int32_t to) const {
  // Runs that only touch the range stay out: for 5 to 9, a run from 0 to 5 is skipped, while one
  // from 8 to 12 gives its part.
  for (const CRichTextRun& run : runs_)
    if (run.getCharOffset() < to && run.getEndIndex() > from) destination.push_back(run.getPart(from, to));
  destination.updateIndices();
}

bool CRichTextRunVector::carriageReturnsToParagraphs() {
  const int32_t count = size();
  for (iterator run = begin(); run != end(); ++run) {
    const int32_t behind = run->getIndexForChar(u'\r');
    if (behind < 0) continue;
    // The part cut off is the next run that the loop visits, so several carriage returns in one
    // run are found in turn.
    if (behind < run->getNChars()) insert(std::next(run), run->split(behind));
    run->insertParagraphTag();
  }
  updateIndices();
  return size() > count;
}

/*
 * Joins the characters of all runs into one flat text for the base class to wrap, and leads each
 * index back to its run to answer for widths and breaks. Both constructors end in start, which
 * sees to the fonts before anything is measured. A cursor, current_, remembers the run of the last
 * question and moves from there, so neighbouring indexes are cheap.
 */
#include "plugin/richtext/flow/CRichTextStringTraverser.h"

#include "host/api/Mox.h"
#include "plugin/richtext/fonts/FontStore.h"

CRichTextStringTraverser::CRichTextStringTraverser(const std::vector<CAgg>& records, MoxObj resources,
                                                   bool splitRunsAtLineEnds)
    : CStringTraverser({}), runs_(ownRuns_), splitRunsAtLineEnds_(splitRunsAtLineEnds) {
  for (const CAgg& record : records) runs_.push_back(CRichTextRun(record, 0, resources));
  runs_.updateIndices();
  start(resources, true);
}

// The offsets of the runs must be up to date already, as they are not renewed here. With
// splitRunsAtLineEnds the vector of the caller gains runs.
CRichTextStringTraverser::CRichTextStringTraverser(CRichTextRunVector& runs, MoxObj resources, bool splitRunsAtLineEnds)
    : CStringTraverser({}), runs_(runs), splitRunsAtLineEnds_(splitRunsAtLineEnds) {
  start(resources, false);
}

// Everything here is done for each typed character, so it takes one look at each run.
void CRichTextStringTraverser::start(MoxObj resources, bool isFromRecords) {
  const MoxDoc document = Mox::documentOfObject(resources);
  const MoxObj store = FontGetDefaultStore(document);
  bool haveFonts = true;
  flatText_.reserve(std::size_t(runs_.getCharLen()));
  for (const CRichTextRun& run : runs_) {
    // One run without a font, or with one from another store, is enough to send all runs through
    // realizeFonts.
    haveFonts = haveFonts && run.getFontObj() && run.getResources() == store;
    flatText_ += run.getUnits();
    if (run.hasChanged()) lastChange_ = run.getEndIndex();
  }
  if (!haveFonts) runs_.realizeFonts(document, isFromRecords);
  setText(flatText_);
  current_ = runs_.begin();
}

// For runs "ab" and "cde", index 2 finds the second, and so does 9, because the cursor stops at
// the last run.
CRichTextRunVector::iterator CRichTextStringTraverser::setState(int32_t index) {
  while (current_ != runs_.begin() && index < current_->getCharOffset()) --current_;
  while (current_ != runs_.end() && index >= current_->getEndIndex() && std::next(current_) != runs_.end()) ++current_;
  return current_;
}

// Needs at least one run, as the cursor is followed without a check.
HSFixed CRichTextStringTraverser::getWidth(int32_t index) {
  setState(index);
  return current_->getWidth(index - current_->getCharOffset());
}

bool CRichTextStringTraverser::isLineBreak(int32_t index) {
  if (CStringTraverser::isLineBreak(index)) return true;
  setState(index);
  // An end lies behind the last character, hence index + 1.
  return current_->isIndexAtEnd(index + 1) && current_->getParagraphTag();
}

void CRichTextStringTraverser::setLineBreak(int32_t index) {
  setState(index);
  if (!splitRunsAtLineEnds_ || current_->isIndexAtEnd(index + 1)) return;
  const bool hadChanged = current_->hasChanged();
  // A break after character 3 of a run that starts at 0 splits it at 4; the cursor stays on the
  // front part.
  const auto behind = runs_.insert(std::next(current_), current_->split(index + 1 - current_->getCharOffset()));
  if (!hadChanged) {  // the text is as it was
    current_->clearChangeMarker();
    behind->clearChangeMarker();
  }
}

// From 1 to 4 of "ab" and "cde" come "b" and "cd". Empty runs are left out, except that 0 to 0
// yields one, which lets an empty text keep its look.
CRichTextRunVector CRichTextStringTraverser::getTextRuns(int32_t from, int32_t to) {
  CRichTextRunVector parts;
  auto run = setState(from);
  if (to == 0 && run != runs_.end()) parts.push_back(CRichTextRun(*run, 0, {}));
  for (; run != runs_.end() && run->getCharOffset() < to; ++run)
    if (run->getNChars() > 0) parts.push_back(run->getPart(from, to));
  return parts;
}

int32_t EStrWrapRichText(CRichTextStringTraverser& traverser, HSFixed width, std::vector<CEStr>* lines,
                         WrapMonitor* monitor, int32_t start, int32_t maxLines) {
  // Without a vector the lines reach only the monitor.
  if (!lines) return traverser.wrapFromIndex(nullptr, width, start, maxLines, monitor), 0;
  std::vector<std::u16string_view> wrapped;
  traverser.wrapFromIndex(&wrapped, width, start, maxLines, monitor);
  lines->insert(lines->end(), wrapped.begin(), wrapped.end());
  return int32_t(wrapped.size());
}

// A styled text, or one wrapped line of it: runs in the order of the text.
//
// The first run begins at index 0 and each further one where the run before it ends; a run may be empty. The runs
// lie in a list, so that an edit moves none of them: positions stay good until their own run goes.
//
//   CRichTextRunVector text;
//   text.setRunsFromCAgg(annotation.getParam(richContents_K).toVector(), FontGetDefaultStore(document));
//   text.replaceText("colour", 10, 15);  // as the replaced text looked
//   text.getCAggFromRuns(records);
#pragma once

#include <cstdint>
#include <list>
#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/richtext/runs/CRichTextRun.h"
#include "plugin/richtext/runs/CRichTextState.h"

class CSSFontData;

class CRichTextRunVector {
 public:
  using Runs = std::list<CRichTextRun>;
  using iterator = Runs::iterator;
  using const_iterator = Runs::const_iterator;

  iterator begin() { return runs_.begin(); }
  iterator end() { return runs_.end(); }
  const_iterator begin() const { return runs_.begin(); }
  const_iterator end() const { return runs_.end(); }
  bool empty() const { return runs_.empty(); }
  int32_t size() const { return int32_t(runs_.size()); }
  CRichTextRun& front() { return runs_.front(); }
  CRichTextRun& back() { return runs_.back(); }
  const CRichTextRun& front() const { return runs_.front(); }
  const CRichTextRun& back() const { return runs_.back(); }
  // These leave the indexes to updateIndices.
  void push_back(CRichTextRun run) { runs_.push_back(std::move(run)); }
  iterator insert(const_iterator before, CRichTextRun run) { return runs_.insert(before, std::move(run)); }
  iterator erase(const_iterator run) { return runs_.erase(run); }
  void updateIndices();

  // --- Whole texts -------------------------------------------------------------------------------------
  void setRunsFromCAgg(const std::vector<CAgg>& records, MoxObj resources);  // appends them, marked as changed
  void getCAggFromRuns(std::vector<CAgg>& records) const;
  CEStr getCharacterData() const { return CEStr(getUnits()); }
  std::u16string getUnits() const;
  int32_t getCharLen() const { return empty() ? 0 : back().getEndIndex() - front().getCharOffset(); }
  bool hasChanged(bool clear);
  void clearChangeMarkers();

  // --- Fonts -------------------------------------------------------------------------------------------
  // Gives every run a font of the document's own resources: the one that it names, a copy of it, or a new one that
  // suits its look. Embedded fonts that may not be written with are passed over, unless restrictions are ignored.
  void realizeFonts(MoxDoc document, bool ignoreRestrictions = false);
  // Gives the document the fonts that the runs name and it lacks. The runs stay as they are.
  void copyFontsToDR(MoxDoc document) const;

  // --- Finding and measuring ---------------------------------------------------------------------------
  // The run with that character; split there when asked, so that it begins with it. On a border between two runs it is
  // the one that begins there, or with preferPrevious the one that ends there. Past the end it is end().
  iterator getRunAtIndex(int32_t index, bool split, bool preferPrevious);
  int32_t getIndexFromOffset(HSFixed x) const;  // points from the start of the text, on one line
  HSFixed getOffsetFromIndex(int32_t index, bool includeTrailing);
  // The look that the whole range has in common; for an empty range, the look of what follows it.
  CRichTextState getStateInRange(int32_t a, int32_t b);

  // --- Editing: ranges end before their second index ------------------------------------------------------
  // Paragraphs that end outside the range still end there; what takes the place of a paragraph's last characters
  // ends it. Text inserted behind a line end begins the next line, in its look.
  //
  // Each run in the range gets as many new characters as it had, the last one the rest. An empty range inserts, in
  // the look of what stands before it.
  void replaceText(const CEStr& text, int32_t from, int32_t to);
  void insertRun(const CRichTextRun& run, int32_t at) { insertRun(run, at, at); }
  void insertRun(const CRichTextRun& run, int32_t from, int32_t to);
  void insertRunVector(const CRichTextRunVector& source, int32_t from, int32_t to);
  void copyRunsInRange(CRichTextRunVector& destination, int32_t from, int32_t to) const;  // appends them there
  void mergeRuns(iterator first, iterator last);  // neighbours of one look and one paragraph, between the two
  bool carriageReturnsToParagraphs();             // true when a run was split

  // --- As a wrapped line ---------------------------------------------------------------------------------
  HSFixed getLineHeight() const;
  HSFixed getLineDescent() const;         // negative, like the next
  HSFixed getLineDisplayDescent() const;  // as if nothing were raised or lowered
  HSFixedRect getLineBBox() const;        // of runs that have their places
  HSFixed getLineWidth(bool trimLast) const;
  CEStr getLineText() const { return getCharacterData(); }
  RichTextAlignment getAlignment() const;          // that of the first run
  HSFixed getTweak(const HSFixedRect& box) const;  // how far from the box's left side the line begins

 private:
  void insertText(std::u16string_view text, int32_t at);

  Runs runs_;
};

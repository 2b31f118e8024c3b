// Styled text as wrapping and measuring see it: the characters of all runs in a row, each as wide as its own run
// shows it, in points.
//
//   CRichTextStringTraverser traverser(records, FontGetDefaultStore(document));
//   CRichTextLines lines;
//   RichTextWrapMonitor monitor(traverser, lines);
//   EStrWrapRichText(traverser, boxWidth, nullptr, &monitor);
//
// Nothing in Marqel calls these but richtext/flow: the viewer lays out text boxes (CLayout::flowComplexRichText).
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "plugin/richtext/runs/CRichTextRunVector.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

class CRichTextStringTraverser : public CStringTraverser {
 public:
  // The runs get fonts of the document that the resources lie in. With splitRunsAtLineEnds each wrapped line ends
  // with a run: then the lines can be brought up to date after an edit (see RichTextWrapMonitor). The runs can be
  // joined again with mergeRuns.
  CRichTextStringTraverser(const std::vector<CAgg>& records, MoxObj resources, bool splitRunsAtLineEnds = false);
  // Works on the runs of the caller, who must not change them meanwhile.
  CRichTextStringTraverser(CRichTextRunVector& runs, MoxObj resources, bool splitRunsAtLineEnds = false);

  CRichTextRunVector& runs() { return runs_; }
  // The run with that character; the first or the last for one outside. end() when there are no runs.
  CRichTextRunVector::iterator setState(int32_t index);
  int32_t lastChange() const { return lastChange_; }  // no run behind it was marked as changed
  // Copies of the runs between the two indexes, cut to them. From 0 to 0: an empty run that looks like the first.
  CRichTextRunVector getTextRuns(int32_t from, int32_t to);

 protected:
  HSFixed getWidth(int32_t index) override;
  bool isLineBreak(int32_t index) override;  // at paragraph ends too
  void setLineBreak(int32_t index) override;

 private:
  void start(MoxObj resources, bool isFromRecords);

  CRichTextRunVector ownRuns_;
  CRichTextRunVector& runs_;
  CRichTextRunVector::iterator current_;  // where the last question was about: the next is near
  std::u16string flatText_;
  int32_t lastChange_ = 0;
  bool splitRunsAtLineEnds_;
};

// Wraps styled text to a width in points. Appends the lines as they are; answers how many, 0 when nobody wants them.
int32_t EStrWrapRichText(CRichTextStringTraverser& traverser, HSFixed width, std::vector<CEStr>* lines,
                         WrapMonitor* monitor, int32_t start = 0, int32_t maxLines = 0);

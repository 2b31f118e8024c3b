// Makes lines of a styled text while it is wrapped, and brings them up to date after an edit.
//
// Every run remembers which line ended with it. After an edit the wrap may begin at the line before it, or at its
// paragraph; it ends as soon as a line ends where one ended before, for all that follows is as it was. That needs
// a traverser that splits runs at line ends, and the lines of the last wrap of these runs; without, all lines are
// made anew.
//
// Nothing in Marqel calls these but richtext/flow: the viewer lays out text boxes (CLayout::flowComplexRichText).
#pragma once

#include <cstdint>

#include "plugin/richtext/flow/CRichTextLines.h"
#include "plugin/richtext/flow/CRichTextStringTraverser.h"
#include "plugin/richtext/wrap/WrapMonitor.h"

class RichTextWrapMonitor : public WrapMonitor {
 public:
  // A monitor serves one wrap only.
  RichTextWrapMonitor(CRichTextStringTraverser& traverser, CRichTextLines& lines)
      : traverser_(traverser), lines_(lines) {}

  struct Range {
    int32_t first = -1, last = -1;
  };
  Range getWrapLineRange() const { return written_; }  // the lines to draw anew; first -1: none

  void notifyWrapBegin(int32_t start, HSFixed width) override;
  bool notifyLineWrap(int32_t start, int32_t end, int32_t line) override;
  void setLineEnd(int32_t start, int32_t end, int32_t line) override;
  void notifyWrapEnd(int32_t lines) override;
  void synchronizeLineEnds(int32_t index, int32_t line) override;

 private:
  void noteWritten(int32_t line);
  bool isSame(int32_t line, CRichTextRunVector& runs);

  CRichTextStringTraverser& traverser_;
  CRichTextLines& lines_;
  int32_t skipped_ = 0;   // lines in front of this wrap
  int32_t inserted_ = 0;  // new lines whose old ones still follow
  int32_t movedBy_ = 0;   // how much further down the last line known from before is now
  bool hasChanged_ = false;
  bool isNewWidth_ = false;
  Range written_;
};

/*
 * Wraps styled records and copies the outcome into plain structures for drawing. A traverser holds
 * the runs, the monitor fills the list of lines while EStrWrapRichText goes through the text, and
 * the finished lines are converted afterwards.
 */
#include "plugin/richtext/flow/FlowRichText.h"

#include "host/api/PDModel.h"
#include "plugin/richtext/flow/CRichTextStringTraverser.h"
#include "plugin/richtext/flow/RichTextWrapMonitor.h"
#include "plugin/richtext/fonts/FontStore.h"

namespace {

// The box is taken from a copy moved to the origin, which makes it relative to the run's own
// beginning and leaves the run in the line where it was.
RichTextRun runForLayout(const CRichTextRun& run) {
  CRichTextRun atOrigin = run;
  atOrigin.setOrigin({});
  return {.text = run.getText(),
          .font = run.getFont(),
          .fontObject = run.getFontObj() ? PDModel::fontObject(run.getFontObj()) : MoxObj(),
          .size = run.getDisplayFontSize(),
          .color = run.getColor(),
          .rise = run.getTextRise(),
          .width = run.getRunWidth(false),
          .descent = run.getDisplayDescent(),
          .inkedBox = atOrigin.getBBox(true),
          .isUnderlined = run.isUnderlined(),
          .isStruckThrough = run.isStrikethrough(),
          .isSynthBold = run.getSynthBold(),
          .isSynthItalic = run.getSynthItalic()};
}

}  // namespace

std::vector<RichTextLine> FlowRichText(const std::vector<CAgg>& records, MoxDoc document, HSFixed width,
                                       int32_t maxLines) {
  CRichTextStringTraverser traverser(records, FontGetDefaultStore(document));
  CRichTextLines lines;
  // The monitor keeps references to the traverser and the lines, so both have to be declared
  // before it and outlive it.
  RichTextWrapMonitor monitor(traverser, lines);
  EStrWrapRichText(traverser, width, nullptr, &monitor, 0, maxLines);
  std::vector<RichTextLine> result;
  for (int32_t i = 0; i < lines.size(); ++i) result.push_back(LineForLayout(lines[i]));
  return result;
}

RichTextLine LineForLayout(const CRichTextRunVector& line) {
  RichTextLine result;
  result.height = line.getLineHeight();
  result.descent = line.getLineDescent();
  result.width = line.getLineWidth(true);
  // Left needs no assignment, since a new RichTextLine starts with alignment 0.
  switch (line.getAlignment()) {
    case RichTextAlignment::kLeft:
      break;
    case RichTextAlignment::kCenter:
      result.alignment = 1;
      break;
    case RichTextAlignment::kRight:
      result.alignment = 2;
  }
  for (const CRichTextRun& run : line) result.runs.push_back(runForLayout(run));
  return result;
}

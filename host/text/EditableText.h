// A styled text that somebody is changing: where its characters stand, and where a caret may stand between them.
//
// Positions count UTF-16 units from the start; paragraphs are separated by one carriage return. Lengths are in points,
// from the top left corner of the text downwards. Each paragraph is set in lines for itself, so that typing costs the
// paragraph that changes, however long the text is.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "host/text/RichText.h"
#include "host/text/TextLayout.h"

namespace viewer {

class EditableText {
 public:
  // What styles do not say comes from the defaults, which name a font and a size.
  EditableText(const RichText& text, RunStyle defaults);

  // --- The text ---
  size_t length() const;
  std::u16string units(size_t start, size_t end) const;
  RichText runs(size_t start, size_t end) const;  // with full styles; none for an empty range
  RunStyle styleAt(size_t position) const;        // in which typing goes on there

  void replace(size_t start, size_t end, const RichText& text);
  void restyle(size_t start, size_t end, const std::function<void(RunStyle&)>& change);

  // --- Lines ---
  // Sets the width at which lines break. A fixed width is also that of the box. Otherwise the box is as wide as its
  // longest line, and this is the widest that it may get.
  void setWidth(double width, bool isFixed);
  struct Extent {
    double width = 0, height = 0;
    double changedTop = 0, changedBottom = 0;  // what looks different since the last time
  };
  // Sets the paragraphs that have changed.
  Extent layOut();

  // Visits each line that touches the heights, with the left end and the top of the line.
  void forEachLine(double top, double bottom,
                   const std::function<void(const TextLine& line, double left, double top)>& visit) const;

  // --- The caret ---
  struct Caret {
    double x = 0, top = 0, height = 0;
  };
  Caret caretAt(size_t position) const;
  size_t positionAt(double x, double y) const;
  struct Box {
    double left, top, width, height;
  };
  std::vector<Box> boxesOf(size_t start, size_t end) const;  // to mark a selection

  enum class Unit { kCharacter, kWord, kLine, kParagraph };
  size_t before(size_t position, Unit unit) const;
  size_t after(size_t position, Unit unit) const;
  // Left and right are meant as one sees them.
  size_t toTheSide(size_t position, bool right, Unit unit) const;

 private:
  struct Paragraph {
    RichText runs;  // at least one, the carriage return not included
    bool endsParagraph = true;
    std::vector<TextLine> lines;  // none: has to be set
    std::vector<size_t> units;    // for each byte as UTF-8 the position of its character
    double height = 0, width = 0;

    size_t length() const;
  };
  struct Place {
    size_t paragraph;
    size_t start;  // of the paragraph
    double top;
  };
  struct LinePlace {
    const Paragraph* paragraph;
    const TextLine* line;
    size_t start;  // of the paragraph
    double top;    // of the line
    size_t first() const { return start + paragraph->units[line->start]; }
    size_t last() const { return start + paragraph->units[line->end]; }
  };

  static std::vector<Paragraph> split(const RichText& text);
  Place placeOf(size_t position) const;
  LinePlace lineOf(size_t position) const;
  double leftOf(const TextLine& line) const;
  double xOf(const LinePlace& place, size_t position) const;
  void setLines(Paragraph& paragraph) const;

  RunStyle defaults_;
  std::vector<Paragraph> paragraphs_;
  double width_ = TextLayout::kUnlimited;
  bool isFixed_ = false;
  double longest_ = 0;  // line, where the box is as wide as that
  double height_ = 0;
  bool hasMoved_ = true;  // everything
};

}  // namespace viewer

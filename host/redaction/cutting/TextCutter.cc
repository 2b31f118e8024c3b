#include "host/redaction/cutting/TextCutter.h"

#include <algorithm>
#include <cmath>

namespace viewer::content {
namespace {

constexpr double kSpared = 0.6;      // points at each edge of a glyph that a region may reach over
constexpr double kFlourish = 0.8;    // of the font size: how far out of its box a letter may swing
constexpr double kTightness = 0.05;  // of the font size: how far letters that are set tight run into each other

// The lines above and below reach a little into a mark that is as high as its own, and so do the letters beside it. Of
// these more can be spared, in parts of the font size.
Box shortened(Box box, const Matrix& toPage, bool isVertical, double moreAlongTheLine = 0) {
  const auto spare = [&](double& begin, double& end, double scale, bool isAlong) {
    const double edge = scale > 0 ? kSpared / scale + (isAlong ? moreAlongTheLine : 0) : 0;
    const double spared = std::min(edge, (end - begin) * (isAlong ? 0.5 : 0.25));
    begin += spared;
    end -= spared;
  };
  spare(box.left, box.right, lengthOf(Point{toPage.a, toPage.b}), !isVertical);
  spare(box.bottom, box.top, lengthOf(Point{toPage.c, toPage.d}), isVertical);
  return box;
}

// A drawing may be a letter, or all that a page shows: its edge is spared as a letter's is, but no more.
Box middleOf(const Box& drawing, const Matrix& toPage) {
  constexpr double kWidestEdge = 3;
  const double scale = largestScaleOf(toPage), most = scale > 0 ? kWidestEdge / scale : 0;
  const double x = std::min(drawing.width() / 4, most), y = std::min(drawing.height() / 4, most);
  return {drawing.left + x, drawing.bottom + y, drawing.right - x, drawing.top - y};
}

bool isAskew(const Matrix& m) {
  const bool isAlongAnAxis = std::min(std::abs(m.a), std::abs(m.b)) <= 1e-3 * std::max(std::abs(m.a), std::abs(m.b));
  return !isAlongAnAxis || m.a * m.d - m.b * m.c <= 0;
}

}  // namespace

// Writes what is left of one operation that shows text.
class TextCutter::ShownText {
 public:
  void addCode(std::string_view code) {
    if (gap_ != 0 && isOpen()) {
      endString();
      items_ += numberText(gap_, 3);
    }
    gap_ = 0;
    string_ += code;
  }
  void addGap(double thousandths) { gap_ += thousandths; }
  // Adds an operation between strings of glyphs, after those that are still open.
  void addOperation(const std::string& operation) {
    endString();
    if (!items_.empty()) text_ += '[' + std::exchange(items_, "") + "] TJ\n";
    text_ += operation;
  }
  bool isOpen() const { return !items_.empty() || !string_.empty(); }
  bool endsInGap() const { return gap_ != 0; }
  std::string finish() {
    addOperation("");
    if (text_.ends_with('\n')) text_.pop_back();
    return text_;
  }

 private:
  void endString() {
    if (!string_.empty()) items_ += textOf(Object::newString(std::exchange(string_, "")));
  }

  std::string text_, items_, string_;
  double gap_ = 0;
};

void TextCutter::begin() {
  pen_.begin();
  isPenAstray_ = isLineAstray_ = false;
  moves_.clear();
}

std::string TextCutter::placing(const GraphicsState& state) const {
  return matrixText(pen_.place(), decimalsFor(state.matrix)) + " Tm";
}

void TextCutter::move(size_t place, GraphicsState& state) {
  const Operation& operation = rewriting_.at(place);
  const double leading = state.text.leading;
  state.follow(operation, {});
  pen_.moveToLine(operation, state.text);
  const std::string sideEffect = state.text.leading == leading ? "" : numberText(state.text.leading, 9) + " TL";
  if (isLineAstray_ && operation.name != "Tm")
    rewriting_.replace(place, placing(state) + (sideEffect.empty() ? "" : '\n' + sideEffect));
  isPenAstray_ = isLineAstray_ = false;
  moves_.push_back({place, sideEffect});
}

void TextCutter::eraseMoves() {
  for (const auto& [place, sideEffect] : moves_) rewriting_.replace(place, sideEffect);
  moves_.clear();
  isPenAstray_ = isLineAstray_ = true;
}

// Most letters are lower than their font allows, and in tight text each stands in the room of the next. Where a region
// only reaches in from another line, or from the letter beside, their ink counts.
bool TextCutter::isOnlyGrazed(const Box& body, std::string_view code, const Matrix& toPage, FontMeasures& font) {
  const Point middle = body.middle();
  const auto misses = [&](const Box& line) { return regions_.meeting(toPage * line).empty(); };
  const bool isBesideLine = !font.isVertical() && misses({body.left, middle.y, body.right, middle.y});
  const bool isBesideLetter = misses(font.isVertical() ? Box{body.left, middle.y, body.right, middle.y}
                                                       : Box{middle.x, body.bottom, middle.x, body.top});
  if (!isBesideLine && !isBesideLetter) return false;
  const Box& ink = font.closeMeasuresOf(code).drawing;
  if (ink.isEmpty()) return false;
  Box core = shortened(ink, toPage, font.isVertical(), isBesideLetter ? kTightness : 0);
  if (!font.isVertical()) {  // the higher a letter is, the further a mark on the next line reaches into it
    core.bottom = ink.bottom + ink.height() / 4;
    core.top = ink.top - ink.height() / 4;
  }
  return misses(core);
}

bool TextCutter::take(const Quad& body, std::string_view code, FontMeasures& font) {
  if (!regions_.take(body)) return false;
  const Point middle = Box::around(body).middle();
  const bool isNeighbour =
      std::ranges::none_of(regions_.all(), [&](const Region& region) { return region.contains(middle); });
  if (isNeighbour && !font.closeMeasuresOf(code).drawing.isEmpty()) ++fates_.lostNeighbours;  // a blank is no loss
  return true;
}

bool TextCutter::takes(std::string_view code, const GraphicsState& state, FontMeasures& font) {
  const Matrix toPage = state.matrix * pen_.glyphMatrix(state.text);
  const GlyphMeasures* glyph = &font.measuresOf(code);
  const bool hasWidth = glyph->advance != 0;
  if (!hasWidth) {
    if (regions_.near(Box::around(toPage * glyph->ink)).empty()) return false;
    glyph = &font.closeMeasuresOf(code);
  }
  // For an ordinary letter a closer look may be known already, which must not change what becomes of it.
  const bool isDrawn = !glyph->drawing.isEmpty() && (!hasWidth || font.isOfDrawings());
  const Box body{glyph->core.left, glyph->ink.bottom, glyph->core.right, glyph->ink.top};
  if (regions_.spare(toPage * (isDrawn ? glyph->drawing : body))) return false;
  bool isClear = false;
  if (const Box core = shortened(glyph->core, toPage, font.isVertical());
      (hasWidth || !isDrawn) && !regions_.meeting(toPage * core).empty()) {
    isClear = isOnlyGrazed(core, code, toPage, font);
    if (!isClear) return take(toPage * core, code, font);
  }
  if (isDrawn && !isClear && take(toPage * middleOf(glyph->drawing, toPage), code, font)) return true;

  const double scale = largestScaleOf(toPage);
  const double outline = state.text.strokes() && scale > 0 ? state.pen.width * largestScaleOf(state.matrix) / scale : 0;
  const Quad reach = toPage * glyph->ink.grown(outline + (isDrawn || font.isOfDrawings() ? 0 : kFlourish));
  const Box way =
      Box::around(toPage * (font.isVertical() ? Box{0, glyph->advance, 0, 0} : Box{0, 0, glyph->advance, 0}));
  if (!regions_.near(Box::around(reach).grown(1 + std::max(way.width(), way.height()))).empty())
    fates_.kept.push_back(
        {toPage * glyph->ink.grown(outline), reach, way, isAskew(toPage) || font.isOfDrawings() || font.isVertical()});
  return false;
}

Fate TextCutter::show(size_t place, GraphicsState& state, FontMeasures& font) {
  const Operation& operation = rewriting_.at(place);
  const TextState& text = state.text;
  state.follow(operation, {});
  ShownText shown;
  if (operation.name == "\"")
    shown.addOperation(numberText(text.wordSpacing, 9) + " Tw " + numberText(text.characterSpacing, 9) + " Tc\n");
  const bool beginsLine = operation.name == "'" || operation.name == "\"";
  if (beginsLine) pen_.moveToLine(operation, text);
  const bool wasAstray = beginsLine ? isLineAstray_ : isPenAstray_;

  Fate fate;
  // `isJoined`: the next glyph that stays follows, in the written text, from the one before it.
  bool isJoined = !wasAstray && !beginsLine, needsPlacing = false;
  const auto addGap = [&](double thousandths) {
    shown.addGap(thousandths);
    if (!shown.isOpen()) isJoined = false;
  };
  const auto addCode = [&](std::string_view code, double distance) {
    if (takes(code, state, font)) {
      if (!fate.isKept) eraseMoves();
      if (!fate.isKept || text.size == 0) isJoined = false;
      if (text.size != 0) shown.addGap(-distance / text.size * 1000);
      fate.isLost = true;
    } else {
      if (!std::exchange(isJoined, true)) {
        shown.addOperation(placing(state) + '\n');
        needsPlacing = true;
      }
      shown.addCode(code);
      fate.isKept = true;
    }
  };
  pen_.show(operation, text, font, addGap, addCode);

  if (fate.isKept) moves_.clear();
  if (!fate.isLost && !wasAstray) {
    if (!fate.isKept && !beginsLine) moves_.push_back({place, ""});
    isPenAstray_ = false;
    return fate;
  }
  rewriting_.replace(place, shown.finish());
  isPenAstray_ = true;  // what lay behind the last glyph that stays was not written
  isLineAstray_ = isLineAstray_ || needsPlacing || beginsLine;
  if (!fate.isLost && fate.isKept && !shown.endsInGap()) isPenAstray_ = false;
  return fate;
}

}  // namespace viewer::content

#include "host/pdf/pages/PageReader.h"

#include <Gfx.h>
#include <GlobalParams.h>
#include <PDFDoc.h>
#include <Page.h>
#include <TextOutputDev.h>
#include <glib.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <qpdf/QPDFMatrix.hh>
#include <span>

#include "host/core/FixedNumbers.h"
#include "host/pdf/pages/DrawnLetters.h"

namespace viewer {
namespace {

using Characters = std::vector<ShownCharacter>;

// The heights that fonts tell may be nothing, that of small letters, or a box that holds the largest sign of all. Marks
// on the text would be hairs then, or reach into the lines round it. So a box is about as high as its font size.
constexpr double kBelowLine = 0.25;
void giveSoundHeight(HSFixedRect& box, double size) {
  constexpr double kLeast = 0.7, kMost = 1.3, kExcessBelow = 0.4;
  const double bottom = toDouble(box.bottom), top = toDouble(box.top), height = (top - bottom) / size;
  if (height < kLeast) {
    box.bottom = toFixed(bottom - kBelowLine * size);
    box.top = toFixed(bottom + (1 - kBelowLine) * size);
  } else if (height > kMost) {
    box.bottom = toFixed(bottom + kExcessBelow * (height - kMost) * size);
    box.top = toFixed(bottom + (kExcessBelow * (height - kMost) + kMost) * size);
  }
}

// Takes the place of fonts that would mislead poppler.
class PlainFont : public GfxFont {
 public:
  explicit PlainFont(bool isVertical)
      : GfxFont("", Ref::INVALID(), std::nullopt, fontType1, Ref::INVALID()), isVertical_(isVertical) {
    ascent = 0.9;
    descent = -kBelowLine;
  }
  int getWMode() const override { return isVertical_; }
  const CharCodeToUnicode* getToUnicode() const override { return nullptr; }
  int getNextChar(const char*, int, CharCode*, const Unicode**, int*, double*, double*, double*,
                  double*) const override {
    return 0;
  }

 private:
  const bool isVertical_;
};

bool isMadeOfDrawings(const GfxFont* font) { return font && font->getType() == fontType3; }

// Some fonts that are made of drawings count in other units than the size of the text, such as the dots of a printer:
// their widest letter is as wide as the text is high. In some the letters go backwards, and so the unit is less than 0.
double unitOf(const GfxFont* font) {
  if (!isMadeOfDrawings(font)) return 1;
  constexpr double kMostSizes = 3;
  double widest = 0;
  for (int code = 0; code < 256; ++code)
    if (const double width = static_cast<const Gfx8BitFont*>(font)->getWidth(uint8_t(code));
        std::abs(width) > std::abs(widest))
      widest = width;
  return std::abs(widest) > kMostSizes ? widest : std::copysign(1, widest);
}

// Answers whether the file tells of a letter only its number in the font, and not what it stands for.
bool namesNoLetters(const GfxFont& font) {
  if (font.hasToUnicodeCMap() || !font.isCIDFont()) return false;
  Ref file;
  const GooString* const collection = static_cast<const GfxCIDFont&>(font).getCollection();
  return font.getEmbeddedFontID(&file) && collection && collection->toStr() == "Adobe-Identity";
}

// One glyph may stand for several letters. Answers them from left to right, as poppler takes them also in Arabic.
std::vector<Unicode> fromTheLeft(std::span<const Unicode> letters) {
  std::vector<Unicode> shown(letters.begin(), letters.end());
  if (!shown.empty() && isRightToLeft(shown[0])) std::ranges::reverse(shown);
  return shown;
}

// The signs of vertical text, as in Japanese, hang from the pen, half on either side of it.
bool isVertical(const GfxState& state) { return state.getFont() && state.getFont()->getWMode() != 0; }

// Answers what a step in text space is on the page, whose y axis runs upwards here.
Vector shown(const GfxState& state, double x, double y) {
  Vector user, device;
  state.textTransformDelta(x, y, &user.x, &user.y);
  state.transformDelta(user.x, user.y, &device.x, &device.y);
  return {device.x, -device.y};
}

// Answers the direction in which the letters of a line stand side by side, as long as the text is large.
Vector rightOf(const GfxState& state) { return shown(state, state.getFontSize() * state.getHorizScaling(), 0); }
Vector upOf(const GfxState& state) { return shown(state, 0, state.getFontSize()); }

// Answers a turn by the angle that leads from the one point to the other.
QPDFMatrix turnBy(double angle, Vector from, Vector to) {
  QPDFMatrix matrix(1, 0, 0, 1, to.x, to.y);
  matrix.concat({std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0});
  matrix.translate(-from.x, -from.y);
  return matrix;
}

constexpr double kAboveLine = 0.88;  // how far Chinese and Japanese signs reach, in sizes
constexpr int kInvisible = 3;        // of the ways to draw text

class Reader : public TextOutputDev {
 public:
  // Poppler tears words and lines that climb or fall, and lines that stand upright come in their best order. So the
  // page is turned back.
  Reader(Boxes boxes, bool looksAtPictures, Writing writing)
      : TextOutputDev(nullptr, true, 0, false, false),
        boxes_(boxes),
        looksAtPictures_(looksAtPictures),
        writing_(std::move(writing)) {}

  void startPage(int number, GfxState* state, XRef* xref) override {
    paper_ = {state->getPageWidth(), state->getPageHeight()};
    const double cosine = std::abs(std::cos(writing_.turn)), sine = std::abs(std::sin(writing_.turn));
    const Vector size{cosine * paper_.x + sine * paper_.y, sine * paper_.x + cosine * paper_.y};
    toPaper_ = turnBy(writing_.turn, size * 0.5, paper_ * 0.5);
    QPDFMatrix turned = turnBy(writing_.turn, paper_ * 0.5, size * 0.5);  // with the y axis downwards
    const double* const m = state->getCTM();
    turned.concat({m[0], m[1], m[2], m[3], m[4], m[5]});
    state->setCTM(turned.a, turned.b, turned.c, turned.d, turned.e, turned.f);
    height_ = size.y;
    const PDFRectangle room(0, 0, size.x, size.y);
    GfxState withRoom(72, 72, &room, 0, true);
    TextOutputDev::startPage(number, &withRoom, xref);
  }

  void incCharCount(int count) override {
    place_ += count;
    TextOutputDev::incCharCount(count);
  }

  void updateFont(GfxState* state) override {
    if (font_ != state->getFont()) {
      font_ = state->getFont();
      unit_ = unitOf(font_.get());
    }
    const SoundFont font(*this, *state);
    TextOutputDev::updateFont(state);
  }
  void restoreState(GfxState* state) override { updateFont(state); }

  void beginActualText(GfxState* state, const GooString* text) override {
    std::string units = text->toStr();
    if (units.starts_with("\xFE\xFF") && units.size() % 2 == 0) {  // other encodings have no such letters
      std::vector<Unicode> letters;
      for (size_t at = 2; at < units.size(); at += 2)
        letters.push_back(Unicode(uint8_t(units[at]) << 8 | uint8_t(units[at + 1])));
      units.resize(2);
      for (const Unicode letter : fromTheLeft(letters)) units += {char(letter >> 8), char(letter)};
    }
    const GooString shown(units);
    TextOutputDev::beginActualText(state, &shown);
  }
  void endActualText(GfxState* state) override {
    const SoundFont font(*this, *state);
    TextOutputDev::endActualText(state);
  }

  void drawChar(GfxState* state, double x, double y, double dx, double dy, double originX, double originY,
                CharCode code, int bytes, const Unicode* codes, int count) override {
    const int place = std::exchange(place_, place_ + bytes);
    const bool hangs = std::ranges::binary_search(writing_.hanging, place);
    if (std::exchange(hangs_, hangs) != hangs) updateFont(state);
    const bool isNamed = !state->getFont() || !namesNoLetters(*state->getFont());
    const SoundFont font(*this, *state);
    std::span<const Unicode> letters(codes, size_t(std::max(count, 0)));
    const Unicode standIn = isNamed ? standInFor(*state, {dx, dy}, letters) : kUnreadCharacter;
    if (standIn != 0) letters = {&standIn, 1};
    std::vector<Unicode> several;
    if (letters.size() > 1) letters = several = fromTheLeft(letters);
    // Arabic vowel signs may be drawn higher or lower than their line, and poppler would tear it there.
    const auto isVowelSign = [](Unicode letter) { return letter >= 0x064B && letter <= 0x065F; };
    if (boxes_ == Boxes::kSound && !letters.empty() && std::ranges::all_of(letters, isVowelSign))
      return TextOutputDev::incCharCount(bytes);
    if (!letters.empty() && standIn != kStretchOrBlank) lastLetter_ = letters[0];
    // An alef without a width stands where the letter behind it begins, and would begin another line.
    if (boxes_ == Boxes::kSound && dx == 0 && dy == 0 && isArabic(lastLetter_)) {
      Vector step;
      state->textTransformDelta(-0.01 * state->getFontSize() * state->getHorizScaling(), 0, &step.x, &step.y);
      x += step.x;
      y += step.y;
    }
    const Vector right = rightOf(*state);
    if (boxes_ == Boxes::kSound && writing_.isLevel() && !letters.empty() && !g_unichar_isspace(letters[0]))
      note(*state, place, {x + dx / 2, y + dy / 2}, right, letters);
    if (hangs) {  // from the middle of its upper edge
      Vector edge;
      state->textTransformDelta(state->getFontSize() / 2, kAboveLine * state->getFontSize(), &edge.x, &edge.y);
      state->textTransformDelta(0, -state->getFontSize(), &dx, &dy);
      x += edge.x;
      y += edge.y;
    }
    if (state->getRender() == kInvisible) {
      if (invisible_.empty() || invisible_.back().second != place) invisible_.emplace_back(place, place);
      invisible_.back().second = place_;
    }
    constexpr double kLevel = 0.1;  // scans lie a little askew
    if (std::min(std::abs(right.x), std::abs(right.y)) > kLevel * right.length()) {
      addSlanted(*state, {x, y}, {dx, dy}, letters);
      TextOutputDev::incCharCount(bytes);
    } else if (writing_.turn != 0 && !isOnPaper(*state, {x, y}) && !isOnPaper(*state, {x + dx, y + dy})) {
      TextOutputDev::incCharCount(bytes);
    } else {
      Vector corner;  // poppler takes the pen for the lower left one, also in vertical text
      if (isVertical(*state))
        state->textTransformDelta(-state->getFontSize() / 2, -state->getFontSize(), &corner.x, &corner.y);
      TextOutputDev::drawChar(state, x + corner.x, y + corner.y, dx, dy, originX, originY, code, bytes, letters.data(),
                              int(letters.size()));
    }
  }

  // Some programs do not make the text of a scan invisible, but paint the picture over it.
  bool needNonText() override { return looksAtPictures_; }
  void drawImage(GfxState* state, Object* reference, Stream* stream, int width, int height, GfxImageColorMap* colors,
                 bool interpolate, const int* maskColors, bool isInline) override {
    if (isInline)  // to get beyond it
      TextOutputDev::drawImage(state, reference, stream, width, height, colors, interpolate, maskColors, isInline);
    if (maskColors || state->getFillOpacity() < 1 || state->getBlendMode() != gfxBlendNormal) return;
    const double* const m = state->getCTM();
    const auto [left, right] = std::minmax({m[4], m[4] + m[0], m[4] + m[2], m[4] + m[0] + m[2]});
    const auto [top, bottom] = std::minmax({m[5], m[5] + m[1], m[5] + m[3], m[5] + m[1] + m[3]});
    constexpr double kLeast = 0.01;  // of the page; scans may come in strips
    if ((right - left) * (bottom - top) > kLeast * state->getPageWidth() * state->getPageHeight())
      pictures_.push_back({place_, left, top, right, bottom});
  }
  void drawMaskedImage(GfxState*, Object*, Stream*, int, int, GfxImageColorMap*, bool, Stream*, int, int, bool,
                       bool) override {}
  void drawSoftMaskedImage(GfxState*, Object*, Stream*, int, int, GfxImageColorMap*, bool, Stream*, int, int,
                           GfxImageColorMap*, bool) override {}
  // Anything else that is no text is skipped, as it may take long.
  bool useTilingPatternFill() override { return true; }
  bool tilingPatternFill(GfxState*, Gfx*, Catalog*, GfxTilingPattern*, const double*, int, int, int, int, double,
                         double) override {
    return true;
  }
  bool useShadedFills(int) override { return true; }
  bool functionShadedFill(GfxState*, GfxFunctionShading*) override { return true; }
  bool axialShadedFill(GfxState*, GfxAxialShading*, double, double) override { return true; }
  bool radialShadedFill(GfxState*, GfxRadialShading*, double, double) override { return true; }
  bool gouraudTriangleShadedFill(GfxState*, GfxGouraudTriangleShading*) override { return true; }
  bool patchMeshShadedFill(GfxState*, GfxPatchMeshShading*) override { return true; }

  bool isInvisible(const TextWord& word) const {
    const int place = word.getCharPos();
    const auto behind = std::ranges::upper_bound(invisible_, place, {}, &std::pair<int, int>::first);
    if (behind != invisible_.begin() && place < std::prev(behind)->second) return true;
    double left, top, right, bottom;
    word.getBBox(&left, &top, &right, &bottom);
    const double x = (left + right) / 2, y = (top + bottom) / 2;
    return std::ranges::any_of(pictures_, [&](const Picture& picture) {
      return picture.place > place && picture.left < x && x < picture.right && picture.top < y && y < picture.bottom;
    });
  }
  double height() const { return height_; }
  HSFixedMatrix toPaper() const {
    const QPDFMatrix& m = toPaper_;
    return {toFixed(m.a), toFixed(m.b), toFixed(m.c), toFixed(m.d), toFixed(m.e), toFixed(m.f)};
  }

  std::vector<DrawnLetter> takeLetters() { return std::move(letters_); }
  const Characters& slanted() const { return slanted_; }
  const std::vector<HSFixedQuad>& slantedQuads() const { return slantedQuads_; }

 private:
  // Of fonts that are made of drawings, as browsers embed many, poppler only guesses the size and which way up they
  // are. While this lives, the text has an ordinary font of its size in their place. Their letters are never mirrored.
  class SoundFont {
   public:
    SoundFont(const Reader& reader, GfxState& state) : state_(state) {
      const bool isDrawn = reader.boxes_ == Boxes::kSound && isMadeOfDrawings(state.getFont().get());
      if (!isDrawn && !reader.hangs_) return;
      isReplaced_ = true;
      font_ = state.getFont();
      size_ = state.getFontSize();
      std::copy_n(state.getTextMat(), matrix_.size(), matrix_.begin());
      state.setFont(reader.hangs_ ? reader.verticalFont_ : reader.levelFont_, size_ * reader.unit_);
      const auto [a, b, c, d, x, y] = matrix_;
      const Vector right = rightOf(state), up = upOf(state);
      if (isDrawn && right.x * up.y < right.y * up.x) state.setTextMat(a, b, -c, -d, x, y);
    }
    ~SoundFont() {
      if (!isReplaced_) return;
      state_.setFont(font_, size_);
      const auto [a, b, c, d, x, y] = matrix_;
      state_.setTextMat(a, b, c, d, x, y);
    }
    SoundFont(const SoundFont&) = delete;
    SoundFont& operator=(const SoundFont&) = delete;

   private:
    GfxState& state_;
    bool isReplaced_ = false;
    std::shared_ptr<GfxFont> font_;  // the true one, or none, with its size and the matrix of the text
    double size_ = 0;
    std::array<double, 6> matrix_;
  };

  bool isOnPaper(const GfxState& state, Vector point) const {
    state.transform(point.x, point.y, &point.x, &point.y);
    const QPDFMatrix& m = toPaper_;
    m.transform(point.x, height_ - point.y, point.x, point.y);
    return 0 <= point.x && point.x <= paper_.x && 0 <= point.y && point.y <= paper_.y;
  }

  // Answers what stands for a glyph that its font does not name; 0 for a blank, and where the letters are known.
  Unicode standInFor(const GfxState& state, Vector pen, std::span<const Unicode> letters) const {
    if (letters.size() > 1) return 0;
    if (letters.size() == 1 && letters[0] != 0) {
      if (!g_unichar_iscntrl(letters[0])) return 0;
      // Maybe a number in place of a name. A file that tells its letters can mean a blank by that, though.
      if (!g_unichar_isspace(letters[0])) return kUnreadCharacter;
      if (font_ && font_->hasToUnicodeCMap()) return 0;
    }
    constexpr double kWidthOfBlank = 0.4;
    Vector step;
    state.transformDelta(pen.x, pen.y, &step.x, &step.y);
    if (step.length() > kWidthOfBlank * upOf(state).length()) return kUnreadCharacter;
    return boxes_ == Boxes::kSound && isArabic(lastLetter_) ? kStretchOrBlank : 0;
  }

  void note(const GfxState& state, int place, Vector middle, Vector right, std::span<const Unicode> letters) {
    const Vector up = upOf(state);
    state.transform(middle.x, middle.y, &middle.x, &middle.y);
    letters_.push_back({.place = place,
                        .middle = Vector{middle.x, -middle.y} + up * (kAboveLine - 0.5),
                        .right = right,
                        .up = up,
                        .isWide = letters.size() == 1 && g_unichar_iswide(letters[0]),
                        .hangs = isVertical(state)});
  }

  void addSlanted(const GfxState& state, Vector pen, Vector step, std::span<const Unicode> letters) {
    Vector start, move;
    state.transform(pen.x, pen.y, &start.x, &start.y);
    start.y = height_ - start.y;
    state.transformDelta(step.x, step.y, &move.x, &move.y);
    move.y = -move.y;
    const bool hangs = isVertical(state);
    const Vector up = hangs ? shown(state, state.getFontSize(), 0) : shown(state, 0, state.getFontSize());
    if (hangs) start = start - up * (0.5 - kBelowLine);
    const double size = up.length();
    if (size == 0 || move.length() == 0) return;
    const Vector gap = start - end_, across{-move.y, move.x};
    const bool goesOn = !slanted_.empty() && std::abs(move.along(along_)) > 0.99 * move.length() &&
                        std::abs(gap.along(across)) < 0.3 * size && std::abs(gap.along(move)) < 1.5 * size;
    const bool isBlank = letters.size() == 1 && g_unichar_isspace(letters[0]);
    const bool isDrawnAgain = !slanted_.empty() && !letters.empty() && slanted_.back().code == letters.back() &&
                              (gap + along_).length() < 0.1 * size;  // for its outline, or to make it bold
    if (isDrawnAgain) return;
    if (!slanted_.empty() && slanted_.back().code != '\n' && slanted_.back().code != ' ' &&
        (!goesOn || isBlank || gap.along(move) > 0.15 * size))
      add(goesOn ? ' ' : '\n', end_, goesOn ? gap : Vector(), up);
    along_ = move;
    end_ = start + move;
    if (isBlank) return;
    const Vector part = move * (1.0 / double(std::max<size_t>(letters.size(), 1)));
    for (const Unicode letter : letters) {
      add(letter, start, part, up);
      slanted_.back().isRecognised = state.getRender() == kInvisible;
      start = start + part;
    }
  }

  void add(char32_t code, Vector start, Vector move, Vector up) {
    const Vector bottom = start - up * kBelowLine;
    const auto point = [](Vector at) { return HSFixedPoint{toFixed(at.x), toFixed(at.y)}; };
    const HSFixedQuad quad{point(bottom + up), point(bottom + up + move), point(bottom), point(bottom + move)};
    const auto [left, right] = std::minmax({quad.topLeft.h, quad.topRight.h, quad.bottomLeft.h, quad.bottomRight.h});
    const auto [low, high] = std::minmax({quad.topLeft.v, quad.topRight.v, quad.bottomLeft.v, quad.bottomRight.v});
    slanted_.push_back({.code = code, .box = {left, high, right, low}, .isSlanted = true});
    slantedQuads_.push_back(quad);
  }

  const Boxes boxes_;
  const bool looksAtPictures_;
  const Writing writing_;
  const std::shared_ptr<GfxFont> levelFont_ = std::make_shared<PlainFont>(false),
                                 verticalFont_ = std::make_shared<PlainFont>(true);
  std::shared_ptr<GfxFont> font_;
  double unit_ = 1;     // of that font, in sizes of the text
  bool hangs_ = false;  // the last letter, though its font is no vertical one
  Unicode lastLetter_ = 0;
  std::vector<DrawnLetter> letters_;  // without blanks
  Vector paper_;                      // the size of the page
  QPDFMatrix toPaper_;                // from the turned page to that
  double height_ = 0;                 // of the turned page
  int place_ = 0;  // of the next character in the order of drawing, counted in bytes, as poppler does
  std::vector<std::pair<int, int>> invisible_;
  struct Picture {
    int place;
    double left, top, right, bottom;
  };
  std::vector<Picture> pictures_;
  Characters slanted_;
  std::vector<HSFixedQuad> slantedQuads_;
  Vector along_, end_;  // of the last slanted character
};

class Lines {
 public:
  Lines(const TextPage& text, const Reader& reader, Boxes boxes) : reader_(reader), boxes_(boxes) {
    std::vector<int> places;
    forEachLine(text, [&](const TextLine& line) {
      for (const TextWord* word = line.getWords(); word; word = word->getNext()) places.push_back(word->getCharPos());
    });
    std::ranges::sort(places);
    for (const int place : places) ranks_.emplace(place, int(ranks_.size()));
    forEachLine(text, [this](const TextLine& line) { add(line); });
  }
  std::vector<std::vector<TextPiece>> take() { return std::move(lines_); }

 private:
  template <class Visit>
  static void forEachLine(const TextPage& text, const Visit& visit) {
    for (const TextFlow* flow = text.getFlows(); flow; flow = flow->getNext())
      for (const TextBlock* block = flow->getBlocks(); block; block = block->getNext())
        for (const TextLine* line = block->getLines(); line; line = line->getNext()) visit(*line);
  }

  static bool areInColumn(const TextWord& one, const TextWord& next) {
    return one.getFontInfo(0)->getWMode() != 0 && next.getFontInfo(0)->getWMode() != 0;
  }

  HSFixedRect boxOf(double left, double top, double right, double bottom) const {
    return {toFixed(left), toFixed(reader_.height() - top), toFixed(right), toFixed(reader_.height() - bottom)};
  }

  Characters charactersOf(const TextWord& word) const {
    Characters characters;
    const bool isRecognised = reader_.isInvisible(word);
    const bool needsSoundHeight = boxes_ == Boxes::kSound && word.getFontInfo(0)->getWMode() == 0;
    for (int i = 0; i < word.getLength(); ++i) {
      double left, top, right, bottom;
      word.getCharBBox(i, &left, &top, &right, &bottom);
      const Unicode code = *word.getChar(i);
      ShownCharacter& character = characters.emplace_back(ShownCharacter{.code = g_unichar_isspace(code) ? U' ' : code,
                                                                         .box = boxOf(left, top, right, bottom),
                                                                         .isRecognised = isRecognised});
      // Only upright text gets its height from the font's size: the boxes of other lines lie on their sides.
      if (needsSoundHeight && word.getRotation() % 2 == 0 && word.getFontSize() > 0)
        giveSoundHeight(character.box, word.getFontSize());
      // The fonts of recognised text have no shapes, and often nothing below the line.
      if (isRecognised && needsSoundHeight && word.getRotation() == 0)
        character.box.bottom = std::min(
            character.box.bottom, toFixed(reader_.height() - word.getBaseline() - kBelowLine * word.getFontSize()));
    }
    return characters;
  }

  // Columns may stand so close that poppler takes their lines for one. Each is drawn by itself.
  void add(const TextLine& line) {
    std::vector<TextPiece> pieces;
    std::vector<int> ranks;  // of the piece's words
    const auto endPiece = [&] {
      std::ranges::nth_element(ranks, ranks.begin() + std::ssize(ranks) / 2);
      pieces.back().place = ranks[ranks.size() / 2];  // a word in bold type may be drawn at another time
      ranks.clear();
    };
    const TextWord* before = nullptr;
    for (const TextWord* word = line.getWords(); word; before = word, word = word->getNext()) {
      const int rank = ranks_.at(word->getCharPos());
      double left, top, right, bottom;
      word->getBBox(&left, &top, &right, &bottom);
      if (before) {
        double leftBefore, topBefore, rightBefore, bottomBefore;
        before->getBBox(&leftBefore, &topBefore, &rightBefore, &bottomBefore);
        constexpr double kWidestBlank = 0.6, kUneven = 0.3;
        const double gap = std::max(std::max(left - rightBefore, leftBefore - right),
                                    std::max(top - bottomBefore, topBefore - bottom));
        if (std::abs(rank - ranks_.at(before->getCharPos())) > 1 && gap > kWidestBlank * before->getFontSize()) {
          endPiece();
          pieces.emplace_back();
        } else if (before->hasSpaceAfter() && !(areInColumn(*before, *word) && gap < kUneven * before->getFontSize())) {
          HSFixedRect box = boxOf(rightBefore, topBefore, left, bottomBefore);
          if (const HSFixedRect& letter = pieces.back().characters.back().box; before->getRotation() % 2 == 0) {
            box.top = letter.top;  // marks on a line shall have straight edges
            box.bottom = letter.bottom;
          }
          pieces.back().characters.push_back({' ', box});
        }
      } else {
        pieces.emplace_back();
      }
      std::ranges::copy(charactersOf(*word), std::back_inserter(pieces.back().characters));
      ranks.push_back(rank);
    }
    if (pieces.empty()) return;
    endPiece();
    lines_.push_back(std::move(pieces));
  }

  const Reader& reader_;
  const Boxes boxes_;
  std::map<int, int> ranks_;  // of words, by their places
  std::vector<std::vector<TextPiece>> lines_;
};

void ignoreError(ErrorCategory, Goffset, const char*) {}

}  // namespace

ReadPage readPage(const std::string& file, Boxes boxes) {
  static const GlobalParamsIniter library(&ignoreError);
  PDFDoc document(new MemStream(file.data(), 0, Goffset(file.size()), Object(objNull)));
  Page* const page = document.isOk() && document.getNumPages() > 0 ? document.getPage(1) : nullptr;
  if (!page) return {};
  // Poppler would decode all of such an image before it tells where one stands, which takes seconds.
  const bool looksAtPictures = file.find("/JPXDecode") == file.npos;
  std::optional<Reader> reader;
  const auto draw = [&](Writing writing) {
    reader.emplace(boxes, looksAtPictures, std::move(writing));
    const std::unique_ptr<Gfx> drawing(
        page->createGfx(&*reader, 72, 72, 0, false, true, -1, -1, -1, -1, false, nullptr, nullptr));
    page->display(drawing.get());  // the end of the drawing ends the page
  };
  draw({});
  if (boxes == Boxes::kSound)
    if (Writing writing = writingOf(reader->takeLetters()); !writing.isLevel()) draw(std::move(writing));
  const std::unique_ptr<TextPage, void (*)(TextPage*)> text(reader->takeText(),
                                                            [](TextPage* taken) { taken->decRefCnt(); });
  return {Lines(*text, *reader, boxes).take(), reader->slanted(), reader->slantedQuads(), reader->toPaper()};
}

}  // namespace viewer

/*
 * Follows a page's content stream and joins, for each marked content number, the boxes of what is
 * painted under it, in the page's own units. The constructor does the whole walk, so the result is
 * ready once the object exists. Operations pass one by one through a dispatcher that keeps the
 * graphics state, the stack of open marks, the path and the text pen up to date. Whatever paints
 * has its box turned into page units and added to the number on top of that stack.
 */
#include "host/exchange/MarkedContent.h"

#include "host/pdf/pages/Pages.h"
#include "host/redaction/Refusal.h"
#include "host/redaction/content/Content.h"
#include "host/redaction/content/FontMeasures.h"

namespace viewer {
namespace {

using namespace removal;

class Measuring {
 public:
  explicit Measuring(const Object& page) : resources_(inheritedEntry(page, "/Resources")) {
    effort_.beginPage();
    try {
      for (const Content content(entry(page, "/Contents"), effort_); const Operation& operation : content.operations())
        follow(operation);
    } catch (const Refusal&) {  // what has been measured stands
    }
  }

  // A number under which nothing was painted has no entry here.
  std::map<int, Box> boxes;

 private:
  // What q saves and Q brings back. The text pen and the path are not part of it. The font is
  // borrowed from fonts_, so copies of a state may share it.
  struct State {
    Matrix matrix;
    FontMeasures* font = nullptr;
    double size = 0, characterSpacing = 0, wordSpacing = 0, scale = 1, leading = 0, rise = 0;
  };
  static constexpr int kUnmarked = -1;

  static Matrix matrixIn(const Operation& it) {
    return {it.number(0), it.number(1), it.number(2), it.number(3), it.number(4), it.number(5)};
  }
  Object resourceOf(const Operation& operation) const {
    const std::optional<ResourceName> name = operation.resource();
    return name ? entry(entry(resources_, name->first), name->second) : Object::newNull();
  }

  void add(const Box& box) {
    if (!marked_.empty() && marked_.back() != kUnmarked && !box.isEmpty()) boxes[marked_.back()].add(box);
  }
  // The inner matrix applies first, then that of the graphics state. A turned box becomes the
  // upright box round it.
  void add(const Matrix& inner, const Box& box) { add(Box::around(state_.matrix * inner * box)); }

  void follow(const Operation& it) {
    const std::string& name = it.name;
    if (name == "q") saved_.push_back(state_);
    // A Q without its q is passed over and leaves the state as it is.
    if (name == "Q" && !saved_.empty()) state_ = saved_.back(), saved_.pop_back();
    if (name == "cm") state_.matrix = state_.matrix * matrixIn(it);
    if (name == "BMC" || name == "BDC") beginMarked(it);
    if (name == "EMC" && !marked_.empty()) marked_.pop_back();
    if (name == "BI") add({}, {0, 0, 1, 1});
    if (name == "Do") drawObject(resourceOf(it));
    followPath(it);
    // Must come before followText: TD sets the leading as well as moving, and the double quote
    // sets both spacings that its own text is then shown with.
    setTextState(it);
    followText(it);
  }

  // Content without a number belongs to that round it.
  void beginMarked(const Operation& it) {
    // BDC gives its properties either as a name to look up in the resources or as a dictionary
    // written in place, the second operand.
    const Object properties = it.name == "BMC" ? Object::newNull() : it.resource() ? resourceOf(it) : it.object(1);
    Object number = entry(properties, "/MCID");
    // Something is pushed even without a number, so that each EMC takes away its own mark. Inside
    // number 3, a mark without a number pushes 3 again; outside of any it pushes kUnmarked.
    marked_.push_back(number.isInteger() ? number.getIntValueAsInt() : marked_.empty() ? kUnmarked : marked_.back());
  }

  void drawObject(const Object& drawn) {
    if (hasName(drawn, "/Subtype", "/Image")) return add({}, {0, 0, 1, 1});
    // A form counts with its whole /BBox, however little of it is painted, for its own stream is
    // not read.
    if (const std::optional<Box> box = Box::of(entry(drawn, "/BBox"))) add(matrixOf(entry(drawn, "/Matrix")), *box);
  }

  // Points are turned into page units as they arrive, so a later cm does not move a path already
  // begun.
  void followPath(const Operation& it) {
    const std::string& name = it.name;
    if (name == "re")
      path_.add(
          Box::around(state_.matrix * shiftBy({it.number(0), it.number(1)}) * Box{0, 0, it.number(2), it.number(3)}));
    // The operands are pairs of coordinates. Control points of curves count too, so the box may
    // reach beyond the curve itself.
    if (name.size() == 1 && std::string_view("mlcvy").find(name) != std::string_view::npos)
      for (size_t i = 0; i < it.operands.size(); i += 2)
        path_.add(state_.matrix * Point{it.number(i), it.number(i + 1)});
    // The second character tells f*, B* and b* from BT, BDC, scn and others that begin with the
    // same letters.
    const bool paints =
        std::string_view("SsfFBb").find(name[0]) != std::string_view::npos && (name.size() == 1 || name[1] == '*');
    if (paints) add(path_);
    // After n the path is dropped without having been added, as when it served for clipping.
    if (paints || name == "n") path_ = {};
  }

  void setTextState(const Operation& it) {
    const std::string& name = it.name;
    if (name == "Tf") state_.font = fontOf(resourceOf(it)), state_.size = it.number(1);
    if (name == "Tc") state_.characterSpacing = it.number(0);
    if (name == "Tw") state_.wordSpacing = it.number(0);
    if (name == "Tz") state_.scale = it.number(0) / 100;
    if (name == "TL") state_.leading = it.number(0);
    // The operands 0 -14 give a leading of 14, by which T* later moves down.
    if (name == "TD") state_.leading = -it.number(1);
    if (name == "Ts") state_.rise = it.number(0);
    if (name == "\"") state_.wordSpacing = it.number(0), state_.characterSpacing = it.number(1);
  }

  // Measures each font once and keeps it by identity. The map owns the measures behind pointers,
  // so what the states hold stays valid while it grows.
  FontMeasures* fontOf(const Object& font) {
    if (entriesOf(font).isNull()) return nullptr;
    std::unique_ptr<FontMeasures>& known = fonts_[identityOf(font)];
    if (!known) known = FontMeasures::of(font, effort_);
    return known.get();
  }

  void followText(const Operation& it) {
    const std::string& name = it.name;
    const bool showsLine = name == "'" || name == "\"";
    if (name == "BT") pen_ = line_ = Matrix();
    if (name == "Tm") pen_ = line_ = matrixIn(it);
    if (name == "Td" || name == "TD") pen_ = line_ = line_ * shiftBy({it.number(0), it.number(1)});
    if (name == "T*" || showsLine) pen_ = line_ = line_ * shiftBy({0, -state_.leading});
    if (!state_.font || !(showsLine || name == "Tj" || name == "TJ")) return;
    // Numbers in a TJ array are thousandths of the font size, taken away from the pen's place: 120
    // at size 10 moves it back by 1.2.
    for (Object& item : itemsOf(it.operands.back().object))
      item.isNumber() ? advance(-numberOf(item) / 1000 * state_.size) : show(item.getStringValue());
  }

  void advance(double distance) {
    pen_ = pen_ * shiftBy(state_.font->isVertical() ? Point{0, distance} : Point{distance * state_.scale, 0});
  }

  void show(std::string_view bytes) {
    while (!bytes.empty()) {
      // The code must be at least one byte long, or the loop would not end.
      const std::string_view code = bytes.substr(0, state_.font->lengthOfCode(bytes));
      bytes.remove_prefix(code.size());
      const GlyphMeasures& glyph = state_.font->measuresOf(code);
      add(pen_ * Matrix(state_.size * state_.scale, 0, 0, state_.size, 0, state_.rise), glyph.ink);
      // Word spacing goes with the one-byte code 32, not with longer codes. An advance of 0.5 at
      // size 10 with character spacing 1 makes 6, before advance applies the horizontal scale.
      advance(glyph.advance * state_.size + state_.characterSpacing + (code == " " ? state_.wordSpacing : 0));
    }
  }

  Effort effort_{nullptr, nullptr, 0};
  const Object resources_;
  std::map<Identity, std::unique_ptr<FontMeasures>> fonts_;
  State state_;
  std::vector<State> saved_;
  std::vector<int> marked_;
  // The pen moves with each glyph; line_ stays at the start of the line, from which the next line
  // is reckoned.
  Matrix pen_, line_;
  Box path_;
};

}  // namespace

std::map<int, Box> markedContentOf(const QPDFObjectHandle& page) { return Measuring(page).boxes; }

}  // namespace viewer

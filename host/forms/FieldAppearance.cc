/*
 * Stores a new value in a form field and gives its widgets an appearance that shows it.
 * setFieldText writes the value, then calls drawWidget for the kids, or for the field itself where
 * it has no list of kids. drawWidget drops the old appearance first, takes font, size and colour
 * from the default appearance string, lets fittedLines shrink the text to the rectangle, and
 * stores the operators with their fonts as the normal appearance.
 */
#include "host/forms/FieldAppearance.h"

#include <qpdf/QPDFFormFieldObjectHelper.hh>
#include <sstream>

#include "host/api/Core.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/objects/Numbers.h"
#include "host/text/StandardFonts.h"
#include "host/text/TextLayout.h"
#include "host/text/TextOperators.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

// A font that every reader has would not come along with the stamp: one of the same shape takes its place.
void setFont(RunStyle& style, const std::string& name) {
  style.font = name;
  const FontChoice choice = fontChoiceOf(style);
  if (choice.standard == StandardFamily::kNone) return;
  style.font.reset();
  // Keeps the first family of a comma-separated list; without a comma, find gives npos and the
  // whole string stays.
  style.families = {choice.families.substr(0, choice.families.find(','))};
  style.weight = choice.weight;
  style.fontStyle = choice.isItalic ? "italic" : "normal";
}

// Reads operators such as "/Bold 9 Tf 0 0.4 0 rg". Without a size the text fills the field.
RunStyle styleOfField(QPDFFormFieldObjectHelper field, Object fonts) {
  constexpr const char* kAlignments[] = {"left", "center", "right"};
  RunStyle style;
  style.alignment = kAlignments[std::clamp(field.getQuadding(), 0, 2)];
  std::string fontName = "Helvetica";
  std::vector<std::string> words;
  std::istringstream operators(field.getDefaultAppearance());
  // A word is pushed after it has been looked at, so at an operator the vector ends with its
  // operands: at "Tf" in "/Bold 9 Tf", number(1) is 9 and the word before it is /Bold.
  for (std::string word; operators >> word; words.push_back(word)) {
    const auto number = [&](size_t back) { return g_ascii_strtod(words[words.size() - back].c_str(), nullptr); };
    const size_t components = word == "g" ? 1 : word == "rg" ? 3 : word == "k" ? 4 : 0;
    if (word == "Tf" && words.size() >= 2) {
      // A size of 0 stands for automatic in PDF and must not be stored: fittedLines starts from
      // the field height when the size is unset.
      if (number(1) > 0) style.size = number(1);
      if (Object name = fonts.getKeyIfDict(words[words.size() - 2]).getKeyIfDict("/BaseFont"); name.isName())
        fontName = name.getName().substr(1);
    } else if (components > 0 && words.size() >= components) {
      PDColorValue& color = style.color.emplace();
      color.space = components == 1 ? kColorGray : components == 3 ? kColorRGB : kColorCMYK;
      // Operands lie in reading order, so the first is the furthest back: for "0 0.4 0 rg", i = 1
      // reads number(2), which is 0.4.
      for (size_t i = 0; i < components; ++i) color.value[i] = toFixed(std::clamp(number(components - i), 0.0, 1.0));
    }
  }
  setFont(style, fontName);
  return style;
}

double heightOf(const std::vector<TextLine>& lines) {
  return lines.empty() ? 0 : lines.back().top + lines.back().height;
}

std::vector<TextLine> fittedLines(const std::u16string& text, RunStyle style, double width, double height, bool wraps) {
  constexpr double kSmallest = 1, kStep = 0.92;
  const double share = style.alignment == "center" ? 0.5 : style.alignment == "right" ? 1 : 0;
  style.size = std::min(style.size.value_or(height), height);
  for (;;) {
    // Without wrapping the layout has no width to align in, so the loop below places the lines
    // itself: a line of 60 in a field of 100 gets x = 20 when centred and 40 when right-aligned.
    std::vector<TextLine> lines = TextLayout({{text, {}, false}}, style).lines(wraps ? width : TextLayout::kUnlimited);
    double widest = 0;
    for (TextLine& line : lines) {
      widest = std::max(widest, line.width);
      if (!wraps) line.x = (width - line.width) * share;
    }
    if ((widest <= width && heightOf(lines) <= height) || *style.size <= kSmallest) return lines;
    // Too wide tells how far to go: 200 in a field of 100 takes size 12 to 5.97 at once. Too high
    // does not, since smaller text also wraps into fewer lines, so the size goes down in steps of
    // 8 percent. The lower bound of 1 ends the loop even if the text still does not fit.
    style.size = std::max(kSmallest, *style.size * (widest > width ? std::min(0.995 * width / widest, 0.995) : kStep));
  }
}

void drawWidget(Document& document, Object widget, const std::u16string& text) {
  constexpr int kMultiline = 1 << 12;
  if (!widget.isDictionary()) return;
  widget.removeKey("/AP");  // whatever happens, the value of the time before is gone
  // Comes before the early returns, so that the removal is recorded even when nothing new is
  // drawn.
  document.store().changed(widget);
  if (text.empty() || !widget.getKey("/Rect").isRectangle()) return;
  const Object::Rectangle rect = boxIn(widget.getKey("/Rect"));
  const double width = rect.urx - rect.llx, height = rect.ury - rect.lly;
  if (!(width > 0 && height > 0)) return;

  QPDFFormFieldObjectHelper field(widget);
  const std::vector<TextLine> lines =
      fittedLines(text, styleOfField(field, field.getDefaultResources().getKeyIfDict("/Font")), width, height,
                  field.getFlags() & kMultiline);
  FontUses uses;
  // Centres the block: with a height of 20 and text of 12 the top is at 16, leaving 4 above and
  // below. This call also fills uses, which addTo needs afterwards.
  const std::string content =
      operatorsOf(lines, 0, (height + heightOf(lines)) / 2, DocumentFonts::of(document.store().handle()), uses);
  Object resources = Object::newDictionary();
  addTo(resources, uses);
  Object form = Object::newStream(&document.pdf(), content);
  form.replaceDict(Object::newDictionary({{"/Type", Object::newName("/XObject")},
                                          {"/Subtype", Object::newName("/Form")},
                                          {"/BBox", Object::newArray(Object::Rectangle(0, 0, width, height))},
                                          {"/Resources", resources}}));
  widget.replaceKey("/AP", Object::newDictionary({{"/N", form}}));
}

}  // namespace

void setFieldText(Document& document, Object field, const std::string& utf8) {
  field.replaceKey("/V", Object::newUnicodeString(utf8));
  document.store().changed(field);
  std::u16string text = fromUTF8(utf8);
  // Done after /V was written, so the stored value keeps its line feeds and the drawn text alone
  // has carriage returns.
  std::ranges::replace(text, u'\n', u'\r');
  Object kids = field.getKey("/Kids");
  for (const Object& widget : kids.isArray() ? kids.getArrayAsVector() : std::vector{field})
    drawWidget(document, widget, text);
}

}  // namespace viewer

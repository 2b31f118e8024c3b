/*
 * Turns numbers, points, rectangles, quadrilaterals, colours and dates into attribute texts and
 * back. Lists are cut up by forEachPiece and each piece goes through getNumber; where a length is
 * required, it is checked only after the whole list has been read. Writing goes through appendList
 * and appendPoint, which also take the host's own geometry types. Both directions must agree on
 * the order of the numbers, since the texts do not name them.
 */
#include "plugin/feeds/comments/AttributeText.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <limits>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {

constexpr std::string_view kBlanks = " \t\r\n";

// No piece follows a last separator.
template <class Visit>
void forEachPiece(std::string_view text, char separator, Visit visit) {
  // An empty piece in the middle is visited, one at the end is not: "1,,2," gives "1", "" and "2".
  // Both calls of std::min keep the positions within the text when no separator is left.
  while (!text.empty()) {
    const std::size_t end = std::min(text.find(separator), text.size());
    visit(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
}

// Too many numbers are as wrong as too few; nothing is cut off or filled up.
CAgg::Vector exactly(std::size_t count, std::string_view text) {
  CAgg::Vector numbers = getVectorString(text);
  return numbers.size() == count ? std::move(numbers) : CAgg::Vector();
}

void appendNumber(std::string& text, double number) {
  // Room for the longest finite double: a sign, 309 digits, the point and six decimals make 317
  // characters, and the buffer has 324.
  char digits[std::numeric_limits<double>::max_exponent10 + 16];
  text.append(digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 6).ptr);
}

// Six decimals name every fixed-point number exactly, as long as it is not taken through a float.
void appendFixed(std::string& text, std::initializer_list<HSFixed> numbers) {
  for (const HSFixed& number : numbers) {
    if (&number != numbers.begin()) text += ',';
    appendNumber(text, toDouble(number));
  }
}

void appendPoint(std::string& text, const CAgg& value) {
  const HSFixedPoint point = value.toFixedPoint();
  appendFixed(text, {point.h, point.v});
}

// The host's rectangle, quadrilateral and point types are told apart first. Left, bottom, right,
// top is the order on which getPointFromRect relies when it takes sides 0 and 3.
void appendList(std::string& text, const CAgg& numbers) {
  if (const HSFixedRect* rect = numbers.getIf<CAgg::kFixedRect>())
    return appendFixed(text, {rect->left, rect->bottom, rect->right, rect->top});
  if (const HSFixedQuad* quad = numbers.getIf<CAgg::kFixedQuad>()) {
    const auto& [tl, tr, bl, br] = *quad;
    return appendFixed(text, {tl.h, tl.v, tr.h, tr.v, bl.h, bl.v, br.h, br.v});
  }
  if (numbers.getType() == CAgg::kFixedPoint) return appendPoint(text, numbers);
  // Copied because toVector needs a value it may change.
  CAgg list = numbers;
  const char* separator = "";
  for (CAgg& number : list.toVector()) {
    // Empty the first time and a comma from then on, so no separator leads the list.
    text += std::exchange(separator, ",");
    if (const double* real = number.getIf<CAgg::kDouble>())
      appendNumber(text, *real);
    else
      text += number.toEStr().utf8();
  }
}

bool isPoint(const CAgg& value) {
  const CAgg::Vector* numbers = value.getIf<CAgg::kVector>();
  return numbers ? numbers->size() == 2 : value.getType() == CAgg::kFixedPoint;
}

// from_chars leaves the value alone when it fails, so a character that is no hexadecimal digit
// counts as 0.
int iHexChar(char digit) {
  int value = 0;
  std::from_chars(&digit, &digit + 1, value, 16);
  return value;
}

// The caller must have made sure that two characters stand at the position. "7f" gives 7 * 16 + 15
// = 127, and 127 / 255 is about 0.498.
HSFixed getColorValue(std::string_view text, std::size_t position) {
  return toFixed((iHexChar(text[position]) << 4 | iHexChar(text[position + 1])) / 255.0);
}

// What is added keeps a step of 1/255 from slipping to the one below: /DA holds it with three decimals only.
int byteOf(HSFixed component) { return std::clamp(int(toDouble(component) * 255 + 0.15), 0, 255); }

}  // namespace

double getNumber(std::string_view text) {
  // from_chars takes neither leading blanks nor a plus sign, so both are removed first. What
  // follows the number is ignored: " +12pt" is 12.
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  if (text.starts_with('+')) text.remove_prefix(1);
  double number = 0;
  const std::errc error = std::from_chars(text.data(), text.data() + text.size(), number).ec;
  // from_chars does not set the number when it is out of range, so 1e999 would otherwise be read
  // as 0.
  return error == std::errc::result_out_of_range ? std::numeric_limits<double>::infinity() : number;
}

CAgg::Vector getVectorString(std::string_view text) {
  CAgg::Vector numbers;
  numbers.reserve(std::size_t(std::ranges::count(text, ',')) + 1);
  forEachPiece(text, ',', [&](std::string_view piece) { numbers.emplace_back(getNumber(piece)); });
  return numbers;
}

CAgg::Vector getPoint(std::string_view text) { return exactly(2, text); }
CAgg::Vector getRect(std::string_view text) { return exactly(4, text); }

CAgg::Vector getPointFromRect(std::string_view text) {
  const CAgg::Vector sides = getRect(text);
  return sides.empty() ? sides : CAgg::Vector{sides[0], sides[3]};
}

// Sixteen numbers make two quadrilaterals; twelve make none, not one and a half.
CAgg::Vector getQuads(std::string_view text) {
  CAgg numbers = getVectorString(text);
  return numbers.toVector().size() % 8 == 0 ? std::move(numbers.splitVector(8)) : CAgg::Vector();
}

// A piece that is no pair keeps its place as an empty vector; a caller that wants only points has
// to remove it.
CAgg::Vector getPoints(std::string_view text) {
  CAgg::Vector points;
  forEachPiece(text, ';', [&](std::string_view piece) { points.emplace_back(getPoint(piece)); });
  return points;
}

std::string setVectorString(const CAgg& numbers) {
  std::string text;
  appendList(text, numbers);
  return text;
}

std::string setPoint(const CAgg& point) {
  std::string text;
  appendPoint(text, point);
  return text;
}

std::string setQuads(const CAgg& quads) {
  std::string text;
  if (const CAgg::Vector* list = quads.getIf<CAgg::kVector>()) {
    // Nothing but a comma stands between two quadrilaterals; getQuads finds the borders again by
    // counting to eight.
    for (const CAgg& quad : *list) {
      if (!text.empty()) text += ',';
      appendList(text, quad);
    }
  }
  return text;
}

std::string setPoints(const CAgg& points) {
  std::string text;
  if (const CAgg::Vector* list = points.getIf<CAgg::kVector>()) {
    for (const CAgg& point : *list) {
      // Skipped before the separator is added, so that no empty piece gets into the text.
      if (!isPoint(point)) continue;
      if (!text.empty()) text += ';';
      appendPoint(text, point);
    }
  }
  return text;
}

void getColor(PDColorValue& color, std::string_view text) {
  if (text.empty())
    color.space = kColorNone;
  else if (text.size() == 7 && text[0] == '#')
    color = {kColorRGB, {getColorValue(text, 1), getColorValue(text, 3), getColorValue(text, 5), kFixedOne}};
}

std::string setColor(PDColorValue color) {
  // A colour that cannot be converted to RGB is written like no colour. The conversion works on
  // this function's own copy.
  if (color.space == kColorNone || !HFPDColorValueConvert(color, kColorRGB)) return "";
  // Holds "#", six digits and the final zero. That is enough because byteOf stays within 0 to 255,
  // two digits each.
  char text[8];
  std::snprintf(text, sizeof text, "#%02x%02x%02x", byteOf(color.value[0]), byteOf(color.value[1]),
                byteOf(color.value[2]));
  return text;
}

HSTimeRec getDate(std::string_view text) {
  HSTimeRec time;
  // An unreadable text gives the year -1, which setDate writes as an empty text again.
  return miTimeStringToTimeRec(text, time) ? time : HSTimeRec{-1, -1, -1, -1, -1, -1, -1, -1, -1};
}

std::string setDate(const HSTimeRec& time) {
  return time.year > 0 ? miTimeRecToString(time, HSTimeForm::pdfDateWithZone) : "";
}

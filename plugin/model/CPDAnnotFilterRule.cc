/*
 * Tests one comment against a rule: a combination of other rules, or a comparison of one property
 * with a list of operands. CPDAnnotFilterMegaRule::should reads the property and works out its
 * signed difference from an operand, or a plain yes or no, and one of the two compare methods
 * judges that by the comparator. The helpers before it supply the differences and likenesses of
 * texts, types and colours.
 */
#include "plugin/model/CPDAnnotFilterRule.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>

#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/StateModels.h"

bool CPDAnnotFilterRuleOr::should(const CPDAnnot* annot) const {
  // Without rules this rejects; the And below accepts.
  return std::ranges::any_of(rules_, [annot](const CPDAnnotFilterRule& rule) { return rule.should(annot); });
}

bool CPDAnnotFilterRuleAnd::should(const CPDAnnot* annot) const {
  return std::ranges::all_of(rules_, [annot](const CPDAnnotFilterRule& rule) { return rule.should(annot); });
}

namespace {

// --- Texts --------------------------------------------------------------------------------------------------

std::u16string folded(std::u16string text) {
  std::ranges::transform(text, text.begin(), [](char16_t unit) { return HSExtra::foldCase(unit); });
  return text;
}

// Whether the whole text fits the pattern. Each "%" begins with no characters and takes one more whenever what follows
// it does not fit.
bool textLike(const std::u16string& text, const std::u16string& pattern) {
  // Example: "abcb" against "%b". The "%" first takes nothing, then "a", and "b" fits; but text is
  // left over, so it goes on to take "ab" and then "abc", after which the last "b" fits and the
  // text is used up.
  std::size_t at = 0, next = 0;  // in the text, in the pattern
  std::size_t afterAny = std::u16string::npos, anyEnd = 0;
  while (at < text.size()) {
    if (next < pattern.size() && pattern[next] == u'%') {
      afterAny = ++next;
      anyEnd = at;
      continue;
    }
    // A backslash makes the next character literal, so "\%" fits a percent sign and "\_" an
    // underscore. A lone backslash at the end fits nothing.
    const bool isLiteral = next < pattern.size() && pattern[next] == u'\\';
    const std::size_t wanted = next + isLiteral;
    if (wanted < pattern.size() && (pattern[wanted] == text[at] || (pattern[wanted] == u'_' && !isLiteral))) {
      next = wanted + 1;
      at++;
    } else if (afterAny != std::u16string::npos) {
      // Only the latest "%" is retried. Earlier ones need not grow, as whatever they could take,
      // the latest can take too.
      next = afterAny;
      at = ++anyEnd;
    } else {
      return false;
    }
  }
  // The text is used up, so what is left of the pattern must be able to stand for nothing: "ab"
  // fits "ab%" but not "ab_".
  return pattern.find_first_not_of(u'%', next) == std::u16string::npos;
}

// --- Types --------------------------------------------------------------------------------------------------

HSAtom kindOfType(HSAtom subtype) {
  static const struct {
    HSAtom subtype, kind;
  } kKinds[] = {{Square_K, Ink_K},          {Circle_K, Ink_K},          {Line_K, Ink_K},
                {Text_K, Icon_K},           {Sound_K, Icon_K},          {FileAttachment_K, Icon_K},
                {StrikeOut_K, Highlight_K}, {Underline_K, Highlight_K}, {Caret_K, Highlight_K}};
  const auto* const found = std::ranges::find(kKinds, subtype, [](const auto& one) { return one.subtype; });
  // A subtype that is not in the table is its own kind, so Square is like Ink as well as like
  // Circle.
  return found != std::end(kKinds) ? found->kind : subtype;
}

bool typesAlike(HSAtom a, HSAtom b) {
  // Two types that are both generic count as alike even when their names differ.
  const bool unknown = gCPDAnnotFactory->isGenericType(a) && gCPDAnnotFactory->isGenericType(b);
  return unknown || kindOfType(a) == kindOfType(b);
}

// --- Colours ------------------------------------------------------------------------------------------------

struct HSV {
  double hue;  // 0 to 360; -1 for grays
  double saturation, value;
};

HSV rgbToHsv(PDColorValue color) {
  // Converts in place, which is why the colour is taken by value.
  HFPDColorValueConvert(color, kColorRGB);
  const double red = HavrSupport::fixedToDouble(color.value[0]), green = HavrSupport::fixedToDouble(color.value[1]),
               blue = HavrSupport::fixedToDouble(color.value[2]);
  const double most = std::max({red, green, blue}), range = most - std::min({red, green, blue});
  // Grays have no hue, and the division below would be by zero.
  if (range == 0) return {-1, 0, most};
  // The circle has six sectors of 60 degrees, with red at 0, green at 2 and blue at 4. Magenta (1,
  // 0, 1) gives (0 - 1) / 1 = -1, so -60, which becomes 300.
  const double sector = red == most     ? (green - blue) / range
                        : green == most ? 2 + (blue - red) / range
                                        : 4 + (red - green) / range;
  return {sector * 60 + (sector < 0 ? 360 : 0), range / most, most};
}

// The eye minds the hue most. Negative when the first one comes earlier in the rainbow.
int32_t colorDistance(const PDColorValue& a, const PDColorValue& b) {
  const HSV first = rgbToHsv(a), second = rgbToHsv(b);
  // Weights: the full range of hue counts 1000, of saturation 250, of value 125. Pure red and pure
  // yellow are 60 degrees apart, which makes 166.
  const double distance = std::hypot((first.hue - second.hue) * 1000 / 360,
                                     (first.saturation - second.saturation) * 250, (first.value - second.value) * 125);
  // The fraction is cut off, so colours less than 1 apart count as equal.
  return int32_t(first.hue < second.hue ? -distance : distance);
}

constexpr int64_t kWeek = 7 * 24 * 60 * 60;
// How far apart like colours may be. With equal saturation and value that is about 32 degrees of
// hue.
constexpr int64_t kShade = 90;

}  // namespace

// --- The comparison -----------------------------------------------------------------------------------------

bool CPDAnnotFilterMegaRule::compare(int64_t difference, int64_t tolerance) const {
  // The difference is property minus operand, so kLess means that the property is earlier or
  // smaller. The tolerance matters to kLike and kNotLike alone, and its limit still counts as
  // like; with 0 they work as kEqual and kNotEqual.
  switch (comparator_) {
    case kLess:
      return difference < 0;
    case kGreater:
      return difference > 0;
    case kEqual:
      return difference == 0;
    case kNotEqual:
      return difference != 0;
    case kLessOrEqual:
      return difference <= 0;
    case kGreaterOrEqual:
      return difference >= 0;
    case kLike:
      return std::abs(difference) <= tolerance;
    case kNotLike:
      return std::abs(difference) > tolerance;
  }
  return true;
}

// Compares what is either so or not, such as belonging to a class.
bool CPDAnnotFilterMegaRule::compare(bool fits) const {
  // Comparators of order have no meaning here and work like kEqual.
  const bool isNegated = comparator_ == kNotEqual || comparator_ == kNotLike;
  return fits != isNegated;
}

bool CPDAnnotFilterMegaRule::should(const CPDAnnot* annot) const {
  // One fitting operand is enough, and without operands nothing fits. This holds for negated
  // comparators too: kNotEqual with A and B accepts A, since it differs from B.
  const auto anyOperand = [this](auto fits) { return std::ranges::any_of(operands_, fits); };
  const bool isPattern = comparator_ == kLike || comparator_ == kNotLike;
  switch (consideration_) {
    case kModDateWithinWeek:
    case kCreationDateWithinWeek:
    case kModDate:
    case kCreationDate: {
      const bool isModDate = consideration_ == kModDate || consideration_ == kModDateWithinWeek;
      const bool hasTolerance = consideration_ == kModDateWithinWeek || consideration_ == kCreationDateWithinWeek;
      HSTimeRec date = annot->getParam(isModDate ? modDate_K : creationDate_K).toHSTimeRec();
      // A comment that came with the file and tells no creation date is not new: no filter could hide it otherwise.
      constexpr std::time_t kLongAgo = 86'400;
      // A missing date has a negative year. It counts as now for modification dates and for
      // comments that were added, so a rule for recent ones lets them through.
      if (date.year < 0) date = isModDate || annot->wasAdded() ? miTimeGetTime() : miTimeGetTime(kLongAgo);
      return anyOperand([&](const CAgg& operand) {
        return compare(miTimeSeconds(date) - miTimeSeconds(operand.toHSTimeRec()), hasTolerance ? kWeek : 0);
      });
    }
    case kAuthor: {
      const std::u16string author = annot->getParam(author_K).toEStr().utf16();
      const std::u16string foldedAuthor = isPattern ? folded(author) : std::u16string();
      return anyOperand([&](const CAgg& operand) {
        const std::u16string other = operand.toEStr().utf16();
        // Patterns ignore case. Other comparators take the text as it is, in the order of its
        // UTF-16 units.
        return isPattern ? compare(textLike(foldedAuthor, folded(other))) : compare(author.compare(other), 0);
      });
    }
    case kSubtype: {
      const HSAtom subtype = annot->getSubtype();
      const CEStr name = CAgg(subtype).toEStr();
      return anyOperand([&](const CAgg& operand) {
        // With kLike whole kinds match; otherwise the names are compared as text, which gives
        // kLess and kGreater an alphabetical order.
        return isPattern ? compare(typesAlike(subtype, operand.toHSAtom()))
                         : compare(name.compare(operand.toEStr()), 0);
      });
    }
    case kStrokeColor: {
      const PDColorValue color = annot->getParam(strokeColor_K).toPDColorValueRec();
      return anyOperand(
          [&](const CAgg& operand) { return compare(colorDistance(color, operand.toPDColorValueRec()), kShade); });
    }
    case kTypeClass:  // classes have no order: none is less or greater than another
      if (comparator_ == kLess || comparator_ == kGreater) return false;
      // Goes by the order of the comparators in their enum: those after kNotLike accept every
      // comment here. Moving one changes the outcome.
      if (comparator_ > kNotLike) return true;
      return anyOperand([&](const CAgg& operand) {
        return compare(CPDAnnotFactory::annotInClass(annot->getSubtype(), operand.toHSAtom()));
      });
    case kState:
      return anyOperand([&](const CAgg& operand) {
        const CHVActionHandler* const model = findStateModel(annot->getDoc(), operand[stateModel_K].toHSAtom());
        // An unknown state model counts as a state that is not set, so kEqual rejects and
        // kNotEqual accepts.
        return compare(model && model->isStateSet(annot, operand[state_K].toHSAtom()));
      });
  }
  // An unknown consideration restricts nothing.
  return true;
}

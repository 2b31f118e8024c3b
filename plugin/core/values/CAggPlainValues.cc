// What texts, atoms, numbers, times and streams become.
#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/miTime.h"
#include "plugin/core/text/miText.h"
#include "plugin/core/values/CAggConverter.h"
#include "plugin/core/values/CAggEntries.h"

namespace {

// The largest double has 309 digits before the point; with sign, point and six decimals that makes
// 317 characters, and the buffer has 324. No zero character is written at the end, hence the
// string from two pointers. 1.5 becomes "1.500000".
std::string textOfNumber(double number) {
  char text[std::numeric_limits<double>::max_exponent10 + 16];
  return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, 6).ptr};
}

// The number without its fraction, or the nearest one that fits.
int32_t wholeNumber(double number) {
  // Clamping would let a NaN through, and converting it to an integer is undefined.
  if (std::isnan(number)) return 0;
  // The limits come before the cast, which is undefined for numbers that do not fit: 3e9 gives
  // 2147483647, and -2.7 gives -2.
  return int32_t(std::clamp<double>(number, std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()));
}

// Reads all that is left in the stream, up to its first zero character. The value that holds the stream closes it.
CEStr textOfStream(HSStream stream) {
  std::string bytes;
  // What came before a failure counts.
  ReadToEnd(stream, bytes);
  // A std::string guarantees just one zero character after its contents, too few to end a text of
  // two-byte characters.
  bytes.append(2, '\0');  // ends both kinds of text
  return CEStr(std::string_view(bytes.data(), miStrlen(bytes.data())), EStrEncoding::choose);
}

}  // namespace

CAgg CAggConverter::convertCHSText(const CHSText& text) const {
  CEStr converted(text.get());
  converted.ensure();
  // kEStr has to be settled here, because convertEStr does not look for it.
  return allows(CAgg::kEStr) ? CAgg(std::move(converted)) : convertEStr(converted);
}

CAgg CAggConverter::convertEStr(const CEStr& text) const {
  if (allows(CAgg::kCHSText)) return CHSText::adopt(HSTextFromEStr(text.get()));
  if (allowsObject()) {
    return newObject([&text](MoxDoc target) {
      const std::string bytes = text.pdfText();
      return Mox::newString(target, false, bytes.data(), int32_t(bytes.size()));
    });
  }
  // Whole numbers come before fractions, so a request that allows both kHSInt32 and kDouble gets
  // an integer.
  if (allows(CAgg::kHSInt32)) return miAtoi(text.utf8().c_str());
  // "TRUE" is true, but "yes" and "2" are false, although the number 2 counts as true in
  // convertHSInt32.
  if (allows(CAgg::kHSBool)) return text == "1" || text.compareIgnoringCase("true") == 0;
  if (allows(CAgg::kHSAtom)) return atomOfKey(text);
  if (allows(CAgg::kDouble)) return mdAtof(text.utf8().c_str());
  if (allows(CAgg::kHSTimeRec)) {
    // Starts from zeros, so that fields which the text does not fill have a definite value.
    HSTimeRec time{};
    miTimeStringToTimeRec(text.utf8(), time);
    return time;
  }
  return convertvoid();
}

CAgg CAggConverter::convertHSAtom(HSAtom atom) const {
  if (allows(CAgg::kCHSText)) return convertTo(CAgg::kCHSText, keyOfAtom(atom));
  if (allows(CAgg::kEStr)) return keyOfAtom(atom);
  if (allowsObject()) return newObject([atom](MoxDoc target) { return Mox::newName(target, false, atom); });
  if (allows(CAgg::kHSInt32)) return miAtoi(Core::atomText(atom));
  if (allows(CAgg::kHSBool)) return atom != kNoAtom;
  return convertvoid();
}

CAgg CAggConverter::convertHSInt32(int32_t number) const {
  // A double holds every 32-bit integer exactly, so this comes before the texts.
  if (allows(CAgg::kDouble)) return double(number);
  if (allows(CAgg::kCHSText)) return CHSText(number);
  if (allows(CAgg::kEStr)) return CEStr(number);
  if (allowsObject()) return newObject([number](MoxDoc target) { return Mox::newInteger(target, false, number); });
  if (allows(CAgg::kHSBool)) return number != 0;
  if (allows(CAgg::kHSTimeRec)) return miTimeGetTime(number);
  return convertvoid();
}

CAgg CAggConverter::convertHSBool(bool value) const {
  // These words survive the way back: convertEStr reads "true" as true and "false" as false.
  const char* text = value ? "true" : "false";
  if (allows(CAgg::kCHSText)) return CHSText(text);
  if (allows(CAgg::kEStr)) return text;
  if (allows(CAgg::kHSInt32)) return int32_t(value);
  if (allows(CAgg::kDouble)) return double(value);
  if (allowsObject()) return newObject([value](MoxDoc target) { return Mox::newBoolean(target, false, value); });
  return convertvoid();
}

CAgg CAggConverter::convertdouble(double number) const {
  if (allows(CAgg::kCHSText)) return CHSText(textOfNumber(number));
  if (allows(CAgg::kEStr)) return textOfNumber(number);
  if (allows(CAgg::kHSInt32)) return wholeNumber(number);
  if (allows(CAgg::kHSBool)) return number != 0.0;
  if (allows(CAgg::kHSTimeRec)) return miTimeGetTime(wholeNumber(number));
  // Objects come last here, unlike for integers: a request for kHSInt32 or an object turns 2.7
  // into 2. The cast to float also drops digits beyond its precision.
  if (allowsObject()) return newObject([number](MoxDoc target) { return Mox::newReal(target, false, float(number)); });
  return convertvoid();
}

// The text names the zone: whoever reads the text may be somewhere else by then.
CAgg CAggConverter::convertHSTimeRec(const HSTimeRec& time) const {
  if (allows(CAgg::kCHSText)) return HSTextFromTimeRec(time, HSTimeForm::pdfDateWithZone);
  const bool asText = allows(CAgg::kEStr) || allowsObject();
  if (!asText) return convertvoid();
  CEStr text = EStrNewFromTimeRec(time, HSTimeForm::pdfDateWithZone);
  // For an object the text goes on to convertEStr, which makes a PDF string of it, or a default
  // value if there is no target.
  return allows(CAgg::kEStr) ? CAgg(std::move(text)) : convertEStr(text);
}

CAgg CAggConverter::convertHSStm(HSStream stream) const {
  if (allowed_ == CAgg::kVoid) return {};  // nobody wants to read it
  // Goes through convert, not straight to convertEStr, so that an allowed kEStr comes back as it
  // is.
  return convert(textOfStream(stream));
}

/*
 * Converts rectangles, colours, dates and texts between native types and script values, and calls
 * script methods so that their failures can be handled natively. Coordinates and colour components
 * pass through numberValue and elementAt, which change between fixed numbers and the doubles of
 * scripts. The date functions work through a script Date object and call its methods by
 * QSObjectSafeCall, which goes through QSObjectSafeCallWithPDDoc. HQSUtilStringToValue lets
 * HQSUtilGetValueType choose the type and then converts accordingly. Safe strings carry a private
 * copy of their bytes, with which a later check compares them.
 */
#include "plugin/script/HQSUtil.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <optional>
#include <string>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/viewer/ScriptLimits.h"
#include "plugin/core/miTime.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace {

// The position of a name is also its PDColorSpace value and its index in kComponents, so the order
// of both arrays must follow the enumeration. The names must stay string literals, since
// HQSUtilNewColor passes their data() on as text that ends with a null.
constexpr std::array<std::string_view, 3> kSpaces = {"G", "RGB", "CMYK"};
constexpr std::array<std::size_t, 3> kComponents = {1, 3, 4};

QSValue numberValue(QSContext context, HSFixed number) {
  return QSHFT::newNumberValue(context, kEngineOwns, HavrSupport::fixedToDouble(number));
}

// The element as a fixed number; nothing when there is none.
std::optional<HSFixed> elementAt(QSObject array, int32_t index) {
  QSContext context = QSHFT::contextOfObject(array);
  QSValue value = QSHFT::newValue(context, kEngineOwns);
  if (!QSHFT::getProperty(array, QSHFT::newIntegerValue(context, kEngineOwns, index), value) ||
      QSHFT::valueType(value) == kQSUndefined)
    return std::nullopt;
  return HavrSupport::doubleToFixed(QSHFT::valueToNumber(value));
}

}  // namespace

QSObject HQSObjectFromFixedRect(QSContext context, const HSFixedRect& rect) {
  const QSValue numbers[] = {numberValue(context, rect.left), numberValue(context, rect.top),
                             numberValue(context, rect.right), numberValue(context, rect.bottom)};
  return QSHFT::newArray(context, kEngineOwns, numbers, std::size(numbers));
}

bool HQSValueToFixedRect(QSValue value, HSFixedRect& rect) {
  if (QSHFT::valueType(value) != kQSObject) return false;
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  const ScriptObject array(value);
  int32_t index = 0;
  // The sides are visited in the order of the array, and each is stored at once: [10, 20] sets
  // left to 10 and top to 20, then returns false with right and bottom untouched.
  for (HSFixed HSFixedRect::*side :
       {&HSFixedRect::left, &HSFixedRect::top, &HSFixedRect::right, &HSFixedRect::bottom}) {
    const std::optional<HSFixed> number = elementAt(array, index++);
    if (!number) return false;
    rect.*side = *number;
  }
  return true;
}

PDColorSpace HQSUtilColorSpace(std::string_view name) {
  const auto found = std::ranges::find(kSpaces, name);
  return found == kSpaces.end() ? kColorNone : PDColorSpace(found - kSpaces.begin());
}

QSObject HQSUtilNewColor(QSContext context, const PDColorValue& color) {
  const auto stringValue = [context](std::string_view name) {
    return QSHFT::newStringValue(context, kEngineOwns, name.data());
  };
  std::vector<QSValue> values;
  if (color.space == kColorNone) {
    // No colour is written as ["T"]. HQSUtilUnloadColor knows no such name and so reads it back as
    // kColorNone.
    values = {stringValue("T")};
  } else {
    if (color.space < 0 || std::size_t(color.space) >= kSpaces.size()) return nullptr;
    values = {stringValue(kSpaces[std::size_t(color.space)])};
    for (std::size_t index = 0; index < kComponents[std::size_t(color.space)]; ++index)
      values.push_back(numberValue(context, color.value[index]));
  }
  return QSHFT::newArray(context, kEngineOwns, values.data(), int32_t(values.size()));
}

bool HQSUtilUnloadColor(QSValue value, PDColorValue& color) {
  color = {};
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  const ScriptObject array(value);
  if (!array || !QSHFT::isArray(array)) return false;
  const std::string_view name = QSHFT::valueToBytes(scriptProperty(array, "0"), kEngineOwns);
  color.space = HQSUtilColorSpace(name);
  if (color.space == kColorNone) return true;
  // Element 0 is the name, so component 0 is element 1. Missing components become 0 and the others
  // are limited to the range from 0 to 1: ["RGB", 2, -1] gives 1, 0, 0.
  for (std::size_t index = 0; index < kComponents[std::size_t(color.space)]; ++index)
    color.value[index] = std::clamp(elementAt(array, int32_t(index) + 1).value_or(0), 0, kFixedOne);
  return true;
}

// --- Dates -----------------------------------------------------------------------------------------------

void QSValSetTime(QSValue value, const HSTimeRec& time) {
  constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                     "July",    "August",   "September", "October", "November", "December"};
  // The $$$ holds the place of the month, which is then filled in from kMonths as an English name:
  // month 3 takes kMonths[2], "March". A month outside 1 to 12 leaves the mark in the text.
  std::string text = miTimePrintf(time, "d $$$ yyyy HH:MM:ss z");
  if (time.month >= 1 && time.month <= 12) text.replace(text.find("$$$"), 3, kMonths[time.month - 1]);
  if (const auto zone = text.find('Z'); zone != std::string::npos) text.replace(zone, 1, "GMT");

  QSContext context = QSHFT::contextOfValue(value);
  const ScriptBracket bracket(context);
  const ScriptArguments arguments(context, {QSHFT::newStringValue(context, kEngineOwns, text.c_str())});
  const ScriptObject date = ScriptObject::adopt(QSHFT::newObject(context, kCallerReleases, "Date", arguments));
  if (!date) return QSHFT::setValueUndefined(value);
  // The text has whole seconds only, so milliseconds are set on the finished Date.
  if (time.millisecond > 0) {
    const ScriptArguments milliseconds(context, {QSHFT::newIntegerValue(context, kEngineOwns, time.millisecond)});
    QSObjectSafeCall(date, "setMilliseconds", milliseconds, QSHFT::newValue(context, kEngineOwns));
  }
  QSHFT::setValueObject(value, date);
}

bool QSValGetTime(QSValue value, HSTimeRec& time) {
  QSContext context = QSHFT::contextOfValue(value);
  const ScriptBracket bracket(context);
  const ScriptObject date(value);
  if (!date || std::string_view(QSHFT::className(date)) != "Date") return false;
  const ScriptValue answer(context);
  const auto ask = [&](const char* method) {
    return QSObjectSafeCall(date, method, nullptr, answer) ? int16_t(QSHFT::valueToInteger(answer)) : int16_t(0);
  };
  const double year = QSObjectSafeCall(date, "getFullYear", nullptr, answer) ? QSHFT::valueToNumber(answer) : NAN;
  // Written as a negation because an invalid Date answers NaN, for which both comparisons are
  // false. A failed call gives NAN as well and is refused the same way.
  if (!(year >= 0 && year <= 9999)) raiseHostError(kErrorInvalidDate);
  // Records count zones in half hours. Where the clock goes by another quarter, the moment is told in Greenwich time.
  const int16_t zone = int16_t(-ask("getTimezoneOffset"));
  // getTimezoneOffset counts minutes west of Greenwich, hence the minus sign above. At UTC+5:30 it
  // gives -330, so zone is 330 and gmtOffset 11. At UTC+5:45 zone is 345, which 30 does not
  // divide, so the getUTC methods are used and gmtOffset is 0.
  const bool isLocal = zone % 30 == 0;
  const auto part = [&](const char* name) { return ask(((isLocal ? "get" : "getUTC") + std::string(name)).c_str()); };
  time.year = part("FullYear");
  // Scripts count months from 0, records from 1.
  time.month = int16_t(part("Month") + 1);
  time.date = part("Date");
  time.hour = part("Hours");
  time.minute = part("Minutes");
  time.second = part("Seconds");
  time.millisecond = part("Milliseconds");
  time.day = part("Day");
  time.gmtOffset = isLocal ? int16_t(zone / 30) : int16_t(0);
  return true;
}

// --- Texts that mean a value -----------------------------------------------------------------------------

namespace {

bool isNumber(std::u16string_view text, bool needsDigits) {
  if (text.starts_with(u'+') || text.starts_with(u'-')) text.remove_prefix(1);
  // At most one point is allowed and otherwise digits alone, so "1e5" and "5 " are no numbers.
  if (text.find_first_not_of(u"0123456789.") != text.npos || std::ranges::count(text, u'.') > 1) return false;
  if (!needsDigits) return true;
  return text.find_first_of(u"0123456789") != text.npos && !text.ends_with(u'.');
}

double numberIn(const std::string& text) { return CAgg(text).todouble(); }
// atol stops at the point, so "3.00" compares 3 with 3 and is whole, while "3.5" compares 3 with
// 3.5.
bool isWhole(const std::string& text) { return double(std::atol(text.c_str())) == numberIn(text); }

bool isDate(std::u16string_view text, bool isUTF16) {
  // The longest form has 2 characters for D:, 14 digits and 7 for a zone such as +01'00', which
  // makes 23.
  if (!text.starts_with(u"D:") || text.size() > 23 || text.size() <= 2) return false;
  text.remove_prefix(2);
  while (!isUTF16 && !text.empty() && (text.front() == u' ' || text.front() == u'\t')) text.remove_prefix(1);
  while (!isUTF16 && !text.empty() && (text.back() == u' ' || text.back() == u'\t')) text.remove_suffix(1);
  return text.find_first_not_of(u"-+'0123456789Z") == text.npos;
}

}  // namespace

HQSValueType HQSUtilGetValueType(const CEStr& text) {
  const bool isUTF16 = IsUTF16(text.encoding());
  std::u16string units = text.utf16();
  // For a text of white space alone find_first_not_of gives npos; the minimum turns that into the
  // full length, so all is erased and the type is string.
  units.erase(0, std::min(units.find_first_not_of(u" \t\r\n\f\v"), units.size()));
  if (units.empty()) return HQSValueType::string;
  if (units == u"true" || units == u"false") return HQSValueType::boolean;
  if (isNumber(units, isUTF16))
    return units.find(u'.') == units.npos || isWhole(CEStr(units).utf8()) ? HQSValueType::integer : HQSValueType::real;
  return isDate(units, isUTF16) ? HQSValueType::date : HQSValueType::string;
}

QSValue HQSUtilStringToValue(QSContext context, const CEStr& text) {
  const std::string utf8 = text.utf8();
  switch (HQSUtilGetValueType(text)) {
    case HQSValueType::integer:
    case HQSValueType::real:
      return QSHFT::newNumberValue(context, kEngineOwns, numberIn(utf8));
    case HQSValueType::date: {
      QSValue value = QSHFT::newValue(context, kEngineOwns);
      HSTimeRec time = {};
      if (miTimeStringToTimeRec(utf8, time)) QSValSetTime(value, time);
      return value;
    }
    case HQSValueType::boolean:
      // The text still has its leading white space here, so this searches for the word instead of
      // comparing. The type has already been settled, so the text is otherwise exactly true or
      // false.
      return QSHFT::newBooleanValue(context, kEngineOwns, utf8.find("true") != utf8.npos);
    case HQSValueType::string:
      break;
  }
  return QSHFT::newTextValue(context, kEngineOwns, CHSText(text.utf16()).get());
}

// --- Calls into scripts ----------------------------------------------------------------------------------

CHSText takeScriptError(QSContext context) {
  const ScriptValue error(context);
  if (!QSHFT::copyException(context, error)) return {};
  // Copied before it is cleared, and cleared before the message is looked up, since that lookup
  // goes to the engine again.
  QSHFT::clearException(context);
  const ScriptObject object(error);
  QSValue message = object ? scriptProperty(object, "message") : nullptr;
  // An Error object gives its message; anything else thrown, or a message that is no string, is
  // turned into text as a whole, so throw "x" gives "x".
  return CHSText::adopt(QSHFT::valueToText(message && QSHFT::valueType(message) == kQSString ? message : error));
}

bool QSObjectSafeCallWithPDDoc(QSObject object, PDDoc document, const char* method, QSArguments arguments,
                               QSValue result) {
  const ScriptEvent event(QSHFT::contextOfObject(object), "Internal",
                          document ? QSHFT::documentObject(document) : nullptr);
  return QSHFT::callMethod(object, method, arguments, result);
}

CHSText QSObjectSafeToSource(QSObject object) {
  CHSText source(nullptr);
  guarded([&] {
    const ScriptValue result(QSHFT::contextOfObject(object));
    if (QSObjectSafeCall(object, "toSource", nullptr, result)) source = CHSText::adopt(QSHFT::valueToText(result));
  });
  return source;
}

void HQSUtilCreateJSException(QSObject object, const char* name, const char* message, int32_t errorCode,
                              QSValue exception) {
  QSContext context = QSHFT::contextOfObject(object);
  const ScriptBracket bracket(context);
  QSHFT::newError(object, name, "error", message, exception);
  const ScriptObject error(exception);
  const std::string code = std::to_string(errorCode);
  if (error) QSHFT::defineValue(error, "errorCode", QSHFT::newStringValue(context, kEngineOwns, code.c_str()), 1);
}

// --- Strings that nobody has changed since we made them --------------------------------------------------

namespace {

constexpr const char* kSafeString = "SafeString";

std::string* safeTextOf(QSObject object) {
  return static_cast<std::string*>(QSHFT::getPrivateData(object, kSafeString));
}

}  // namespace

QSValue QSValCreateSafeString(QSContext context, const CEStr& text) {
  std::string bytes = text.utf8();
  QSValue value = QSHFT::newStringValue(context, kEngineOwns, bytes.c_str());
  // Private data needs an object, so the string gets one, and setValueObject below puts this very
  // object into the value; otherwise the copy would not travel with it.
  const ScriptObject object(value);
  if (!object) return value;
  QSHFT::setFinalizer(object, [](QSObject object) {
    delete safeTextOf(object);
    QSHFT::setPrivateData(object, kSafeString, nullptr);
    return true;
  });
  QSHFT::setPrivateData(object, kSafeString, new std::string(std::move(bytes)));
  QSHFT::setValueObject(value, object);
  return value;
}

bool QSValIsSafeString(QSValue value) {
  const ScriptBracket bracket(QSHFT::contextOfValue(value));
  const ScriptObject object(value);
  const std::string* text = object ? safeTextOf(object) : nullptr;
  // A string made elsewhere has no copy and fails; one made here passes only while its present
  // bytes still equal the copy.
  return text && *text == QSHFT::valueToBytes(value, kEngineOwns);
}

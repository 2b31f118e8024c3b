/*
 * Checks the conversion of script values to CAgg trees and back, and the helpers for dates,
 * colors, rectangles and the types of texts. The fixture evaluates source in the application's
 * context, and convert passes the value on to QSValToCAgg. Values that are too large and invalid
 * dates must raise an error, which the tests see by converting under guarded and then reading
 * Core::errorCode. Too much depth and objects without a counterpart raise none: the tree ends
 * early or is empty.
 */
#include "host/api/viewer/ScriptLimits.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"
#include "tests/support/TimeZone.h"
#include "tests/support/WithPlugin.h"

namespace {

class QSValToCAggTest : public WithPlugin {
 protected:
  QSValue evaluate(const char* source) {
    QSValue value = QSHFT::newValue(context_, kEngineOwns);
    EXPECT_TRUE(QSHFT::evaluate(context_, source, value)) << source;
    return value;
  }
  CAgg convert(const char* source) { return QSValToCAgg(evaluate(source)); }

  QSContext context_ = QSHFT::applicationContext();
  // Declared after context_, from which it is made; in the other order it would get a handle not
  // yet set.
  ScriptBracket bracket_{context_};
};

}  // namespace

TEST_F(QSValToCAggTest, eachKindHasItsCounterpart) {
  // An object that contains itself gets an empty CAgg at the place where it comes round again. The
  // same object twice side by side, as in [e, e], is converted twice: what matters is whether an
  // object is still being converted, not whether it was met before.
  const struct {
    const char* source;
    CAgg value;
  } cases[] = {
      {"true", true},
      {"1.5", 1.5},
      {"'a\u20AC'", "a\u20AC"},
      {"null", CAgg()},
      {"undefined", CAgg()},
      {"new String('boxed')", CEStr("boxed", EStrEncoding::host)},
      {"[1, [2], 'x']", CAgg::Vector{1.0, CAgg::Vector{2.0}, "x"}},
      {"({width: 2, style: {dash: [3]}})",
       CAgg::HSAtomMap{{width_K, 2.0}, {style_K, CAgg::HSAtomMap{{dash_K, CAgg::Vector{3.0}}}}}},
      {"var o = {width: 1}; o.style = o; o", CAgg::HSAtomMap{{width_K, 1.0}, {style_K, CAgg()}}},
      {"({points: [[1], [2]], dash: [3]})",  // each array has its own wrapper, gone when the next one comes
       CAgg::HSAtomMap{{points_K, CAgg::Vector{CAgg::Vector{1.0}, CAgg::Vector{2.0}}}, {dash_K, CAgg::Vector{3.0}}}},
      {"var e = {}; [e, e]", CAgg::Vector{CAgg::HSAtomMap(), CAgg::HSAtomMap()}},
  };
  for (const auto& [source, value] : cases) EXPECT_EQ(convert(source), value) << source;
}

TEST_F(QSValToCAggTest, objectsOfALongListAreToldApart) {
  CAgg list = convert("var l = []; for (var i = 0; i < 1000; ++i) l.push({width: i}); l");
  // Width i at place i shows that no object was taken for an earlier one.
  for (int32_t i = 0; i < 1000; ++i) ASSERT_EQ(list[i], (CAgg::HSAtomMap{{width_K, double(i)}})) << i;
}

TEST_F(QSValToCAggTest, deepAndBorrowedValuesDoNoHarm) {
  CAgg deep = convert("var a = []; for (var i = 0; i < 100000; ++i) a = [a]; a");
  // Follows the first element down as long as it is a list. Of the 100000 levels made, kDeepest
  // are left.
  int depth = 0;
  for (const CAgg* level = &deep; level->getType() == CAgg::kVector; level = &std::as_const(*level)[0]) ++depth;
  EXPECT_EQ(depth, CAgg::kDeepest);
  QSObject icon = QSHFT::newObject(context_, kEngineOwns, "Icon", nullptr);  // without what icons have in them
  EXPECT_EQ(QSValToCAgg(QSHFT::newObjectValue(icon, kEngineOwns)), CAgg());
}

TEST_F(QSValToCAggTest, whatIsTooLargeIsNotCut) {
  for (const char* source :
       {"var a = []; a.length = 4294967295; a", "var a = []; a.length = 1e7; ({width: 1, style: {dash: a}})"}) {
    // A list that is too long gives an error and not a shortened result, also when it lies two
    // levels down in an object.
    CAgg out;
    QSValue value = evaluate(source);
    EXPECT_FALSE(guarded([&] { QSValToCAgg(out, value); })) << source;
    EXPECT_EQ(Core::errorCode(), kErrorTooLargeForOneCall) << source;
  }
}

TEST_F(QSValToCAggTest, invalidDatesAreErrors) {
  // The last one is valid in the language, January of the year 12345, but is refused with the same
  // code as the dates that are NaN.
  for (const char* source : {"new Date('soon')", "({width: new Date(NaN)})", "new Date(12345, 0)"}) {
    QSValue value = evaluate(source);
    EXPECT_FALSE(guarded([&] { QSValToCAgg(value); })) << source;
    EXPECT_EQ(Core::errorCode(), kErrorInvalidDate) << source;
  }
}

TEST_F(QSValToCAggTest, treesComeBackAsTheyWent) {
  CAgg tree = CAgg::Map{{"text", "\u20AC"}, {"list", CAgg::Vector{1.0, false}}, {"none", CAgg()}};
  // The result is compared with this copy, so the test holds whatever CAggToQSVal does to tree.
  const CAgg before = tree;
  QSValue value = QSHFT::newValue(context_, kEngineOwns);
  CAggToQSVal(value, tree);
  CAgg after;
  QSValToCAgg(after, value, true);
  EXPECT_EQ(after, before);
}

TEST_F(QSValToCAggTest, datesKeepTheirMoment) {
  QSValue value = QSHFT::newValue(context_, kEngineOwns);
  const HSTimeRec time = {2006, 3, 13, 10, 20, 30, 40, 1, 0};
  QSValSetTime(value, time);
  HSTimeRec read = {};
  ASSERT_TRUE(QSValGetTime(value, read));
  // Three fields are checked in one number: day 13, hour 10 as 1000 and millisecond 40 as 400000.
  EXPECT_EQ(read.date + read.hour * 100 + read.millisecond * 10000, 13 + 1000 + 400000);

  // Local time here is 5:45 ahead of UTC. Noon is therefore read as 6:15, and 6 * 100 + 15 is 615:
  // the record holds UTC, and setting it again must give the same moment.
  const TimeZone nepal(kKathmandu);
  QSValue noon = evaluate("new Date(2024, 6, 1, 12, 0, 0)"), back = QSHFT::newValue(context_, kEngineOwns);
  ASSERT_TRUE(QSValGetTime(noon, read));
  QSValSetTime(back, read);
  EXPECT_EQ(QSHFT::valueToNumber(back), QSHFT::valueToNumber(noon));
  EXPECT_EQ(read.hour * 100 + read.minute, 615);

  // A record of zeros is no date and becomes null.
  CAgg noDate = HSTimeRec{};
  CAggToQSVal(value, noDate);
  EXPECT_EQ(QSHFT::valueType(value), kQSNull);
}

TEST_F(QSValToCAggTest, colorsAndRectanglesAreArrays) {
  // The component 2 is held to kFixedOne. A list without components and a plain number both leave
  // the default color, but only the list counts as an array.
  const struct {
    const char* value;
    bool isArray;
    PDColorValue color;
  } cases[] = {
      {"['RGB', 2, -1]", true, HFPDColorValueSet(kColorRGB, kFixedOne)}, {"['T']", true, {}}, {"5", false, {}}};
  for (const auto& [value, isArray, color] : cases) {
    PDColorValue read, again;
    EXPECT_EQ(HQSUtilUnloadColor(evaluate(value), read), isArray) << value;
    EXPECT_TRUE(HFPDColorValueEqual(read, color)) << value;
    // Sends the color back through a new script array, which must give an equal color, for the
    // default one too.
    HQSUtilUnloadColor(QSHFT::newObjectValue(HQSUtilNewColor(context_, read), kEngineOwns), again);
    EXPECT_TRUE(HFPDColorValueEqual(again, color)) << value;
  }
  HSFixedRect rect = {};
  EXPECT_FALSE(HQSValueToFixedRect(evaluate("[1, 2, 3]"), rect));
  EXPECT_TRUE(HQSValueToFixedRect(evaluate("[1, 2, 3, 4]"), rect));
  EXPECT_EQ(rect.bottom, 4 * kFixedOne);
}

TEST_F(QSValToCAggTest, aSafeStringIsOneOfOurs) {
  EXPECT_TRUE(QSValIsSafeString(QSValCreateSafeString(context_, "ours")));
  // The same text in an ordinary String object does not count; what matters is how the string was
  // made.
  EXPECT_FALSE(QSValIsSafeString(evaluate("new String('ours')")));
}

TEST_F(QSValToCAggTest, textsTellTheirType) {
  // The type can depend on the encoding: "-", "." and "12." are integers as bytes but strings as
  // UTF-16. In both, "12.0" is an integer and "12.5" a real, and a space before true does no harm
  // while a capital T makes it a string.
  const struct {
    const char* text;
    HQSValueType bytes, utf16;
  } cases[] = {
      {"-", HQSValueType::integer, HQSValueType::string},     {".", HQSValueType::integer, HQSValueType::string},
      {"12.0", HQSValueType::integer, HQSValueType::integer}, {"12.5", HQSValueType::real, HQSValueType::real},
      {"12.", HQSValueType::integer, HQSValueType::string},   {" true", HQSValueType::boolean, HQSValueType::boolean},
      {"True", HQSValueType::string, HQSValueType::string},   {"D:20060313", HQSValueType::date, HQSValueType::date},
      {"", HQSValueType::string, HQSValueType::string},
  };
  for (const auto& [text, bytes, utf16] : cases) {
    EXPECT_EQ(HQSUtilGetValueType(CEStr(text)), bytes) << text;
    EXPECT_EQ(HQSUtilGetValueType(CEStr(text).setEncoding(EStrEncoding::utf16)), utf16) << text;
  }
  EXPECT_EQ(QSHFT::valueToNumber(HQSUtilStringToValue(context_, "12.5")), 12.5);
}

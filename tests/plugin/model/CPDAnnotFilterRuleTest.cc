/*
 * Checks single filter rules against one comment and then the combinations of rules. A rule is
 * made of a consideration (what is looked at), a comparator and an operand, and should() tells
 * whether the comment passes. The first test runs a table of such triples over a single square by
 * John, and the second joins rules that always or never pass, which leaves only the logic of Not,
 * And and Or to be seen.
 */
#include <gtest/gtest.h>

#include "plugin/model/CPDAnnotFilterRule.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotFilterRuleTest : public WithPlugin {};
using Rule = CPDAnnotFilterMegaRule;

}  // namespace

TEST_F(CPDAnnotFilterRuleTest, everythingAboutACommentCanBeCompared) {
  // The creation time of 14:00 at +02'00' is 12:00 in universal time, which is what the operands
  // of the table are given in.
  const ShownComments document{
      {"/Subtype /Square /T (John) /C [0.5 0 0] /CreationDate (D:20240110140000+02'00') /Rect [0 0 9 9]"}};
  const CPDAnnot* const annot = document.comment(0, 0);
  // Always noon on a day of January 2024, give or take seconds. The comment is from the 10th, so
  // the 17th at 12:00:00 is exactly seven days later and still within the week, and one second
  // more is not.
  const auto time = [](int16_t day, int16_t second) { return HSTimeRec{2024, 1, day, 12, 0, second, 0, 0, 0}; };
  const PDColorValue red{kColorRGB, {kFixedOne, 0, 0, 0}}, green{kColorRGB, {0, kFixedOne, 0, 0}};
  // With kLike, % stands for any run of characters and _ for exactly one, and case doesn't count;
  // kEqual does mind the case. A backslash makes the next character literal, so "jo\hn" matches
  // but "j\_hn" wants a real underscore. A pattern that ends in a lone backslash matches nothing
  // here, nor does an empty one. For subtypes and colours kLike means a kindred one: a line for a
  // square, full red for dark red.
  const struct {
    Rule::FilterConsideration consideration;
    Rule::FilterComparator comparator;
    CAgg operand;
    bool passes;
  } cases[] = {
      {Rule::kCreationDate, Rule::kGreaterOrEqual, time(10, 0), true},
      {Rule::kCreationDate, Rule::kGreaterOrEqual, time(10, 1), false},
      {Rule::kCreationDateWithinWeek, Rule::kLike, time(17, 0), true},
      {Rule::kCreationDateWithinWeek, Rule::kLike, time(17, 1), false},
      {Rule::kModDate, Rule::kGreater, time(10, 0), true},  // it has none, so it is new
      {Rule::kAuthor, Rule::kEqual, "john", false},
      {Rule::kAuthor, Rule::kLess, "Zoe", true},
      {Rule::kAuthor, Rule::kLike, "j%", true},
      {Rule::kAuthor, Rule::kLike, "J_hn", true},
      {Rule::kAuthor, Rule::kLike, "%o%n", true},
      {Rule::kAuthor, Rule::kLike, "J_n", false},
      {Rule::kAuthor, Rule::kLike, "jo\\hn", true},
      {Rule::kAuthor, Rule::kLike, "john\\", false},
      {Rule::kAuthor, Rule::kLike, "j\\_hn", false},
      {Rule::kAuthor, Rule::kLike, "", false},
      {Rule::kAuthor, Rule::kNotLike, "%x%", true},
      {Rule::kSubtype, Rule::kEqual, Square_K, true},
      {Rule::kSubtype, Rule::kLike, Line_K, true},
      {Rule::kSubtype, Rule::kLike, Polygon_K, false},
      {Rule::kStrokeColor, Rule::kLike, red, true},  // a darker one
      {Rule::kStrokeColor, Rule::kEqual, red, false},
      {Rule::kStrokeColor, Rule::kLike, green, false},
      {Rule::kTypeClass, Rule::kLike, Draw_K, true},
      {Rule::kTypeClass, Rule::kNotEqual, Draw_K, false},
      {Rule::kTypeClass, Rule::kLess, Draw_K, false},
      {Rule::kTypeClass, Rule::FilterComparator(8), Markup_K, true},
  };
  for (const auto& one : cases)
    EXPECT_EQ(Rule(one.consideration, one.comparator, one.operand).should(annot), one.passes)
        << one.consideration << " " << one.comparator << " " << one.operand.toEStr().utf8();
}

TEST_F(CPDAnnotFilterRuleTest, rulesAreCombined) {
  // A rule that is made without arguments lets everything pass, and its negation lets nothing
  // pass.
  const CPDAnnotFilterRule all, none = CPDAnnotFilterRuleNot(all);
  // The combinations are kept as plain CPDAnnotFilterRule values, so their logic must survive the
  // conversion to that type. An Or of no rules passes nothing, as no member says yes.
  const struct {
    CPDAnnotFilterRule rule;
    bool passes;
  } cases[] = {{all, true},
               {none, false},
               {CPDAnnotFilterRuleOr({none, all}), true},
               {CPDAnnotFilterRuleOr({}), false},
               {CPDAnnotFilterRuleAnd({all, none}), false},
               {CPDAnnotFilterRuleNot(CPDAnnotFilterRuleAnd({all, all})), false}};
  // No comment is needed, because none of these rules gets as far as looking at one.
  for (const auto& one : cases) EXPECT_EQ(one.rule.should(nullptr), one.passes);
}

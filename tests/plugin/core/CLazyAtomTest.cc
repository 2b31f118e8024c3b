/*
 * Checks that lazy atoms stand for words: two constants may share one atom.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "plugin/core/CLazyAtom.h"

TEST(CLazyAtom, IsTheAtomOfItsWord) {
  EXPECT_STREQ(Core::atomText(TimesRoman_K), "Times-Roman");
  EXPECT_EQ(HSAtom(Beveled_K), HSAtom(B_K));
  EXPECT_NE(HSAtom(Rect_K), HSAtom(rect_K));
}

/*
 * Checks the way from CAgg values to cabinets and back: how names are escaped as keys, which
 * values change their form on the trip, how deep a tree may go and who keeps a stream open.
 */
#include <gtest/gtest.h>

#include "host/api/HavrSupport.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCab.h"

// A character that needs escaping becomes an underscore and four hex digits for each UTF-16 unit,
// so the emoji takes two groups. The underscore is escaped too, or "a_002eb" could stand for two
// names. The empty name has a key of its own.
TEST(HSCab, NamesBecomeKeysAndComeBack) {
  const struct {
    const char* name;
    const char* key;
  } cases[] = {
      {"Width2", "Width2"}, {"a.b", "a_002eb"}, {"x_y", "x_005fy"}, {"", "_sSs_"}, {"Ж", "_0416"}, {"😀", "_d83d_de00"},
  };
  for (const auto& [name, key] : cases) {
    EXPECT_EQ(HSCabEncodeName(name), key);
    EXPECT_EQ(HSCabDecodeName(key), name);
  }
}

// Not every value returns as it went: an empty map arrives as an empty vector, and a colour as a
// vector of its space and its parts as fractions, kFixedOne giving 1.0.
TEST(HSCab, TreesComeBack) {
  const struct {
    int line;
    CAgg value;
    CAgg expected;
  } cases[] = {
      {__LINE__, CAgg::Vector{1, 2.5, true, "Жук", CAgg()}, CAgg::Vector{1, 2.5, true, "Жук", CAgg()}},
      {__LINE__, CAgg::Map{{"a.b", CAgg::Vector{CAgg::Map{{"c", Square_K}}}}},
       CAgg::Map{{"a.b", CAgg::Vector{CAgg::Map{{"c", Square_K}}}}}},
      {__LINE__, CAgg::Map{{"1", "only"}}, CAgg::Map{{"1", "only"}}},
      {__LINE__, CAgg::Map(), CAgg::Vector()},
      {__LINE__, PDColorValue{kColorRGB, {kFixedOne, 0, 0}}, CAgg::Vector{"RGB", 1.0, 0.0, 0.0}},
      {__LINE__, CAgg::Map{{"Жук", 1}, {"Дом", 2}}, CAgg::Map{{"Жук", 1}, {"Дом", 2}}},
  };
  for (const auto& [line, value, expected] : cases) {
    EXPECT_EQ(HSCab2CAgg(CAgg2HSCab(value).get()), expected) << "in line " << line;
  }
  const CAgg params = CAgg::HSAtomMap{{author_K, "Ann"}, {width_K, CAgg::HSAtomMap{{style_K, 1}}}};
  EXPECT_EQ(HSCabToCAggWithAtomMap(CAgg2HSCab(params).get()), params);
  EXPECT_EQ(HSCab2CAgg(nullptr), CAgg::Vector());
}

TEST(HSCab, WhatLiesTooDeepIsLeftOut) {
  CAgg tree;
  CAgg* leaf = &tree;
  for (int level = 0; level < 100'000; level++) leaf = &(*leaf)[0];
  CAgg read = HSCab2CAgg(CAgg2HSCab(tree).get());
  int depth = 0;
  // The const access only reads, while the operator used to build the tree adds the element it is
  // asked for.
  for (const CAgg* value = &read; value->getType() == CAgg::kVector; value = &std::as_const(*value)[0]) depth++;
  EXPECT_EQ(depth, CAgg::kDeepest + 1);
}

TEST(HSCab, AStreamLastsAsLongAsTheCabinetAndWhatWasReadFromIt) {
  int closed = 0;
  HSStreamProcedures procedures;
  procedures.read = [](void*, int32_t, void*) { return int32_t(0); };
  procedures.close = [](void* closed) { ++*static_cast<int*>(closed); };
  HSCabinetOwner cabinet =
      CAgg2HSCab(CAgg::Map{{"s", CAgg(HavrSupport::openRecordReadStream(&procedures, &closed), true)}});
  CAgg read = HSCab2CAgg(cabinet.get());
  cabinet.reset();
  char byte;
  EXPECT_EQ(HavrSupport::readStream(&byte, 1, 1, read["s"].toHSStm()), 0);
  EXPECT_EQ(closed, 0);
  // Overwriting the value lets go of the last holder, and the stream is closed exactly once.
  read = 0;
  EXPECT_EQ(closed, 1);
}

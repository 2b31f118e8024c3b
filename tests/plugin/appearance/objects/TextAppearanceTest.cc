#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/objects/DAParser.h"
#include "plugin/appearance/objects/TextAppearance.h"
#include "plugin/core/HostExceptions.h"
#include "tests/support/DrawnPage.h"

TEST(TextAppearance, ReadsWhatOtherProgramsWrite) {
  const struct {
    CEStr text;
    bool isWhole;
    const char* understood;
  } cases[] = {
      {nullptr, true, "/Helv 12 Tf"},
      {"/Cour 9 Tf (without an end", true, "/Cour 9 Tf"},
      {"0 0 1 rg /Cour 9.5 Tf", true, "0 0 1 rg /Cour 9.5 Tf"},
      {"[1 0 0] r [0 0 1]RG /Cour 9 Tf", true, "0 0 1 RG 1 0 0 rg /Cour 9 Tf"},
      {"0.5 g\r\n/Arial,Bold\t9,5 Tf", true, "0.5 g /Arial,Bold 9.5 Tf"},
      {"0.5 g/My#20Font#2F1 0 Tf", true, "0.5 g /My#20Font#2F1 0 Tf"},
      {"BT /Span << /MCID 0 /A << /B 1 >> >> BDC 10 14 TD 1 sc (x) Tj /Cour 9 Tf EMC ET", true, "/Cour 9 Tf"},
      {CEStr("/Cour 9 Tf").setEncoding(EStrEncoding::utf16), true, "/Cour 9 Tf"},
      {"/Cour 40000 Tf", true, "/Cour 32768 Tf"},
      {"8 Tf 1 g", false, "/Helv 8 Tf"},
      {"1 0 rg /Cour 9 Tf", false, "0 0 0 rg /Helv 12 Tf"},
      {"1 g G /Cour 9 Tf", false, "1 g /Helv 12 Tf"},
  };
  for (const auto& [text, isWhole, understood] : cases) {
    TextAppearance_t appearance{.leading = 5};
    EXPECT_EQ(DAFromString(text, appearance), isWhole) << text.utf8();
    EXPECT_EQ(DAGetString(appearance, true), understood) << text.utf8();
  }
}

TEST(TextAppearance, WritesEverythingThatItReads) {
  EXPECT_EQ(DAGetString({}, false), "0 G 0 g 0 Tc 0 Tw 100 Tz 0 TL 0 Ts 0 Tr /Helv 12 Tf");
  EXPECT_EQ(DAGetString({.strokeColor = HFPDColorValueSet(kColorNone)}, true), "/Helv 12 Tf");
  const char whole[] = "0.1 0.2 0.3 0.4 K 1 1 1 rg 1 Tc -2 Tw 90 Tz 14 TL 3 Ts 2 Tr /ZaDb 7.25 Tf";
  TextAppearance_t appearance;
  EXPECT_TRUE(DAFromString(whole, appearance));
  EXPECT_EQ(DAGetString(appearance, false), whole);
}

TEST(DAParser, RefusesWhatHasNoPlaceThere) {
  std::string deep;
  for (int i = 0; i < 100'000; ++i) deep += "<< /A ";
  const struct {
    std::string text;
    int32_t error;
  } cases[] = {
      {"/Cour 9 Tf", 0},
      {"BT /Cour 9 Tf", 0x2007000A},
      {"g", 0x20070002},
      {"0 0 sc", 0x20070040},
      {"/Cour (9) Tf", 0x20070002},
      {"<< 1 2 >> BDC", 0x20010019},
      {deep + "BDC", 0x20070002},
      {"0 0 1 sc 0 i 1 0 0 1 7 8 Tm 1 2 (x) \"", 0},
  };
  const DrawnPage page;
  for (const auto& [text, error] : cases) {
    const MoxObj da = Mox::newString(page.objects(), false, text.data(), int32_t(text.size()));
    TextAppearance_t appearance;
    const bool parsed = guarded([&] { DAParser(da).parseString(appearance); });
    EXPECT_EQ(parsed ? 0 : Core::errorCode(), error) << text.substr(0, 40);
    if (text.ends_with('"')) {
      EXPECT_EQ(appearance.fillColor.value[2], kFixedOne);
      EXPECT_EQ(appearance.textMatrix.v, fixed(8));
      EXPECT_EQ(appearance.wordSpacing, fixed(1));
    }
  }
  EXPECT_FALSE(guarded([] { DAParser parser{MoxObj()}; }));
}

/*
 * Checks that the icon names used by the plugin lead to usable pictures: one for each state, two
 * laid over each other, a swatch in a chosen colour, and sizes that follow the font. Bundles give
 * raw pixels as streams through their procedures, while newIconPicture makes a pixbuf from a
 * bundle for drawing. One test reads the plugin's own sources, so that a misspelt name fails here.
 */
#include <filesystem>
#include <fstream>
#include <regex>

#include "host/api/HavrView.h"
#include "host/api/viewer/HostIcons.h"
#include "host/widgets/Icons.h"
#include "plugin/core/HostStream.h"
#include "plugin/viewer/IconBundles.h"
#include "samples/Places.h"
#include "tests/support/TestScreen.h"
#include "tests/support/WithPlugin.h"

namespace {

std::string pixels(HVIconBundle icon, int16_t state) {
  return HostStream(icon->procedures->openStream(icon, state)).readToEnd();
}

}  // namespace

TEST_F(WithPlugin, anIconHasThePicturesThatExist) {
  const HVIconBundle icon = miGetIconBundle6FromName("A_TypeWriter_Lg_H.png");
  ASSERT_NE(icon, nullptr);
  int32_t width = 0, height = 0;
  icon->procedures->measure(icon, &width, &height);
  EXPECT_EQ(width, 24);
  EXPECT_EQ(height, 24);
  EXPECT_EQ(pixels(icon, kIconNormal).size(), std::size_t(24 * 24 * 4));
  EXPECT_NE(pixels(icon, kIconHot), pixels(icon, kIconNormal));
  EXPECT_NE(pixels(icon, kIconDisabled), pixels(icon, kIconNormal));

  // Asking again gives the same bundle and not a copy, so the pointers can be compared.
  EXPECT_EQ(miGetIconBundle6FromName("A_TypeWriter_Lg_H.png"), icon);
  EXPECT_EQ(miGetIconBundle6FromName("A_NoSuchThing_Lg_N.png"), nullptr);
  EXPECT_EQ(miGetIconBundle6FromName(""), nullptr);
}

TEST_F(WithPlugin, aLayeredIconGivesTheBaseAndThenTheOverlay) {
  // The base has a second picture and the overlay has none. That covers a state known to both, one
  // known to the base alone and one known to neither.
  const HVIconBundle base = mdCreateIconBundle6FromName("A_TypeWriter_Lg_N.png", "", "A_TypeWriter_Lg_H.png");
  const HVIconBundle overlay = mdCreateIconBundle6FromName("A_TypeWriter_Lg_H.png", "", "");
  ASSERT_TRUE(base && overlay);
  const HVIconBundle both = IconLayer(base, overlay);
  int32_t width = 0, height = 0;
  both->procedures->measure(both, &width, &height);
  EXPECT_EQ(width, 24);
  // The pictures follow each other in the stream and are not blended: 2304 bytes of the base, then
  // 2304 of the overlay.
  EXPECT_EQ(pixels(both, kIconNormal), pixels(base, kIconNormal) + pixels(overlay, kIconNormal));
  EXPECT_EQ(pixels(both, kIconHot), pixels(base, kIconHot)) << "the overlay has no picture for this state";
  EXPECT_EQ(both->procedures->openStream(both, kIconDisabled), nullptr);
  // The layer is released first, so that it never outlives the two bundles it was made from.
  both->procedures->release(both);
  overlay->procedures->release(overlay);
  base->procedures->release(base);
}

TEST_F(WithPlugin, everyIconThatTheCodeNamesExists) {
  // Matches a whole quoted name, so that text in which a name is only a part is left alone; group
  // 1 is the name without its quotes.
  const std::regex quotedName(R"re("((LI_)?[AC]_[\w-]+\.(png|bundle))")re");
  int found = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator(MARQEL_SOURCE "/plugin")) {
    std::ifstream lines(file.path());
    for (std::string line; file.is_regular_file() && std::getline(lines, line);) {
      // Lines without either ending skip the much slower regular expression.
      if (line.find(".png") == line.npos && line.find(".bundle") == line.npos) continue;
      for (std::sregex_iterator match(line.begin(), line.end(), quotedName), end; match != end; ++match, ++found) {
        const std::string name = (*match)[1];
        EXPECT_TRUE(miGetIconBundle6FromName(name) || HavrViewUserInterface::iconNamed(name.c_str()))
            << name << " in " << file.path();
      }
    }
  }
  // Without this the test would also pass if the pattern no longer matched a single name.
  EXPECT_GT(found, 0);
}

TEST_F(WithPlugin, theSwatchOfAnIconTakesTheColorAndOtherColorsStay) {
  // A GdkColor starts with its pixel value, so the last of the four numbers is blue, with 16 bits
  // a channel.
  const GdkColor blue{0, 0, 0, 0xFFFF};
  const auto colorAt = [&](const char* name, int x, int y) {
    GdkPixbuf* picture = viewer::newIconPicture(miGetIconBundle6FromName(name), kIconNormal, &blue);
    // Rows can be padded at their end, so the step from row to row is the rowstride and not four
    // times the width.
    const guchar* pixel = gdk_pixbuf_get_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture) + x * 4;
    const IconColor color{pixel[0], pixel[1], pixel[2]};
    g_object_unref(picture);
    return color;
  };
  EXPECT_EQ(colorAt("A_RectangleDyn_Lg_N.bundle", 12, 22), (IconColor{0, 0, 255}));
  EXPECT_EQ(colorAt("A_RectangleDyn_Lg_N.bundle", 12, 3), kIconInk);
  EXPECT_EQ(colorAt("C_StateRejected_Lg_N.png", 12, 4), (IconColor{0xE0, 0x1B, 0x24}));
}

// A picture that is only stretched has blurred edges.
TEST_F(WithPlugin, iconsAreDrawnAnewWhereTextsAreLarge) {
  ASSERT_TRUE(startTestScreen());
  GtkSettings* const settings = gtk_settings_get_default();
  gchar* usual = nullptr;
  g_object_get(settings, "gtk-font-name", &usual, nullptr);
  // The side grows with the font size, measured against 10 points: 24 * 15 / 10 is 36 and 24 * 20
  // / 10 is 48.
  for (const auto& [font, side] : {std::pair("Sans 10", 24), {"Sans 15", 36}, {"Sans 20", 48}}) {
    g_object_set(settings, "gtk-font-name", font, nullptr);
    for (const HVIconBundle icon :
         {HavrViewUserInterface::iconNamed("FitPage"), miGetIconBundle6FromName("A_RectangleDyn_Lg_N.bundle")}) {
      GdkPixbuf* const picture = viewer::newIconPicture(icon, kIconNormal);
      EXPECT_EQ(gdk_pixbuf_get_width(picture), side) << font;
      EXPECT_EQ(gdk_pixbuf_get_height(picture), side) << font;
      g_object_unref(picture);
    }
  }
  // The font is still Sans 20 from the last round, so this picture is 48 pixels wide.
  GdkPixbuf* const picture =
      viewer::newIconPicture(miGetIconBundle6FromName("A_RectangleDyn_Lg_N.bundle"), kIconNormal);
  int blurred = 0;
  for (int y = 0; y < gdk_pixbuf_get_height(picture); ++y)
    for (int x = 0; x < gdk_pixbuf_get_width(picture); ++x) {
      const guchar opacity = gdk_pixbuf_get_pixels(picture)[y * gdk_pixbuf_get_rowstride(picture) + 4 * x + 3];
      // Counts pixels that are neither clear nor solid, with an opacity of 91 to 199. Stretching
      // from 24 to 48 would leave them along the edges of the shape.
      blurred += opacity > 90 && opacity < 200;
    }
  EXPECT_LT(blurred, 10);
  g_object_unref(picture);
  // The setting holds for the whole process, so later tests need the usual font back. The string
  // from g_object_get is a copy that has to be freed.
  g_object_set(settings, "gtk-font-name", usual, nullptr);
  g_free(usual);
}

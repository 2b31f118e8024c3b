#include <gtest/gtest.h>

#include "tests/support/TestFonts.h"
#include "tests/support/WindowDriver.h"

namespace {

// As a word processor offers what was copied there.
void copyMarkup(const char* markup) {
  static std::string offered;
  offered = markup;
  static GtkTargetEntry forms[] = {{const_cast<char*>("text/html"), 0, 0}, {const_cast<char*>("UTF8_STRING"), 0, 1}};
  gtk_clipboard_set_with_data(
      gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), forms, G_N_ELEMENTS(forms),
      [](GtkClipboard*, GtkSelectionData* data, guint form, gpointer) {
        const std::string& bytes = form == 0 ? offered : "text";
        gtk_selection_data_set(data, gtk_selection_data_get_target(data), 8,
                               reinterpret_cast<const guchar*>(bytes.data()), int(bytes.size()));
      },
      [](GtkClipboard*, gpointer) {}, nullptr);
}

}  // namespace

class EditingClipboardTest : public WindowDriver {};

TEST_F(EditingClipboardTest, pastedTextTellsWhyItShowsInAnotherFont) {
  constexpr const char* kWarning =
      "The licence of this font does not allow embedding it. The text shows in another font.";
  open({{}});
  const struct {
    const char* font;
    bool warns;
  } cases[] = {{"Liberation Sans", false}, {"Locked Sans", true}, {"Locked Sans", false}};
  for (const auto& [font, warns] : cases) {
    copyMarkup(("<p style=\"font-family:'" + std::string(font) + "'\">text</p>").c_str());
    choose({"Edit", "Paste"});
    EXPECT_EQ(shows(kWarning), warns) << font;
    if (!warns) continue;
    click("Do not show this message again");
    press("Return");
  }
  EXPECT_EQ(saved(0, "/FreeText").size(), std::size(cases));
}

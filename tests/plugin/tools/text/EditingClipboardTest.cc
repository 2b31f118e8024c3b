/*
 * Puts text, markup and pictures on the GTK clipboard as another program would, pastes them into a
 * page and checks the annotation that results. copyMarkup serves HTML along with plain text; the
 * tests use GTK's own calls for the rest. What was pasted is expected to be the only selected
 * thing, which is why a Delete straight after it cleans up for the next round.
 */
#include <gtest/gtest.h>

#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/TestFonts.h"
#include "tests/support/WindowDriver.h"

namespace {

// Offers the markup like a word processor in which it was copied.
void copyMarkup(const char* markup) {
  // GTK asks for the data only when somebody pastes, long after this function has returned, so the
  // bytes have to outlive the call.
  static std::string offered;
  offered = markup;
  static GtkTargetEntry forms[] = {{const_cast<char*>("text/html"), 0, 0}, {const_cast<char*>("UTF8_STRING"), 0, 1}};
  gtk_clipboard_set_with_data(
      gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), forms, G_N_ELEMENTS(forms),
      [](GtkClipboard*, GtkSelectionData* data, guint form, gpointer) {
        // form is the last number of the entry in forms that was asked for: 0 for the markup, 1
        // for plain text.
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
  // The order matters: the second case ticks the box that silences the message, so the third, with
  // the same font, has to stay quiet.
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

TEST_F(EditingClipboardTest, whatIsPastedShowsWholeAndIsSelectedAlone) {
  open({{"/Subtype /Square /IC [1 1 0] /Rect [100 600 200 700]"}});
  // The click selects the square first. If it stayed selected along with what is pasted, the
  // Delete that follows would remove it too.
  const auto pasteOver = [this](const char* subtype) {
    click(at(150, 650));
    press("ctrl+v");
    const std::vector<QPDFObjectHandle> pasted = saved(0, subtype);
    EXPECT_EQ(pasted.size(), 1u) << subtype;
    // An empty dictionary lets the caller go on reading keys after a failure.
    return pasted.empty() ? QPDFObjectHandle::newDictionary() : pasted[0];
  };
  for (const int count : {60, 400}) {  // more than a column of the page has room for
    std::string words;
    for (int word = 0; word < count; ++word) words += std::to_string(word) + " word ";
    words += "last";
    gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), words.c_str(), -1);
    EXPECT_EQ(pasteOver("/FreeText").getKey("/Contents").getUTF8Value(), words);
    takePicture("pasted-" + std::to_string(count));
    // /Contents holds all words in any case; finding the last one in the text of the file shows
    // that the box was not cut off.
    EXPECT_NE(textOfFile(path).find("last"), std::string::npos) << count;
    press("Delete");
  }

  GdkPixbuf* const picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 40, 40);
  gdk_pixbuf_fill(picture, 0xFF0000FF);
  gtk_clipboard_set_image(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), picture);
  // The clipboard holds its own reference to the picture.
  g_object_unref(picture);
  pasteOver("/Stamp");
  press("Delete");
  EXPECT_EQ(saved(0, "/FreeText").size() + saved(0, "/Stamp").size(), 0u);
  EXPECT_EQ(saved(0, "/Square").size(), 1u);
}

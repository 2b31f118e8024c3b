/*
 * Drives the formatting buttons of a sticky note by mouse and keyboard and checks the rich text
 * that reaches the saved annotation. Each test starts with typeIntoNote, which puts the caret in
 * the note, then formats or types, and reads the result back through savedRuns. Toggle buttons are
 * looked up by widget id to compare their state with the style at the caret.
 */
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/text/RichMarkup.h"
#include "tests/support/WindowDriver.h"

namespace {

class CRichTextWidgetTest : public WindowDriver {
 protected:
  // The entries are pasted into the note's dictionary, so they must be valid PDF syntax. The click
  // lands inside the popup's /Rect and must precede the typing, which goes to whatever has the
  // focus.
  void typeIntoNote(const std::string& entries, std::string_view words) {
    open({{"/Subtype /Text /Rect [100 700 120 720] /F 28 /C [1 1 0] /Popup A2 " + entries,
           "/Subtype /Popup /Rect [250 600 430 720] /Parent A1 /Open true"}});
    click(at(400, 625));
    type(words);
  }

  bool isDown(std::string_view id) { return gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(item(id))); }

  viewer::RichText savedRuns() {
    return viewer::runsOfMarkup(saved(0, "/Text").at(0).getKey("/RC").getUTF8Value()).value();
  }
};

TEST_F(CRichTextWidgetTest, formatsTheSelectionOfANoteByMouseAndByKeyboard) {
  typeIntoNote("", "one two three");
  GtkWidget* const note = focused();
  press("Home");
  press("ctrl+shift+Right");
  click("Text Color");
  choose({"Red"});
  press("ctrl+a");
  click("Bold");
  EXPECT_EQ(focused(), note);

  press("F6");
  for (int i = 0; i < 10 && focused() != item("ritl"); ++i) press("Right");
  press("space");
  takePicture("rich-text-row");
  press("Escape");
  EXPECT_EQ(focused(), note);
  EXPECT_TRUE(gtk_text_buffer_get_has_selection(gtk_text_view_get_buffer(GTK_TEXT_VIEW(note))));

  // Red was chosen with only "one" selected, bold and italic with everything selected, hence two
  // runs. After reopening, the typed "!" must take the style around it and add no third run.
  const auto check = [&] {
    const viewer::RichText runs = savedRuns();
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_EQ(runs[0].text, u"one");
    EXPECT_EQ(runs[0].style.color.value().value[0], kFixedOne);
    EXPECT_FALSE(runs[1].style.color);
    for (const viewer::RichRun& run : runs) EXPECT_TRUE(run.style.weight == 700 && run.style.fontStyle == "italic");
  };
  check();
  EXPECT_EQ(saved(0, "/Text").at(0).getKey("/Contents").getUTF8Value(), "one two three");

  reopen();
  click(at(400, 625));
  EXPECT_TRUE(waitFor([&] { return isDown("rbld") && isDown("ritl"); }));
  type("!");
  check();
}

TEST_F(CRichTextWidgetTest, theButtonsFollowTheCaretAndHoldForWhatIsTypedNext) {
  typeIntoNote("", "x");
  click("Superscript");
  type("2");
  click("Subscript");
  EXPECT_TRUE(isDown("rsub") && !isDown("rsup"));
  type("n");
  // The caret now stands between "2" and "n", and the buttons must show the style of the character
  // before it.
  press("Left");
  EXPECT_TRUE(waitFor([&] { return isDown("rsup") && !isDown("rsub"); }));
  const viewer::RichText runs = savedRuns();
  ASSERT_EQ(runs.size(), 3u);
  EXPECT_TRUE(runs[1].style.superscript == true && runs[2].style.subscript == true &&
              runs[2].style.superscript != true);
}

TEST_F(CRichTextWidgetTest, sizesStepWithinTheirLimitsAndKeepTheirFraction) {
  // Going from 10 to 12 shows a step of one point. The other rows stop after one step: 8 ends at
  // 7, 7.5 at 6.5 without rounding, and 17 at 18.
  const struct {
    const char *size, *button;
    double afterTwo;
  } cases[] = {{"8", "rtsd", 7}, {"7.5", "rtsd", 6.5}, {"17", "rtsi", 18}, {"10", "rtsi", 12}};
  for (const auto& [size, button, afterTwo] : cases) {
    typeIntoNote("/Contents (x) /DS (font-size:" + std::string(size) + "pt)", "");
    press("ctrl+a");
    for (int i = 0; i < 2; ++i) click(item(button));
    EXPECT_EQ(savedRuns().at(0).style.size, afterTwo) << size;
    HavrView::closeDocument(document, true);
  }
}

TEST_F(CRichTextWidgetTest, theDirectionButtonsShowOnlyInAnInterfaceForBothDirections) {
  typeIntoNote("", "one\ntwo");
  EXPECT_FALSE(shows("Right-to-Left"));
  HavrViewUserInterface::setBooleanPreference("Intl", "RTLUI", true);
  // The caret stays inside "two", so only the second paragraph changes direction.
  press("Left");
  click("Right-to-Left");
  takePicture("rich-text-direction");
  HavrViewUserInterface::removePreference("Intl", "RTLUI");
  const viewer::RichText runs = savedRuns();
  EXPECT_FALSE(runs.front().style.direction);
  EXPECT_TRUE(runs.back().style.direction == "rtl" && runs.back().style.alignment == "right");
}

}  // namespace

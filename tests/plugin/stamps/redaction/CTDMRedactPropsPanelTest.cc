// The properties of marks and their tool, and the editor of the codes.
#include "host/core/files/SpecialFolders.h"
#include "plugin/stamps/redaction/CTDMRedactPropsPanel.h"
#include "tests/plugin/stamps/redaction/RedactionDriver.h"

namespace {

// The properties panel is driven through its widgets, and the outcome is read from the marks'
// parameters, from the PDF objects or from the code set files. The panel serves selected marks as
// well as the tool, whose settings pass to marks drawn later. Code sets are kept in memory and on
// disk, so each test starts by clearing the folder and then the memory. The editor writes its sets
// when OK is clicked and stays open if that fails.
class CTDMRedactPropsPanelTest : public RedactionDriver {
 protected:
  void SetUp() override {
    RedactionDriver::SetUp();
    std::filesystem::remove_all(folder_);
    CTDMRedactPropsPanel::sCodeSetsTerm();
  }

  // Selecting everything first makes the typed text replace the old instead of being added to it.
  void enter(std::string_view id, std::string_view text) {
    click(item(id));
    press("ctrl+a");
    type(text);
  }
  bool isTicked(std::string_view id) { return gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(item(id))); }
  std::string overlayOf(int mark) { return paramOf(mark, overlayText_K).toCHSText().utf8(); }
  void openEditor() {
    showToolbar();
    click("Redaction Properties");
    // A click on a box that is already ticked would untick it and turn the overlay text off.
    if (!isTicked("otcb")) click("Use Overlay Text");
    click("Redaction Code:");
    click("Edit Codes");
    window("Redaction Code Editor");
  }

  const std::string folder_ = viewer::userFolder(0) + "/Redaction/ENU";
};

TEST_F(CTDMRedactPropsPanelTest, eachMarkKeepsItsOwnText) {
  open({{"/Subtype /Redact /Rect [50 700 150 720] /OverlayText (First) /DA (/Helv 0 Tf 1 g) /Q 7",
         "/Subtype /Redact /Rect [50 650 150 670] /OverlayText (Second) /DA (/Helv 12 Tf 1 g)",
         "/Subtype /Redact /Rect [50 600 150 620] /OverlayText (Old name) /TOVR_OverlayCode [0 1]",
         "/Subtype /Redact /Rect [50 550 150 570] /OverlayText (Health data) /TOVR_OverlayCode [0 1]"}});
  select({0});
  choose({"Edit", "Properties"});
  EXPECT_EQ(textOf(item("cust")), "First");
  // The font size 0 in /DA means automatic, so the size field is disabled; turning automatic
  // sizing off gives the mark a size of 10.
  EXPECT_FALSE(isEnabled("fnts"));
  click("Auto-Size text to fit redaction region");
  EXPECT_EQ(paramOf(0, textSize_K).todouble(), 10);

  select({1});
  EXPECT_EQ(textOf(item("cust")), "Second");
  pick("font", "Courier");
  click(item("rjsb"));
  EXPECT_EQ(overlayOf(1), "Second");
  EXPECT_STREQ(Core::atomText(paramOf(1, textFont_K).toHSAtom()), "Courier");
  EXPECT_EQ(paramOf(1, alignment_K).toHSInt32(), 2);
  pick("font", "DejaVu Sans");
  EXPECT_STREQ(Core::atomText(paramOf(1, textFont_K).toHSAtom()), "DejaVuSans");

  // The two marks have different texts, and changing another property for both must not copy one
  // text over the other.
  select({0, 1});
  click("Repeat Overlay Text");
  EXPECT_EQ(overlayOf(0) + overlayOf(1), "FirstSecond");
  EXPECT_TRUE(paramOf(0, repeat_K).toHSBool() && paramOf(1, repeat_K).toHSBool());

  // This mark and the next hold the same code, [0 1], but "Old name" is not the text of that code,
  // so it is shown as custom text; "Health data" matches and selects the code.
  select({2});
  EXPECT_EQ(textOf(item("cust")), "Old name");
  select({3});
  EXPECT_TRUE(isTicked("rad3"));
  takePicture("redaction-properties");
  click("Trade secret");
  EXPECT_EQ(overlayOf(3), "Trade secret");
  EXPECT_EQ(entryOf(viewer::objectOf(PDModel::annotationObject(annotation(0, 3))), "/TOVR_OverlayCode"), "[ 0 3 ]");
  // Turning the overlay off empties the text and also removes the code entry from the annotation.
  click("Use Overlay Text");
  EXPECT_EQ(overlayOf(3), "");
  EXPECT_FALSE(viewer::objectOf(PDModel::annotationObject(annotation(0, 3))).hasKey("/TOVR_OverlayCode"));
  EXPECT_FALSE(isEnabled("tclr"));
}

TEST_F(CTDMRedactPropsPanelTest, theToolGivesItsTextToNewMarks) {
  open({{}});
  showToolbar();
  click("Redaction Properties");
  click("Use Overlay Text");  // there is no text yet, and the box stays ticked
  // The tab moves the focus out of the field, so the text is entered before the window is closed.
  enter("cust", "Withheld\t");
  closeFromFrame(window("Redaction Tool Properties"));
  chooseMarkingTool();
  drag(at(200, 600), at(300, 550));
  ASSERT_EQ(marks().size(), 1u);
  EXPECT_EQ(marks()[0]->getParamAsText(overlayText_K).utf8(), "Withheld");
}

TEST_F(CTDMRedactPropsPanelTest, aSetIsAddedExportedRemovedAndImportedAndOutlivesTheProgram) {
  open({{}});
  openEditor();
  GtkWidget* const editor = window("Redaction Code Editor");
  click("Add Set");
  // An ampersand must be escaped in XML, so this name also shows that export and import bring it
  // back unchanged.
  enter("rnst", "Court & Co");
  click("Rename Set");
  click("Add Code");
  click("Add Code");
  // The code added last is the selected one, so the second is renamed and "Redaction Code 1"
  // remains to be removed; "Witness" is the only code left.
  enter("rnct", "Witness");
  click("Rename Code");
  takePicture("redaction-code-editor");
  click(at("Redaction Code 1", editor));
  click("Remove Code");

  const std::string file = viewer::temporaryPlatformPath("xml");
  viewer::answerNextFileDialog({file});
  click("Export Set...");
  click("Remove Set");
  EXPECT_FALSE(shows("Court & Co"));
  EXPECT_FALSE(isEnabled("adcb"));
  // The open PDF is offered as a code set first: it holds no sets, and the user is told so.
  viewer::answerNextFileDialog({path});
  viewer::answerNextAlert(kOK);
  click("Import Set...");
  EXPECT_EQ(viewer::takeAlertLog(), Texts{"No code sets were found in the selected file."});
  viewer::answerNextFileDialog({file});
  click("Import Set...");
  click(at("OK", editor));
  EXPECT_FALSE(showsWindow("Redaction Code Editor"));
  EXPECT_TRUE(shows("Court & Co"));

  // Dropping the sets from memory forces the next call to read them from disk, as a new start of
  // the program would.
  CTDMRedactPropsPanel::sCodeSetsTerm();
  const RedactCodeSets& sets = CTDMRedactPropsPanel::sCodeSets();
  // The first set is there without having been added; the imported one follows it.
  ASSERT_EQ(sets.size(), 2u);
  EXPECT_EQ(sets[1].name.utf8(), "Court & Co");
  ASSERT_EQ(sets[1].codes.size(), 1u);
  EXPECT_EQ(sets[1].codes[0].name.utf8(), "Witness");
}

TEST_F(CTDMRedactPropsPanelTest, whatCannotBeWrittenIsToldAndTheEditorStaysOpen) {
  open({{}});
  openEditor();
  click("Add Set");
  viewer::answerNextFileDialog({"/no/such/folder/set.xml"});
  viewer::answerNextAlert(kOK);
  click("Export Set...");
  EXPECT_TRUE(says(viewer::takeAlertLog().at(0), "\"Redaction Set 2\" could not be exported"));

  std::filesystem::remove_all(folder_);
  // A plain file now has the folder's name, so no set can be written below it until it is removed;
  // the second OK then succeeds.
  viewer::writeWholeFile(folder_, "in the way");
  viewer::answerNextAlert(kOK);
  click(at("OK", window("Redaction Code Editor")));
  EXPECT_TRUE(says(viewer::takeAlertLog().at(0), "\"Redaction Set 2\" could not be saved"));
  std::filesystem::remove(folder_);
  click(at("OK", window("Redaction Code Editor")));
  EXPECT_FALSE(showsWindow("Redaction Code Editor"));
  // File numbers count from 0, so "Redaction Set 2" is stored under number 1.
  EXPECT_TRUE(std::filesystem::exists(folder_ + "/redaction_set_1.xml"));
}

}  // namespace

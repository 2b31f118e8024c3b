/*
 * Checks the tools that mark page text, from the drag or selection to the saved annotation. Places
 * on the page are given as before(letter, line, page), and covered and savedMarks turn the
 * quadrilaterals of a mark back into such letters, so a test compares text ranges instead of
 * coordinates. Other tests cover what surrounds the marks: defaults and preferences, the context
 * menu, permissions, pages without text, and the selecting and opening of marks that exist
 * already.
 */
#include <gtest/gtest.h>

#include "host/api/OCR.h"
#include "host/view/input/SelectedComments.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "tests/support/WithPageText.h"
#include "tests/support/driver/InputDevices.h"

namespace {

// Letters and lines count from 0 and the end of a range is exclusive: "quick" is 0:4-9. The lines
// have 19 and 18 letters, which is where ranges up to the end of a line stop.
const PageOfText kPage{{"The quick brown fox", "jumps over the dog"}};

class CHVTextMarkupsTest : public WithPageText {};

TEST_F(CHVTextMarkupsTest, eachToolMarksWhatItIsDraggedOver) {
  const struct {
    const char *tool, *subject;
    bool stays;
  } tools[] = {{"Highlight", "Highlight", true},
               {"Underline", "Underline", true},
               {"StrikeOut", "Cross-Out", true},
               {"Squiggly", "Squiggly", false}};
  // The second page is turned and cropped but has the same text, so every expectation holds for
  // both.
  open(pagesOfText({kPage, {kPage.lines, {}, "/Rotate 90 /CropBox [50 300 500 760]"}}));
  for (const auto& [tool, subject, stays] : tools)
    for (const int page : {0, 1}) {
      SCOPED_TRACE(tool + std::to_string(page));
      useTool(tool);
      mouseDown(before(10, 0, page));
      dragTo(before(5, 1, page));
      // Escape during the drag gives up the mark; the button that comes up afterwards must not
      // make one.
      press("Escape");
      mouseUp();
      EXPECT_TRUE(saved(page).empty());

      useTool(tool);
      drag(before(10, 0, page), before(5, 1, page));
      std::vector<QPDFObjectHandle> marks = saved(page, std::string("/") + tool);
      ASSERT_EQ(marks.size(), 1u);
      // From "brown" to the end of the first line, then "jumps": one annotation with a part for
      // each line.
      EXPECT_EQ(covered(marks[0]), "0:10-19 1:0-5");
      EXPECT_EQ(marks[0].getKey("/Subj").getUTF8Value(), subject);
      EXPECT_TRUE(marks[0].getKey("/T").isString() && marks[0].getKey("/AP").getKey("/N").isStream());
      EXPECT_EQ(selectedText(), "");
      // Squiggly serves for one mark and then gives way to the Hand; the other tools stay active.
      EXPECT_EQ(activeToolType(), stays ? tool : "Hand");
      press("ctrl+z");
      EXPECT_TRUE(saved(page).empty());
    }
}

TEST_F(CHVTextMarkupsTest, theButtonsMarkTextThatIsSelected) {
  open(pagesOfText({kPage}));
  for (const auto& [button, mark] : {std::pair{"Highlight Text Tool", "/Highlight"},
                                     {"Underline Text Tool", "/Underline"},
                                     {"Cross Out Text Tool", "/StrikeOut"}}) {
    useTool("Select");
    drag(before(10), before(15));
    // As there is a selection, the button marks it at once and Select remains the tool.
    click(button);
    EXPECT_EQ(savedMarks(mark), Texts{"0:10-15"});
    EXPECT_EQ(activeToolType(), "Select");
    press("ctrl+z");
  }
}

TEST_F(CHVTextMarkupsTest, textOverSeveralPagesGetsAMarkOnEachInOneStep) {
  // Leaves each page only 100 high, so that one drag can reach from the first page to the third.
  const std::string low = "/CropBox [0 640 612 740]";
  open(pagesOfText({{kPage.lines, {}, low}, {{}, {}, low}, {kPage.lines, {}, low}}));
  useTool("Squiggly");
  drag(before(15, 1), before(3, 0, 2));
  EXPECT_EQ(savedMarks("/Squiggly", 0), Texts{"1:15-18"});
  // The page in the middle has no text, so it gets no empty mark.
  EXPECT_EQ(savedMarks("/Squiggly", 1), Texts{});
  EXPECT_EQ(savedMarks("/Squiggly", 2), Texts{"0:0-3"});
  press("ctrl+z");
  EXPECT_EQ(saved(0).size() + saved(2).size(), 0u);
}

TEST_F(CHVTextMarkupsTest, theToolsFollowDefaultsAndPreferences) {
  open(pagesOfText({kPage}));
  const CAgg copiesText = gCHVPrefMgr->getPref("copyTextToMarkupAnnot");
  gCPDAnnotFactory->pushDefaults();
  // Underline has a style, and with this default the Underline tool writes a /Squiggly.
  gCPDAnnotFactory->setDefaults(viewer::atom("Marqel"), kNoAtom, CAgg::HSAtomMap{{UnderlineStyle_K, Squiggly_K}});
  gCHVPrefMgr->setPref("copyTextToMarkupAnnot", true);
  useTool("Underline");
  click(item("cwsc"));
  click("Blue");
  doubleClick(before(6));
  // The preference and the defaults are put back before the ASSERT, which would leave the test at
  // once if it failed.
  gCHVPrefMgr->setPref("copyTextToMarkupAnnot", copiesText);
  gCPDAnnotFactory->popDefaults();
  ASSERT_EQ(savedMarks("/Squiggly"), Texts{"0:4-9"});
  EXPECT_EQ(saved(0, "/Squiggly")[0].getKey("/Contents").getUTF8Value(), "quick");
  EXPECT_EQ(saved(0, "/Squiggly")[0].getKey("/C").unparse(), "[ 0 0 1 ]");
  EXPECT_FALSE(saved(0, "/Squiggly")[0].hasKey("/IT"));
}

TEST_F(CHVTextMarkupsTest, aThirdClickLeavesTheNoteOpen) {
  open(pagesOfText({{kPage.lines,
                     {"/Subtype /Highlight /F 4 /Rect [100 695 160 715] /QuadPoints [100 715 160 715 100 695 160 695]",
                      "/Subtype /Caret /F 4 /Rect [300 695 310 705]"}}}));
  for (const double x : {130, 305}) {
    moveTo(at(x, 699));
    // Sent without waiting in between, so that they arrive as one triple click. The note that
    // opens on the way must not be closed again by the last of them.
    for (int clicks = 0; clicks < 3; ++clicks) driver::clickButton(1);
    settle();
    const std::vector<PDAnnot> selected = viewer::selectedComments(document);
    ASSERT_EQ(selected.size(), 1u);
    EXPECT_TRUE(commentOf(selected[0])->getParam(popupOpen_K).toHSBool());
  }
}

TEST_F(CHVTextMarkupsTest, aPageWithoutTextGoesToThePluginThatReadsPictures) {
  // Static because the lambda below is a template argument and cannot capture; being static, it
  // has to be set to 0 for each run.
  static int asked;
  asked = 0;
  HostTable table("OCR", 0x00020000, nullptr);
  table.provide<OCR::recognisePage, [](PDPage) { ++asked; }>();
  open(pagesOfText({{}}));
  useTool("Highlight");
  // With no table set nothing can be asked. Only the second drag counts, as the double click comes
  // after the table is taken away again.
  drag(before(0), before(9));
  gOCRLibraryHFT = &table;
  drag(before(0), before(9));
  // The table is a local variable, so the global pointer must not outlive this test.
  gOCRLibraryHFT = nullptr;
  doubleClick(before(4));
  EXPECT_EQ(asked, 1);
  EXPECT_FALSE(isModified());
}

TEST_F(CHVTextMarkupsTest, selectedTextHasAMenuWithEachCommandOnce) {
  open(pagesOfText({kPage}));
  useTool("Select");
  doubleClick(before(6));
  // The selected word stays selected through the changes of tool, and the menu is the same for
  // each.
  for (const char* tool : {"TextEdits", "Select", "Hand"}) {
    useTool(tool);
    rightClick(before(6));
    EXPECT_EQ(menuItems(),
              (Texts{"Copy", "-", "Replace Text (Comment)", "Highlight Text (Comment)", "Add Note to Text (Comment)",
                     "Underline Text (Comment)", "Cross Out Text (Comment)"}));
    press("Escape");
  }
  press("Menu");
  choose({"Add Note to Text*"});
  type("Why?");
  QPDFObjectHandle mark = saved(0, "/Highlight").at(0);
  EXPECT_EQ(covered(mark), "0:4-9");
  // The note on text is an ordinary /Highlight; it is told apart by its subject, and the typed
  // text is its /Contents.
  EXPECT_EQ(mark.getKey("/Subj").getUTF8Value(), "Comment on Text");
  EXPECT_EQ(mark.getKey("/Contents").getUTF8Value(), "Why?");
}

TEST_F(CHVTextMarkupsTest, aDocumentThatForbidsCommentsGetsNone) {
  open(pagesOfText({kPage}));
  // Denies only what concerns annotations and grants the rest, so text can still be selected.
  PDModel::setPermissionFilter(
      model, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermDenied : kPermGranted; });
  useTool("Highlight");
  drag(before(0), before(9));
  useTool("FileAttachment");
  click(before(0));
  EXPECT_FALSE(showsWindow("Add Attachment"));
  useTool("TextEdits");
  doubleClick(before(6));
  for (const char* key : {"ctrl+c", "x", "BackSpace", "ctrl+x", "ctrl+v", "ctrl+6", "Menu"}) press(key);
  // The last key, Menu, has left the menu open, which is where this item is found.
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Replace Text (Comment)")));
  EXPECT_FALSE(isModified());
}

TEST_F(CHVTextMarkupsTest, onlyACaretWithExactlyItsCrossOutIsAReplacement) {
  const std::string caret = "/Subtype /Caret /Rect [300 600 320 620]", replaces = caret + " /IT /Replace";
  // Object 4 is the first annotation of the page, so the caret has to come first in each case for
  // /IRT to reach it.
  const std::string member =
      " /Rect [100 696 160 713] /QuadPoints [100 713 160 713 100 696 160 696] /IRT 4 0 R /RT /Group";
  const std::string crossOut = "/Subtype /StrikeOut" + member;
  // A replacement needs all of it: the /Replace intent on the caret and a group with exactly one
  // member, which is a cross-out.
  const std::pair<std::vector<std::string>, bool> cases[] = {
      {{replaces, crossOut}, true},
      {{replaces}, false},
      {{caret, crossOut}, false},
      {{replaces, "/Subtype /Underline" + member}, false},
      {{replaces, crossOut, crossOut}, false},
  };
  CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(Caret_K);
  for (const auto& [annotations, isReplacement] : cases) {
    open(pagesOfText({{kPage.lines, annotations}}));
    const HVIconBundle icon = handler->getIconFromAnnot(annotation(0, 0), CHVAnnotHandler::kLargeIcon);
    // A replacement is recognised by its icon, which differs from the general one for carets.
    EXPECT_EQ(icon != handler->getIcon(CHVAnnotHandler::kLargeIcon), isReplacement) << annotations.back();
  }
}

TEST_F(CHVTextMarkupsTest, aMarkIsSelectedAndOpenedButNeverMoved) {
  const std::string mark = "/Subtype /Highlight /C [1 1 0] /Rect [100 660 208 713] /QuadPoints ";
  open(pagesOfText({{kPage.lines,
                     {mark + "[148 713 208 713 148 696 208 696]", mark + "[100 683 160 683 100 666 160 666] /F 64",
                      "/Subtype /Caret /Rect [300 600 320 620]"}}}));
  // before(1) is within the /Rect of the first mark, which begins at 100, but its quadrilateral
  // begins only at 148.
  for (const Spot missed : {before(1), before(2, 1)}) {  // beside its quadrilateral; one that is read-only
    click(missed);
    EXPECT_EQ(countSelectedAnnots(document), 0u);
  }
  for (const Spot hit : {before(6), at(310, 606)}) {
    // The press selects, but the 100 pixels that follow must change nothing, as these marks belong
    // to their place in the text.
    drag(hit, hit.movedBy(0, 100));
    EXPECT_EQ(countSelectedAnnots(document), 1u);
  }
  EXPECT_FALSE(isModified());
  doubleClick(before(6));
  EXPECT_TRUE(HavrViewUserInterface::popupOfCommentIsOpen(annotation(0, 0)));
}

}  // namespace

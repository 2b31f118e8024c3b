/*
 * Drives the dialog that lists and removes hidden information as a user would, by clicks and
 * typing. Both tests write a small PDF with PdfText, open it and run the dialog on the open
 * document, then look at its widgets; the first also reads page colours before and after. PdfText
 * numbers the objects in the order they are added, so one put in between shifts the references to
 * those after it.
 */
#include "host/api/viewer/RedactionAids.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

class ExamineDialogTest : public WindowDriver {};

TEST_F(ExamineDialogTest, whatIsRemovedLeavesTheScreenAndCannotBeBroughtBack) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [5 0 R] >> >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] /Annots [4 0 R 5 0 R] >>");
  text.add("<< /Type /Annot /Subtype /Square /F 4 /Rect [20 700 70 750] /IC [1 0 0] /Contents (Too much) >>");
  text.add(
      "<< /Type /Annot /Subtype /Widget /F 4 /Rect [20 600 70 650] /FT /Tx /T (pay) /V (900) /AP << /N 6 0 R >> >>");
  text.addStream("/Subtype /Form /BBox [0 0 50 50]", "0 0 1 rg 0 0 50 50 re f");
  open(text);
  click(at(45, 725));
  choose({"Comments", "Show Comments List"});
  // Stops the test unless the field is drawn now; otherwise the white expected after the removal
  // would prove nothing.
  ASSERT_EQ(colorAt(45, 625), kBlue);

  run([this] { HavrView::examineHiddenInformation(document); });
  widget("Page 1: Too much");
  widget("pay: 900");
  click("Comments (1)");
  click("Form values and signatures (1)");
  click("Remove");
  EXPECT_EQ(colorAt(45, 725), kWhite);
  EXPECT_EQ(colorAt(45, 625), kWhite);
  EXPECT_FALSE(shows("Too much"));
  EXPECT_FALSE(viewer::pressMenuItem("Undo"));
  EXPECT_TRUE(isModified());
}

TEST_F(ExamineDialogTest, aLongListIsThereToTheEndAndTypingFindsWhatItHolds) {
  constexpr int kBookmarks = 60;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Outlines << /First 4 0 R >> >>");
  text.add("<< /Type /Pages /Count 1 /Kids [3 0 R] >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 612 792] >>");
  for (int i = 0; i < kBookmarks; ++i) {
    // The first bookmark, i = 0, is object 4 and points on to 5; the last, i = 59, is object 63
    // and points to 64, which is added after the loop.
    text.add("<< /Title (Chapter " + std::to_string(i + 1) + ") /Next " + std::to_string(i + 5) + " 0 R >>");
  }
  text.add("<< /Title (About Ann Miller) >>");
  open(text);
  run([this] { HavrView::examineHiddenInformation(document); });
  widget("Bookmarks (61)");
  takePicture("examine-many");
  GtkTreeView* const list = GTK_TREE_VIEW(widget("About Ann Miller"));
  // Answers -1 while no row has the cursor. Rows count from 0, so the 61st and last bookmark is
  // row 60, which equals kBookmarks.
  const auto chosenRow = [list] {
    GtkTreePath* path = nullptr;
    gtk_tree_view_get_cursor(list, &path, nullptr);
    const int row = path ? gtk_tree_path_get_indices(path)[0] : -1;
    gtk_tree_path_free(path);
    return row;
  };
  click("Chapter 1");
  type("about");
  EXPECT_TRUE(waitFor([&] { return chosenRow() == kBookmarks; }));
  press("Escape");
  press("Escape");
}

}  // namespace

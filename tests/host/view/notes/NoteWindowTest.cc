#include "host/api/HavrViewUserInterface.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/view/notes/NoteWindow.h"
#include "tests/host/view/PageOnScreen.h"

namespace {

class NoteWindowTest : public PageOnScreen {
 protected:
  // The pop-up lies beside the page, as most programs put it.
  PdfText contents() const override {
    PdfText text;
    text.add("<< /Type /Catalog /Pages 2 0 R >>");
    text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 400] >>");
    text.add("<< /Type /Page /Parent 2 0 R /Annots [4 0 R 5 0 R] >>");
    text.add(
        "<< /Type /Annot /Subtype /Text /Rect [350 300 370 320] /Popup 5 0 R /F 28 /M (D:20200102030405)"
        " /Contents (old text) /RC (<body><p>old <b>text</b></p></body>) >>");
    text.add("<< /Type /Annot /Subtype /Popup /Rect [400 200 580 320] /Parent 4 0 R >>");
    return text;
  }

  PDAnnot annotation(int32_t index) const { return PDModel::annotationAt(TestPage(*model, 0), index); }
  std::string entry(const char* key) const {
    return viewer::annotationDictionary(annotation(0)).getKey(key).getUTF8Value();
  }
};

}  // namespace

TEST_F(NoteWindowTest, whatIsTypedIntoANoteGoesIntoItsComment) {
  const PDAnnot popup = annotation(1);
  HavrViewUserInterface::focusPopup(popup, TestPage(*model, 0), 0);
  EXPECT_TRUE(PDModel::isPopupOpen(popup));
  EXPECT_FALSE(PDModel::documentFlags(*model) & kDocNeedsSave) << "an open note is nothing to ask about on closing";
  ASSERT_NE(area().notes().find(popup), nullptr);
  for (const char letter : std::string("s, new lost")) press(guint(letter));
  press('z', GDK_CONTROL_MASK);
  press(GDK_KEY_Return);
  press('x');
  EXPECT_EQ(entry("/Contents"), "old text") << "it is one change, and that comes at the end";

  PDModel::setPopupOpen(popup, false);
  area().notes().update();
  EXPECT_EQ(area().notes().find(popup), nullptr);
  EXPECT_EQ(entry("/Contents"), "old texts, new\rx");
  EXPECT_NE(entry("/RC").find("<span>old </span><span style=\"font-weight:700\">texts, new"), std::string::npos)
      << entry("/RC");
  EXPECT_GT(entry("/M"), "D:2020010203");
}

TEST_F(NoteWindowTest, anOpenNoteLeavesItsIconInSight) {
  HavrViewUserInterface::openPopup(annotation(1), 0);
  GtkAllocation place;
  GtkWidget* const note = area().notes().find(annotation(1))->widget();
  while (gtk_events_pending()) gtk_main_iteration();
  gtk_widget_get_allocation(note, &place);
  HVRect icon;
  HavrView::annotationToDevice(view, annotation(0), &icon);
  EXPECT_LE(place.x + place.width, area().view()->width());
  EXPECT_GE(place.y, icon.bottom);
}

/*
 * Exercises helpers around comments: collecting a selection, placing notes and pop-ups, making
 * comments read-only, completing rich text runs, turning a clipboard picture into a form and
 * building state menus. Tests that need a document describe it to ShownComments as dictionary
 * text, one inner list for each page, and then address annotations by page and index. The text run
 * and menu tests do without a document. The menu test changes the global gCHVActionHandlers and
 * has to put it back.
 */
#include <gtk/gtk.h>

#include "host/api/HavrTextServices.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/view/menus/Menus.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/ui/comments/MQMakeAllCommentsReadOnly.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/ui/comments/PopupNotes.h"
#include "plugin/ui/comments/RichTextPrepForFlow.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/viewer/HFHVDraw.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/HVRect.h"
#include "tests/support/ShownComments.h"
#include "tests/support/TestScreen.h"
#include "tests/support/WithPlugin.h"

namespace {

class CommentHelpersTest : public WithPlugin {};

// Submenus in brackets.
std::string namesIn(HVMenu menu) {
  std::string names;
  // A space follows each name, also the last one inside brackets. A submenu Review holding just
  // Accepted gives "Review(Accepted ) ", and the searches in the menu test depend on that form.
  for (const auto& item : menu->items)
    names += Core::atomText(item->name) + (item->submenu ? "(" + namesIn(item->submenu.get()) + ")" : "") + " ";
  return names;
}

}  // namespace

TEST_F(CommentHelpersTest, aSelectionComesWithItsGroupsAndWithoutStrangers) {
  // A1 is the square, A2 the circle grouped with it, A3 a sound that belongs to neither, and A4
  // the pop-up of the square.
  const ShownComments document{{"/Subtype /Square /Popup A4", "/Subtype /Circle /IRT A1 /RT /Group", "/Subtype /Sound",
                                "/Subtype /Popup /Parent A1"}};
  std::vector<CPDAnnot*> group = {document.comment(0, 0), document.comment(0, 1)};
  // The helpers return their vector in pointer order, so the expected one needs the same order
  // before the two are compared.
  std::ranges::sort(group);
  const PDAnnot member = document.annotation(0, 1), stranger = document.annotation(0, 2);
  // One member stands for its whole group, and naming it twice does not double the result.
  EXPECT_EQ(pdAnnotArrayToCPDAnnotVector(std::array{member, member}), group);
  // By default a single stranger empties the result. With false as the second argument it is left
  // out and the group remains.
  EXPECT_TRUE(pdAnnotArrayToCPDAnnotVector(std::array{member, stranger}).empty());
  EXPECT_EQ(pdAnnotArrayToCPDAnnotVector(std::array{member, stranger}, false), group);
  // Selecting the pop-up counts as selecting its parent, which again brings the whole group.
  HFHVSelectAnnot(document.shown(), document.annotation(0, 3));
  EXPECT_EQ(hvDocSelectionToCPDAnnotVector(document.shown()), group);
}

TEST_F(CommentHelpersTest, aNoteIsAddedWhereItIsSeenAndItsPopupComesIntoView) {
  const ShownComments document{{}, {}};
  const HVPageView view = HavrView::pageViewOf(document.shown());
  HavrView::scrollToPoint(view, 0, 650);  // the first page is the current one, the middle lies on the second
  CPDAnnot* const note = HVAddComment(view);
  ASSERT_EQ(HavrView::pageNumberOfPageView(view), 0);
  EXPECT_EQ(note->getPage(), 1);

  // The rectangle is 180 wide and reaches down to -100. It may be moved but not shrunk, so the
  // width must still be 780 - 600 = 180 afterwards.
  note->setParam(popupRect_K, CFPRect{.bottom = -100, .left = 600, .right = 780, .top = 20}, kNoTrace);
  HVMakePopupInView(document.shown(), note);
  EXPECT_NEAR(note->getParam(popupRect_K).toCFPRect().width(), 180, 0.01);
  HVRect shown, visible;
  // The view still has the first page as its current one. Without this call the pop-up of the
  // second page would be converted with the wrong page.
  HavrView::setConversionPage(view, 1);
  HavrView::annotationToDevice(view, note->getPopup(), &shown);
  HavrView::visibleArea(view, &visible);
  EXPECT_NEAR(shown.right, visible.right, 2);
  EXPECT_NEAR(shown.bottom, visible.bottom, 2);
}

TEST_F(CommentHelpersTest, noteAfterNoteFindsAFreePlace) {
  const ShownComments document{{"page /CropBox [0 0 612 100]"}};  // it ends far above the middle of the window
  const HVPageView view = HavrView::pageViewOf(document.shown());
  std::vector<CFPRect> places;
  for (int i = 0; i < 20; ++i) {
    const CFPRect place = HVAddComment(view)->getParam(rect_K).toCFPRect();
    EXPECT_GE(place.bottom, -1) << i;
    // Two notes may overlap, but their left or their top edges must lie more than 5 apart, so that
    // no note hides an earlier one completely.
    for (const CFPRect& other : places)
      EXPECT_TRUE(std::abs(place.left - other.left) > 5 || std::abs(place.top - other.top) > 5) << i;
    places.push_back(place);
  }
}

TEST_F(CommentHelpersTest, allCommentsBecomeReadOnlyWithoutANewDate) {
  for (const bool undoable : {false, true}) {
    const ShownComments document{{"/Subtype /Square /M (D:20200101000000Z)"}, {"/Subtype /Text"}};
    MQMakeAllCommentsReadOnly(document, undoable);
    EXPECT_EQ(document.comment(0, 0)->getParam(modDate_K).toHSTimeRec().year, 2020);
    // The undo has to run before the read-only check below. When undoable is true it succeeds and
    // the comments are writable again; otherwise there is nothing to undo and they stay read-only.
    // That is why !undoable fits both rounds.
    EXPECT_EQ(document.history().undo(), undoable);
    for (const int page : {0, 1}) EXPECT_EQ(document.comment(page, 0)->getParam(readOnly_K).toHSBool(), !undoable);
  }
}

TEST_F(CommentHelpersTest, runsGetTheirSizeFromTheRole) {
  CHSText family;
  double size = 0;
  HavrTextServices::textStyle(DefaultNoteText_K, nullptr, family.get(), &size);
  const PDColorValue black{kColorGray, {}}, own{kColorRGB, {kFixedOne}};
  CAgg::Vector runs = {CAgg::Map{{"text", "a"}, {"textSize", 12.0}, {"fontFamily", CAgg::Vector{"Courier"}}},
                       CAgg::Map{{"text", "b"}, {"textSize", -2.0}, {"textColor", own}}, CAgg::Map{{"text", "c"}}};
  // Runs are completed in place. With the scale of 0.5 taken out, the expected factors 0.6, 1.0
  // and 0.5 are 1.2, 2 and 1: a size of 12 counts as 1.2 times the size of the role, -2 as twice
  // that size, and a missing size as the size itself.
  RichTextPrepForFlow(runs, DefaultNoteText_K, 0.5, &black);
  for (int index = 0; const double times : {0.6, 1.0, 0.5})
    EXPECT_DOUBLE_EQ(runs[size_t(index++)]["textSize"].todouble(), times * size);
  // The family of the role is added behind the run's own one as a fallback and does not replace
  // it.
  EXPECT_EQ(runs[0]["fontFamily"][1].toCHSText(), family);
  // The first run has no colour and gets the default one. That was passed as gray but is stored as
  // RGB.
  EXPECT_EQ(runs[0]["textColor"].toPDColorValueRec().space, kColorRGB);
  EXPECT_EQ(runs[1]["textColor"], CAgg(own));
  EXPECT_EQ(runs[2]["fontStyle"].toCHSText(), "normal");
}

TEST_F(CommentHelpersTest, thePictureOnTheClipboardBecomesAForm) {
  ASSERT_TRUE(startTestScreen());
  const ShownComments document{{}};
  const MoxDoc store = PDModel::objectStore(document);
  // Nothing has put a picture on the clipboard yet, so the call has to fail.
  EXPECT_FALSE(guarded([&] { createAppearanceFromClipboard(store, 0); }));
  GdkPixbuf* const image = gdk_pixbuf_new(GDK_COLORSPACE_RGB, false, 8, 200, 100);
  // A new pixbuf has undefined pixels until it is filled.
  gdk_pixbuf_fill(image, 0xFF0000FF);
  gtk_clipboard_set_image(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), image);
  // The clipboard holds its own reference, so the test can give up its one here.
  g_object_unref(image);
  // A quarter turn swaps the sides, so 200 by 100 pixels become a box 100 wide and 200 high. The
  // half turn below keeps them. Both boxes must start at 0, 0 again after turning.
  EXPECT_EQ(GetMatrixTransformedBBox(createAppearanceFromClipboard(store, 90)),
            (HSFixedRect{0, 200 * kFixedOne, 100 * kFixedOne, 0}));
  EXPECT_EQ(GetMatrixTransformedBBox(createAppearanceFromClipboard(store, 180)),
            (HSFixedRect{0, 100 * kFixedOne, 200 * kFixedOne, 0}));
}

TEST_F(CommentHelpersTest, statesGetSubmenusOnlyWhenSeveralModelsAreOffered) {
  const HVMenuReference menu(HavrView::newMenu("", "States", nullptr));
  CHVStateMenus records;
  const auto build = [&](HVStateFilterProc filter) {
    // The same menu is filled again for each filter, so the items of the previous round have to go
    // first.
    HVClearMenu(menu.get());
    HVAddStateMenus(menu.get(), {}, records, nullptr, nullptr, nullptr, nullptr, 0, filter);
    return namesIn(menu.get());
  };
  const HSAtom unknown = Core::atomFromText("FromAFile");
  // Using the index operator is enough to create an empty entry for this model.
  gCHVActionHandlers[unknown];  // without title and states it does not count
  EXPECT_EQ(build(nullptr).find("Marked"), std::string::npos);
  EXPECT_EQ(build([](HSAtom model, HSAtom, bool, bool, int32_t) { return model == Review_K; }).find('('),
            std::string::npos);
  // The records now match the Review states exactly, so nothing is left in them from the build
  // before.
  EXPECT_EQ(records.size(), gCHVActionHandlers.at(Review_K).getStateList().size());
  // The filter is also asked about a model as a whole, with kNoAtom as the state. Refusing that
  // would drop the model before its states are considered.
  const std::string both = build([](HSAtom, HSAtom state, bool, bool, int32_t) {
    return state == kNoAtom || state == Accepted_K || state == Marked_K;
  });
  EXPECT_NE(both.find("Review(Accepted )"), std::string::npos) << both;
  EXPECT_NE(both.find("Marked(Marked )"), std::string::npos) << both;
  EXPECT_EQ(records.size(), 2u);
  // The table of handlers is global, and the entry would otherwise stay there for later tests.
  gCHVActionHandlers.erase(unknown);

  const HVMenuReference other(HavrView::newMenu("", "Other", nullptr));
  for (const char* name : {"first", "last"}) HFHVMenuAddMenuItemEx(other.get(), HavrView::kMenuEnd, {.name = name});
  // Position 1 is between the two items, so the copy, submenus included, must appear after "first"
  // and before "last".
  HVCopyMenu(other.get(), menu.get(), 1);
  EXPECT_EQ(namesIn(other.get()), "first " + both + "last ");
}

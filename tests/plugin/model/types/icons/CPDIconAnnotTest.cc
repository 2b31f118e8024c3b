/*
 * Checks that notes and attached files appear as icons of a fixed size that hang from their upper
 * left corner. The expected rectangles come from rectOf, which measures the icon itself, so they
 * follow the artwork. New comments are made through newAnnot and setParam, old notes are read from
 * written PDF entries, and a file specification is carried from one document into another.
 */
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/model/types/icons/CPDIconAnnot.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDIconAnnotTest : public WithPlugin {};

// Answers the rectangle of an icon whose upper left corner is at (100, 500).
std::string rectOf(const char* icon) {
  // /Rect lists left, bottom, right, top. An icon 20 wide and 18 high would give "100 482 120
  // 500".
  const PDIconSize size = *PDIconMgrInit().measureIcon(icon);
  return "100 " + std::to_string(500 - size.height) + " " + std::to_string(100 + size.width) + " 500";
}

uint32_t flagsOf(CPDAnnot* annot) { return PDModel::annotationFlags(annot->getAnnot()); }

}  // namespace

TEST_F(CPDIconAnnotTest, iconsHangFromTheirCornerInTheirOwnSize) {
  const ShownComments document{{}};
  const struct {
    HSAtom subtype, iconKey;
    const char *icon, *drawn;
  } cases[] = {{Text_K, noteIcon_K, "Key", "Key"},
               {Text_K, noteIcon_K, "Nobody's", "Note"},
               {FileAttachment_K, attachIcon_K, "Graph", "Graph"},
               {FileAttachment_K, attachIcon_K, "Nobody's", "PushPin"}};
  // An unknown name is kept as the parameter but drawn with the icon for its type, "Note" or
  // "PushPin". The icon is given once at creation and once afterwards, and both ways must lead to
  // the same rectangle.
  for (const auto& one : cases) {
    SCOPED_TRACE(one.icon);
    const CAgg::HSAtomMap place{{type_K, one.subtype}, {page_K, 0}, {point_K, fixedPoint(100, 500)}};
    CAgg::HSAtomMap all = place;
    all[one.iconKey] = one.icon;
    EXPECT_EQ(numbersOf(gCPDAnnotFactory->newAnnot(document, all, kUserEdit), Rect_K), rectOf(one.drawn));

    CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, place, kUserEdit);
    annot->setParam(one.iconKey, one.icon, kUserEdit);
    EXPECT_EQ(annot->getParam(one.iconKey).toEStr(), one.icon);
    EXPECT_EQ(numbersOf(annot, Rect_K), rectOf(one.drawn));
    // This rectangle is 200 by 490, but its size is ignored and just the corner at (100, 500)
    // counts.
    annot->setParam(rect_K, CFPRect{.bottom = 10, .left = 100, .right = 300, .top = 500}, kUserEdit);
    EXPECT_EQ(numbersOf(annot, Rect_K), rectOf(one.drawn));
    EXPECT_EQ(flagsOf(annot), uint32_t(kAnnotPrint | kAnnotNoZoom | kAnnotNoRotate));
    EXPECT_EQ(bool(annot->getPopup()), one.subtype == Text_K);
  }
}

TEST_F(CPDIconAnnotTest, oldNotesAreMendedWithoutAChangeOfTheDocument) {
  constexpr uint32_t kLikeAnIcon = kAnnotNoZoom | kAnnotNoRotate;
  const struct {
    const char* entries;
    bool isOpen;
    // By the PDF standard 6 is hidden and print, and 30 adds no zoom and no rotate. The open note
    // loses its hidden flag, the closed one keeps it, and a bare 4 gains the two flags of an icon.
    uint32_t flags;
  } cases[] = {
      {"/Open true /F 6", true, kAnnotPrint | kLikeAnIcon},
      {"/Open false /F 30", false, kAnnotPrint | kAnnotHidden | kLikeAnIcon},
      {"/F 4", false, kAnnotPrint | kLikeAnIcon},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{std::string("/Subtype /Text /Name /Note /Rect [100 100 300 500] ") + one.entries}};
    // Cleared before the comment is first asked for, so that isModified below tells about the
    // mending and not about how the document was made.
    PDModel::clearDocumentFlags(document, kDocNeedsSave);
    CPDAnnot* const annot = document.comment(0, 0);
    EXPECT_FALSE(Mox::hasEntry(PDModel::annotationObject(annot->getAnnot()), Open_K));
    EXPECT_EQ(annot->getParam(popupOpen_K).toHSBool(), one.isOpen);
    EXPECT_EQ(flagsOf(annot), one.flags);
    EXPECT_EQ(numbersOf(annot, Rect_K), rectOf("Note"));
    EXPECT_FALSE(document.isModified());
  }
}

TEST_F(CPDIconAnnotTest, anAttachedFileComesAlongFromAnotherDocument) {
  const ShownComments source{{}}, target{{}};
  const MoxObj file = Mox::newDictionary(PDModel::objectStore(source), true, 1);
  Mox::putEntry(file, F_K, Mox::newString(PDModel::objectStore(source), false, "plan.txt", 8));
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(
      target, CAgg::HSAtomMap{{type_K, FileAttachment_K}, {page_K, 0}, {FSMoxObj_K, file}}, kUserEdit);
  // A PDF object belongs to one document, so the target must hold a copy and not the dictionary of
  // the source.
  const MoxObj copy = annot->getParam(FSMoxObj_K).toMoxObj();
  EXPECT_EQ(Mox::documentOfObject(copy), PDModel::objectStore(target));
  int32_t length = 0;
  EXPECT_STREQ(Mox::stringValue(Mox::entryValue(copy, F_K), &length), "plan.txt");
}

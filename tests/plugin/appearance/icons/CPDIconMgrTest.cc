/*
 * Checks the comment icons from their names and sizes to the pixels they leave. The manager makes
 * a form for an icon in a given colour inside a document and hands out the same form when asked
 * again. The tests read the content and resources of such forms, draw a sample through cairo, and
 * finally put all icons on one page that two PDF renderers have to show alike.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "host/view/page/Canvases.h"
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/PagePicture.h"
#include "tests/support/WithPlugin.h"

namespace {

constexpr PDColorValue kYellow = HFPDColorValueSet(kColorRGB, kFixedOne, kFixedOne);
constexpr PDColorValue kBlue = HFPDColorValueSet(kColorRGB, 0, 0, kFixedOne);

class CPDIconMgrTest : public WithPlugin {};

std::string contentOf(MoxObj form) { return HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd(); }

}  // namespace

TEST_F(CPDIconMgrTest, TellsAboutItsIcons) {
  const CPDIconMgr icons;
  EXPECT_EQ(icons.getList().size(), 22u);
  EXPECT_EQ(icons.getDisplayName("Check"), "Checkmark");
  EXPECT_EQ(icons.getFlags("Mic"), kSoundIcon);
  EXPECT_EQ(icons.measureIcon("Note"), (PDIconSize{18, 20}));
  EXPECT_EQ(icons.getMaxDimensions(kSoundIcon), (PDIconSize{20, 20}));
  // No icon carries this flag, so the size stays the default one.
  EXPECT_EQ(icons.getMaxDimensions(8), PDIconSize());
  // Names are matched by case, and an unknown name or null gives no value instead of an error.
  EXPECT_FALSE(icons.getDisplayName("note"));
  EXPECT_FALSE(icons.measureIcon(nullptr));
}

TEST_F(CPDIconMgrTest, DrawsInTheColorOfTheComment) {
  // The outline follows the fill: gray 0.25 gets a stroke of 0.5, and a comment without a colour
  // is filled white.
  const struct {
    PDColorValue color;
    const char* start;
  } cases[] = {
      {kYellow, "1 1 0 rg 0 G 0 i"},
      {HFPDColorValueSet(kColorRGB, 0, fixed(0.3)), "0 0.3 0 rg 0 G 0 i"},
      {HFPDColorValueSet(kColorGray, fixed(0.25)), "0.25 g 0.5 G 0 i"},
      {HFPDColorValueSet(kColorNone), "1 g 0 G 0 i"},
  };
  const DrawnPage page;
  for (const auto& [color, start] : cases) {
    const std::string content = contentOf(PDIconMgrInit().getIcon(page.objects(), "UpArrow", color));
    // Only the part before the line width is compared, which is the two colours and the flatness.
    EXPECT_EQ(content.substr(0, content.find(" 0.59 w")), start);
  }
}

TEST_F(CPDIconMgrTest, KeepsEachIconInItsDocumentOnce) {
  const CPDIconMgr& icons = PDIconMgrInit();
  const DrawnPage page, other;
  // A name without an icon leaves no trace: afterwards the document still has no name tree AP.
  EXPECT_FALSE(icons.getIcon(page.objects(), "Nothing", kYellow));
  EXPECT_FALSE(PDModel::isNameTreeValid(PDModel::nameTree(page.document(), "AP", false)));
  const MoxObj yellow = icons.getIcon(page.objects(), "Note", kYellow);
  EXPECT_EQ(icons.getIcon(page.objects(), "Note", kYellow), yellow);
  // The colour takes part in telling forms apart, so blue must not return the yellow form. Each
  // document gets a form of its own as well.
  EXPECT_NE(icons.getIcon(page.objects(), "Note", kBlue), yellow);
  EXPECT_EQ(Mox::documentOfObject(icons.getIcon(other.objects(), "Note", kYellow)), other.objects());
}

TEST_F(CPDIconMgrTest, TextBringsItsFont) {
  const DrawnPage page;
  // This icon is drawn with text, so its form has to carry the font resource that the text refers
  // to.
  const MoxObj form = PDIconMgrInit().getIcon(page.objects(), "Paragraph", kYellow);
  const MoxObj resources = Mox::entryValue(Mox::streamDictionary(form), Resources_K);
  EXPECT_EQ(Mox::objectType(FontGet(resources, Helv_K)), kMoxDictionary);
  EXPECT_EQ(Mox::arrayLength(Mox::entryValue(resources, ProcSet_K)), 2);
}

TEST_F(CPDIconMgrTest, DrawsSamplesInDialogs) {
  const viewer::Surface paper(cairo_image_surface_create(CAIRO_FORMAT_RGB24, 40, 40));
  UITPortRec port;
  port.cairo = cairo_create(paper.get());
  PDIconMgrInit().drawSample("Circle", kBlue, &port, {0, 0, 40, 40}, {0, 0, 40, 40});
  cairo_destroy(port.cairo);
  // Cairo asks for a flush before the memory of a surface is read directly.
  cairo_surface_flush(paper.get());
  // Points at row 20. RGB24 takes four bytes a pixel, so a row is 40 values without padding, and
  // the unused top byte is masked off below.
  const auto* const row = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(paper.get())) + 20 * 40;
  EXPECT_EQ(row[5] & 0xFFFFFF, 0x0000FFu);
  EXPECT_NE(row[20] & 0xFFFFFF, 0x0000FFu) << "the hole";
}

TEST_F(CPDIconMgrTest, AllIconsLookAlikeInAllReaders) {
  // Six columns and four rows give 24 places, enough for the 22 icons.
  constexpr int kCell = 24, kColumns = 6;
  CPDDoc document;
  document.create();
  const PDPage page = document.createPage(-1, box(0, 0, kCell * kColumns, kCell * 4));
  CLayout layout;
  int place = 0;
  for (const CEStr& name : PDIconMgrInit().getList()) {
    const HSAtom resource = Core::atomFromText(name.c_str());
    layout.addXObjectResource(resource, kNoAtom, PDIconMgrInit().getIcon(document.getMoxDoc(), name, kYellow));
    layout.gsave();
    // Place 8 is column 2 in row 1, so its icon starts at (50, 26). The scale keeps its default of
    // 1.
    layout.concatMatrix({.h = fixed(place % kColumns * kCell + 2), .v = fixed(place / kColumns * kCell + 2)});
    layout.doForm(resource, false);
    layout.grestore();
    ++place;
  }
  layout.addPageContents(page);
  PDModel::releasePage(page);
  const std::string file = viewer::temporaryPlatformPath("pdf");
  document.save(CHSPathName::fromPlatformPath(file), kSaveFull);
  const PagePicture poppler = PagePicture::byPoppler(file), mupdf = PagePicture::byMupdf(file);
  // The comparison runs in both directions, so that neither picture may hold much that the other
  // one lacks.
  EXPECT_GT(poppler.sharedWith(mupdf), 0.95);
  EXPECT_GT(mupdf.sharedWith(poppler), 0.95);
  document.close();
}

// Pictures from files, and down-sampling.
#include <gtest/gtest.h>

#include "host/api/FormsPrivateHFT.h"
#include "host/api/Pictures.h"
#include "host/content/PageImages.h"
#include "host/pdf/objects/StreamData.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/CSmartPDPage.h"
#include "tests/host/text/TextPage.h"
#include "tests/support/DrawnPage.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/StampFolder.h"

namespace {

// Chooses a file, and reads the small print of alerts.
struct Person : viewer::Answerer {
  // Takes over as the answerer for as long as it lives; the destructor hands the answers back to
  // the queues.
  explicit Person(std::string file) : file(std::move(file)) { viewer::gAnswerer = this; }
  ~Person() override { viewer::answerFromQueues(); }
  std::optional<std::vector<std::string>> chooseFiles() override { return std::vector{file}; }
  std::optional<int> answerAlert(viewer::Alert& alert) override {
    reasons.push_back(alert.detail);
    return 1;
  }
  std::string file;
  std::vector<std::string> reasons;
};

// Each test imports files as pages into one new document and then looks at the current page: its
// size, its colours, its image or the bytes it is saved as.
class PicturesTest : public testing::Test {
 protected:
  void SetUp() override { document.create(); }
  void TearDown() override {
    // The page is let go before its document closes.
    page = {};
    document.close();
  }

  // Becomes the page that is meant below.
  bool import(const std::string& file) {
    viewer::answerNextFileDialog({file});
    MoxObj form;
    // A refused file leaves the page of the previous import in place.
    if (!FormsPrivateHFT::chooseImageAsForm(document.getMoxDoc(), &form, {}, nullptr)) return false;
    page = CSmartPDPage(CLayout::createPDPageFromMoxApp(document, -1, form));
    return true;
  }
  // Takes the upper right corner as the size, so it counts on a box that starts at 0, 0. Half a
  // unit is added before the division so that 71.6 gives 72 and not 71.
  std::pair<int, int> size() const {
    HSFixedRect shown;
    PDModel::pageMediaBox(page, &shown);
    return {(shown.right + kFixedOne / 2) / kFixedOne, (shown.top + kFixedOne / 2) / kFixedOne};
  }
  // With several images the last one drawn wins; with none the handle stays uninitialized.
  QPDFObjectHandle image() const {
    QPDFObjectHandle found;
    viewer::forEachImage(viewer::pageOf(page).object, [&](const auto& drawn, const auto&) { found = drawn; });
    return found;
  }
  static long long widthOf(QPDFObjectHandle image) { return image.getDict().getKey("/Width").getIntValue(); }
  // qpdf unpacks the streams so that their text can be searched. Dropping the zero bytes also lets
  // a plain search find words stored with two bytes a letter.
  std::string savedBytes() {
    document.save(CHSPathName::fromPlatformPath((folder.path / "saved.pdf").string()), kSaveFull | kSaveCopy);
    return printedBy("qpdf --qdf " + (folder.path / "saved.pdf").string() + " - | tr -d '\\0'");
  }

  // 96 x 48 pixels, white but for a black top left quarter.
  std::string corner(const char* format, const char* dpi = nullptr) const {
    GdkPixbuf* const picture = gdk_pixbuf_new(GDK_COLORSPACE_RGB, FALSE, 8, 96, 48);
    // Shares its pixels with picture, so filling it paints into picture. It must therefore be
    // filled second, or the white would cover it.
    GdkPixbuf* const quarter = gdk_pixbuf_new_subpixbuf(picture, 0, 0, 48, 24);
    gdk_pixbuf_fill(picture, 0xFFFFFFFF);
    gdk_pixbuf_fill(quarter, 0xFF);
    const std::string path = folder.path / "corner";
    // The options end at the first null, so without a dpi none are written and the arguments after
    // it are ignored.
    gdk_pixbuf_save(picture, path.c_str(), format, nullptr, dpi ? "x-dpi" : nullptr, dpi, "y-dpi", dpi, nullptr);
    g_object_unref(quarter);
    g_object_unref(picture);
    return path;
  }

  const StampFolder folder;
  CPDDoc document;
  CSmartPDPage page;
};

TEST_F(PicturesTest, aPictureHasTheSizeOfItsResolution) {
  // A side is its pixels times 72 divided by the resolution: 96 pixels at 144 give 48. Without a
  // resolution 96 is assumed, which gives 72. At 10 the width would be 691, but the page has to
  // stay at 216 by 108.
  const std::tuple<const char*, const char*, std::pair<int, int>> cases[] = {
      {"png", nullptr, {72, 36}}, {"png", "144", {48, 24}},  {"png", "10", {216, 108}},
      {"jpeg", "72", {96, 48}},   {"tiff", "288", {24, 12}}, {"bmp", nullptr, {72, 36}}};
  for (const auto& [format, dpi, expected] : cases) {
    ASSERT_TRUE(import(corner(format, dpi))) << format;
    EXPECT_EQ(size(), expected) << format;
    // The mask drops the low four bits of each channel, as JPEG does not keep black exactly. The
    // height counts from the bottom, so this point is near the top left corner.
    EXPECT_EQ(colorAt(page, 3, expected.second - 3) & 0xF0F0F0, 0u) << format;
  }
}

TEST_F(PicturesTest, aPhotoStandsAsItsCameraSaysAndTellsNothingOfIt) {
  using namespace std::string_literals;
  corner("jpeg");
  const std::string plain = folder.files().at("corner");
  // The place of the black quarter for each of the eight orientations.
  constexpr std::pair<bool, bool> kIsRightAndTop[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}, {0, 1}, {1, 1}, {1, 0}, {0, 0}};
  for (char orientation = 1; const auto& [isRight, isTop] : kIsRightAndTop) {
    // The s suffix keeps the zero bytes, at which a plain literal would end. As a char,
    // orientation goes in as one byte and not as a digit.
    const std::string notes = "Exif\0\0II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0"s + orientation +
                              "\0\0\0\0\0\0\0at home in Secret Street"s;
    // The notes go in as a segment right after the two bytes that open a JPEG. The segment's
    // length counts its own two bytes, hence the 2, and its upper byte is fixed at 0, so notes
    // must stay below 254 bytes. More text follows the end of the picture.
    ASSERT_TRUE(import(folder.put("photo.jpg", plain.substr(0, 2) + "\xFF\xE1\0"s + char(notes.size() + 2) + notes +
                                                   plain.substr(2) + "Secret second picture")));
    const auto [width, height] = size();
    // Two comparisons, not a template: the page has to be upright exactly for orientations above
    // 4, which turn the picture by a quarter.
    EXPECT_EQ(width<height, orientation> 4);
    EXPECT_EQ(colorAt(page, isRight ? width - 5 : 5, isTop ? height - 5 : 5) & 0xF0F0F0, 0u) << int(orientation);
    // The picture is still a JPEG, yet neither the notes nor what followed its end may be left in
    // the stored data.
    EXPECT_TRUE(image().getDict().getKey("/Filter").isNameAndEquals("/DCTDecode"));
    EXPECT_EQ(viewer::storedData(image()).find("Secret"), std::string::npos);
    ++orientation;
  }
}

TEST_F(PicturesTest, ofAPageComesOnlyWhatItDraws) {
  // Objects are numbered in the order they are added, which the references below rely on: 4 is the
  // page's content, 5 the form it draws, and 6 one that is merely listed in the inherited
  // resources, as a form and as a pattern.
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Kids [3 0 R] /Count 1 /Resources << /XObject << /Used 5 0 R /Other 6 0 R >> /Pattern << /Tiles "
      "6 0 R >> >> >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [10 10 110 60] /Rotate 90 /Contents 4 0 R "
      "/AA << /O << /S /JavaScript /JS (secret) >> >> >>");
  text.addStream("", "/Used Do");
  text.addStream("/Subtype /Form /BBox [0 0 200 200] /Resources << >>", "1 0 0 rg 10 10 20 20 re f");
  text.addStream("/Subtype /Form /BBox [0 0 200 200] /Resources << >>", "% secret of another page");
  ASSERT_TRUE(import(folder.put("page.pdf", text.file(1))));
  // The box is 100 by 50 and does not start at 0, 0; the quarter turn makes it 50 by 100. The red
  // square fills 20 by 20 units at its lower left corner, which the turn brings to the upper left,
  // so 10, 90 is the square's middle.
  EXPECT_EQ(size(), std::pair(50, 100));
  EXPECT_EQ(colorAt(page, 10, 90), 0xFF0000u);
  EXPECT_EQ(savedBytes().find("secret"), std::string::npos);
}

TEST_F(PicturesTest, whatCannotBeUsedGetsOneAlertWithTheReason) {
  using namespace std::string_literals;
  const std::string forbidden = folder.put("forbidden.pdf", stampFileOf("", {{"a"}}));
  // The empty user password lets the file open without a question, while copying stays forbidden.
  printedBy("qpdf --encrypt '' owner 256 --extract=n -- --replace-input " + forbidden);
  const std::pair<std::string, const char*> cases[] = {
      {folder.put("text.png", "no picture"), "neither a PDF file nor a picture"},
      {folder.put("huge.gif", "GIF89a\xFF\xFF\xFF\xFF\0\0\0,\0\0\0\0\xFF\xFF\xFF\xFF\0\x02\0;"s), "65535 by 65535"},
      {forbidden, "do not allow copying"}};
  for (const auto& [file, reason] : cases) {
    // A new Person for each file, so the count below covers this import alone.
    Person person(file);
    MoxObj form;
    EXPECT_FALSE(FormsPrivateHFT::chooseImageAsForm(document.getMoxDoc(), &form, {}, nullptr));
    ASSERT_EQ(person.reasons.size(), 1u);
    EXPECT_NE(person.reasons[0].find(reason), std::string::npos) << person.reasons[0];
  }
}

TEST_F(PicturesTest, downsamplingLeaves200DotsAnInchAndNeverMoreBytes) {
  ASSERT_TRUE(import(folder.picture("photo.jpeg", 1800, 300, false)));
  // Both handles are kept because the next import replaces the page that image() looks at.
  QPDFObjectHandle photo = image();
  ASSERT_TRUE(import(folder.picture("coarse.png", 100, 100, false)));
  QPDFObjectHandle coarse = image();
  ASSERT_TRUE(import(folder.picture("signature.png", 1802, 300, true)));
  ASSERT_TRUE(PDModel::downsampleImages(document, nullptr, nullptr));
  // At 200 dots an inch, 600 pixels are 3 inches or 216 units wide, so the 1800 pixels stood at
  // 600 an inch. The coarse picture is below the limit and keeps its 100.
  EXPECT_EQ(widthOf(photo), 600);
  EXPECT_EQ(widthOf(coarse), 100);
  EXPECT_EQ(widthOf(image()), 600);
  // The soft mask is an image of its own and has to shrink along with its picture.
  EXPECT_EQ(widthOf(image().getDict().getKey("/SMask")), 600);
  EXPECT_EQ(colorAt(page, 50, 10), 0xFFFFFFu);
  EXPECT_EQ(colorAt(page, 150, 10) & 0xF0F0FF, 0x0000FFu);

  // Stripes that compress to nearly nothing, until their means are taken.
  std::string stripes;
  // Black and white in turn, one byte a pixel. Over 3 inches 701 pixels are about 234 an inch, so
  // they are due for down-sampling. Their means are uneven greys that compress worse than the
  // strict pattern, so the picture has to stay as it is.
  for (int i = 0; i < 701; ++i) stripes += i % 2 ? '\xFF' : '\0';
  QPDFObjectHandle entries = image().getDict();
  // The entries have to fit the new data: one row of 701 grey pixels without a mask.
  entries.removeKey("/SMask");
  entries.replaceKey("/ColorSpace", QPDFObjectHandle::newName("/DeviceGray"));
  entries.replaceKey("/Width", QPDFObjectHandle::newInteger(701));
  entries.replaceKey("/Height", QPDFObjectHandle::newInteger(1));
  viewer::setStoredData(image(), viewer::encodedData(stripes, entries));
  ASSERT_TRUE(PDModel::downsampleImages(document, nullptr, nullptr));
  EXPECT_EQ(widthOf(image()), 701);
}

}  // namespace

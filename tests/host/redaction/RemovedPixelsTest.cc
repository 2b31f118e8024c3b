// Images in each way of storing them, as pdfimages reads them before and after.
#include <cairo.h>

#include <qpdf/Pl_DCT.hh>
#include <qpdf/Pl_String.hh>

#include "tests/host/redaction/SampleFile.h"

namespace {

// All images have 16 by 8 pixels. These two are gradients, written without loss by OpenJPEG.
constexpr int kWidth = 16, kHeight = 8;
// Kept as hex digits, so the samples name ASCIIHexDecode before JPXDecode.
constexpr char kGreyJPEG2000[] =
    "ff4fff510029000000000010000000080000000000000000000000100000000800000000000000000001070101ff52000c00000001000104"
    "040001ff5c00074040484850ff640005000178ff90000a00000000005a0001ff93df8100121dd78fa8bd0f4bbd19cfa99f1db6de5e1e156f"
    "4ec432e8799d41f6791cff7fcfc02e1f506c7e010034b7b12fa962ed33fcbcc733de175a4495b9e4e1c8cba2a534419430d2115e7bffd9";
constexpr char kColorJPEG2000[] =
    "ff4fff51002f000000000010000000080000000000000000000000100000000800000000000000000003070101070101070101ff52000c00"
    "000001010104040001ff5c00074040484850ff640005000178ff90000a0000000000990001ff93cfb47810dc21de58b5b3c5601bc6a06f0e"
    "1189df134836ff4d8e5a351df1e39866cfb444153cdd0e6223ed1886ccb31252a116e47fdf80f800a284ebf217c9df7c67da354500b57b43"
    "74157365e05630271c7f5264d8afc03a1c0f90540090369c7f0384935d639f525962cf17d68883a0f9c30000d48b8f2cafc0f90241f38600"
    "369c9f3f00d48b8f2cafffd9";

// Gives 0, 37, 74, 111, 148, 185, 23 and so on: neighbours differ, the row repeats after 199
// bytes, and no value exceeds 198.
std::string noise(size_t count) {
  std::string bytes;
  for (size_t i = 0; i < count; ++i) bytes += char(i * 37 % 199);
  return bytes;
}

// Any count of components other than 3 is written as CMYK. The result is complete only after
// finish(), which flushes the encoder into the string.
std::string jpeg(unsigned width = kWidth, unsigned height = kHeight, int components = 3) {
  std::string result;
  Pl_String end("jpeg", nullptr, result);
  Pl_DCT encoder("jpeg", &end, width, height, components, components == 3 ? JCS_RGB : JCS_CMYK);
  encoder.writeString(noise(width * height * unsigned(components)));
  encoder.finish();
  return result;
}

// Group 4: in the first row 4 white pixels, 8 black ones and 4 white ones; then seven rows like it.
const std::string kFax("\x36\x2F\xFF\xFF\xF8\x00\x80\x08", 8);

// One page that is one region, coded as a fax.
std::string jbig2() {
  // Four bytes with the highest first, of which just the last is filled, so it holds for values up
  // to 255.
  const auto number = [](size_t value) { return std::string(3, '\0') + char(value); };
  // The lengths are given with the strings because these contain zero bytes, at which a plain
  // literal would end.
  const auto segment = [&](size_t index, char type, const std::string& data) {
    return number(index) + type + std::string("\0\1", 2) + number(data.size()) + data;
  };
  // Serves both segments: the last two numbers are the resolution in the page's data and the
  // position in the region's.
  const std::string size = number(kWidth) + number(kHeight) + number(0) + number(0);
  return segment(0, 48, size + std::string(3, '\0')) + segment(1, 38, size + std::string("\0\1", 2) + kFax);
}

// Compares images pixel by pixel before and after a removal. fileWith() places one image on a
// page, pixelsOf() lets pdfimages extract it with its mask, and expectBlank() takes a rule that
// says which pixels the mark touches. With the default matrix a pixel is 10 points wide and high:
// column x begins at 70 + 10x, and row y begins at 140 - 10y and runs downwards.
class RemovedPixels : public SampleTest {
 protected:
  std::string fileWith(const std::string& image, const std::string& matrix = "160 0 0 80 70 60") {
    return write(
        Sample{matrix + " cm /I Do", "/XObject << /I 10 0 R >>", {"/Subtype /Image /Width 16 /Height 8 " + image}}
            .bytes());
  }
  // For the image and for its mask.
  std::vector<std::vector<uint32_t>> pixelsOf(const std::string& path) {
    printedBy("pdfimages -png " + path + " " + path);
    std::vector<std::vector<uint32_t>> images;
    for (const char* number : {"-000.png", "-001.png"}) {
      cairo_surface_t* picture = cairo_image_surface_create_from_png((path + number).c_str());
      // A file that does not exist gives a surface without data. An image that has no mask
      // therefore yields one entry, not two.
      if (const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(picture)))
        images.emplace_back(pixels, pixels + kWidth * kHeight);
      cairo_surface_destroy(picture);
    }
    return images;
  }
  // Expects one value for the pixels that the test names, and no change of the others.
  void expectBlank(const std::string& before, const std::string& after, bool (*isTouched)(int x, int y)) {
    const auto old = pixelsOf(before), now = pixelsOf(after);
    ASSERT_EQ(old.size(), now.size());
    // With no images the loop below would check nothing and the test would pass.
    ASSERT_FALSE(old.empty());
    for (size_t image = 0; image < old.size(); ++image) {
      std::set<uint32_t> oldValues, values;
      for (size_t i = 0; i < old[image].size(); ++i) {
        if (isTouched(int(i) % kWidth, int(i) / kWidth)) {
          oldValues.insert(old[image][i]);
          values.insert(now[image][i]);
        } else {
          EXPECT_EQ(now[image][i], old[image][i]) << "pixel " << i << " of image " << image;
        }
      }
      // The touched pixels must have differed before; otherwise a single value afterwards would
      // show nothing.
      EXPECT_GT(oldValues.size(), 1u);
      EXPECT_EQ(values.size(), 1u);
    }
  }
};

TEST_F(RemovedPixels, thoseThatARegionTouchesGetOneValueAndTheOthersStay) {
  const std::string grey = "/ColorSpace /DeviceGray /BitsPerComponent ",
                    rgb = "/ColorSpace /DeviceRGB /BitsPerComponent 8 ";
  // The noise fills the 128 pixels exactly: 3 bytes each make 384, 2 bits each make 32, and four
  // inks of 4 bits make 256.
  const struct {
    std::string image;
    int bits;
  } cases[] = {
      {rgb + "|" + noise(384), 8},
      {grey + "16|" + noise(256), 16},
      {grey + "2 /Decode [1 0]|" + noise(32), 2},
      {"/ColorSpace /DeviceCMYK /BitsPerComponent 4|" + noise(256), 4},
      {"/ColorSpace [/Indexed /DeviceRGB 3 <102030 405060 708090 a0b0c0>] /BitsPerComponent 2|" + noise(32), 2},
      {"/ImageMask true|" + noise(16), 1},
      {rgb + "/Filter /DCTDecode /DecodeParms << /ColorTransform 1 >>|" + jpeg(), 8},
      {grey + "1 /Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 16 /Rows 8 >>|" + kFax, 1},
      {"/ImageMask true /Decode [1 0] /Filter /CCITTFaxDecode /DecodeParms << /K -1 /Columns 16 /BlackIs1 true >>|" +
           kFax,
       1},
      {grey + "1 /Filter /JBIG2Decode|" + jbig2(), 1},
      {grey + "8 /Filter [/ASCIIHexDecode /JPXDecode]|" + kGreyJPEG2000, 8},
      {std::string("/Filter [/ASCIIHexDecode /JPXDecode]|") + kColorJPEG2000, 8},
  };
  for (const auto& [image, bits] : cases) {
    SCOPED_TRACE(image.substr(0, image.find('|')));
    // Pixels that are touched in part count too. The region begins at (101 - 70) / 10 = 3.1 and
    // ends at 13, so columns 3 to 12 go. From the top it reaches from 2.1 to 4.9, which takes rows
    // 2 to 4.
    const std::string before = fileWith(image), after = redacted(before, {regionAt(101, 91, 200, 119)});
    expectBlank(before, after, [](int x, int y) { return x >= 3 && x < 13 && y >= 2 && y < 5; });
    EXPECT_EQ(pictureOf(after).at(150, 105), 255);
    // Skips the two header lines and prints the bits per component and the encoding. The depth
    // must be kept, and "image" means that none of the special codings is left.
    const std::string list = printedBy("pdfimages -list " + after + " 2>/dev/null | awk 'NR == 3 { print $8, $9 }'");
    EXPECT_EQ(list, std::to_string(bits) + " image\n");
  }
}

// A scan stays as small as it was.
TEST_F(RemovedPixels, aJPEGKeepsItsOtherBlocksToTheBit) {
  constexpr int kSide = 160;
  const auto samplesOf = [](const std::string& path) {
    // Takes the samples from the end of the file, so the length of the PPM header does not matter.
    const std::string pixels = printedBy("pdfimages " + path + " " + path + " && cat " + path + "-000.ppm");
    return pixels.substr(pixels.size() - size_t(kSide * kSide * 3));
  };
  // The third case turns the inks round, so white needs the opposite samples there. A fixed value
  // for blank would come out dark in one of the two CMYK cases.
  for (const std::string colors : {"/DeviceRGB", "/DeviceCMYK", "/DeviceCMYK /Decode [1 0 1 0 1 0 1 0]"}) {
    SCOPED_TRACE(colors);
    const std::string data = jpeg(kSide, kSide, colors == "/DeviceRGB" ? 3 : 4);
    const std::string before = write(Sample{
        "160 0 0 160 70 20 cm /I Do",
        "/XObject << /I 10 0 R >>",
        {"/Subtype /Image /Width 160 /Height 160 /BitsPerComponent 8 /Filter /DCTDecode /ColorSpace " + colors + "|" +
         data}}.bytes());
    const std::string after = redacted(before, {regionAt(100, 90, 150, 120)});  // x 30 to 80, y 60 to 90
    const std::string old = samplesOf(before), now = samplesOf(after);
    int changed = 0, dark = 0;
    for (int i = 0; i < kSide * kSide * 3; ++i) {
      const int x = i / 3 % kSide, y = i / 3 / kSide;
      const bool isFar = x < 30 - 17 || x >= 80 + 17 || y < 60 - 17 || y >= 90 + 17;  // colours come in blocks of 16
      changed += isFar && old[size_t(i)] != now[size_t(i)];
      // Looks 4 pixels inside the region, as the coding with loss may blur its edge. The noise has
      // no value above 198, so in the RGB case pixels that were left would mostly fall below 200.
      dark += x >= 34 && x < 76 && y >= 64 && y < 86 && uint8_t(now[size_t(i)]) < 200;
    }
    EXPECT_EQ(changed, 0);
    EXPECT_EQ(dark, 0);
    EXPECT_EQ(printedBy("pdfimages -list " + after + " | awk 'NR == 3 { print $9 }'"), "jpeg\n");
    EXPECT_EQ(pictureOf(after).at(125, 105), 255);
  }
}

TEST_F(RemovedPixels, masksLoseThemToo) {
  // Object 11 is a soft mask and 12 a stencil; both are in the file each time, but the image
  // refers to one of them.
  for (const std::string mask : {"/SMask 11 0 R", "/Mask 12 0 R"}) {
    const std::string size = "/Subtype /Image /Width 16 /Height 8 ",
                      grey = size + "/ColorSpace /DeviceGray /BitsPerComponent 8 ";
    const std::string before =
        write(Sample{"160 0 0 80 70 60 cm /I Do",
                     "/XObject << /I 10 0 R >>",
                     {grey + mask + "|" + noise(128), grey + "|" + noise(128), size + "/ImageMask true|" + noise(16)}}
                  .bytes());
    // Without a second picture expectBlank() would compare just the image and say nothing about
    // its mask.
    ASSERT_EQ(pixelsOf(before).size(), 2u);
    expectBlank(before, redacted(before), [](int x, int y) { return x >= 3 && x < 13 && y >= 2 && y < 5; });
  }
}

TEST_F(RemovedPixels, followATurnedImageAndASlantedRegion) {
  const std::string image = "/ColorSpace /DeviceGray /BitsPerComponent 8|" + noise(128);
  // A quarter turn: column x now lies at height 20 + 10x and row y at 50 + 10y from the left. A
  // mark from 100 to 200 across and 90 to 120 up therefore takes columns 7 to 9 and rows from 5
  // on.
  const std::string turned = fileWith(image, "0 160 -80 0 130 20");
  expectBlank(turned, redacted(turned), [](int x, int y) { return x >= 7 && x < 10 && y >= 5; });

  // A triangle: one point lies inside, and they come in no order.
  PDRedactionRegion region = kUsualRegion;
  const auto point = [](double x, double y) { return HSFixedPoint{viewer::toFixed(x), viewer::toFixed(y)}; };
  // Measured in pixels from the upper left corner of the image, the points are (0, 3.5), (.5, .5),
  // (3.5, 0) and (0, 0). The long side is the line x + y = 3.5, so a pixel is touched when its
  // nearest corner has a sum of 3 or less. A bounding box would wrongly take (3, 3) as well.
  region.quad = {point(70, 105), point(75, 135), point(105, 140), point(70, 140)};
  const std::string upright = fileWith(image);
  expectBlank(upright, redacted(upright, {region}), [](int x, int y) { return x + y <= 3; });
}

}  // namespace

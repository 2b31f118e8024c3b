/*
 * Turns picture files into PDF forms of stamp size. formOfPictureFile reads the picture with
 * gdk-pixbuf, then embeds either the stripped JPEG data as it is or, for other pictures, the
 * decoded pixels with a soft mask for transparency. The image fills a unit square, so one matrix
 * carries it to its size in points and turns it upright. formOfStampSize then moves the resulting
 * box to the origin and shrinks it if its longer side is above the limit.
 */
#include "host/forms/PictureFile.h"

#include <fstream>
#include <qpdf/QPDFMatrix.hh>

#include "host/core/Errors.h"
#include "host/pdf/objects/StreamData.h"
#include "host/view/page/PageFiles.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

constexpr int64_t kMostPixels = 120'000'000;
// The first is in dots per inch, for pictures that name no resolution; the second is in points,
// 216 / 72 = 3 inches.
constexpr double kUsualResolution = 96, kLongestSide = 216;

// --- JPEG --------------------------------------------------------------------------------------------------

struct BareJPEG {
  std::string bytes;
  // Remains 0 until a frame header that can be used has been seen, which makes bareJPEG refuse the
  // file at its end.
  int components = 0;
};

// Keeps only those segments of a JPEG file that are needed to decode it: nothing about the camera or the place, no
// comment, no thumbnail. Answers none for what is no JPEG of the kind that every PDF reader takes.
std::optional<BareJPEG> bareJPEG(const std::string& file) {
  constexpr uint8_t kBaseline = 0xC0, kProgressive = 0xC2, kFirstRestart = 0xD0, kEnd = 0xD9, kScan = 0xDA,
                    kFirstNote = 0xE0, kColorTransform = 0xEE;
  if (!file.starts_with("\xFF\xD8")) return {};
  // Past the end of the file this gives 0, which is no marker, so a file that was cut short ends
  // the loop without reading out of bounds.
  const auto byte = [&](size_t at) { return at < file.size() ? uint8_t(file[at]) : uint8_t(0); };
  const auto isMarker = [&](size_t at) {
    // Within compressed data FF 00 stands for a plain FF byte, and FF D0 to FF D7 are restart
    // marks; neither begins a new segment. The mask F8 covers those eight values.
    return byte(at) == 0xFF && byte(at + 1) && (byte(at + 1) & 0xF8) != kFirstRestart;
  };
  BareJPEG bare{"\xFF\xD8"};
  for (size_t at = 2; isMarker(at);) {
    const uint8_t kind = byte(at + 1);
    if (kind == 0xFF) {  // padding
      ++at;
      continue;
    }
    if (kind == kEnd) {
      bare.bytes += "\xFF\xD9";
      // Four components are refused here, so such a picture is embedded from its decoded pixels.
      // Bytes after the end mark are dropped.
      return bare.components == 1 || bare.components == 3 ? std::optional(bare) : std::nullopt;
    }
    // The stored length counts its own two bytes but not the marker: a length of 16 puts the end
    // at at + 18.
    size_t end = at + 2 + size_t(byte(at + 2) << 8 | byte(at + 3));
    while (kind == kScan && end < file.size() && !isMarker(end)) ++end;
    // In a frame header the byte after the length is the number of bits per sample; height and
    // width take the next four, then comes the number of components, at + 9.
    if (kind >= kBaseline && kind <= kProgressive && byte(at + 4) == 8) bare.components = byte(at + 9);
    // Of the segments from E0 upwards only EE stays, as it tells a decoder how the colours are
    // coded; without it they could come out wrong.
    if (kind < kFirstNote || kind == kColorTransform) bare.bytes += file.substr(at, end - at);
    at = end;
  }
  return {};
}

// --- Images ------------------------------------------------------------------------------------------------

Object newImage(QPDF& target, const GdkPixbuf* picture, int components, const char* filter, std::string data) {
  Object image = target.newStream();
  image.replaceDict(
      Object::newDictionary({{"/Type", Object::newName("/XObject")},
                             {"/Subtype", Object::newName("/Image")},
                             {"/Width", Object::newInteger(gdk_pixbuf_get_width(picture))},
                             {"/Height", Object::newInteger(gdk_pixbuf_get_height(picture))},
                             {"/ColorSpace", Object::newName(components == 1 ? "/DeviceGray" : "/DeviceRGB")},
                             {"/BitsPerComponent", Object::newInteger(8)},
                             {"/Filter", Object::newName(filter)}}));
  // JPEG data is stored as it stands, while pixels are compressed here. The dictionary has to be
  // in place before, because encodedData is given it.
  setStoredData(image, std::string_view(filter) == "/DCTDecode" ? data : encodedData(std::move(data), image.getDict()));
  return image;
}

Object imageOfPixels(const GdkPixbuf* picture, QPDF& target) {
  const int channels = gdk_pixbuf_get_n_channels(picture);
  const size_t count = size_t(gdk_pixbuf_get_width(picture)) * size_t(gdk_pixbuf_get_height(picture));
  std::string colors, alpha;
  colors.reserve(3 * count);
  for (int y = 0; y < gdk_pixbuf_get_height(picture); ++y) {
    // Each row starts from the row stride, since rows may end with padding bytes that are not part
    // of the picture.
    const char* pixel = reinterpret_cast<const char*>(gdk_pixbuf_read_pixels(picture)) +
                        size_t(y) * size_t(gdk_pixbuf_get_rowstride(picture));
    for (int x = gdk_pixbuf_get_width(picture); x > 0; --x, pixel += channels) {
      colors.append(pixel, 3);
      if (channels == 4) alpha += pixel[3];
    }
  }
  Object image = newImage(target, picture, 3, "/FlateDecode", std::move(colors));
  // A mask is added only if some pixel is not fully opaque. Without a fourth channel alpha is
  // empty, the search finds nothing, and no mask is made either.
  if (alpha.find_first_not_of('\xFF') != alpha.npos)
    image.getDict().replaceKey("/SMask", newImage(target, picture, 1, "/FlateDecode", std::move(alpha)));
  return image;
}

double optionOf(GdkPixbuf* picture, const char* name, double fallback) {
  const char* const text = gdk_pixbuf_get_option(picture, name);
  const double value = text ? g_ascii_strtod(text, nullptr) : 0;
  // A missing option, text that is no number, zero and negative values all lead to the fallback.
  return value > 0 ? value : fallback;
}

// Cameras store the picture as it fell on the sensor, and say in a number from 1 to 8 how to turn and mirror it.
QPDFMatrix uprightMatrix(GdkPixbuf* picture) {
  // These turn about the origin and so push the unit square to negative coordinates: the third
  // maps it to -1..0 both ways. The box given to formOfStampSize brings it back.
  static const QPDFMatrix kTurns[] = {{1, 0, 0, 1, 0, 0},  {-1, 0, 0, 1, 0, 0},  {-1, 0, 0, -1, 0, 0},
                                      {1, 0, 0, -1, 0, 0}, {0, -1, -1, 0, 0, 0}, {0, -1, 1, 0, 0, 0},
                                      {0, 1, 1, 0, 0, 0},  {0, 1, -1, 0, 0, 0}};
  const double orientation = optionOf(picture, "orientation", 1);
  return kTurns[orientation >= 1 && orientation <= 8 ? size_t(orientation) - 1 : 0];
}

Object newForm(QPDF& target, Object drawn, const QPDFMatrix& matrix, double width, double height) {
  Object form = target.newStream("q " + matrix.unparse() + " cm /Picture Do Q\n");
  form.replaceDict(Object::newDictionary(
      {{"/Type", Object::newName("/XObject")},
       {"/Subtype", Object::newName("/Form")},
       {"/BBox", Object::newArray(Object::Rectangle(0, 0, width, height))},
       {"/Resources", Object::newDictionary({{"/XObject", Object::newDictionary({{"/Picture", drawn}})}})}}));
  return form;
}

// The matrix leads to that box; the form has the box at its origin, and smaller if need be.
Object formOfStampSize(QPDF& target, Object drawn, const QPDFMatrix& matrix, const Object::Rectangle& box) {
  const double width = box.urx - box.llx, height = box.ury - box.lly;
  // Shrinks but does not enlarge: 2250 by 1500 points get a scale of 0.096 and become 216 by 144.
  const double scale = std::min(1.0, kLongestSide / std::max(width, height));
  QPDFMatrix placed(scale, 0, 0, scale, -scale * box.llx, -scale * box.lly);
  // The given matrix acts on the drawn object first, then the scale and the shift to the origin.
  placed.concat(matrix);
  return newForm(target, drawn, placed, scale * width, scale * height);
}

}  // namespace

OwnedPixbuf readPicture(const std::string& path, int fitInto) {
  int width = 0, height = 0;
  if (!g_file_test(path.c_str(), G_FILE_TEST_IS_REGULAR) || !gdk_pixbuf_get_file_info(path.c_str(), &width, &height))
    raise(kErrorBadParameter, "It is neither a PDF file nor a picture of a kind that the viewer can read.");
  // The size comes from the header, so a huge picture is refused before it is decoded. The product
  // is formed in 64 bits: 70,000 by 70,000 would overflow an int.
  if (int64_t{width} * height > kMostPixels)
    raise(
        kErrorBadParameter,
        ("The picture is too large: " + std::to_string(width) + " by " + std::to_string(height) + " pixels.").c_str());
  GError* error = nullptr;
  // Small pictures are read as they are, because reading at a size would also enlarge them.
  OwnedPixbuf picture(fitInto > 0 && std::max(width, height) > fitInto
                          ? gdk_pixbuf_new_from_file_at_size(path.c_str(), fitInto, fitInto, &error)
                          : gdk_pixbuf_new_from_file(path.c_str(), &error));
  // Copies the message before the error that owns it is freed.
  const std::string reason = error ? error->message : "The picture is damaged.";
  g_clear_error(&error);
  if (!picture) raise(kErrorBadParameter, reason.c_str());
  return picture;
}

Object formOfPictureFile(const std::string& path, QPDF& target) {
  const OwnedPixbuf picture = readPicture(path);
  std::ifstream file(path, std::ios::binary);
  const std::optional<BareJPEG> jpeg =
      file.peek() == 0xFF ? bareJPEG({std::istreambuf_iterator(file), {}}) : std::nullopt;
  const Object image = jpeg ? newImage(target, picture.get(), jpeg->components, "/DCTDecode", jpeg->bytes)
                            : imageOfPixels(picture.get(), target);
  QPDFMatrix matrix = uprightMatrix(picture.get());
  // The scaling acts before the turn, so the stored width goes with x-dpi. At 96 dpi 3000 by 2000
  // pixels are 2250 by 1500 points; with orientation 6 the box becomes 1500 wide and 2250 high.
  matrix.scale(gdk_pixbuf_get_width(picture.get()) * 72 / optionOf(picture.get(), "x-dpi", kUsualResolution),
               gdk_pixbuf_get_height(picture.get()) * 72 / optionOf(picture.get(), "y-dpi", kUsualResolution));
  return formOfStampSize(target, image, matrix, matrix.transformRectangle({0, 0, 1, 1}));
}

Object formOfStampSize(Object form, QPDF& target) { return formOfStampSize(target, form, {}, shownBox(form)); }

}  // namespace viewer

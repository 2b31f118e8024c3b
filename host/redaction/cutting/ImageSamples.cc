/*
 * Decodes an image into packed samples, overwrites chosen pixels and stores the result as a new
 * Flate image. The constructor reads layout and colour space, decodes, and only then picks the
 * blank value, because decoding may turn the image into RGB. Most formats are unpacked by their
 * filters; JPEG 2000, fax, JBIG2 and JPEG with decode parameters are drawn by poppler instead.
 * JPEG decoding and drawing run in a separate process, whose early end leads to a refusal here.
 * `takeAsOpacity` has to come before the first `blank`, and `stored` after the last.
 */
#include "host/redaction/cutting/ImageSamples.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <qpdf/Pl_Flate.hh>
#include <qpdf/QPDF.hh>
#include <span>

#include "host/content/Content.h"
#include "host/core/Refusal.h"
#include "host/pdf/objects/StreamData.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer::content {
namespace {

// Only these entries reach a new image, so whatever else the original's dictionary holds stays
// behind. /Filter and /DecodeParms are left out on purpose, since they describe the old data.
constexpr const char* kEntriesOfPainting[] = {"/Width",       "/Height",    "/ColorSpace", "/BitsPerComponent",
                                              "/Decode",      "/ImageMask", "/Intent",     "/Interpolate",
                                              "/Mask",        "/SMask",     "/Matte",      "/OC",
                                              "/StructParent"};
constexpr char kUndecodable[] = "A picture under a mark cannot be decoded.";
constexpr char kTooLarge[] = "A picture under a mark is too large.";
// `kMostBytes` limits the unpacked samples to 400 MiB. One step of effort stands for 64 bytes, or
// for 64 pixels when an image is drawn.
constexpr size_t kMostBytes = size_t(400) << 20, kMostDrawnPixels = 150'000'000, kBytesOfStep = 64;

struct ColorSpace {
  size_t components = 0;  // 0: not known
  double white = 1;       // of each component
  bool isSure = false;    // a profile, a function or a table may make any colour of that
  bool isIndexed = false;
};

// White is 1 where components are light and 0 where they are ink, as in /DeviceCMYK, /Separation
// and /DeviceN. For /Indexed, 0 is just the first entry of the table, whatever its colour. An
// /ICCBased space with an /N other than 1, 3 or 4 counts as unknown.
ColorSpace colorSpaceOf(const Object& space) {
  std::vector<Object> items = itemsOf(space);
  const std::string family = !items.empty() && items[0].isName() ? items[0].getName() : "";
  const Object detail = items.size() > 1 ? items[1] : Object::newNull();
  if (family == "/DeviceGray") return {1, 1, true};
  if (family == "/DeviceRGB") return {3, 1, true};
  if (family == "/DeviceCMYK") return {4, 0, true};
  if (family == "/CalGray") return {1, 1};
  if (family == "/CalRGB" || family == "/Lab") return {3, 1};
  if (family == "/Separation") return {1, 0};
  if (family == "/DeviceN") return {itemsOf(detail).size(), 0};
  if (family == "/Indexed") return {1, 0, false, true};
  const double count = family == "/ICCBased" ? numberEntry(detail, "/N", 0) : 0;
  return count == 4 ? ColorSpace{4, 0} : count == 1 || count == 3 ? ColorSpace{size_t(count), 1} : ColorSpace();
}

// Filters are listed in the order of decoding, so the last one yields the samples: [/ASCII85Decode
// /DCTDecode] gives /DCTDecode.
std::string lastFilterOf(const Object& image) {
  std::vector<Object> filters = itemsOf(entry(image, "/Filter"));
  return !filters.empty() && filters.back().isName() ? filters.back().getName() : "";
}

bool isStencil(const Object& image) {
  Object flag = entry(image, "/ImageMask");
  return flag.isBool() && flag.getBoolValue();
}

// Poppler tells of damage only in its log. There it also says that JPEG 2000 comes without its usual wrapping,
// or names its colour space only inside.
void endAtDamage(const gchar*, GLogLevelFlags, const gchar* message, gpointer) {
  for (const char* harmless :
       {"first box must be", "Unable to read header", "as JP2, trying", "expected name or array"})
    if (std::strstr(message, harmless)) return;
  // Any other message ends the process, so that a half-decoded picture is not taken for a whole
  // one.
  std::_Exit(1);
}

// The image alone on a page, as poppler decodes it: a byte for each of red, green and blue, or one for grey.
// For a process of its own.
std::string drawnPixels(Object image, const ImageSize& size) {
  // The handler holds for the whole process and may end it, which is why this function must not
  // run in the main one.
  g_log_set_default_handler(&endAtDamage, nullptr);
  QPDF& pdf = *image.getOwningQPDF();
  Object page = Object::parse("<< /MediaBox [0 0 100 100] /Resources << /XObject << >> >> >>");
  page.getKey("/Resources").getKey("/XObject").replaceKey("/I", image);
  page.replaceKey("/Contents", pdf.newStream("100 0 0 100 0 0 cm /I Do"));
  const std::string file = pageFileWithAllLayers(page);
  const OpenPageFile opened(file);
  const Owned<cairo_surface_t, &cairo_surface_destroy> surface(opened.page() ? poppler_page_get_image(opened.page(), 0)
                                                                             : nullptr);
  // Spans are counted in the size that the dictionary gives, so pixels of another size would be
  // blanked in the wrong place.
  if (!surface || size_t(cairo_image_surface_get_width(surface.get())) != size.width ||
      size_t(cairo_image_surface_get_height(surface.get())) != size.height)
    refuse(kUndecodable);
  cairo_surface_flush(surface.get());
  const auto rowAt = [&, stride = size_t(cairo_image_surface_get_stride(surface.get()))](size_t row) {
    return std::span(reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface.get()) + row * stride),
                     size.width);
  };
  const bool isGrey = hasName(image, "/ColorSpace", "/DeviceGray");
  std::string pixels(size.width * size.height * (isGrey ? 1 : 3), 0);
  char* next = pixels.data();
  for (size_t row = 0; row < size.height; ++row) {
    for (const uint32_t pixel : rowAt(row)) {
      if (pixel >> 24 != 0xFF) refuse(kUndecodable);  // nothing was drawn there
      // A pixel is 0xFFRRGGBB, so shifts of 16, 8 and 0 give red, green and blue. In grey all
      // three are equal, and the lowest byte will do.
      for (int shift = isGrey ? 0 : 16; shift >= 0; shift -= 8) *next++ = char(pixel >> shift);
    }
  }
  return pixels;
}

// Packs greys from 128 up as 1 and the others as 0, leftmost pixel in the highest bit. Each row
// begins on a new byte: with a width of 10 it takes 2 bytes, and pixel 9 is bit 0x40 of the
// second.
std::string inSingleBits(const std::string& greys, const ImageSize& size) {
  const size_t rowLength = (size.width + 7) / 8;
  std::string bits(rowLength * size.height, 0);
  const char* grey = greys.data();
  char* row = bits.data();
  for (size_t y = 0; y < size.height; ++y, row += rowLength)
    for (size_t x = 0; x < size.width; ++x)
      if (*grey++ & 0x80) row[x / 8] = char(row[x / 8] | 0x80 >> x % 8);
  return bits;
}

}  // namespace

ImageSize ImageSize::of(const Object& image) {
  constexpr double kLongestSide = 1 << 20;
  const double width = numberEntry(image, "/Width", 0), height = numberEntry(image, "/Height", 0);
  if (width < 1 || height < 1) refuse(kUndecodable);
  // With sides of at most 2^20, products of width and height stay far from overflowing 64 bits.
  if (width > kLongestSide || height > kLongestSide) refuse(kTooLarge);
  return {size_t(width), size_t(height)};
}

ImageSamples::ImageSamples(const Object& image, Effort& effort)
    : entries_(Object::newDictionary()), size_(ImageSize::of(image)) {
  for (const char* key : kEntriesOfPainting) entries_.replaceKey(key, entry(image, key));
  // A stencil has no colour space and keeps the defaults of one component and one bit.
  if (!isStencil(image)) {
    components_ = colorSpaceOf(entry(image, "/ColorSpace")).components;
    bits_ = size_t(std::clamp(numberEntry(image, "/BitsPerComponent", 0), 0.0, 32.0));
  }
  decode(image, effort);
  // Read from `entries_`, not from the image, since drawing may have replaced the space by
  // /DeviceRGB. In a stencil a decoded 1 leaves the paper alone, so 1 counts as white.
  const ColorSpace space = isStencil(image) ? ColorSpace{1, 1, true} : colorSpaceOf(entries_.getKey("/ColorSpace"));
  // `chooseBlank` has to stand first: behind a false `isSure` it would not run, and `blank_` would
  // stay empty.
  hasWhiteBlanks_ = chooseBlank(space.white) && space.isSure;
}

void ImageSamples::decode(const Object& image, Effort& effort) {
  const std::string filter = lastFilterOf(image);
  // Comes before the checks, because a JPEG 2000 image may leave its colour space and depth out of
  // the dictionary.
  if (filter == "/JPXDecode") return decodeByDrawing(image, effort);
  constexpr size_t kMostComponents = 32;
  // Leaves depths of 1, 2, 4, 8 and 16 bits. Together with the longest side this keeps the length
  // below within 2^46 bytes, so it cannot overflow before it is compared.
  if (components_ == 0 || components_ > kMostComponents || bits_ > 16 || !std::has_single_bit(bits_))
    refuse(kUndecodable);
  const size_t length = rowLength() * size_.height;
  if (length > kMostBytes) refuse(kTooLarge);
  effort.spend(length / kBytesOfStep);

  const bool isJPEG = filter == "/DCTDecode" || filter == "/DCT";
  const bool hasOwnWayWithColors =
      isJPEG && std::ranges::any_of(itemsOf(entry(image, "/DecodeParms")), [](Object one) { return !one.isNull(); });
  if (filter == "/CCITTFaxDecode" || filter == "/CCF" || filter == "/JBIG2Decode" || hasOwnWayWithColors)
    return decodeByDrawing(image, effort);

  const auto samples = [&] {
    std::optional<std::string> data = soundData(image, 2 * length + (size_t(1) << 16));
    // Surplus bytes are tolerated and cut off. In a JPEG image another length means that the
    // dictionary is wrong about its components, for example grey for RGB data of three times the
    // length.
    if (!data || data->size() < length || (isJPEG && data->size() != length)) refuse(kUndecodable);
    data->resize(length);
    return std::move(*data);
  };
  if (!isJPEG) return void(data_ = samples());
  // The header of a JPEG image may claim another size than its dictionary, so it is decoded in a process of its own.
  std::optional<std::string> data = effort.separately([&] {
    // libjpeg takes its memory limit from this variable. Set in the separate process, it does not
    // affect the main one.
    setenv("JPEGMEM", "1500M", true);
    return samples();
  });
  if (!data) refuse(kUndecodable);
  data_ = std::move(*data);
}

// The samples themselves come through where they can be passed off as grey or RGB. Others become RGB.
void ImageSamples::decodeByDrawing(const Object& image, Effort& effort) {
  if (size_.width * size_.height > kMostDrawnPixels) refuse(kTooLarge);
  // Such an image carries its opacity inside its own data, which would be lost in the drawn
  // pixels.
  if (numberEntry(image, "/SMaskInData", 0) != 0) refuse(kUndecodable);
  effort.spend(size_.width * size_.height / kBytesOfStep);
  const bool isJPEG2000 = lastFilterOf(image) == "/JPXDecode";
  const bool isIndexed = colorSpaceOf(entry(image, "/ColorSpace")).isIndexed;
  const bool keepsSpace = (components_ == 1 || components_ == 3) && !(isJPEG2000 && isIndexed);
  const bool staysOneBit = keepsSpace && components_ == 1 && bits_ == 1;
  // The ranges of a colour key are compared with the stored samples and would mean nothing after a
  // change to RGB.
  if (!keepsSpace && entry(image, "/Mask").isArray()) refuse(kUndecodable);

  std::optional<std::string> data = effort.separately([&] {
    // These changes are made in the separate process, so the document's image keeps its entries.
    Object plain = entriesOf(image);
    for (const char* key : {"/Mask", "/SMask", "/OC", "/Interpolate", "/ImageMask"}) plain.removeKey(key);
    plain.replaceKey("/Subtype", Object::newName("/Image"));
    // Without /Decode and under a plain device space the numbers come out unconverted. The real
    // space and /Decode stay in `entries_` and take effect when the new image is painted.
    if (keepsSpace) {
      plain.removeKey("/Decode");
      plain.replaceKey("/ColorSpace", Object::newName(components_ == 1 ? "/DeviceGray" : "/DeviceRGB"));
      plain.replaceKey("/BitsPerComponent", Object::newInteger(isJPEG2000 ? 8 : int(bits_)));
    }
    const std::string pixels = drawnPixels(image, size_);
    return staysOneBit ? inSingleBits(pixels, size_) : pixels;
  });
  if (!data) refuse(kUndecodable);
  data_ = std::move(*data);
  // The drawn colours already have /Decode applied, so keeping it would apply it twice.
  if (!keepsSpace) {
    components_ = 3;
    entries_.replaceKey("/ColorSpace", Object::newName("/DeviceRGB"));
    entries_.removeKey("/Decode");
  }
  bits_ = staysOneBit ? 1 : 8;
  entries_.replaceKey("/BitsPerComponent", Object::newInteger(int(bits_)));
}

bool ImageSamples::chooseBlank(double wanted) {
  const std::vector<double> ranges = numbersOf(entries_.getKey("/Decode"));
  const bool isTold = ranges.size() == 2 * components_;
  bool isExact = true;
  blank_.clear();
  // Takes for each component the end of its range that is nearer to the wanted value. For white in
  // grey, the default range gives set bits and /Decode [1 0] gives cleared ones, both exact. With
  // [0 0.9] the bits are set too, but 0.9 is not exact.
  for (size_t i = 0; i < components_; ++i) {
    const double low = isTold ? ranges[2 * i] : 0, high = isTold ? ranges[2 * i + 1] : 1;
    blank_.push_back(std::abs(high - wanted) < std::abs(low - wanted));
    isExact = isExact && (blank_.back() ? high : low) == wanted;
  }
  return isExact;
}

// Leaves `hasWhiteBlanks_` as it was, which then says nothing about the opacity.
void ImageSamples::takeAsOpacity() { chooseBlank(0); }

// `end` is the first pixel that stays. Nothing is checked here: the span must lie within the
// image.
void ImageSamples::blank(size_t row, size_t begin, size_t end) {
  char* const bytes = data_.data() + row * rowLength();
  for (size_t sample = begin * components_; sample < end * components_; ++sample) {
    const bool isSet = blank_[sample % components_];
    const size_t bit = sample * bits_;
    if (bits_ >= 8) {
      std::memset(bytes + bit / 8, isSet ? 0xFF : 0, bits_ / 8);
    } else {
      // Depths of 1, 2 and 4 bits never cross a byte. A 2-bit sample at bit 4 gets the mask 0x0C,
      // and its neighbours keep their bits.
      const unsigned mask = ((1u << bits_) - 1) << (8 - bits_ - bit % 8);
      bytes[bit / 8] = char(isSet ? uint8_t(bytes[bit / 8]) | mask : uint8_t(bytes[bit / 8]) & ~mask);
    }
  }
}

Object ImageSamples::stored(QPDF& pdf) const {
  constexpr size_t kLarge = size_t(4) << 20;
  constexpr int kFastest = 1, kUsual = -1;
  Object filter = Object::newDictionary({{"/Filter", Object::newName("/FlateDecode")}});
  // The level is a setting of the whole class, so it is put back to the usual one afterwards.
  Pl_Flate::setCompressionLevel(data_.size() > kLarge ? kFastest : kUsual);
  const std::string data = encodedData(data_, filter);
  Pl_Flate::setCompressionLevel(kUsual);
  return storedImage(entries_, data, "/FlateDecode", pdf);
}

// `data` must already be encoded with `filter`. `entries` may be an image or a bare dictionary.
Object storedImage(const Object& entries, const std::string& data, const std::string& filter, QPDF& pdf) {
  Object image = pdf.newStream(), own = image.getDict();
  for (const char* key : kEntriesOfPainting) own.replaceKey(key, entry(entries, key));
  own.replaceKey("/Type", Object::newName("/XObject"));
  own.replaceKey("/Subtype", Object::newName("/Image"));
  own.replaceKey("/Filter", Object::newName(filter));
  setStoredData(image, data);
  return image;
}

}  // namespace viewer::content

// Gives the pictures of a document no more dots than paper can show.
#include <qpdf/Pl_DCT.hh>
#include <qpdf/Pl_String.hh>

#include "host/api/Pictures.h"
#include "host/content/PageImages.h"
#include "host/core/Errors.h"
#include "host/forms/FormsStart.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

// 200 dots for an inch of 72 points, about 2.78 for each point.
constexpr double kDotsForPoint = 200.0 / 72;

struct Size {
  size_t width = 0, height = 0;
  friend bool operator==(const Size&, const Size&) = default;
};

// The samples of an image, as its stream has them.
struct Raster {
  Size size;
  size_t components = 1, bits = 8;
  std::string data;

  // Each row starts on a new byte: 10 dots of 3 components with 1 bit are 30 bits, which take 4
  // bytes.
  size_t rowBytes() const { return (size.width * components * bits + 7) / 8; }

  unsigned at(size_t x, size_t y, size_t component) const {
    const size_t bit = (x * components + component) * bits;
    const auto* const byte = reinterpret_cast<const uint8_t*>(data.data()) + y * rowBytes() + bit / 8;
    // Samples of 16 bits have the high byte first. Smaller ones are counted from the top of the
    // byte: with 4 bits, the second sample starts at bit 4, is shifted by 0 and masked with 15.
    // Widths that are powers of two never cross a byte.
    return bits == 16 ? unsigned(byte[0] << 8 | byte[1]) : byte[0] >> (8 - bits - bit % 8) & ((1u << bits) - 1);
  }
  void put(size_t x, size_t y, size_t component, unsigned value) {  // once for each
    // The value is joined to the bits that are there, so the data must be zero beforehand; a
    // second value for the same place would mix with the first.
    const size_t bit = (x * components + component) * bits;
    char* byte = data.data() + y * rowBytes() + bit / 8;
    if (bits == 16) *byte++ = char(value >> 8);
    *byte = char(*byte | value << (bits == 16 ? 0 : 8 - bits - bit % 8));
  }
};

size_t numberIn(Object dictionary, const char* key, size_t fallback = 0) {
  Object value = dictionary.getKey(key);
  // Negative numbers become 0 and large ones 1048576, which keeps the products of sizes reckoned
  // from them within 64 bits.
  return value.isInteger() ? size_t(std::clamp<long long>(value.getIntValue(), 0, 1 << 20)) : fallback;
}

Size sizeOf(Object image) { return {numberIn(image.getDict(), "/Width"), numberIn(image.getDict(), "/Height")}; }

// A colour space is a bare name or an array that begins with one. Without either the answer is
// empty, and componentsOf then counts one component, as suits a stencil mask.
std::string familyOf(Object space) {
  Object name = space.isArray() ? space.getArrayItem(0) : space;
  return name.isName() ? name.getName() : "";
}

size_t componentsOf(Object space) {
  const std::string family = familyOf(space);
  Object detail = space.isArray() ? space.getArrayItem(1) : Object::newNull();
  // A profile without /N gives 0, which rasterOf turns down.
  if (family == "/ICCBased" && detail.isStream()) return numberIn(detail.getDict(), "/N");
  if (family == "/DeviceN" && detail.isArray()) return size_t(detail.getArrayNItems());
  return family == "/DeviceCMYK" ? 4 : family == "/DeviceRGB" || family == "/CalRGB" || family == "/Lab" ? 3 : 1;
}

// Answers nothing for what cannot be read, such as JPEG 2000 or a fax.
std::optional<Raster> rasterOf(Object image) {
  Object entries = image.getDict();
  // One bit is assumed where none is given, since stencil masks may leave the entry out.
  Raster raster{
      sizeOf(image), componentsOf(entries.getKey("/ColorSpace")), numberIn(entries, "/BitsPerComponent", 1), {}};
  // Odd sample sizes are refused before anything is decoded. Zero bits fail too, having no single
  // bit set. Data may be longer than the rows need but not shorter, because at() does not check
  // its place.
  if (!std::has_single_bit(raster.bits) || raster.bits > 16 || raster.components == 0 || raster.components > 32 ||
      !shielded([&] { raster.data = decodedData(image); }) ||
      raster.data.size() < raster.rowBytes() * raster.size.height)
    return {};
  return raster;
}

// Each new dot is the mean of those that it covers; of what is transparent by the weights, the colour does not count.
Raster averaged(const Raster& from, Size size, const Raster* weights, bool canMix) {
  // The new size must not exceed the old one in either direction, and the weights must have the
  // size of the old picture, as they are read at the same column and row.
  Raster to{size, from.components, from.bits, {}};
  // Fills with zeros, which put() relies on and which remain for dots of no weight.
  to.data.resize(to.rowBytes() * size.height);
  // The old dots that one new dot covers, the end not included. From 10 to 4 the ranges are 0 to
  // 2, 2 to 5, 5 to 7 and 7 to 10, without gap or overlap. Where values cannot be mixed, the first
  // dot alone is taken: the mean of palette entries 2 and 8 would be entry 5, an unrelated colour.
  const auto span = [canMix](size_t index, size_t old, size_t now) {
    const size_t first = index * old / now;
    return std::pair(first, canMix ? (index + 1) * old / now : first + 1);
  };
  std::vector<uint64_t> sums(from.components);
  for (size_t y = 0; y < size.height; ++y)
    for (size_t x = 0; x < size.width; ++x) {
      std::ranges::fill(sums, 0);
      uint64_t total = 0;
      for (auto [row, bottom] = span(y, from.size.height, size.height); row < bottom; ++row)
        for (auto [column, right] = span(x, from.size.width, size.width); column < right; ++column) {
          // A dot of 200 with weight 255 beside one of 0 with weight 0 gives 200, not 100.
          const uint64_t weight = weights ? weights->at(column, row, 0) : 1;
          total += weight;
          for (size_t i = 0; i < sums.size(); ++i) sums[i] += weight * from.at(column, row, i);
        }
      // Adding half the total rounds to the nearest: a sum of 5 over 2 gives 3. When all weights
      // are 0 there is nothing to divide by, and the dot stays zero.
      for (size_t i = 0; total > 0 && i < sums.size(); ++i) to.put(x, y, i, unsigned((sums[i] + total / 2) / total));
    }
  return to;
}

// Takes samples of 8 bits in one or three components; shrink checks this before calling.
std::string asJPEG(const Raster& raster) {
  std::string bytes;
  Pl_String end("picture", nullptr, bytes);
  Pl_DCT encoder("picture", &end, JDIMENSION(raster.size.width), JDIMENSION(raster.size.height), int(raster.components),
                 raster.components == 1 ? JCS_GRAYSCALE : JCS_RGB);
  encoder.writeString(raster.data);
  // Pushes what the encoder still holds into bytes, which would otherwise lack its end.
  encoder.finish();
  return bytes;
}

void shrink(Object image, Size needed, ObjectStore& store) {
  Object entries = image.getDict(), mask = entries.getKey("/SMask");
  // Each side is limited by itself, so a picture never grows, not even in one direction.
  const Size old = sizeOf(image), size{std::min(old.width, needed.width), std::min(old.height, needed.height)};
  const std::optional<Raster> raster = size == old ? std::nullopt : rasterOf(image);
  if (!raster) return;
  // A mask of another size has no dot for each dot of the picture and cannot weigh it.
  const std::optional<Raster> weights = mask.isStream() && sizeOf(mask) == old ? rasterOf(mask) : std::nullopt;
  // An array under /Mask names ranges of values that are transparent, and a mean could fall into
  // or out of them.
  const bool canMix = familyOf(entries.getKey("/ColorSpace")) != "/Indexed" && !entries.getKey("/Mask").isArray();
  const Raster smaller = averaged(*raster, size, weights ? &*weights : nullptr, canMix);

  // A picture becomes a JPEG again just when it was one and its samples fit; all others are stored
  // without loss.
  const bool isPhoto = entries.getKey("/Filter").isOrHasName("/DCTDecode") && canMix && !weights && smaller.bits == 8 &&
                       (smaller.components == 1 || smaller.components == 3);
  const Object filter = Object::newName(isPhoto ? "/DCTDecode" : "/FlateDecode");
  const std::string data =
      isPhoto ? asJPEG(smaller) : encodedData(smaller.data, Object::newDictionary({{"/Filter", filter}}));
  // Decided before the image is touched, so one that would not take less room keeps its data and
  // its size alike.
  if (int64_t(data.size()) >= storedLength(image)) return;
  image.replaceStreamData(data, filter, Object::newNull());
  // Parameters of the old encoding would make the new data unreadable.
  entries.removeKey("/DecodeParms");
  // Colour space and bits stay as they are, since averaging keeps both.
  entries.replaceKey("/Width", Object::newInteger(int64_t(size.width)));
  entries.replaceKey("/Height", Object::newInteger(int64_t(size.height)));
  store.changed(image);
}

// Gathers the needs of all pages before it shrinks anything, because a picture may be shown small
// on one page and large on another.
bool downsampleImages(PDDoc handle, void*, void*) {
  Document& document = documentOf(handle);
  // At the largest size at which each is shown. A picture comes before its mask, by which its colours are weighed.
  std::map<std::pair<bool, QPDFObjGen>, Size> needs;
  const auto note = [&](const Object& image, const QPDFMatrix& matrix, bool isMask) {
    const auto dots = [](double points) {
      // A width of 72 points needs 200 dots. The 0.01 keeps a tiny rounding error from making that
      // 201, and the lower bound leaves at least one dot.
      return size_t(std::clamp(std::ceil(points * kDotsForPoint - 0.01), 1.0, 1e6));
    };
    Size& size = needs[{isMask, image.getObjGen()}];
    // The matrix places a square of side 1, so these lengths are its sides in points, for turned
    // pictures too: a of 0 and b of 72 still give 72.
    size = {std::max(size.width, dots(std::hypot(matrix.a, matrix.b))),
            std::max(size.height, dots(std::hypot(matrix.c, matrix.d)))};
  };
  // When a failure ends this midway, pictures already shrunk stay so.
  return shielded([&] {
    PageList& pages = document.part<PageList>();
    for (int32_t number = 0; number < pages.count(); ++number)
      forEachImage(pages.at(number), [&](Object image, const QPDFMatrix& matrix) {
        Object soft = image.getDict().getKey("/SMask"), hard = image.getDict().getKey("/Mask");
        if (soft.isStream() && soft.getDict().hasKey("/Matte")) return;  // the two must keep one size
        note(image, matrix, false);
        // A mask covers the same area as its picture and so needs as many dots. A /Mask that is an
        // array of colours is passed over.
        for (Object mask : {soft, hard})
          if (mask.isStream()) note(mask, matrix, true);
      });
    // The key sorts false before true, so every picture is done while its mask still has the old
    // size. Once shrunk, the mask would no longer match and the weights would be lost.
    for (const auto& [image, size] : needs) shrink(document.pdf().getObject(image.second), size, document.store());
  });
}

}  // namespace

void provideDownsampling() { gPDModelHFT->provide<PDModel::downsampleImages, &downsampleImages>(); }

}  // namespace viewer

// Pixels as images in PDF documents, and appearances as pages.
#include <algorithm>
#include <string>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"

namespace {

// Turns raw samples from a stream into image XObjects, and a finished form into a page. The image
// creators check the size with countPixels before they read a sample, and imageOf then writes the
// entries that describe the samples. Pixels with alpha are taken apart into colours and a soft
// mask. The layered creator repeats this on one stream and stacks the images in a CLayout, so each
// image begins where the last read stopped.
constinit const CLazyAtom Height_K{"Height"};

constinit const CLazyAtom BitsPerComponent_K("BitsPerComponent"), SMask_K("SMask"), Width_K("Width");

constexpr int32_t kBytesInRGB = 3, kBytesInARGB = 4;

// Raises for images whose data could not be counted.
int32_t countPixels(int32_t width, int32_t height, int32_t bytesInPixel) {
  if (width <= 0 || height <= 0) raiseHostError(kErrorBadParameter);
  // Dividing keeps the test itself from overflowing, and the line above keeps zero out of the
  // divisor. With 4 bytes in a pixel and a height of 20000 the widest image allowed is 26843, so
  // the callers' products with bytesInPixel fit into int32_t.
  if (width > INT32_MAX / bytesInPixel / height) raiseHostError(kErrorNoMemory);
  return width * height;
}

MoxObj imageOf(MoxObj stream, int32_t width, int32_t height, HSAtom colorSpace) {
  const MoxObj entries = Mox::streamDictionary(stream);
  PIMoxPutName(entries, Subtype_K, Image_K);
  PIMoxPutInteger(entries, Width_K, width);
  PIMoxPutInteger(entries, Height_K, height);
  PIMoxPutName(entries, ColorSpace_K, colorSpace);
  PIMoxPutInteger(entries, BitsPerComponent_K, 8);
  return stream;
}

// Shorter when the stream ends. Grows as data come: what the size says may not be true.
std::string read(HSStream stream, std::size_t size) {
  constexpr std::size_t kBlock = 1 << 20;
  std::string data;
  while (data.size() < size) {
    const std::size_t start = data.size(), wanted = std::min(size - start, kBlock);
    data.resize(start + wanted);
    const int32_t count = HavrSupport::readStream(data.data() + start, 1, int32_t(wanted), stream);
    // Cuts off what the read did not fill. A short count does not end the loop; zero or a negative
    // count does.
    data.resize(start + std::size_t(std::max(count, 0)));
    if (count <= 0) break;
  }
  return data;
}

}  // namespace

MoxObj CLayout::createRGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels) {
  const int32_t length = countPixels(width, height, kBytesInRGB) * kBytesInRGB;
  return imageOf(MoxStreamNew(document, pixels, length), width, height, DeviceRGB_K);
}

MoxObj CLayout::createGrayImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels) {
  const int32_t length = countPixels(width, height, kBytesInRGB);  // no larger than coloured ones
  return imageOf(MoxStreamNew(document, pixels, length), width, height, DeviceGray_K);
}

MoxObj CLayout::createARGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels) {
  const std::size_t count = std::size_t(countPixels(width, height, kBytesInARGB));
  const std::string data = read(pixels, count * kBytesInARGB);
  // Too few bytes for a whole image give the null object, which is also what ends the loop of
  // createLayeredARGBImageXObject.
  if (data.size() < count * kBytesInARGB) return MoxObj();

  std::string alpha(count, 0), colors(count * kBytesInRGB, 0);
  for (std::size_t i = 0; i < count; ++i) {
    // Alpha comes first in each pixel: for i = 2, byte 8 goes to alpha[2] and bytes 9 to 11 go to
    // colors[6] to colors[8].
    alpha[i] = data[i * kBytesInARGB];
    std::copy_n(&data[i * kBytesInARGB + 1], kBytesInRGB, &colors[i * kBytesInRGB]);
  }
  const MoxObj image = imageOf(MoxStreamNew(document, colors, 0), width, height, DeviceRGB_K);
  if (alpha.find_first_not_of('\xFF') != alpha.npos) {
    const MoxObj mask = imageOf(MoxStreamNew(document, alpha, 0), width, height, DeviceGray_K);
    Mox::putEntry(Mox::streamDictionary(image), SMask_K, mask);
  }
  return image;
}

MoxObj CLayout::createLayeredARGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels) {
  CLayout layers;
  guarded([&] {
    while (const MoxObj image = createARGBImageXObject(document, width, height, pixels)) {
      // The name comes from the number of XObjects added so far, so it has to be made before the
      // image is added. Later layers are painted over earlier ones.
      const HSAtom name = layers.generateResourceName(XObject_K, "Layer");
      layers.addXObjectResource(name, kNoAtom, image);
      layers.doForm(name, false);
    }
  });
  // An image fills the unit square, so that is the box of the whole stack, and doForm need not
  // work it out.
  layers.setBBox(HFFixedRectSet(0, 0, kFixedOne, kFixedOne));
  return layers.createStream(document);
}

PDPage CLayout::createPDPageFromMoxApp(PDDoc pdDocument, int32_t after, MoxObj form) {
  const MoxObj entries = Mox::streamDictionary(form);
  const HSFixedRect box = PIMoxGetRect(entries, BBox_K);
  const PDPage page = PDModel::newPage(pdDocument, after, &box);
  if (!page) return page;
  const MoxObj dictionary = PDModel::pageObject(page);
  const MoxDoc document = Mox::documentOfObject(dictionary);
  const HostStream content(Mox::openStream(form, kMoxStreamDecoded));
  Mox::putEntry(dictionary, Contents_K, MoxStreamNew(document, content.get()));
  // The form may belong to another document than the page, so its resources are copied into that
  // of the page.
  Mox::putEntry(dictionary, Resources_K, Mox::copyObject(Mox::entryValue(entries, Resources_K), document, true));
  PDModel::notifyPageContentsChanged(page);
  return page;
}

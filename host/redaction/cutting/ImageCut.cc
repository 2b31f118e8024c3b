/*
 * Turns regions of a page into runs of pixels and makes a copy of an image with those pixels
 * blanked. The constructor takes the image and its stream masks as layers and works out spans for
 * each in its own pixel grid, as a mask may have another resolution. `make` then goes through the
 * layers: `cutJPEG` is tried for the image itself, and `ImageSamples` does the rest. The image
 * must stay the first layer, since the masks are hung onto its copy. `imageOfInline` builds an
 * image object from inline data, with short keys written out.
 */
#include "host/redaction/cutting/ImageCut.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <qpdf/QPDF.hh>

#include "host/content/Content.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer::content {
namespace {

// Answers from where to where a convex polygon reaches between two heights.
Box partBetween(const Polygon& polygon, double low, double high) {
  Box part;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Point from = polygon[i], to = polygon[(i + 1) % polygon.size()];
    if (low <= from.y && from.y <= high) part.add(from);
    // In a convex shape the outermost points of the band are corners inside it or places where an
    // edge crosses its limits. A level edge never passes the test, so nothing is divided by zero.
    // The edge from (0, 0) to (4, 2) crosses height 1 at (2, 1).
    for (const double height : {low, high})
      if ((from.y < height) != (to.y < height)) part.add(from + (height - from.y) / (to.y - from.y) * (to - from));
  }
  return part;
}

// Goes into arrays too, so [/I /RGB 255 ...] becomes [/Indexed /DeviceRGB 255 ...]. A name found
// neither in the table nor in the resources stays as it is.
Object spelledOut(Object value, const Object& resources) {
  static const std::map<std::string, std::string> kShortNames = {
      {"/G", "/DeviceGray"}, {"/RGB", "/DeviceRGB"}, {"/CMYK", "/DeviceCMYK"}, {"/I", "/Indexed"}};
  if (value.isArray()) {
    std::vector<Object> items = value.getArrayAsVector();
    for (Object& item : items) item = spelledOut(item, resources);
    return Object::newArray(items);
  }
  if (!value.isName()) return value;
  if (const auto name = kShortNames.find(value.getName()); name != kShortNames.end())
    return Object::newName(name->second);
  Object named = entry(entry(resources, "/ColorSpace"), value.getName());
  return named.isNull() ? value : named;
}

}  // namespace

ImageCut::ImageCut(const Object& image, const Matrix& fromPage, const SomeRegions& regions, Effort& effort)
    : layers_{{"", image, {}}} {
  for (const char* key : {"/SMask", "/Mask"})
    if (entry(image, key).isStream()) layers_.push_back({key, entry(image, key), {}});
  for (Layer& layer : layers_) {
    const ImageSize size = ImageSize::of(layer.image);
    effort.spend(size.height * regions.size() / 4);
    if (size.width * size.height > 1) layer.spans = spansOf(size, fromPage, regions);
  }
}

std::vector<PixelSpan> ImageCut::spansOf(const ImageSize& size, const Matrix& fromPage, const SomeRegions& regions) {
  const double width = double(size.width), height = double(size.height);
  // The unit square has y upwards, but row 0 is at the top: with 10 rows, y = 1 leads to 0 and y =
  // 0 to 10.
  const Matrix toPixels = Matrix(width, 0, 0, -height, 0, height) * fromPage;
  // A region that ends where a pixel does, as far as its numbers can say so, does not touch the next one.
  const double rounding = std::min(1e-4 * largestScaleOf(toPixels), 0.01);
  // With a rounding of 0.01, a stretch from 4.995 to 8.005 covers pixels 5 to 7. Without it,
  // pixels 4 and 8 would go as well.
  const auto first = [&](double place, double count) {
    return size_t(std::clamp(std::floor(place + rounding), 0.0, count));
  };
  const auto behind = [&](double place, double count) {
    return size_t(std::clamp(std::ceil(place - rounding), 0.0, count));
  };
  std::vector<PixelSpan> spans;
  for (const Region* region : regions) {
    Polygon corners = region->corners();
    for (Point& corner : corners) corner = toPixels * corner;
    const Box box = Box::around(corners);
    // Rows grow downwards, so the box's lower bound gives the first row. However thin the region,
    // at least one row is looked at.
    const size_t top = first(box.bottom, height), bottom = std::max(behind(box.top, height), top + 1);
    for (size_t row = top; row < std::min(bottom, size.height); ++row) {
      const Box part = partBetween(corners, double(row), double(row + 1));
      if (part.isEmpty() || part.right <= 0 || part.left >= width) continue;
      const size_t begin = first(part.left, width - 1);
      spans.push_back({row, begin, std::max(behind(part.right, width), begin + 1)});
    }
  }
  return spans;
}

bool ImageCut::isEmpty() const {
  return std::ranges::all_of(layers_, [](const Layer& layer) { return layer.spans.empty(); });
}

// The images themselves are not part of it, so it can only tell apart cuts of one and the same
// image.
std::string ImageCut::signature() const {
  std::string signature;
  for (const Layer& layer : layers_)
    (signature += layer.key)
        .append(reinterpret_cast<const char*>(layer.spans.data()), layer.spans.size() * sizeof(PixelSpan));
  return signature;
}

ImageCut::Copy ImageCut::make(QPDF& pdf, Effort& effort) const {
  Copy copy{{}, true};
  for (const Layer& layer : layers_) {
    // Masks do not go this way: `cutJPEG` puts white where pixels went, while a soft mask needs
    // zero opacity there.
    if (layer.key.empty())
      if (const auto data = cutJPEG(layer.image, layer.spans, effort)) {
        copy = {storedImage(layer.image, *data, "/DCTDecode", pdf), false};
        continue;
      }
    ImageSamples samples(layer.image, effort);
    if (layer.key == "/SMask") samples.takeAsOpacity();
    for (const auto& [row, begin, end] : layer.spans) samples.blank(row, begin, end);
    Object stored = samples.stored(pdf);
    if (layer.key.empty()) {
      // Smoothing may mix neighbouring colours into blank pixels, so a smoothed copy does not
      // count as blank.
      Object isSmoothed = entry(stored, "/Interpolate");
      copy = {stored,
              !layer.spans.empty() && samples.hasWhiteBlanks() && !(isSmoothed.isBool() && isSmoothed.getBoolValue())};
    } else {
      for (const char* key : {"/SMask", "/Mask"}) stored.getDict().removeKey(key);  // a mask has none that shows
      copy.image.getDict().replaceKey(layer.key, stored);
    }
  }
  return copy;
}

Object imageOfInline(Object entries, const std::string& data, const Object& resources, QPDF& pdf) {
  static const std::map<std::string, std::string> kShortKeys = {
      {"/W", "/Width"},        {"/H", "/Height"},     {"/BPC", "/BitsPerComponent"},
      {"/CS", "/ColorSpace"},  {"/D", "/Decode"},     {"/F", "/Filter"},
      {"/DP", "/DecodeParms"}, {"/IM", "/ImageMask"}, {"/I", "/Interpolate"}};
  Object image = pdf.newStream();
  for (const auto& [key, value] : Object::parse(&pdf, textOf(entries)).getDictAsMap()) {
    const auto longKey = kShortKeys.find(key);
    const std::string& name = longKey == kShortKeys.end() ? key : longKey->second;
    // Where both forms of a key are present the long one wins: /W 10 with /Width 20 gives 20.
    if (name == key || !entries.hasKey(name))
      image.getDict().replaceKey(name, name == "/ColorSpace" ? spelledOut(value, resources) : value);
  }
  setStoredData(image, data);
  return image;
}

}  // namespace viewer::content

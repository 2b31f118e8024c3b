#include "host/pdf/annotations/RoomForDrawings.h"

#include <algorithm>

#include "host/api/viewer/LongDrawings.h"
#include "host/pdf/objects/Rectangles.h"

namespace viewer {
namespace {

constexpr size_t kOrdinary = 1'000;     // numbers, for which there is always room
constexpr size_t kMostOfOne = 200'000;  // it is drawn in one go, while the window waits
constexpr size_t kAlwaysThere = 2'000'000;
constexpr size_t kBytesOfNumber = 2;  // in a compressed file; in others it takes more

size_t lengthOf(QPDFObjectHandle value) { return value.isArray() ? size_t(value.getArrayNItems()) : 0; }

// Most annotations have none of these entries, and qpdf makes an object for each that it does not find.
size_t lengthOf(QPDFObjectHandle dictionary, const std::string& key) {
  return dictionary.hasKey(key) ? lengthOf(dictionary.getKey(key)) : 0;
}

// Answers how many numbers the annotation is drawn from. Beyond the most that one may have, the count stops.
size_t countNumbers(QPDFObjectHandle annotation) {
  static const std::string kQuads = "/QuadPoints", kVertices = "/Vertices", kStrokes = "/InkList";
  size_t count = lengthOf(annotation, kQuads) + lengthOf(annotation, kVertices);
  const size_t strokeCount = lengthOf(annotation, kStrokes);
  if (strokeCount == 0) return count;
  QPDFObjectHandle strokes = annotation.getKey(kStrokes);
  for (size_t i = 0; i < strokeCount && count <= kMostOfOne; ++i) count += 1 + lengthOf(strokes.getArrayItem(int(i)));
  return count;
}

}  // namespace

RoomForDrawings::RoomForDrawings(Document& document)
    : left_(kAlwaysThere + document.baseFile().size() / kBytesOfNumber) {}

bool RoomForDrawings::has(PDAnnot annotation) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  if (isSaturated(annotationRectOf(annotation))) return false;
  const size_t count = countNumbers(dictionary);
  if (count <= kOrdinary || drawn_.contains(annotation)) return true;
  if (count > std::min(kMostOfOne, left_)) {
    if (!dictionary.hasKey("/AP") && !std::exchange(hidesAny_, true)) isNewlyFull_ = true;
    return false;
  }
  left_ -= count;
  drawn_.insert(annotation);
  return true;
}

void RoomForDrawings::make(PDAnnot annotation) {
  if (countNumbers(annotationDictionary(annotation)) > kOrdinary) drawn_.insert(annotation);
}

void provideRoomForDrawings() {
  gPDModelHFT->provide<PDModel::hasRoomForDrawing, [](PDAnnot annotation) {
    Document* const document = ObjectStore::of(dictionaryOf(annotation)).document();
    return !document || document->part<RoomForDrawings>().has(annotation);
  }>();
  gPDModelHFT->provide<PDModel::makeRoomForDrawing, [](PDAnnot annotation) {
    if (Document* const document = ObjectStore::of(dictionaryOf(annotation)).document())
      document->part<RoomForDrawings>().make(annotation);
  }>();
}

}  // namespace viewer

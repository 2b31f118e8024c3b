/*
 * Turns a page, or its annotations alone, into a form XObject of the target document. The page
 * makers all pass through formOrNull to formOf, which checks permission, picks a box, copies the
 * resources, joins the contents with any flattened annotations, and wraps the text in a stream
 * whose matrix puts the page upright around the origin. HFPDFormFromAnnots shares the choice and
 * flattening of annotations but keeps the page's coordinates. HFCreateWrapperContents undoes the
 * upright matrix to lay a form back on its page, and HFPDFormMakeStampAppearance alters the matrix
 * of a finished form.
 */
#include "plugin/appearance/layout/HFPDFormFromPage.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "host/api/Core.h"
#include "host/api/CoreTool.h"
#include "host/api/DigSigPrivHFT.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/api/Pictures.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Redaction.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/MoxStream.h"
#include "plugin/appearance/objects/PDFSyntax.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/appearance/objects/PKStream.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

// 8.5 by 11 inches at 72 units to the inch, for a page dictionary that yields no crop box.
constexpr HSFixedRect kLetterPaper = HFFixedRectSet(0, 0, 612 * kFixedOne, 792 * kFixedOne);

using Annotations = std::vector<PDAnnot>;

Annotations annotationsToFlatten(PDPage page, bool ignoreLayer) {
  Annotations annotations;
  for (int32_t i = 0, count = PDModel::countAnnotations(page); i < count; ++i) {
    const PDAnnot annotation = PDModel::annotationAt(page, i);
    if (ShouldFlattenAnnot(page, annotation, ignoreLayer)) annotations.push_back(annotation);
  }
  return annotations;
}

// The crop box, with room for annotations that reach beyond it.
HSFixedRect boxAround(PDPage page, const Annotations& annotations) {
  HSFixedRect box, mediaBox;
  PDModel::pageCropBox(page, &box);
  PDModel::pageMediaBox(page, &mediaBox);
  for (const PDAnnot annotation : annotations) {
    HSFixedRect rect;
    PDModel::annotationRect(annotation, &rect);
    // The vertical axis points up, so growing the box means the larger top and the smaller bottom.
    box = {.left = std::min(box.left, rect.left),
           .top = std::max(box.top, rect.top),
           .right = std::max(box.right, rect.right),
           .bottom = std::min(box.bottom, rect.bottom)};
  }
  if (HFFixedRectEmpty(box)) return mediaBox;
  // Growth ends at the media box. If the crop box starts at 50 and the media box at 0, an
  // annotation at 20 moves the left side to 20, but one at -10 moves it only to 0.
  HFFixedRectIntersect(box, box, mediaBox);
  return box;
}

HSFixedRect boxOf(MoxObj pageDictionary) {
  const HSFixedRect box = HFMoxGetCropBox(pageDictionary);
  return box == HSFixedRect() ? kLetterPaper : box;
}

// A page is reached through the host's page object or through its dictionary alone. Without the
// page object, box and rotation are read from the dictionary and annotations cannot be flattened.
struct Source {
  PDPage page;  // may be null
  MoxObj dictionary;
};

HSFixedRect paperOf(const Source& source) {
  HSFixedRect paper = boxOf(source.dictionary);
  if (source.page) PDModel::pageMediaBox(source.page, &paper);
  return paper;
}

// The streams of page contents, which may lie in arrays, each ended by a line feed.
void appendContents(std::string& text, MoxObj contents, int depth = 0) {
  // Bounds the recursion, so that an array containing itself comes to an end. Objects that are
  // neither stream nor array add nothing, which lets callers pass a null object.
  constexpr int kDeepest = 8;
  const int32_t type = Mox::objectType(contents);
  if (type == kMoxStream) {
    text += HostStream(Mox::openStream(contents, kMoxStreamDecoded)).readToEnd();
    // Keeps the last operator of one stream from running into the first of the next.
    if (!text.ends_with('\n')) text += '\n';
  } else if (type == kMoxArray && depth < kDeepest) {
    for (int32_t i = 0, count = Mox::arrayLength(contents); i < count; ++i)
      appendContents(text, Mox::elementValue(contents, i), depth + 1);
  }
}

// The pair of q and Q keeps the white fill from becoming the colour of the page's own content.
std::string whiteBackground(const HSFixedRect& box) {
  std::string text = "q 1 g ";
  appendPDFNumbers(
      text, {box.left, box.bottom, HFFixedDifference(box.right, box.left), HFFixedDifference(box.top, box.bottom)});
  return text + "re f Q\n";
}

// What draws the annotations; the null object when nobody is there to make it.
MoxObj flattened(MoxDoc target, PDPage page, const Annotations& annotations, MoxObj resources, int32_t& count) {
  static constinit const CLazyAtom tableName("DigSigPrivHFT");
  // The calls through DigSigPrivHFT depend on this global table, so it is requested each time
  // before use and then checked.
  gDigSigPrivHFT = Core::requestTable(tableName, 1);
  if (annotations.empty() || !HavrSupport::isTableValid(gDigSigPrivHFT)) return MoxObj();
  // Set only when annotations are really handed over. An early return leaves the count alone, so
  // callers start it at zero.
  count = int32_t(annotations.size());
  return DigSigPrivHFT::flattenAnnotations(target, page, annotations.data(), count, resources);
}

// Turns the page upright, and puts the middle of the box to the origin.
HSFixedMatrix uprightMatrix(const HSFixedRect& box, int32_t rotation) {
  const HSFixedPoint middle = HFFixedRectGetMidPoint(box);
  // The shift comes before the turn, so the middle lies on the origin and the rotation leaves it
  // there. A box of 612 by 792 from the origin is first moved by -306 and -396.
  HSFixedMatrix matrix{.h = -middle.h, .v = -middle.v};
  HFFixedMatrixRotate(matrix, -rotation);
  return matrix;
}

MoxObj formOf(MoxDoc target, const Source& source, const HFPDFormOptions& options, int32_t& count) {
  const MoxDoc sourceDocument = Mox::documentOfObject(source.dictionary);
  // Asked before anything is read or copied. A refusal gives the null object without an error.
  if (!HasPermmissionToBeSourceForMoxAppearance(PDModel::documentFromObjectStore(sourceDocument))) return MoxObj();

  const bool flattens = options.flattenAnnotations && source.page;
  const Annotations annotations = flattens ? annotationsToFlatten(source.page, false) : Annotations();
  const HSFixedRect box = options.box   ? *options.box
                          : source.page ? boxAround(source.page, annotations)
                                        : boxOf(source.dictionary);

  // The resources may be inherited from a parent node. They are copied before flattening, because
  // that call gets the same dictionary and the form later uses it for both the page and its
  // annotations.
  const MoxObj resources = Mox::copyResources(PIMoxObjInheritedValue(source.dictionary, Resources_K), target);

  std::string content = options.whiteBackground ? whiteBackground(box) : "";
  // The contents may leave colours, clips or a matrix behind. The closing Q drops them, so that
  // the annotations, which follow to lie on top, start from a clean state.
  content += "q\n";
  appendContents(content, Mox::entryValue(source.dictionary, Contents_K));
  content += "Q\n";
  if (flattens) appendContents(content, flattened(target, source.page, annotations, resources, count));

  const int32_t rotation = source.page ? PDModel::pageRotation(source.page) : HFMoxGetGetRotate(source.dictionary);
  const MoxObj form = PKStreamToXObject(MoxStreamNew(target, content, 0), uprightMatrix(box, rotation), box);
  const MoxObj entries = Mox::streamDictionary(form);
  PIMoxPutName(entries, Name_K, FRM_K);
  Mox::putEntry(entries, Resources_K, resources);
  // The group governs how transparent content is blended, so the form needs its own copy in the
  // target document.
  if (const MoxObj group = PIMoxObjInheritedValue(source.dictionary, Group_K))
    Mox::putEntry(entries, Group_K, Mox::copyObject(group, target, true));
  if (const HSFixedRect paper = paperOf(source); options.dropsRest) PDModel::cropForm(form, &paper);
  return form;
}

MoxObj formOrNull(MoxDoc target, const Source& source, const HFPDFormOptions& options, int32_t* count) {
  MoxObj form;
  int32_t flattenedCount = 0;
  // Failures raised by the host end here. The count is dropped with the form, since annotations
  // may have been counted before a later step failed.
  const bool isMade = guarded([&] { form = formOf(target, source, options, flattenedCount); });
  if (count) *count = isMade ? flattenedCount : 0;
  return isMade ? form : MoxObj();
}

// Whether the annotation is drawn with its page: the handler of its subtype decides, and without one it is.
bool isDrawnWithPage(PDPage page, PDAnnot annotation) {
  PDAnnotHandler* const handler = PDModel::annotationHandler(PDModel::annotationSubtype(annotation));
  if (!handler || !handler->getInfo) return true;
  // Info from the handler must go back to that handler, provided it has a function for this; the
  // owner below does so on each return.
  const auto giveBack = [handler](PDAnnotInfo* info) {
    if (handler->deleteInfo) handler->deleteInfo(handler, info);
  };
  const std::unique_ptr<PDAnnotInfo, decltype(giveBack)> info(handler->getInfo(handler, annotation, page), giveBack);
  // Without info the annotation counts as drawn. With it, the layer must not be negative and the
  // flag for flattening must be set.
  return !info || (info->layer >= 0 && info->flags & kAnnotInfoCanFlatten);
}

}  // namespace

MoxObj HFPDFormFromMoxPage(MoxDoc target, MoxObj pageDictionary) {
  return formOrNull(target, {.page = {}, .dictionary = pageDictionary}, {}, nullptr);
}

MoxObj HFPDFormFromPage(MoxDoc target, PDPage page) { return HFPDFormFromPageEx(target, page, {}); }

MoxObj HFPDFormFromPageEx(MoxDoc target, PDPage page, const HFPDFormOptions& options, int32_t* flattened) {
  return formOrNull(target, {.page = page, .dictionary = PDModel::pageObject(page)}, options, flattened);
}

MoxObj HFPDFormFromAnnots(MoxDoc target, PDPage page, const HSFixedRect& box, bool ignoreLayer) {
  constexpr std::size_t kAtOnce = 500;  // a page may have thousands, and other windows live in between
  // All batches add to this one dictionary's form, so it is made once, before the loop, and
  // attached at the end.
  const MoxObj resources = Mox::newDictionary(target, true, 1);
  const Annotations all = annotationsToFlatten(page, ignoreLayer);
  std::string content;
  for (std::size_t at = 0; at < all.size(); at += kAtOnce) {
    // Copies up to 500: with 1200 annotations the batches hold 500, 500 and 200.
    const Annotations some(all.begin() + std::ptrdiff_t(at),
                           all.begin() + std::ptrdiff_t(std::min(at + kAtOnce, all.size())));
    int32_t count = 0;
    appendContents(content, flattened(target, page, some, resources, count));
    // Stopping raises an error instead of returning a form with half the annotations. Nothing here
    // catches it, so it reaches the caller.
    if (HavrViewUserInterface::LongWork::isToStop()) raiseHostError(kErrorGeneric);
  }
  // Also the result when there were annotations but the flattening table was not available.
  if (content.empty()) return MoxObj();
  const MoxObj form = PKStreamToXObject(MoxStreamNew(target, content), {}, box);
  Mox::putEntry(Mox::streamDictionary(form), Resources_K, resources);
  return form;
}

bool ShouldFlattenAnnot(PDPage page, PDAnnot annotation, bool ignoreLayer) {
  if (PDModel::annotationFlags(annotation) & (kAnnotHidden | kAnnotNoView)) return false;
  const MoxObj dictionary = PDModel::annotationObject(annotation);
  // Without an appearance there is nothing to draw.
  if (!Mox::hasEntry(dictionary, AP_K)) return false;
  // A reply has its text in the list only. Members of a group are drawn, and what answers a comment that is gone.
  if (Mox::hasEntry(dictionary, IRT_K) && CoreTool::repliedTo(page, annotation)) {
    const MoxObj relation = Mox::entryValue(dictionary, RT_K);
    // A missing RT, or one that is not a name, counts as a plain reply, just like R.
    if (Mox::objectType(relation) != kMoxName || Mox::nameValue(relation) == R_K) return false;
  }
  return ignoreLayer || isDrawnWithPage(page, annotation);
}

// Either permission is enough.
bool HasPermmissionToBeSourceForMoxAppearance(PDDoc document) {
  const auto isGranted = [document](PDPermissionOperation operation) {
    return PDModel::requestPermission(document, kPermDocument, operation, nullptr) == kPermGranted;
  };
  return !document || isGranted(kPermCopy) || isGranted(kPermSecurity);
}

HostBlock<char> HFCreateWrapperContents(MoxObj pageDictionary, HSAtom name) {
  HSFixedMatrix m = uprightMatrix(HFMoxGetCropBox(pageDictionary), HFMoxGetGetRotate(pageDictionary));
  // The form's own matrix moved the middle of the crop box to the origin; the inverse moves it
  // back. For an unturned page of 612 by 792 this is a shift by 306 and 396. It fits only a form
  // made around the same crop box.
  HavrSupport::invertMatrix(&m, &m);
  std::string text = "q ";
  appendPDFNumbers(text, {m.a, m.b, m.c, m.d, m.h, m.v});
  text += "cm ";
  appendPDFName(text, Core::atomText(name));
  return HostBlock<char>(copyToHostHeap(text + " Do Q"));
}

// Only the matrix entry changes; the content and BBox stay as they are.
void HFPDFormMakeStampAppearance(MoxObj form, int16_t rotation, const HSFixedMatrix& extra) {
  const MoxObj entries = Mox::streamDictionary(form);
  const HSFixedRect box = PIMoxGetRect(entries, BBox_K);
  HSFixedMatrix matrix = PIMoxGetMatrix(entries, Matrix_K);
  HFFixedMatrixRotate(matrix, -rotation);
  HavrSupport::concatMatrices(&matrix, &extra, &matrix);
  HSFixedRect turned;
  HavrSupport::transformRect(&turned, &matrix, &box);
  // The shift needs the bounds after turning. A box of 100 by 50 at the origin, with no earlier
  // matrix and turned by 90, spans -100 to 0 vertically, so it is moved up by 100.
  HFFixedMatrixTranslate(matrix, HFFixedDifference(0, turned.left), HFFixedDifference(0, turned.bottom));
  PIMoxPutMatrix(entries, Matrix_K, matrix);
}

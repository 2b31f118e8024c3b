/*
 * Checks which annotations of a page a viewer::PrintJob takes, in which order, and what it tells
 * while it is made. Three handlers give their kinds a layer, and a page with seven annotations has
 * one for each case. The listeners have to be there before the job, since its constructor sends
 * the notifications.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/Notifications.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/documents/PrintJob.h"
#include "tests/support/TextDocument.h"

using viewer::atom;

namespace {

std::string heard;

// Stamps are hit before, Ink after the page's other annotations; what lies below 0 is not shown.
PDAnnotHandler handlerFor(HSAtom (*getType)(PDAnnotHandler*), HSFixed layer) {
  // The functions capture nothing, so each handler finds its layer through owner, which points to
  // its own slot here. There is room for four calls.
  static HSFixed layers[4];
  static int count = 0;
  layers[count] = layer;
  PDAnnotHandler handler;
  handler.owner = &layers[count++];
  handler.getType = getType;
  // The info is made with new for each question and goes back through deleteInfo.
  handler.getInfo = [](PDAnnotHandler* self, PDAnnot, PDPage) {
    auto* info = new PDAnnotInfo;
    info->layer = *static_cast<HSFixed*>(self->owner);
    return info;
  };
  handler.deleteInfo = [](PDAnnotHandler*, PDAnnotInfo* info) { delete info; };
  return handler;
}

TextDocument pageOfAnnotations() {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Annots ["
      " << /Subtype /Stamp /F 4 /AP << /N 4 0 R >> >>"
      " << /Subtype /Ink /F 4 /AP << /N << /On 4 0 R >> >> /AS /On >>"
      " << /Subtype /Ink /F 4 /AP << /N /Wrong >> >>"
      " << /Subtype /Ink /F 6 /AP << /N 4 0 R >> >>"
      " << /Subtype /Square /F 4 /AP << /N 4 0 R >> >>"
      " << /Subtype /Popup /F 4 /AP << /N 4 0 R >> >>"
      " << /Subtype /Widget /F 4 /AP << /N 4 0 R >> >>] >>");
  text.addStream("/Type /XObject /Subtype /Form /BBox [0 0 1 1]", "");
  return TextDocument(text, 1);
}

}  // namespace

TEST(AnnotationHandlers, decideWhatIsPrintedAndInWhichOrder) {
  static PDAnnotHandler stamp = handlerFor([](PDAnnotHandler*) { return atom("Stamp"); }, 3 * kFixedOne);
  static PDAnnotHandler ink = handlerFor([](PDAnnotHandler*) { return atom("Ink"); }, kFixedOne / 2);
  // -1 is the smallest step below 0 in fixed point, which is enough to keep squares out.
  static PDAnnotHandler square = handlerFor([](PDAnnotHandler*) { return atom("Square"); }, -1);
  for (PDAnnotHandler* handler : {&stamp, &ink, &square}) PDModel::registerAnnotationHandler(handler);

  const TextDocument document = pageOfAnnotations();
  const TestPage page(document, 0);
  void (*inMode)(PDDoc, void*) = [](PDDoc, void*) { heard += "mode "; };
  void (*pages)(PDDoc, int32_t, int32_t, int32_t, int32_t, void*) =
      [](PDDoc, int32_t, int32_t last, int32_t, int32_t, void*) { heard += "pages" + std::to_string(last); };
  Notifications::modelDocumentWillPrintInMode.listen(nullptr, inMode, nullptr);
  Notifications::pagesWillPrint.listen(nullptr, pages, nullptr);
  heard.clear();
  viewer::PrintJob job(viewer::documentOf(document), HVDoc(), 0, -1);
  // The last page is passed on as -1, just as the job got it.
  EXPECT_EQ(heard, "mode pages-1");
  std::string order;
  for (const viewer::PrintedAnnotation& printed : job.annotationsOf(0))
    order += std::to_string(PDModel::annotationIndex(page, printed.annotation));
  // Number 3 has the hidden flag, as 6 is 4 + 2; number 4 is the square below 0 and number 5 a
  // popup. Number 2 stays although its appearance is no stream. The layers 3 and 0.5 do not change
  // the order.
  EXPECT_EQ(order, "0126") << "as in the file, which is how they lie on the screen";
  Notifications::modelDocumentWillPrintInMode.stopListening(nullptr, inMode, nullptr);
  Notifications::pagesWillPrint.stopListening(nullptr, pages, nullptr);
}

// The handlers that answer for the annotations of a subtype: model-side handlers when they are printed,
// exported or imported, viewer-side ones (HavrView::annotationHandlerOfSubtype) on a page view. Each subtype has one
// handler of each kind, the newest.
//
// Null procedures of the model-side ones are filled in here, so that the host's own code asks without tests:
//
//   if (handlerOf(annotation).willPrint(annotation)) ...
#pragma once

#include "host/api/PDModel.h"

namespace viewer {

class AnnotationHandler {
 public:
  explicit AnnotationHandler(PDAnnotHandler* record) : record_(record) {}

  // Answers the layer in which the annotation lies; below 0 it is not drawn with the page.
  HSFixed layer(PDAnnot annotation, PDPage page) const;
  bool willPrint(PDAnnot annotation) const;
  // Null stands for the annotation's own appearance. The handler may move the rectangle.
  MoxObj printAppearance(PDAnnot annotation, HSFixedRect& rect) const;
  bool hasPrintAppearances() const { return record_ && record_->getPrintAppearance; }
  bool willExport(PDAnnot source, PDAnnot copy) const;
  bool willImport(PDDoc document, PDPage page, PDAnnot annotation) const;

  PDAnnotHandler* record() const { return record_; }

 private:
  PDAnnotHandler* record_;  // may be null: nobody answers for the subtype
};

AnnotationHandler handlerOf(PDAnnot annotation);
AnnotationHandler handlerOfSubtype(HSAtom subtype);

void provideAnnotationHandlers();

}  // namespace viewer

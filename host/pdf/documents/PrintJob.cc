/*
 * Announces a print and collects the annotations that go to paper with a page. The constructor
 * sends the notices before printing and the destructor the one after it, so the job has to live as
 * long as the print. In between, annotationsOf asks each annotation's handler whether and how it
 * prints, and falls back on the appearance in the file.
 */
#include "host/pdf/documents/PrintJob.h"

#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/pages/PageExtract.h"

namespace viewer {
namespace {

// Where /N holds several states, /AS picks one: with /AS /On the stream under /On is taken.
// Without a stream in the end, the result is null.
MoxObj normalAppearance(PDAnnot annotation) {
  QPDFObjectHandle dictionary = annotationDictionary(annotation);
  QPDFObjectHandle faces = dictionary.getKey("/AP");
  QPDFObjectHandle normal = faces.isDictionary() ? faces.getKey("/N") : faces;
  QPDFObjectHandle state = dictionary.getKey("/AS");
  if (normal.isDictionary() && state.isName()) normal = normal.getKey(state.getName());
  return normal.isStream() ? ObjectStore::of(dictionaryOf(annotation)).handleOf(normal) : MoxObj();
}

// Whether a pop-up prints is up to its comment, which its handler asks.
bool isForPaper(PDAnnot annotation) {
  // The hidden flag wins over the print flag.
  const uint32_t flags = PDModel::annotationFlags(annotation);
  return !(flags & kAnnotHidden) && (flags & kAnnotPrint || subtypeOf(annotation) == atom("Popup"));
}

}  // namespace

PrintJob::PrintJob(Document& document, HVDoc shown, int32_t first, int32_t last) : document_(document), shown_(shown) {
  if (shown_) notify(Notifications::documentWillPrint, shown_);
  notify(Notifications::modelDocumentWillPrintInMode, document.handle());
  notify(Notifications::pagesWillPrint, document.handle(), first, last, 0, 0);
}

// The document on screen is held as a handle and told here even when printing ends with an
// exception.
PrintJob::~PrintJob() {
  if (shown_) notify(Notifications::documentDidPrint, shown_);
}

std::vector<PrintedAnnotation> PrintJob::annotationsOf(int32_t number) {
  const PageReference page(document_, number);
  const QPDFObjectHandle form = document_.pdf().getRoot().getKey("/AcroForm");
  std::vector<PrintedAnnotation> printed, popups;
  const AnnotationList& list = viewer::annotationsOf(page).list;
  for (int32_t index = 0; index < list.count(); ++index) {  // handlers may make pop-ups meanwhile
    const PDAnnot annotation = list.at(index);
    const AnnotationHandler handler = handlerOf(annotation);
    // The handler's willPrint is asked last, only for annotations that have a layer and are meant
    // for paper.
    if (handler.layer(annotation, page) < 0 || !isForPaper(annotation) || !handler.willPrint(annotation)) continue;
    HSFixedRect rect = annotationRectOf(annotation);
    MoxObj appearance = handler.printAppearance(annotation, rect);
    // An annotation drawn from its value keeps a null appearance here, so the stream stored in the
    // file is not used for it.
    if (!appearance && !isDrawnFromValue(annotationDictionary(annotation), form))
      appearance = normalAppearance(annotation);
    const bool isPopup = subtypeOf(annotation) == atom("Popup");
    // What its handler has not drawn does not show on the screen either.
    if (appearance || (!isPopup && !handler.hasPrintAppearances()))
      (isPopup ? popups : printed).push_back({annotation, appearance, rect});
  }
  // Both groups keep their order: note, its pop-up, highlight becomes note, highlight, pop-up.
  printed.insert(printed.end(), popups.begin(), popups.end());
  return printed;
}

}  // namespace viewer

#include "host/pdf/documents/PrintJob.h"

#include <algorithm>

#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/pdf/annotations/AnnotationHandlers.h"
#include "host/pdf/annotations/Annotations.h"

namespace viewer {
namespace {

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
  const uint32_t flags = PDModel::annotationFlags(annotation);
  return !(flags & kAnnotHidden) && (flags & kAnnotPrint || subtypeOf(annotation) == atom("Popup"));
}

}  // namespace

PrintJob::PrintJob(Document& document, HVDoc shown, int32_t first, int32_t last) : document_(document), shown_(shown) {
  if (shown_) notify(Notifications::documentWillPrint, shown_);
  notify(Notifications::modelDocumentWillPrintInMode, document.handle());
  notify(Notifications::pagesWillPrint, document.handle(), first, last, 0, 0);
}

PrintJob::~PrintJob() {
  if (shown_) notify(Notifications::documentDidPrint, shown_);
}

std::vector<PrintedAnnotation> PrintJob::annotationsOf(int32_t number) {
  const PageReference page(document_, number);
  std::vector<std::pair<HSFixed, PrintedAnnotation>> layers;
  const AnnotationList& list = viewer::annotationsOf(page).list;
  for (int32_t index = 0; index < list.count(); ++index) {  // handlers may make pop-ups meanwhile
    const PDAnnot annotation = list.at(index);
    const AnnotationHandler handler = handlerOf(annotation);
    const HSFixed layer = handler.layer(annotation, page);
    if (layer < 0 || !isForPaper(annotation) || !handler.willPrint(annotation)) continue;
    HSFixedRect rect = annotationRectOf(annotation);
    MoxObj appearance = handler.printAppearance(annotation, rect);
    if (!appearance) appearance = normalAppearance(annotation);
    if (appearance) layers.push_back({layer, {annotation, appearance, rect}});
  }
  std::ranges::stable_sort(layers, {}, [](const auto& each) { return each.first; });
  std::vector<PrintedAnnotation> sorted;
  for (const auto& [layer, annotation] : layers) sorted.push_back(annotation);
  return sorted;
}

}  // namespace viewer

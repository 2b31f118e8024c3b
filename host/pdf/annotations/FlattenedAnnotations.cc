/*
 * Turns annotations into page content: each visible appearance is copied into the target document
 * as a form under a fresh name, and the drawing instructions are joined into one new stream. The
 * caller's resources receive the forms, so stream and resources belong together.
 */
#include "host/pdf/annotations/FlattenedAnnotations.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFAnnotationObjectHelper.hh>
#include <set>
#include <span>
#include <string>

#include "host/api/DigSigPrivHFT.h"
#include "host/core/Errors.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/objects/ObjectCopier.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/SharedResources.h"
#include "host/pdf/pages/Pages.h"

namespace viewer {
namespace {

// Content that draws the present appearance of each annotation, which becomes a form among the resources.
std::string contentOf(std::span<const PDAnnot> annotations, int rotation, ObjectStore& target,
                      QPDFObjectHandle resources) {
  if (!resources.getKey("/XObject").isDictionary()) resources.replaceKey("/XObject", QPDFObjectHandle::newDictionary());
  // This handle shares the dictionary inside the resources, so forms added to it below appear
  // there.
  QPDFObjectHandle forms = resources.getKey("/XObject");
  ObjectCopier copier(target.pdf());
  copier.setChooser([&](const QPDFObjectHandle&, const std::string& key, const QPDFObjectHandle& value) {
    return key == "/Resources" ? copyResources(value, target) : QPDFObjectHandle();
  });
  // Read once before the loop; names given later cannot clash, since the number only rises. If
  // /Annot0 is taken, the first form becomes /Annot1.
  const std::set<std::string> taken = resources.getResourceNames();
  std::string content;
  int number = 0;
  for (PDAnnot handle : annotations) {
    QPDFAnnotationObjectHelper annotation(annotationDictionary(handle));
    QPDFObjectHandle appearance = annotation.getAppearanceStream("/N");
    // An annotation without a normal appearance is skipped; none is made up for it.
    if (!appearance.isStream()) continue;
    std::string name;
    do name = "/Annot" + std::to_string(number++);
    while (taken.contains(name));
    const std::string drawing = contentOfAppearance(annotation.getObjectHandle(), name, rotation);
    if (drawing.empty()) continue;  // hidden
    // Copied only after the drawing proved not to be empty, so hidden annotations leave no form
    // behind.
    forms.replaceKey(name, copier.copy(appearance));
    content += drawing;
  }
  return content;
}

}  // namespace

void provideFlattenedAnnotations() {
  gDigSigPrivHFT
      ->provide<DigSigPrivHFT::flattenAnnotations,
                [](MoxDoc handle, PDPage page, const PDAnnot* annotations, int32_t count, MoxObj resources) -> MoxObj {
                  ObjectStore& target = ObjectStore::of(handle);
                  QPDFObjectHandle names = objectOf(resources);
                  // A negative count would become an enormous span below.
                  if (count < 0 || !names.isDictionary()) raise(kErrorBadParameter);
                  const std::string content =
                      contentOf({annotations, size_t(count)}, rotationOf(pageOf(page).object), target, names);
                  // Nothing to draw gives a null object rather than an empty stream.
                  if (content.empty()) return MoxObj();
                  target.changed(resources);
                  return target.handleOf(QPDFObjectHandle::newStream(&target.pdf(), content));
                }>();
}

}  // namespace viewer

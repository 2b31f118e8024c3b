/*
 * Makes small PDF files in memory, each with just what one drawing needs: the contents of a page,
 * its annotations, or a single form. pageFile() writes all of them. A form is first wrapped as the
 * only stamp on a page of its own, so that it can be drawn the way annotations are.
 */
#include "host/view/render/PageFiles.h"

#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"
#include "host/text/EditSessions.h"

namespace viewer {
namespace {

bool hasAnnotations(QPDFObjectHandle page) {
  QPDFObjectHandle annotations = page.getKey("/Annots");
  return annotations.isArray() && annotations.getArrayNItems() > 0;
}

PageFile filePart(PDDoc handle, int number, PageParts part) {
  PageFile file;
  shielded([&] {
    Document& document = documentOf(handle);
    const QPDFObjectHandle page = document.part<PageList>().at(number);
    // The file stays null, which a drawing process takes as nothing to lay over the paper: the
    // paper alone is then the whole picture.
    if (part == PageParts::kAnnotations && !hasAnnotations(page)) return;
    const EditSession* edit = activeEdit(HavrView::documentShowing(handle));
    file = std::make_shared<const std::string>(
        pageFile(document, page, part, edit ? annotationDictionary(edit->annotation()) : QPDFObjectHandle()));
  });
  return file;
}

// A stamp that shows the form and fills the page.
QPDFObjectHandle pageWithForm(QPDFObjectHandle form, const QPDFObjectHandle::Rectangle& box) {
  // The page starts at 0 0 whatever the box: 10 20 110 70 gives 0 0 100 50. The form itself needs
  // no change, since PDF fits the transformed box of an appearance into /Rect; with equal sizes
  // that only moves it.
  const QPDFObjectHandle size =
      QPDFObjectHandle::newArray(QPDFObjectHandle::Rectangle(0, 0, box.urx - box.llx, box.ury - box.lly));
  QPDFObjectHandle appearance = QPDFObjectHandle::newDictionary({{"/N", form}});
  QPDFObjectHandle stamp = QPDFObjectHandle::newDictionary({{"/Type", QPDFObjectHandle::newName("/Annot")},
                                                            {"/Subtype", QPDFObjectHandle::newName("/Stamp")},
                                                            {"/Rect", size},
                                                            {"/AP", appearance}});
  return QPDFObjectHandle::newDictionary(
      {{"/MediaBox", size}, {"/Annots", QPDFObjectHandle::newArray(std::vector{stamp})}});
}

}  // namespace

PageFile contentsFile(PDDoc document, int page) { return filePart(document, page, PageParts::kContents); }
PageFile annotationsFile(PDDoc document, int page) { return filePart(document, page, PageParts::kAnnotations); }

FormFile formFile(MoxObj handle) {
  FormFile result;
  shielded([&] {
    QPDFObjectHandle form = objectOf(handle);
    const QPDFObjectHandle::Rectangle box = shownBox(form);
    Document* document = ObjectStore::of(handle).document();
    if (!document) raise(kErrorBadParameter, "the form is in no document");
    result.width = box.urx - box.llx;
    result.height = box.ury - box.lly;
    // Set last, so there is a file only when every step before it succeeded.
    result.file =
        std::make_shared<const std::string>(pageFile(*document, pageWithForm(form, box), PageParts::kAnnotations));
  });
  return result;
}

QPDFMatrix matrixOfForm(QPDFObjectHandle form) {
  QPDFObjectHandle matrix = form.getDict().getKey("/Matrix");
  // Without a usable /Matrix the form counts as untransformed, which is also the default in PDF.
  return matrix.isMatrix() ? QPDFMatrix(matrix.getArrayAsMatrix()) : QPDFMatrix();
}

QPDFObjectHandle::Rectangle shownBox(QPDFObjectHandle form) {
  if (!form.isStream()) raise(kErrorBadParameter, "the object is no form");
  QPDFObjectHandle box = form.getDict().getKey("/BBox");
  if (!box.isRectangle()) raise(kErrorBadParameter, "the form has no box");
  // The box around the transformed corners: 0 0 100 50 turned by the matrix 0 1 -1 0 0 0 becomes
  // -50 0 0 100, so width and height change places.
  const QPDFObjectHandle::Rectangle shown = matrixOfForm(form).transformRectangle(box.getArrayAsRectangle());
  // Written as negations so that a coordinate that is not a number is refused too, like a matrix
  // that flattens the box to a line.
  if (!(shown.llx < shown.urx) || !(shown.lly < shown.ury)) raise(kErrorBadParameter, "the form has no size");
  return shown;
}

}  // namespace viewer

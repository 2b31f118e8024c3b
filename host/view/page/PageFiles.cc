/*
 * Writes single pages as small PDF files held in memory, for the renderer to draw. A page is split
 * in two parts, its printed contents and the annotations on top, and a form can be put on a page
 * made for it. For a shown document the annotations follow the look that the view's comments
 * report; for others they are taken from the page as it stands. Failures inside filePart() and
 * formFile() are caught there, and the caller sees a null file.
 */
#include "host/view/page/PageFiles.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/core/FixedNumbers.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/pdf/objects/Numbers.h"
#include "host/pdf/pages/PageExtract.h"
#include "host/pdf/pages/Pages.h"
#include "host/text/EditSessions.h"
#include "host/view/page/PageView.h"

namespace viewer {
namespace {

using Object = QPDFObjectHandle;

// Answers null when writing the page fails, or `pageToWrite` gives none.
template <class PageToWrite>
PageFile filePart(PDDoc handle, int number, PageParts part, PageToWrite pageToWrite) {
  // Stays null unless the whole block succeeds, so an error half way leaves no partial result.
  PageFile file;
  shielded([&] {
    Document& document = documentOf(handle);
    const Object page = pageToWrite(document.part<PageList>().at(number));
    if (page.isInitialized()) file = std::make_shared<const std::string>(pageFile(document, page, part));
  });
  return file;
}

// The annotation as it is to be drawn: `factor` times as large as its rectangle says, from the top left corner.
Object drawnAnnotation(PDAnnot annotation, const CommentLook& look, double factor) {
  // Works on a copy of the dictionary: the replacements below touch only top-level keys and so
  // leave the document's own annotation unchanged.
  Object drawn = annotationDictionary(annotation).unsafeShallowCopy();
  if (look.source == CommentLook::kAppearance) {
    drawn.replaceKey("/AP", Object::newDictionary({{"/N", objectOf(look.appearance)}}));
    // Of the flags only the no-rotate bit is kept, so that a flag such as hidden cannot suppress
    // an appearance that is meant to be drawn.
    drawn.replaceKey("/F", Object::newInteger(look.flags & kAnnotNoRotate));
  }
  if (factor != 1) {
    const HSFixedRect rect = annotationRectOf(annotation);
    const double left = toDouble(rect.left), top = toDouble(rect.top);
    // The top left corner stays fixed. With left 100, top 200, right 120, bottom 180 and factor
    // 0.5 the result is 100, 190, 110, 200.
    drawn.replaceKey("/Rect", Object::newArray(Object::Rectangle(left, top - (top - toDouble(rect.bottom)) * factor,
                                                                 left + (toDouble(rect.right) - left) * factor, top)));
  }
  return drawn;
}

// Looks with any other source, or with a missing or null appearance, are left out of the file.
bool isInPicture(const CommentLook& look) {
  return look.source == CommentLook::kAsInFile ||
         (look.source == CommentLook::kAppearance && look.appearance && Mox::objectType(look.appearance) != kMoxNull);
}

PageFile shownAnnotationsFile(PageView& view, int number, bool forScreen) {
  return filePart(view.document(), number, PageParts::kAnnotations, [&](const Object& page) {
    const EditSession* const edit = activeEdit(view.shownDocument());
    std::vector<Object> annotations;
    view.comments().ask(number);
    for (const auto list = view.comments().on(number); const ShownComment& shown : *list) {
      // The annotation whose text is being edited is left out as well.
      if (!isInPicture(shown.look) || (edit && edit->annotation() == shown.annotation)) continue;
      // On screen a comment may keep its own scale: if the pages are shown at 2 and the comment
      // asks for 1, it is written at factor 0.5 and the enlargement evens that out.
      const double factor = forScreen ? view.scaleFor(shown.look.flags) / view.layout().scale() : 1;
      annotations.push_back(drawnAnnotation(shown.annotation, shown.look, factor));
    }
    // The uninitialized object tells filePart() that there is nothing to write.
    if (annotations.empty()) return Object();
    Object overlay = Object::newDictionary({{"/Annots", Object::newArray(annotations)}});
    // These entries may stand on a parent in the page tree. The new dictionary has no parent, so
    // they are looked up and set directly.
    for (const char* key : {"/MediaBox", "/CropBox", "/Rotate"}) overlay.replaceKey(key, inheritedEntry(page, key));
    return overlay;
  });
}

// A stamp that shows the form and fills the page.
QPDFObjectHandle pageWithForm(QPDFObjectHandle form, const QPDFObjectHandle::Rectangle& box) {
  // The page starts at the origin whatever the form's box is: 10, 20, 110, 70 becomes 0, 0, 100,
  // 50. Since the stamp's rectangle has the same size as the form's shown box, the form is moved
  // but not scaled.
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

PageFile contentsFile(PDDoc document, int page) {
  // The page is passed on as it is; the choice of part does the separating.
  return filePart(document, page, PageParts::kContents, std::identity());
}

PageFile annotationsFile(PageView& view, int page) { return shownAnnotationsFile(view, page, true); }

// Handlers answer only for a document that is shown: any other has its annotations as they stand.
PageFile annotationsFile(PDDoc document, int page) {
  if (PageView* view = findPageView(HavrView::pageViewOf(HavrView::documentShowing(document))))
    return shownAnnotationsFile(*view, page, false);
  // A page without an array of annotations gives a null file.
  return filePart(document, page, PageParts::kAnnotations,
                  [](Object own) { return own.getKey("/Annots").isArray() ? own : Object(); });
}

FormFile formFile(MoxObj handle) {
  FormFile result;
  // The size is set before the file is written. If writing fails, width and height may be filled
  // in while `file` is null, so callers must test `file`.
  shielded([&] {
    QPDFObjectHandle form = objectOf(handle);
    const QPDFObjectHandle::Rectangle box = shownBox(form);
    Document* document = ObjectStore::of(handle).document();
    if (!document) raise(kErrorBadParameter, "the form is in no document");
    result.width = box.urx - box.llx;
    result.height = box.ury - box.lly;
    result.file =
        std::make_shared<const std::string>(pageFile(*document, pageWithForm(form, box), PageParts::kAnnotations));
  });
  return result;
}

QPDFMatrix matrixOfForm(QPDFObjectHandle form) { return matrixIn(form.getDict().getKey("/Matrix")); }

QPDFObjectHandle::Rectangle shownBox(QPDFObjectHandle form) {
  if (!form.isStream()) raise(kErrorBadParameter, "the object is no form");
  QPDFObjectHandle box = form.getDict().getKey("/BBox");
  if (!box.isRectangle()) raise(kErrorBadParameter, "the form has no box");
  // The matrix is applied before the size is judged: a box of 100 by 50 under a matrix that
  // doubles it is shown as 200 by 100.
  const QPDFObjectHandle::Rectangle shown = matrixOfForm(form).transformRectangle(boxIn(box));
  // Written as negated comparisons so that a coordinate that is not a number is turned down along
  // with empty boxes.
  if (!(shown.llx < shown.urx) || !(shown.lly < shown.ury)) raise(kErrorBadParameter, "the form has no size");
  return shown;
}

}  // namespace viewer

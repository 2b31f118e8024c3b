// One page of an open document as a file of its own, as it is now, saved or not.
#pragma once

#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFObjectHandle.hh>

#include "host/api/HostTypes.h"
#include "host/view/render/PageRenderer.h"

namespace viewer {

class PageView;

// Answers what is printed on the page. Null when the page is too damaged to be written.
PageFile contentsFile(PDDoc document, int page);
// Answers what lies on top of it, as the handlers of its comments want it shown; null also when nothing does. The file
// is for the view's own screen, or for a picture, in which no comment keeps a size of its own.
PageFile annotationsFile(PageView& view, int page);
PageFile annotationsFile(PDDoc document, int page);

// A form as the only thing on a page of its size.
struct FormFile {
  PageFile file;  // null for what is no form
  double width = 0;
  double height = 0;
};
FormFile formFile(MoxObj form);

// Answers the form's box, through its own matrix. Raises for what is no form and for one without a size.
QPDFObjectHandle::Rectangle shownBox(QPDFObjectHandle form);
QPDFMatrix matrixOfForm(QPDFObjectHandle form);

}  // namespace viewer

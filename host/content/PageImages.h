// The pictures that a page draws, also inside forms.
#pragma once

#include <functional>
#include <qpdf/QPDFMatrix.hh>

#include "host/pdf/pages/Pages.h"

namespace viewer {

// Visits the pictures in the order in which they are drawn. The matrix leads from the unit square to user space. Raises
// when the contents cannot be read to their end.
using ImageVisitor = std::function<void(const QPDFObjectHandle& image, const QPDFMatrix& matrix)>;
void forEachImage(const QPDFObjectHandle& page, const ImageVisitor& visit);

void providePageImages();

}  // namespace viewer

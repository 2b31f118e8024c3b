// What is printed on a page: added to, taken over into another document, searched for pictures.
#pragma once

#include <functional>
#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/pdf/pages/Pages.h"

namespace viewer {

// Draws the content on top, with resources of its own names and objects of the same document.
void appendToPage(const Page& page, const std::string& content, QPDFObjectHandle resources);

// The page, and its form fields as they look now, as a form in another document, turned as it is shown.
QPDFObjectHandle formOfPage(const Page& page, QPDF& target);

// The pictures that the contents draw, also inside forms, in their order. The matrix leads from the unit square to user
// space.
using ImageVisitor = std::function<void(const QPDFObjectHandle& image, const QPDFMatrix& matrix)>;
void forEachImage(QPDFObjectHandle page, const ImageVisitor& visit);

struct PageImage {
  QPDFObjectHandle stream;  // uninitialised when there is none
  HSFixedRect box;
};
// The picture on top at the point, in user space; it may lie that far beside it.
PageImage imageAt(const Page& page, const HSFixedPoint& point, double tolerance);

void providePageContents();

}  // namespace viewer

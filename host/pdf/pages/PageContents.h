// Adds to what is printed on a page, and takes it over into another document.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/pdf/pages/Pages.h"

namespace viewer {

// Draws the content on top, with resources of its own names and objects of the same document.
void appendToPage(const Page& page, const std::string& content, QPDFObjectHandle resources);

// Answers the page, and its form fields as they look now, as a form in another document, turned as it is shown.
QPDFObjectHandle formOfPage(const Page& page, QPDF& target);

void providePageContents();

}  // namespace viewer

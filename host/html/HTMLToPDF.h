// HTML as the bytes of a PDF file: sheets of the usual paper size, with text that can be found, and with the links that
// lead to the web or to a mail. It is made in a process of its own; when that fails, from the plain text.
#pragma once

#include "host/html/PageSource.h"

namespace viewer::html {

std::string pdfOf(const PageSource& source);  // empty when even that failed

}  // namespace viewer::html

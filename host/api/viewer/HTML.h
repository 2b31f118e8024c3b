// HTML beyond the view of host/api/views/StaticViews.h. The viewer runs no script of a page and fetches nothing for it.
#pragma once

#include "host/api/PDModel.h"
#include "host/api/views/StaticViews.h"

namespace HVHTMLView {
// Names all that the pages which follow may use: the files of one folder (null: none) by their bare names, and icons by
// "local://name".
using IconProcedure = HVIconBundle(const char* name);
HOST_OPERATION(gHVHTMLViewFTab, 1010, setSources, void(HVView view, const char* folder, IconProcedure* icon));
}  // namespace HVHTMLView

namespace PDModel {
// Answers a document without a file, which the caller releases; null when there is none to be had. The type is
// "text/html", and the string "url" among the options is the base of relative links.
HOST_OPERATION(gPDModelHFT, 1010, newDocumentFromStream, PDDoc(HSStream stream, const char* type, HSCabinet options));
}  // namespace PDModel

namespace HavrViewUserInterface {
// Begins a mail with the address and the subject of a "mailto:" link, and nothing else of it.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1900, followMailLink, void(const char* url));
}  // namespace HavrViewUserInterface

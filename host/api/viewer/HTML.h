// HTML beyond the view of host/api/views/StaticViews.h. The viewer runs no script of a page and fetches nothing for it.
#pragma once

#include "host/api/PDModel.h"
#include "host/api/views/StaticViews.h"

namespace HVHTMLView {
// Names all that the pages which follow may use: the files of one folder (null: none) by their bare names, and icons by
// "local://name".
using IconProcedure = HVIconBundle(const char* name);
inline constexpr HostOperation<&gHVHTMLViewFTab, 1010, void(HVView view, const char* folder, IconProcedure* icon)>
    setSources{"setSources"};
}  // namespace HVHTMLView

namespace PDModel {
// Answers a document without a file, which the caller releases; null when there is none to be had. The type is
// "text/html", and the string "url" among the options is the base of relative links.
inline constexpr HostOperation<&gPDModelHFT, 1010, PDDoc(HSStream stream, const char* type, HSCabinet options)>
    newDocumentFromStream{"newDocumentFromStream"};
}  // namespace PDModel

namespace HavrViewUserInterface {
// Begins a mail with the address and the subject of a "mailto:" link, and nothing else of it.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1900, void(const char* url)> followMailLink{
    "followMailLink"};
}  // namespace HavrViewUserInterface

// An edit of text on the page that goes on while its document is saved.
//
// Who hears of modelDocumentWillBeSaved before others stores the text so far and says so. An edit with changes that
// nobody has stored then ends, so that they come into the file.
#pragma once

#include "host/api/HavrTextServices.h"

namespace HavrTextServices {

inline constexpr HostOperation<&gHavrTextServicesHFT, 1221, void(ATSEditSession session)> sessionWasStored{
    "sessionWasStored"};

}  // namespace HavrTextServices

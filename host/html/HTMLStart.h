// Fills the table of the HTML view, and the operations of host/api/viewer/HTML.h.
#pragma once

namespace viewer {

void provideHTML();

}  // namespace viewer

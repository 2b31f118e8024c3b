// Comments whose text is read in part, since those of their document hold too much of it together. The last run of such
// a text has "goesOn" (HavrTextServices::annotationRichContents).
#pragma once

#include <cstdint>

// This is raised by whatever would write the part back in place of the whole.
inline constexpr int32_t kErrorReadInPart = 0x40030079;

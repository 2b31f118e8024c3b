// Names, reply links, whole lists of annotations and fonts are also written straight into their dictionaries and
// arrays. These writes are watched here, so that what the host knows of such objects follows.
#pragma once

namespace viewer {

// Call this when the operations on objects are in their places.
void followDirectWrites();

}  // namespace viewer

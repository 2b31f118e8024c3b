// Names, reply links, whole lists of annotations and fonts are also written straight into their
// dictionaries and arrays. What the host knows of them has to follow.
#pragma once

namespace viewer {

// To be called when the operations on objects are in their places.
void followDirectWrites();

}  // namespace viewer

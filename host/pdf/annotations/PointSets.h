// Sets of places on a page with something attached, which tell the one that is nearest to a point.
#pragma once

namespace viewer {

void providePointSets();

}  // namespace viewer

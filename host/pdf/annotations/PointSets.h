// Places on a page with something attached, and which of them is nearest to a point.
#pragma once

namespace viewer {

void providePointSets();

}  // namespace viewer

// Tells how large things have to be beside the texts of this screen.
#pragma once

namespace viewer {

// Answers their size compared with texts of 10 points at 96 dots an inch, in quarters; at least 1. Theme.h has
// scaled(), which uses it.
double textScale();

}  // namespace viewer

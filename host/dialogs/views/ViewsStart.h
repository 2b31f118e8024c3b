// Makes the tables of the classes of view, and fills them.
#pragma once

namespace viewer {

void provideViews();

}  // namespace viewer

// The dialog "Examine Document": it shows what the file holds besides its pages, and removes the kinds that are ticked.
#pragma once

namespace viewer {

void provideExamination();

}  // namespace viewer

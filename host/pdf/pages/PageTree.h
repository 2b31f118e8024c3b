// Repairs the tree of pages of a file that was just read.
#pragma once

#include <qpdf/QPDF.hh>

namespace viewer {

enum class PageTreeState { kSound, kRepaired, kUseless };

// Takes out what is no page and what leads back up, and corrects the counts, so that everybody after
// this can trust the tree.
PageTreeState repairPageTree(QPDF& pdf);

}  // namespace viewer

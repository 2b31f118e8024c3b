// The tree of logical structure may hold the words of what was removed a second time, for those who cannot see.
#pragma once

#include <span>

#include "host/redaction/document/CoveredAnnotations.h"

namespace viewer::content {

// Removes the replacement texts and titles from the elements whose content lost anything, and from those above them.
// References to annotations that go are taken out; those to forms and images lead to their copies. Answers the files
// that were attached to those elements: the source of a formula, or the data of a table.
std::vector<Object> removeStructureTexts(Object catalog, std::span<const MarkedPage> pages, const Originals& originals,
                                         const CoveredAnnotations& annotations);

}  // namespace viewer::content

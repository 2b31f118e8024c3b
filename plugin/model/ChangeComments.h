// Changes several comments as one step of the history.
#pragma once

#include <cstddef>
#include <functional>
#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

// More are long work: other windows live meanwhile, and once the person stops it, all comments are as they were.
inline constexpr std::size_t kMostChangedAtOnce = 200;

// Leaves out comments that are gone, perhaps by the change of another one.
void ChangeComments(PDDoc document, const std::vector<PDAnnot>& comments,
                    const std::function<void(CPDAnnot& comment)>& change);

// Changes of a document that nobody should be asked to save, such as drawings that are made when somebody looks.
#pragma once

#include "host/api/PDModel.h"

struct PDChangesSoFar {
  bool exist;
  bool areNoSteps;  // some of them: Undo does not take these back
};

namespace PDModel {

inline constexpr HostOperation<&gPDModelHFT, 1937, PDChangesSoFar(PDDoc document)> changesSoFar{"changesSoFar"};
// All that has changed since `before` was taken counts as a quiet change.
inline constexpr HostOperation<&gPDModelHFT, 1938, void(PDDoc document, PDChangesSoFar before)> forgetChangesSince{
    "forgetChangesSince"};

}  // namespace PDModel

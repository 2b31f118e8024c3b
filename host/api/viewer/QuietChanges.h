// Changes of a document that nobody should be asked to save, such as drawings that are made when somebody looks.
#pragma once

#include "host/api/PDModel.h"

struct PDChangesSoFar {
  bool exist;
  bool areNoSteps;  // some of them: Undo does not take these back
};

namespace PDModel {

HOST_OPERATION(gPDModelHFT, 1937, changesSoFar, PDChangesSoFar(PDDoc document));
// All that has changed since `before` was taken counts as a quiet change.
HOST_OPERATION(gPDModelHFT, 1938, forgetChangesSince, void(PDDoc document, PDChangesSoFar before));

}  // namespace PDModel

// Asks the person for the password of a protected document.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

// True when the document is open now; false when the person gave up, or is being asked already: then that question
// comes to the front. Nobody is asked without a screen.
bool askForPassword(PDDoc document);
// Counts how often somebody gave up: whoever opened that document need not tell the person that it stayed closed.
int cancelledPasswordQuestions();

}  // namespace viewer

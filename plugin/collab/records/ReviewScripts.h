// Calls of the viewer's own scripts for reviews ("MQ...", "CB...").
#pragma once

#include <initializer_list>

#include "plugin/core/values/CAgg.h"

// The function gets the document's object, or the global one for no document, and then the other arguments. The answer
// is void after a failure, of which the person is told.
CAgg CallReviewScript(PDDoc document, const char* function, std::initializer_list<CAgg> more = {});
// Calls the function without any argument.
void CallGlobalReviewScript(const char* function);

// Comments on their way from one document into another, through an FDF document or directly.
//
// In FDF a comment names its page by number (/Page) and the comment that it answers by its name.
#pragma once

#include "host/api/PDModel.h"

namespace viewer {

void provideAnnotationExchange();

}  // namespace viewer

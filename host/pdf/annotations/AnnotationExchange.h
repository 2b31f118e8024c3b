// Comments on their way from one document into another, through an FDF document or directly.
//
// In FDF a comment names its page by number (/Page) and the comment that it answers by its name.
#pragma once

#include "host/api/PDModel.h"

namespace viewer {

// False for parts of the page itself, such as links and fields, and for pop-ups.
bool isComment(PDAnnot annotation);

// The comment first, its pop-up afterwards. Nothing when the page does not list it.
void removeWithPopup(PDPage page, PDAnnot comment);

void provideAnnotationExchange();

}  // namespace viewer

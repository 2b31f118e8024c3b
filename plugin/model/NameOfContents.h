// A name for a comment that came without one: the same in all copies of its file, so that reviewers who each have their
// own copy mean the same comment by it.
#pragma once

#include <string>

#include "host/api/HostTypes.h"

std::string NameOfContents(PDAnnot annotation);  // equal comments have equal ones
// Gives the comment that name, with a number when another on the page has it.
void NameAfterContents(int32_t page, PDAnnot annotation);

// Takes applied marks out of their document for good.
#pragma once

#include <vector>

#include "host/api/PDModel.h"

// Deletes them with all that hangs on them and may quote what they covered: pop-ups, replies, review states, members of
// their groups. Also what is locked or hidden. It leaves no step to undo.
void DeleteMarks(PDDoc document, std::vector<PDAnnot> marks);

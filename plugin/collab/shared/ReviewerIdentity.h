// How a person makes the comments of others their own in a shared review.
#pragma once

#include <vector>

#include "plugin/collab/records/ReviewerNames.h"
#include "resources/StrIDS.h"

class CPDAnnot;

// Asks with the message. After a Yes this person is the author of the comments, and each begins with "On behalf of" its
// former one. False after a No. The harmless answer, IDS_YES or IDS_NO, is the one that Return gives.
bool HVDocSharedReviewTakeOwnership(HVDoc document, const std::vector<CPDAnnot*>& annots, StrIDS message,
                                    StrIDS harmlessAnswer);

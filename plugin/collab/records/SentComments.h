// The comments that a review by mail was sent with. Each answer brings all of them back. Those that its initiator has
// deleted since, or moved to another page, stay away, unless the reviewer has changed them.
#pragma once

#include <set>

#include "host/api/HostTypes.h"
#include "plugin/core/text/CEStr.h"

class CWorkflowInfo;

void NoteSentComments(CWorkflowInfo& review, PDDoc document);

// `sent` is what the review's record has of them. The record itself may have gone while the document was opened.
std::set<MoxObj> ReturnedInVain(const CEStr& sent, PDDoc document, PDDoc answer);
void RemoveReturnedInVain(const CEStr& sent, PDDoc document, MoxDoc answer);

// Shared reviews that the person did not join when their documents opened. The message bar of such a document says so,
// and offers to join until it closes.
#pragma once

#include "plugin/collab/script/ReviewRegistration.h"

void OfferToJoinLater(HVDoc view, const ReviewInvitation& invitation);
void DeclinedReviewsTerm();

// Who a person is in a shared review, and how they make the comments of others their own.
#pragma once

#include <vector>

#include "host/api/PreferenceTypes.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"
#include "resources/StrIDS.h"

class CPDAnnot;

CEStr IdentityText(HVIdentityField field);
CEStr ReviewerID(const CEStr& name, const CEStr& email);  // "Ann Lee (ann@example.org)": the author of her comments
CEStr HVDocSharedReviewGetIdentity();                     // that of this person
// Compares the addresses: who corrects their name stays the author of their earlier comments.
bool IsSameReviewer(const CEStr& one, const CEStr& other);
CEStr AddressOfReviewer(const CEStr& reviewer);  // empty for a plain name
bool IsReviewer(const CEStr& author);  // false for the plain name that comments bear outside of shared reviews

// Asks with the message. After a Yes this person is the author of the comments, and each begins with "On behalf of" its
// former one. False after a No. The harmless answer, IDS_YES or IDS_NO, is the one that Return gives.
bool HVDocSharedReviewTakeOwnership(HVDoc document, const std::vector<CPDAnnot*>& annots, StrIDS message,
                                    StrIDS harmlessAnswer);

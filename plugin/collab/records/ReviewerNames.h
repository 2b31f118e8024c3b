// Who wrote a comment. In shared reviews the author of a comment has an address: "Ann Lee (ann@example.org)".
#pragma once

#include "host/api/PreferenceTypes.h"
#include "plugin/core/text/CEStr.h"

CEStr IdentityText(HVIdentityField field);
CEStr ReviewerID(const CEStr& name, const CEStr& email);
CEStr HVDocSharedReviewGetIdentity();  // that of this person
// Compares the addresses: who corrects their name stays the author of their earlier comments.
bool IsSameReviewer(const CEStr& one, const CEStr& other);
CEStr AddressOfReviewer(const CEStr& reviewer);  // empty for a plain name
// Where words come from, and who stands for them in the file. Some programs put the name of who has written into a
// comment in the place of its author's.
CEStr SubjectNaming(const CEStr& origin, const CEStr& writer, const CEStr& author);
bool IsReviewer(const CEStr& author);  // false for the plain name that comments bear outside of shared reviews

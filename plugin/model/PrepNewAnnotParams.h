// What a new comment gets besides what its maker says: an author and a subject.
#pragma once

#include "plugin/core/values/CAgg.h"

// The name under which this person writes comments in the document now.
CEStr authorOfNewAnnots(HVDoc document);

// Completes the properties of a comment that is about to be made. A subject of its own, if any, comes first; else it is
// that of the defaults, or what the kind of comment is called.
void prepNewAnnotParams(HVDoc document, CAgg& params, const CHSText* subject = nullptr);

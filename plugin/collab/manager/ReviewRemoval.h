// The end of a person's part in a review. Its document stays, with all comments.
#pragma once

class CWorkflowInfo;

bool HasUnreadComments(const CWorkflowInfo& review);

// The comments of a shared review may lie in its feeds only, which nobody fetches any more after the removal: then the
// document opens, gets them, and asks on closing whether to save them.
bool OpensForRemoval(const CWorkflowInfo& review);
// Raises, and removes nothing, when that document cannot be opened.
void RemoveReview(CWorkflowInfo* review, bool keepsComments = true);

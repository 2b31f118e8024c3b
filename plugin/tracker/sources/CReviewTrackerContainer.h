// The tracker's tab of reviews. It registers its five feeds, and publishes them again whenever a review, an offline
// copy, or what the Synchronizer has of a review changes.
#pragma once

void ReviewPanelInit();     // after the resource manager and the managers of reviews
void ReviewPanelDestroy();  // just before CVORezozuzTerm

void SelectReviewInTracker(const char* docID);  // behind ReviewPanelSelect

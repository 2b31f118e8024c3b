// The settings of comment stores and review servers decide where a person's comments go. A script without rights
// reaches them only when the person agrees.
#pragma once

// A yes holds until the running script has ended, or for good when the person ticks the box. A no is not kept.
bool MayAccessReviewPreferences();

void PreferenceGuardTerm();

// The settings of comment stores and review servers decide where a person's comments go. A script without rights
// reaches them only when the person agrees.
#pragma once

#include <string>

// A yes holds until the running script has ended, or for good when the person ticks the box. A no is not kept. The
// question names the document whose script it is. What changes is added to it, and is asked about anew each time.
bool MayAccessReviewPreferences(const std::string& change = "");

void PreferenceGuardTerm();

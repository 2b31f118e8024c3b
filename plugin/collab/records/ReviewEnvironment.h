// What the features of reviews ask before they offer themselves.
#pragma once

#include <string>

#include "plugin/core/text/CHSText.h"

bool AllReviewsAreDisabled(HVDoc document);  // it is shown in a browser that has no reviews
bool CollabDisabled(HVDoc document);         // that, or the viewer has no access to the net
bool HVDocIsInBrowser(HVDoc document);       // false for null
bool CollabIsOutlook();
bool CollabDocIsProxyable(PDDoc document);  // a changed copy of it may be sent

CHSText GimmeFileName(HVDoc document);    // empty without a file
std::string DocumentURL(PDDoc document);  // empty without a file

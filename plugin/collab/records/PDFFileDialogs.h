// Asking the person for a PDF file: one to write, and one of a review that is not where its record says.
#pragma once

#include "plugin/core/files/CHSPathName.h"

CHSPathName ShowPDFOpenDialog();                                                                   // no path: cancelled
CHSPathName ShowPDFSaveDialog(HVDoc document, const CHSText& proposedName, const CHSText& title);  // no path: cancelled

// Says that the document of a review is missing and lets the person look for it, until one opens. Null when they do not
// want to, or give up.
HVDoc BrowseForReviewDocument();

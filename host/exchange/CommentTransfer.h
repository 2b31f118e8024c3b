// Import and export of comments as the person meets them: the dialogs, the questions, the search for the document.
#pragma once

#include <string>

#include "host/api/HostTypes.h"

namespace viewer {

// Finds or opens the document that a file of comments belongs to, and adds them. Raises, also when the person gives up.
HVDoc openCommentFile(const std::string& path);

}  // namespace viewer

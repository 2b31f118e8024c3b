// Documents under review at a web address. This viewer is its own browser: such a document lies on the file system
// "QRMFileSys", which reads as "CHTTP" does and writes nothing.
#pragma once

#include <string>

#include "host/api/HostTypes.h"

namespace viewer {

HVDoc openForReview(const std::string& address);  // raises when that fails
bool isUnderReview(HSFile file);                  // false for null

void provideReviewFileSystem();

}  // namespace viewer

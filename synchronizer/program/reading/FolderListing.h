// The files that a WebDAV server names in its answer to PROPFIND.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "synchronizer/shared/files/FileDescriptor.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

// Answers the names of those right inside the folder; what points elsewhere is ignored. None when it is no listing.
std::optional<std::vector<std::string>> readFolderListing(const FileDescriptor& file, const ResourceUrl& folder);

// The files that come with the viewer for text in other scripts: character maps and fonts.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "plugin/core/files/CHSPathName.h"

CHSPathName AppResourceFolderGet();  // "Resource" beside the viewer; no path without one

// These never raise.
bool ResourceFilesAllPresent(const CHSPathName& folder, std::span<const std::string_view> names);
bool ResourceFilesAnyPresent(const CHSPathName& folder, std::span<const std::string_view> names);
bool HaveCIDFont(int32_t script);  // one that shows text in that script (HSScript)

// Answers the registry of the public character collections, which the dictionaries of Chinese, Japanese and Korean
// fonts name. It is read from the character maps; empty when they are not installed.
std::string CIDRegistry();

// The files that come with the viewer for text in other scripts: character maps and fonts.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "plugin/core/files/CHSPathName.h"

CHSPathName AppResourceFolderGet();  // "Resource" beside the viewer; no path without one

// In the folder, or else in the second one, which may have no path. Never raise.
bool ResourceFilesAllPresent(const CHSPathName& folder, const CHSPathName& fallbackFolder,
                             std::span<const std::string_view> names);
bool ResourceFilesAnyPresent(const CHSPathName& folder, std::span<const std::string_view> names);

// Fonts of which one is enough to show text of that script (HSScript); none for scripts that need no such file.
std::span<const std::string_view> CIDFontFiles(int32_t script);
bool HaveCIDFont(int32_t script);

// Who keeps the character collections, as fonts of Japanese and the like have to say. Taken from the character
// maps; empty when they are not installed.
std::string CIDRegistry();

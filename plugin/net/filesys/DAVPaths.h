// The URLs that are the paths of the WebDAV file system. Results are percent-encoded, and empty when there is none.
#pragma once

#include <string>
#include <string_view>

// A reference is taken relative to the base. Without a base it must be absolute. A "#" is part of a name.
std::string MakeURLFromDIPath(const std::string& reference, const std::string& base);
// Whatever the name holds, the result lies in that folder.
std::string MakeURLInFolder(const std::string& folder, std::string_view name);
// The path component, resolved against that of the base.
std::string MakeDIPathFromPath(const std::string& url, const std::string& base);
// What a listing of the queried URL means by an href. It has no log-in, and no "/" at its end.
std::string MakeURLFromHref(const std::string& href, const std::string& queried);

std::string_view RemoveTrailingSlashes(std::string_view url);
// A key that is the same for all spellings of a URL, however they are escaped, with or without a log-in.
std::string ComparableURL(const std::string& url);
std::string URLWithoutPassword(const std::string& url);

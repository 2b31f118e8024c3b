// URLs in their canonical form, and relative URLs made absolute.
//
// Canonical: scheme and server in lower case, no default port, no "." and ".." in the path. A login
// "user:password@" stays in it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// No result for a malformed URL.
std::optional<std::string> miCanonicalizeUrl(std::string_view url);

// Resolves a relative URL against a base; an absolute one comes back in canonical form.
std::optional<std::string> miCombineUrl(std::string_view base, std::string_view relative);

// Resolves "." and ".." in a path; what would lead above its beginning vanishes.
std::string miResolveDotSegments(std::string_view path);

// File URLs as people and old programs write them: "\" for "/", "c:" for "c|". Other URLs stay.
std::string miRepairFileUrl(std::string_view url);

// Atoms for words that come out of a feed. An atom stays for the whole run and the host has room for only so many,
// so all feeds together get a ration of new ones.
#pragma once

#include <cstddef>
#include <optional>

#include "plugin/core/text/CEStr.h"

inline constexpr int kFeedAtomRation = 4096;
inline constexpr std::size_t kLongestFeedAtom = 255;  // bytes of UTF-8

// No result for a new word that is too long, or when the ration is used up. Marqel's own words always get their atom.
std::optional<HSAtom> FeedAtom(const CEStr& word);

// Whether two URLs name the same resource, or one lies in the folder of the other.
#pragma once

#include <cstdint>
#include <string_view>

// Which parts must be equal. Scheme and server never depend on case; the others do, unless a flag says no.
enum URLComparisonFlags : uint32_t {
  kCompareScheme = 0x0001,
  kCompareHost = 0x0002,
  kComparePort = 0x0004,
  kCompareUser = 0x0008,
  kComparePassword = 0x0010,
  kComparePath = 0x0020,
  kCompareQuery = 0x0080,
  kCompareAll = 0x00BF,  // the fragment never counts
  kIgnoreUserCase = 0x0100,
  kIgnorePasswordCase = 0x0200,
  kIgnorePathCase = 0x0400,
  kIgnoreQueryCase = 0x1000,
  kIgnoreEscapeCase = 0x2000,  // "%2f" in a path is "%2F"
};

enum URLRelation : uint32_t {
  kURLsDiffer = 0,
  kURLsMatch = 1,
  kSecondInFolderOfFirst = 3,
  kFirstInFolderOfSecond = 5,
  kURLsInSameFolder = 7,
  kURLsNotCompared = 0x80000,  // one of them is malformed
};

URLRelation miCompareUrl(std::string_view a, std::string_view b, uint32_t flags);

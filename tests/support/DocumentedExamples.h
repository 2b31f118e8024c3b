// The examples in the pages of the documents, so that tests can do what they show.
#pragma once

#include <gtest/gtest.h>

#include <sstream>
#include <string>
#include <vector>

#include "host/core/files/Files.h"
#include "samples/Places.h"

// The blocks of that language in a page, such as "docs/scripts.md". Each text of `replaced` must be there, and gives
// way to the second: a server to one of the test's own.
inline std::vector<std::string> examplesIn(const std::string& page, const std::string& language,
                                           const std::vector<std::pair<std::string, std::string>>& replaced = {}) {
  std::string text = viewer::readWholeFile(MARQEL_SOURCE "/" + page);
  for (const auto& [old, next] : replaced) {
    EXPECT_NE(text.find(old), text.npos) << page << " has no " << old;
    for (size_t at = 0; (at = text.find(old, at)) != text.npos; at += next.size()) text.replace(at, old.size(), next);
  }
  std::vector<std::string> examples;
  std::istringstream lines(text);
  bool isInside = false;
  for (std::string line; std::getline(lines, line);) {
    if (!isInside && line == "```" + language) {
      isInside = true;
      examples.emplace_back();
    } else if (line == "```") {
      isInside = false;
    } else if (isInside) {
      examples.back() += line + "\n";
    }
  }
  return examples;
}

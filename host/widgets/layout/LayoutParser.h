// Reads the layout language, in which dialogs and views are described. resources/README.md explains it.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "host/widgets/Theme.h"

namespace viewer {

struct LayoutElement {
  struct Value {
    std::string text;              // of a quoted text or a bare word
    std::optional<double> number;  // distances are for 96 dots an inch
  };

  std::string keyword;
  int line = 0;
  std::map<std::string, Value, std::less<>> parameters;
  std::vector<LayoutElement> children;

  bool has(std::string_view key) const { return parameters.contains(key); }
  std::string text(std::string_view key) const;  // empty when it is missing
  bool flag(std::string_view key) const { return text(key) == "true"; }
  std::optional<double> number(std::string_view key) const;
};

// The message is such as "line 3: a "}" is missing".
struct LayoutError : std::runtime_error {
  LayoutError(int line, const std::string& reason) : runtime_error("line " + std::to_string(line) + ": " + reason) {}
};

// Answers the localized text of a key; nothing when there is none.
using StringLookup = std::function<std::optional<std::string>(std::string_view key)>;

// Answers the element "dialog", with its texts localized and its sums worked out. Throws LayoutError.
LayoutElement parseLayout(std::string_view text, const StringLookup& lookUp = {});

// Answers a font by its number, for "font_id" and for the dialog suites.
FontStyle fontOfNumber(int number);

}  // namespace viewer

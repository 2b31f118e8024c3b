// The changes to one content stream, gathered while it is gone through. Operations are named by their places in it.
#pragma once

#include <deque>
#include <string>
#include <unordered_map>

#include "host/content/Content.h"

namespace viewer::content {

// An operation that sets a font, a spacing or a colour. One that served only what was removed would tell of it, and
// keep its font or pattern in the file: it goes too.
struct Setting {
  size_t place;
  bool servesKept = false, servedLost = false;
};

class Rewriting {
 public:
  explicit Rewriting(const Content& content) : operations_(content.operations()) {}

  const Operation& at(size_t place) const { return operations_[place]; }
  void replace(size_t place, std::string text) { replacements_[place] = std::move(text); }
  void erase(size_t place) { replace(place, ""); }
  bool isReplaced(size_t place) const { return replacements_.contains(place); }
  void append(const std::string& text) { end_ += text + '\n'; }
  Setting* newSetting(size_t place) { return &settings_.emplace_back(Setting{place}); }

  void eraseIdleSettings() {
    for (const Setting& setting : settings_)
      if (setting.servedLost && !setting.servesKept) erase(setting.place);
  }

  std::string text() const {
    std::string text;
    for (size_t place = 0; place < operations_.size(); ++place)
      if (const std::string& line = textAt(place); !line.empty()) (text += line) += '\n';
    return text + end_;
  }

  // Answers what has become of each of a page's streams; only of those that differ.
  std::unordered_map<size_t, std::string> changedParts() const {
    std::unordered_map<size_t, std::string> parts;
    for (const auto& [place, text] : replacements_) parts[at(place).part];
    for (size_t place = 0; place < operations_.size(); ++place)
      if (const auto part = parts.find(at(place).part); part != parts.end()) part->second += textAt(place);
    return parts;
  }

 private:
  const std::string& textAt(size_t place) const {
    const auto replaced = replacements_.find(place);
    return replaced == replacements_.end() ? at(place).text : replaced->second;
  }

  const std::vector<Operation>& operations_;
  std::unordered_map<size_t, std::string> replacements_;
  std::deque<Setting> settings_;
  std::string end_;
};

}  // namespace viewer::content

// The localized texts of a plug-in: the string dictionaries among its resources, by key.
//
// A dictionary holds big-endian numbers throughout: an opening text, the locale, the number of
// entries, then for each entry where its key and its text (UTF-16) stand, then all keys, all texts.
#pragma once

#include <string_view>
#include <unordered_map>

namespace viewer {

class StringDictionary {
 public:
  // Reads a dictionary in its binary form, which has to outlive this object; adds to what is there.
  // Raises when it is damaged.
  void read(std::string_view dictionary);

  // Answers the text as UTF-16BE; empty for an unknown key.
  std::string_view find(std::string_view key) const;

 private:
  std::unordered_map<std::string_view, std::string_view> texts_;
};

// Answers the text of a key in the dictionaries of a module; UTF-16BE, valid while the module is loaded.
std::string_view localizedText(void* module, std::string_view key);

// Call this before a module is unmapped.
void forgetDictionaries(void* module);

void provideLocalizedTexts();

}  // namespace viewer

// One of the dictionaries of this machine, through Enchant, with the words that the user has added.
#pragma once

#include <string>
#include <vector>

struct str_enchant_dict;

namespace viewer {

class Dictionary {
 public:
  static std::vector<std::string> installed();  // "de_DE", "en_US"
  // Answers the one that suits the user's locale, else English, else any. Empty when there is none.
  static std::string usual(const std::vector<std::string>& installed);

  explicit Dictionary(std::string language);  // raises when it cannot be opened
  ~Dictionary();
  Dictionary(const Dictionary&) = delete;
  Dictionary& operator=(const Dictionary&) = delete;

  const std::string& language() const { return language_; }
  bool knows(const std::string& word) const;
  std::vector<std::string> suggestions(const std::string& word) const;  // the best first
  void add(const std::string& word);                                    // for good

 private:
  const std::string language_;
  str_enchant_dict* const dictionary_;
};

}  // namespace viewer

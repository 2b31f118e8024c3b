/*
 * Checks words and suggests others by means of Enchant. One broker serves the whole process, both
 * for listing the languages and for each open dictionary. Words pass through withPlainApostrophes
 * before they are checked, looked up for suggestions or added.
 */
#include "host/spelling/Dictionary.h"

#include <enchant-2/enchant.h>
#include <glib.h>

#include <algorithm>
#include <set>

#include "host/core/Errors.h"

namespace viewer {
namespace {

EnchantBroker* broker() {
  static EnchantBroker* const instance = enchant_broker_init();
  return instance;
}

// Dictionaries know only the plain one.
std::string withPlainApostrophes(std::string word) {
  constexpr std::string_view kCurled = "\u2019";
  // The curled apostrophe takes three bytes in UTF-8. Two are erased and the one left is
  // overwritten, so "don’t" shrinks from 7 bytes to 5.
  for (size_t at; (at = word.find(kCurled)) != word.npos;) word.erase(at + 1, kCurled.size() - 1)[at] = '\'';
  return word;
}

}  // namespace

std::vector<std::string> Dictionary::installed() {
  std::set<std::string> languages;
  enchant_broker_list_dicts(
      broker(),
      [](const char* language, const char*, const char*, const char*, void* all) {
        static_cast<std::set<std::string>*>(all)->insert(language);
      },
      &languages);
  // The set has sorted the languages and dropped those that several providers offer.
  return {languages.begin(), languages.end()};
}

std::string Dictionary::usual(const std::vector<std::string>& installed) {
  std::vector<std::string> wishes;  // "de_AT", "de" ...
  for (const gchar* const* name = g_get_language_names(); *name; ++name) wishes.emplace_back(*name);
  wishes.insert(wishes.end(), {"en_US", "en"});
  for (const std::string& wish : wishes)
    for (const std::string& language : installed)
      if (language == wish || language.starts_with(wish + "_")) return language;
  return installed.empty() ? "" : installed.front();
}

Dictionary::Dictionary(std::string language)
    : language_(std::move(language)), dictionary_(enchant_broker_request_dict(broker(), language_.c_str())) {
  // After a raise here the destructor does not run, and there is no dictionary to free.
  if (!dictionary_) raise(kErrorGeneric, ("The dictionary " + language_ + " could not be opened.").c_str());
}

Dictionary::~Dictionary() { enchant_broker_free_dict(broker(), dictionary_); }

bool Dictionary::knows(const std::string& word) const {
  // Enchant answers 0 for a known word, so an error counts as unknown.
  return enchant_dict_check(dictionary_, withPlainApostrophes(word).c_str(), -1) == 0;
}

std::vector<std::string> Dictionary::suggestions(const std::string& word) const {
  size_t count = 0;
  char** const list = enchant_dict_suggest(dictionary_, withPlainApostrophes(word).c_str(), -1, &count);
  if (!list) return {};
  std::vector<std::string> all(list, list + count);
  // The strings belong to Enchant and are freed once they have been copied.
  enchant_dict_free_string_list(dictionary_, list);
  return all;
}

void Dictionary::add(const std::string& word) { enchant_dict_add(dictionary_, withPlainApostrophes(word).c_str(), -1); }

}  // namespace viewer

/*
 * Turns a few values into one line of words and back, and keeps the line as a string preference of
 * the host. Values carry no names or types in the line, so reading must ask for the same types in
 * the same order as writing.
 */
#include "plugin/core/values/Ini.h"

#include <algorithm>
#include <charconv>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostMemory.h"

namespace {

constexpr std::string_view kDividers = " ,";
constexpr char kURLSection[] = "URL";

template <class Number>
Number numberIn(std::string_view word) {
  // Starts at zero because from_chars leaves it alone when the word is empty, broken or out of
  // range. Trailing characters are ignored: "12px" gives 12.
  Number number{};
  std::from_chars(word.data(), word.data() + word.size(), number);
  return number;
}

}  // namespace

void IniWriter::putWord(std::string_view word) {
  if (!line_.empty()) line_ += ' ';
  line_ += word;
}

void IniWriter::put(double value) {
  char digits[32];
  const std::to_chars_result end = std::to_chars(std::begin(digits), std::end(digits), value);
  putWord(std::string_view(digits, std::size_t(end.ptr - digits)));
}

std::string_view IniReader::takeWord() {
  const std::string_view word = rest_.substr(0, rest_.find_first_of(kDividers));
  rest_.remove_prefix(word.size());
  // With nothing but dividers left the search gives npos, which min() cuts to the length. From
  // "640, 1.5" the word is "640" and "1.5" remains.
  rest_.remove_prefix(std::min(rest_.find_first_not_of(kDividers), rest_.size()));
  return word;
}

void IniReader::take(bool& value) { value = takeWord().starts_with('Y'); }
void IniReader::take(int32_t& value) { value = numberIn<int32_t>(takeWord()); }
void IniReader::take(double& value) { value = numberIn<double>(takeWord()); }
void IniReader::take(std::string& text) { text = std::exchange(rest_, {}); }

std::string Ini_ReadLine(const std::string& section, const std::string& key) {
  return takeHostString(HavrView::stringPreference(section.c_str(), key.c_str()));
}

void Ini_SaveLine(const std::string& section, const std::string& key, std::string_view line) {
  HavrViewUserInterface::setStringPreference(section.c_str(), key.c_str(), copyToHostHeap(line));
}

void Ini_SaveURL(const std::string& key, const std::vector<std::string>& urls) {
  for (std::size_t index = 0; index < urls.size(); ++index)
    Ini_SaveString(kURLSection, key + std::to_string(index), urls[index]);
}

// The number of URLs is not stored, so the caller must know it. An index without a stored line
// gives an empty text, which keeps the positions.
std::vector<std::string> Ini_RestoreURL(const std::string& key, int32_t count) {
  std::vector<std::string> urls;
  for (int32_t index = 0; index < count; ++index)
    urls.push_back(Ini_ReadString(kURLSection, key + std::to_string(index), ""));
  return urls;
}

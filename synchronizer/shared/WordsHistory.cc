/*
 * Goes through UTF-8 text character by character, leaves out what nobody can see, and shortens the
 * hash of the rest.
 */
#include "synchronizer/shared/WordsHistory.h"

#include "synchronizer/shared/CollabHashString.h"

namespace {

bool isSeen(std::string_view character) {
  // Bytes compare as unsigned, so this range runs from DEL to the no-break space, and takes in
  // stray continuation bytes.
  const bool isControlOrBlank = character <= " " || (character >= "\x7F" && character <= "\u00A0");
  return !isControlOrBlank && character != "\u2028" && character != "\u2029" && character != "\uFEFF" &&
         !(character >= "\uFFF9" && character <= "\uFFFF");
}

}  // namespace

std::string digestOfWords(std::string_view words) {
  constexpr std::size_t kLength = 8;
  std::string seen;
  while (!words.empty()) {
    const auto first = static_cast<unsigned char>(words.front());
    // The first byte tells the length; substr stops at the end of a text that is cut off.
    const std::string_view character = words.substr(0, first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4);
    if (isSeen(character)) seen += character;
    words.remove_prefix(character.size());
  }
  return seen.empty() ? WordsHistory::kNoWords : CollabHashString(seen).substr(0, kLength);
}

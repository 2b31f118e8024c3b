/*
 * Finds the atom of a foreign word: an existing one first, then a new one for an own word, and
 * otherwise one that QSHFT::atomOfScript makes for the context.
 */
#include "plugin/core/ForeignWords.h"

#include <unordered_set>

#include "host/api/viewer/ScriptLimits.h"

bool isOwnWord(std::string_view word) {
  static const std::unordered_set<std::string_view> words = {
#define LAZY_ATOM(constant, word) word,
#include "plugin/core/Vocabulary.inc"
#undef LAZY_ATOM
  };
  return words.contains(word);
}

HSAtom atomOfForeignWord(const char* word, QSContext context) {
  if (HSAtom known; Core::existingAtom(word, &known)) return known;
  return isOwnWord(word) ? Core::atomFromText(word) : QSHFT::atomOfScript(context, word);
}

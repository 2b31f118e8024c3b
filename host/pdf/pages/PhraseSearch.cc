#include "host/pdf/pages/PhraseSearch.h"

#include <glib.h>

#include <algorithm>
#include <span>

#include "host/pdf/pages/ShownCharacters.h"

namespace viewer {
namespace {

constexpr char32_t kSoftHyphen = 0xAD;
constexpr char32_t kTatweel = U'ـ';  // stretches an Arabic word
constexpr char32_t kSign = 1;        // any accent, vowel sign or point that a page has as a character of its own

// Many fonts draw the signs over and under letters by themselves. When such a page is read, signs stand before or
// behind their letters, between blanks or line ends that tear the word, or nowhere. So they count neither there nor in
// the phrase: who redacts a name had better look at one place too many.
bool isSign(char32_t code) {
  const GUnicodeType type = g_unichar_type(code);
  return type == G_UNICODE_NON_SPACING_MARK || (type == G_UNICODE_MODIFIER_SYMBOL && code > 0x7F) || code == U'ˆ' ||
         code == U'ˇ';
}

// When a page is read, letters of the scripts of southern Asia get lost, too.
bool isOfSouthernAsia(char32_t code) { return (code >= 0x0900 && code < 0x10A0) || (code >= 0x1780 && code < 0x1800); }

// The vowel or the last consonant of a Korean syllable, which comes apart as accented letters do.
bool continuesSyllable(char32_t code) { return code >= 0x1160 && code < 0x1200; }

bool isBlank(char32_t code) { return code == ' ' || code == '\n'; }
bool isHyphen(char32_t code) { return code == '-' || code == kSoftHyphen; }

// Chinese and Japanese have no blanks between their words.
bool joinsWords(char32_t code) {
  return code == kSign || code == kUnreadCharacter ||
         ((g_unichar_isalnum(code) || g_unichar_ismark(code)) && !g_unichar_iswide(code));
}

// Chinese and Japanese signs are set apart by gaps that mean nothing: evenly, or from numbers. In Korean gaps part
// words.
bool partsWords(char32_t before, char32_t next) {
  const auto isKorean = [](char32_t code) { return code >= 0x1100 && code < 0x1200; };  // a piece of a syllable
  const auto isWide = [&](char32_t code) { return isKorean(code) || g_unichar_iswide(code); };
  return isKorean(before) ? isKorean(next) : !isWide(before) && !isWide(next);
}

// Answers the character that a keyboard has for it.
char32_t plain(char32_t code) {
  if (code != '\n' && g_unichar_isspace(code)) return ' ';
  if (g_unichar_type(code) == G_UNICODE_DASH_PUNCTUATION || code == U'−') return '-';
  if (std::u32string_view(U"‘’‚ʼ").find(code) != std::u32string_view::npos) return '\'';
  if (std::u32string_view(U"“”„").find(code) != std::u32string_view::npos) return '"';
  if (g_unichar_type(code) == G_UNICODE_DECIMAL_NUMBER) return U'0' + char32_t(g_unichar_digit_value(code));
  switch (code) {
    case U'ı':  // typesetters put accents on an i without its dot
      return 'i';
    case U'Ł':  // and a stroke on an L
      return 'L';
    case U'ł':
      return 'l';
    case U'ی':
      return U'ي';
    case U'ک':
      return U'ك';
    default:
      return code;
  }
}

}  // namespace

PhraseSearch::PhraseSearch(const std::u32string& phrase, Options options) : options_(options) {
  mayMiss_ = std::ranges::any_of(phrase, [](char32_t code) { return isSign(code) && isOfSouthernAsia(code); });
  std::u32string letters;
  for (const Letter& letter : lettersOf(phrase))
    if (letter.code != kSoftHyphen && letter.code != kSign && letter.code != kStretchOrBlank)
      letters += isBlank(letter.code) ? U' ' : letter.code;
  for (size_t at = 0; at < letters.size(); ++at)
    if (letters[at] != ' ' || (at > 0 && at + 1 < letters.size() && partsWords(letters[at - 1], letters[at + 1])))
      phrase_ += letters[at];
}

// Ligatures and accented letters come apart, what takes no room is left out, and one blank stands for many.
PhraseSearch::Letters PhraseSearch::lettersOf(const std::u32string& text) const {
  Letters letters;
  for (int32_t position = 0; position < std::ssize(text); ++position) {
    gunichar parts[G_UNICHAR_MAX_DECOMPOSITION_LENGTH];
    const size_t count = g_unichar_fully_decompose(text[size_t(position)], TRUE, parts, std::size(parts));
    // Some accents that stand alone come apart into a blank and the accent.
    if (isSign(text[size_t(position)]) || (count > 1 && parts[0] == ' ' && isSign(parts[1]))) {
      letters.push_back({kSign, position});
      continue;
    }
    for (const char32_t part : std::span(parts, count)) {
      if (isSign(part)) continue;
      const char32_t code = plain(options_.matchCase ? part : g_unichar_tolower(g_unichar_toupper(part)));
      const char32_t before = letters.empty() ? U' ' : letters.back().code;
      const bool mayBeBlank = code == kStretchOrBlank && isArabic(before);
      if (code == kTatweel || (g_unichar_type(code) == G_UNICODE_FORMAT && code != kSoftHyphen && !mayBeBlank))
        continue;
      if (isBlank(code) && isBlank(before)) continue;
      if (code == U'ß' && !options_.matchCase)
        letters.insert(letters.end(), 2, {'s', position});
      else
        letters.push_back({code, position, bool(g_unichar_isupper(part))});
    }
  }
  return letters;
}

// Names are often set with wide gaps between their letters, or in capitals of two sizes, and read as "F a i rb a i rns"
// and "M ILLER" then. Answers how many such gaps the blank counts for: one alone may stand between two words.
int PhraseSearch::gapsAt(const Letters& text, size_t blank) {
  if (blank == 0) return 0;
  const auto isLetter = [&](size_t at) { return at < text.size() && joinsWords(text[at].code); };
  if (!isLetter(blank - 2) && text[blank - 1].isCapital && isLetter(blank + 1) && text[blank + 1].isCapital) return 2;
  const bool isShortBefore = isLetter(blank - 1) && !(isLetter(blank - 2) && isLetter(blank - 3));
  const bool isShortBehind = isLetter(blank + 1) && !(isLetter(blank + 2) && isLetter(blank + 3));
  return isShortBefore || isShortBehind ? 1 : 0;
}

size_t PhraseSearch::endOfMatch(const Letters& text, size_t begin, Lines lines, size_t matched) const {
  size_t at = begin;
  int gaps = 0;
  for (; matched < phrase_.size(); ++at) {
    if (at == text.size()) return 0;
    const char32_t code = text[at].code, wanted = phrase_[matched];
    if (code == kUnreadCharacter) {
      for (const std::u32string_view ligature : {U"ffi", U"ffl", U"ff", U"fi", U"fl"})
        if (std::u32string_view(phrase_).substr(matched).starts_with(ligature))
          if (const size_t end = endOfMatch(text, at + 1, lines, matched + ligature.size())) return end;
      return 0;
    }
    // The alef behind a lam may be a glyph of its own that no font names.
    const bool mayBeAlef =
        code == kStretchOrBlank && std::u32string_view(phrase_).substr(0, matched + 1).ends_with(U"لا");
    if (code == wanted || (wanted == ' ' && (code == '\n' || code == kStretchOrBlank)) ||
        (code == kSoftHyphen && wanted == '-') || mayBeAlef) {
      ++matched;
      continue;
    }
    if (matched == 0) return 0;
    const char32_t before = text[at - 1].code, next = at + 1 < text.size() ? text[at + 1].code : 0;
    const bool breaksWord = code == kSoftHyphen || code == kSign || code == kStretchOrBlank ||
                            (isBlank(code) && (before == kSign || before == kStretchOrBlank || next == kSign ||
                                               !partsWords(before, next))) ||
                            (code == '-' && next == '\n') ||
                            (code == '\n' && (lines == Lines::kTearWords || isHyphen(before) || mayEndLine(before)));
    if (breaksWord) continue;
    const int more = code == ' ' ? gapsAt(text, at) : 0;
    if (more == 0) return 0;
    gaps += more;
  }
  if (gaps == 1) return 0;
  while (at < text.size() && text[at].code == kSign) ++at;
  return at;
}

std::vector<PhraseSearch::Hit> PhraseSearch::hitsIn(const std::u32string& source) const {
  const Letters text = lettersOf(source);
  const auto codeAt = [&](size_t at) { return at < text.size() ? text[at].code : U' '; };
  const auto splitsWord = [&](size_t at) {
    size_t before = at;
    while (before > 0 && codeAt(before - 1) == kSign) --before;
    return before > 0 && joinsWords(codeAt(before - 1)) && joinsWords(codeAt(at));
  };
  std::vector<Hit> hits;
  for (size_t begin = 0; begin < text.size() && !isEmpty(); ++begin) {
    size_t end = endOfMatch(text, begin, Lines::kKeepWords);
    // In the cells of a table, and behind a large first letter, words go on in the next line without a hyphen. Parts of
    // words would meet anywhere, though.
    if (end == 0 && !splitsWord(begin)) {
      end = endOfMatch(text, begin, Lines::kTearWords);
      if (splitsWord(end)) continue;
    }
    // If a vowel sign follows the last letter, it may be another letter.
    if (end == 0 || g_unichar_ismark(codeAt(end)) || continuesSyllable(codeAt(end))) continue;
    if (options_.wholeWords && (splitsWord(begin) || splitsWord(end))) continue;
    if (!hits.empty() && text[begin].position < hits.back().end) continue;
    hits.push_back({text[begin].position, text[end - 1].position + 1});
  }
  return hits;
}

// The usual letters of Urdu climb within each word. It has three that neither Arabic nor Persian has.
bool PhraseSearch::mayMiss(const std::u32string& text) const {
  return mayMiss_ || (std::ranges::any_of(phrase_, &isArabic) && text.find_first_of(U"ہےں") != text.npos);
}

bool PhraseSearch::mayMissIn(const std::u32string& text) {
  const auto isLetter = [](char32_t code) { return joinsWords(code) || g_unichar_isalnum(code); };
  return std::ranges::adjacent_find(text, [&](char32_t one, char32_t next) {
           return (one == kUnreadCharacter && isLetter(next)) || (next == kUnreadCharacter && isLetter(one));
         }) != text.end();
}

std::u32string charactersOf(const std::string& utf8) {
  std::u32string characters;
  for (const char* at = utf8.data(); at < utf8.data() + utf8.size(); at = g_utf8_next_char(at))
    characters += g_utf8_get_char(at);
  return characters;
}

}  // namespace viewer

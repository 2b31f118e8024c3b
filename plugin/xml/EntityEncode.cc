/*
 * Converts between plain text and escaped XML text. The encoders of whole texts go through
 * appendText, which takes the UTF-16 units character by character, and append decides by the Place
 * whether a character is dropped, kept or written as a reference. DecodeReferences goes the other
 * way and shares referenceAt with the attribute encoder that keeps references. Nothing is
 * remembered between calls, so pieces can be appended to one string in turn.
 */
#include "plugin/xml/EntityEncode.h"

#include "plugin/core/text/TextEncoding.h"

namespace {

enum class Place { kContent, kMarkup, kAttribute, kAttributeWithReferences };

bool isAllowed(char32_t code) {
  if (code < ' ') return code == '\t' || code == '\n' || code == '\r';
  return (code < 0xD800 || code > 0xDFFF) && code != 0xFFFE && code != 0xFFFF;
}

struct Reference {
  std::size_t length = 0;  // zero for none
  char32_t code = 0;
};

// What follows an &: one of XML's five names, or a number.
Reference referenceAt(std::u16string_view rest) {
  // The length counts from after the & up to and including the semicolon: "#x41;" gives start 2,
  // end 4, length 5 and code 0x41.
  constexpr std::pair<std::u16string_view, char32_t> kNames[] = {
      {u"amp;", '&'}, {u"lt;", '<'}, {u"gt;", '>'}, {u"quot;", '"'}, {u"apos;", '\''}};
  for (const auto& [name, code] : kNames)
    if (rest.starts_with(name)) return {name.size(), code};
  if (!rest.starts_with(u'#')) return {};
  const bool isHex = rest.starts_with(u"#x");
  const std::size_t start = isHex ? 2 : 1;
  const std::size_t end = rest.find_first_not_of(isHex ? u"0123456789abcdefABCDEF" : u"0123456789", start);
  if (end == rest.npos || end == start || rest[end] != u';') return {};
  char32_t code = 0;
  // The cap lies just above the last code point, so a long number can neither overflow nor wrap
  // round to a valid character. Setting bit 0x20 makes capitals small: F gives 15.
  for (const char16_t digit : rest.substr(start, end - start))
    code = std::min<char32_t>(code * (isHex ? 16 : 10) + (digit <= '9' ? digit - '0' : (digit | 0x20) - 'a' + 10),
                              0x110000);
  return {end + 1, code};
}

const char* entityOf(char32_t code) {
  return code == '&' ? "&amp;" : code == '<' ? "&lt;" : code == '>' ? "&gt;" : code == '"' ? "&quot;" : nullptr;
}

void append(std::string& out, char32_t code, Place place) {
  if (!isAllowed(code)) return;
  // Parsers make a line feed of a carriage return, and in attributes a blank of every line end and tab.
  const bool isLostAsItIs = place == Place::kContent ? code == '\r' : place != Place::kMarkup && code < ' ';
  // A tab becomes "&#9;" in an attribute and stays in content; U+00E9 becomes "&#233;" everywhere.
  if (const char* entity = place == Place::kMarkup ? nullptr : entityOf(code))
    out += entity;
  else if (code > 0x7F || isLostAsItIs)
    out.append("&#").append(std::to_string(uint32_t(code))).push_back(';');
  else
    out += char(code);
}

void appendText(std::string& out, const CEStr& text, Place place) {
  const std::u16string units = text.utf16();
  for (std::u16string_view rest = units; !rest.empty();) {
    // Kept because append gets this unit itself unless the character is beyond U+FFFF: half a
    // surrogate pair thus reaches isAllowed and is dropped.
    const char16_t first = rest.front();
    const char32_t code = TakeCharacter(rest);
    if (code == '&' && place == Place::kAttributeWithReferences && referenceAt(rest).length > 0)
      out += '&';
    else
      append(out, code > 0xFFFF ? code : first, place);
  }
}

CEStr encoded(const CEStr& text, Place place) {
  std::string out;
  appendText(out, text, place);
  return out;
}

}  // namespace

CEStr EntityEncode(const CEStr& text, bool asciiAsIs) {
  return encoded(text, asciiAsIs ? Place::kMarkup : Place::kContent);
}

void AppendEntityEncoded(std::string& out, const CEStr& text) { appendText(out, text, Place::kContent); }

void AppendEntityEncodedBytes(std::string& out, std::string_view bytes) {
  // Single bytes are enough, as in UTF-8 no byte of a longer character is below 0x80.
  for (const char byte : bytes)
    if (byte & 0x80)
      out += byte;
    else
      append(out, char32_t(byte), Place::kContent);
}

CEStr EscapeAttribute(const CEStr& text) { return encoded(text, Place::kAttribute); }

CEStr EscapeAttributeKeepingReferences(const CEStr& text) { return encoded(text, Place::kAttributeWithReferences); }

CEStr DecodeReferences(const CEStr& text) {
  const std::u16string units = text.utf16();
  std::u16string decoded;
  for (std::u16string_view rest = units; !rest.empty();) {
    // Decodes once: of "&amp;lt;" the first five characters become &, and "lt;" follows as plain
    // text. An unknown or disallowed reference stays as written.
    const Reference reference = rest.front() == '&' ? referenceAt(rest.substr(1)) : Reference();
    const bool isCharacter = reference.length > 0 && reference.code <= 0x10FFFF && isAllowed(reference.code);
    if (isCharacter)
      AppendCharacter(decoded, reference.code);
    else
      decoded += rest.front();
    rest.remove_prefix(isCharacter ? reference.length + 1 : 1);
  }
  return CEStr(decoded);
}

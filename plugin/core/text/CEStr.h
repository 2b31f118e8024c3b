// A text as a value: the key of string-keyed maps, the name of an annotation, the text of a comment.
//
//   CEStr name = "Square";              // literals and std::string are UTF-8
//   name += " " + CEStr(number);
//   if (name == author) return name.utf8();
//
// It knows the encoding that its bytes are in (see EStr.h) and converts by itself where it has to;
// no operation here loses a character. Texts made from UTF-8 are kept in PDFDocEncoding when that
// has all their characters and as UTF-16 otherwise, so that equal texts make equal keys.
//
// A CEStr can also hold no text at all. That differs from an empty text and comes before it.
#pragma once

#include <concepts>
#include <cstddef>
#include <functional>

#include "plugin/core/text/EStr.h"

class CEStr {
 public:
  // --- Making one ------------------------------------------------------------------------------
  CEStr() noexcept { record_.relabel(kNoText); }
  CEStr(std::nullptr_t) noexcept : CEStr() {}
  CEStr(const char* utf8);  // no text for null
  CEStr(std::string_view utf8);
  CEStr(const std::string& utf8) : CEStr(std::string_view(utf8)) {}
  CEStr(std::u16string_view units);
  // A text from bytes in that encoding, which may begin with a mark and a language escape.
  CEStr(std::string_view bytes, EStrEncoding encoding);
  explicit CEStr(ConstEStr text) : CEStr() { *this = text; }  // a copy; no text for null
  explicit CEStr(HSText text);                                // a copy; no text for null
  template <std::integral Number>
  requires(!std::same_as<Number, bool> && !std::same_as<Number, char> &&
           !std::same_as<Number, char16_t>) explicit CEStr(Number number)
      : CEStr(std::to_string(number), EStrEncoding::pdfDoc) {}

  // Takes over a record that one of the EStr functions has made for the caller.
  static CEStr adopt(EStr text);

  CEStr(const CEStr&) = default;
  CEStr(CEStr&& other) noexcept : CEStr() { record_.swap(other.record_); }
  CEStr& operator=(const CEStr&) = default;
  CEStr& operator=(CEStr&& other) noexcept {
    CEStr(std::move(other)).record_.swap(record_);
    return *this;
  }
  CEStr& operator=(ConstEStr text);

  // The record, for the functions of EStr.h. Null when there is no text; ensure() makes an empty one then.
  EStr get() { return isNull() ? nullptr : &record_; }
  ConstEStr get() const { return isNull() ? nullptr : &record_; }
  EStr ensure();

  // --- Reading ---------------------------------------------------------------------------------
  bool isNull() const { return record_.encoding() == kNoText; }  // no text at all
  bool isEmpty() const { return EStrIsNull(get()); }             // no characters
  int32_t charLen() const { return EStrGetCharLen(get()); }
  char16_t operator[](int32_t index) const { return EStrCharAt(get(), index); }  // 0 outside the text
  std::string utf8() const;
  std::u16string utf16() const;
  std::string pdfText() const;  // as PDF files hold it: PDFDocEncoding, or FE FF and UTF-16
  // The bytes as they are; encoding() tells what they mean.
  std::string_view bytes() const { return record_.bytes(); }
  const char* c_str() const { return record_.c_str(); }
  EStrEncoding encoding() const { return isNull() ? EStrEncoding::pdfDoc : record_.encoding(); }

  // --- Comparison ------------------------------------------------------------------------------
  // Texts compare by characters, whatever the encodings. No text equals no text only.
  friend bool operator==(const CEStr& a, const CEStr& b);
  int32_t compare(const CEStr& other) const;
  int32_t compareIgnoringCase(const CEStr& other) const;
  // Maps and sorts name their order: see the orders below.
  friend bool operator<(const CEStr&, const CEStr&) = delete;

  // --- Search: an index, or -1 -------------------------------------------------------------------
  int32_t indexOf(char16_t character) const;
  int32_t lastIndexOf(char16_t character) const;
  int32_t find(const CEStr& needle) const;
  bool contains(const CEStr& needle) const { return find(needle) >= 0; }
  bool startsWith(const CEStr& start) const;

  // --- Changing --------------------------------------------------------------------------------
  CEStr& operator+=(const CEStr& other);
  CEStr& operator+=(HSText text) { return *this += CEStr(text); }
  friend CEStr operator+(CEStr a, const CEStr& b) { return std::move(a += b); }
  CEStr substr(int32_t start, int32_t count = -1) const;
  CEStr& truncate(int32_t count);                                 // keeps that many characters
  CEStr& replace(const CEStr& search, const CEStr& replacement);  // every occurrence
  CEStr& strip();                                                 // white space at both ends
  CEStr& setEncoding(EStrEncoding encoding);

 private:
  static constexpr EStrEncoding kNoText{-1};

  _EStrRec record_;
};

// The pieces between separator characters, without white space at their ends; empty ones stay, but none
// follows a last separator. As many characters are skipped at each as there are separators: best give one.
std::vector<CEStr> split(const CEStr& text, const CEStr& separators);

// Local part and prefix of a name such as "rss:item"; the last colon divides them.
std::pair<CEStr, CEStr> ParseQName(const CEStr& name);

// The order of string-keyed maps. No text comes first, then keys made of digits by their number, then all others by
// encoding and content.
struct EStrLessNumbersFirst {
  bool operator()(ConstEStr a, ConstEStr b) const;  // not null
};
struct CEStrLessNumbersFirst {
  bool operator()(const CEStr& a, const CEStr& b) const {
    // Nearly every key is a word of PDFDocEncoding.
    return isWord(a) && isWord(b) ? a.bytes() < b.bytes() : isLess(a, b);
  }

 private:
  static bool isWord(const CEStr& key) {
    return !key.isNull() && key.encoding() == EStrEncoding::pdfDoc && (*key.c_str() < '0' || *key.c_str() > '9');
  }
  static bool isLess(const CEStr& a, const CEStr& b);
};

// No text first, then by encoding and content.
struct CEStrLess {
  bool operator()(const CEStr& a, const CEStr& b) const;
};

// The fastest for looking up, in an order that means nothing to a person: no text, then by hash.
struct CEStrLessWithHash {
  bool operator()(const CEStr& a, const CEStr& b) const;
};

// Goes with ==: equal texts have one hash in whatever encoding.
template <>
struct std::hash<CEStr> {
  std::size_t operator()(const CEStr& text) const;
};

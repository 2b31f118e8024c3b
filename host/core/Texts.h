// Texts: the record behind HSText, and the form in which PDF files hold text.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

// UTF-16 in machine order, without a zero inside, and the codes of a language.
class HSTextRec {
 public:
  HSTextRec() = default;
  explicit HSTextRec(std::u16string units) { set(std::move(units)); }
  HSTextRec(const HSTextRec& other) : language(other.language), country(other.country), units_(other.units_) {}

  const std::u16string& units() const { return units_; }
  void set(std::u16string units);

  // The bytes last until the text changes.
  const std::string& bytes(HSEncoding encoding) const;
  // Keys compare byte for byte in the order in which a person of the user's language looks for the texts.
  const std::string& sortKey() const;

  uint16_t language = 0;  // two letters, the first in the high byte
  uint16_t country = 0;

 private:
  struct Derived {
    std::map<std::string, std::string, std::less<>> bytes;
    std::optional<std::string> sortKey;
  };
  Derived& derived() const;

  std::u16string units_;
  mutable std::unique_ptr<Derived> derived_;
};

namespace viewer {

HSText newText(std::u16string units = {});
HSText newText(std::string_view utf8);
void destroyText(HSText text);

struct TextDestroyer {
  void operator()(HSText text) const { destroyText(text); }
};
using OwnedText = std::unique_ptr<HSTextRec, TextDestroyer>;

const std::u16string& unitsOf(HSText text);  // empty for null
std::string utf8Of(HSText text);
void setText(HSText text, std::string_view utf8);

// Answers a negative number, 0 or a positive one, in the order of the user's language; 0 only for equal texts.
int32_t compareTexts(const HSTextRec& a, const HSTextRec& b);

// Writes a PDF text string: PDFDocEncoding when it suffices and there are no language codes, else FE FF and UTF-16.
std::string toPDText(const HSTextRec& text);
HSTextRec fromPDText(std::string_view bytes);

}  // namespace viewer

// Fonts of documents: what text they can show, how wide it gets, how high its lines are.
//
// A PDFont is the handle of the font's dictionary. What that says is read once and kept until
// somebody writes into it.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/pdf/documents/Documents.h"

namespace viewer {

class Font {
 public:
  explicit Font(QPDFObjectHandle dictionary);
  virtual ~Font() = default;

  // Answers the width in thousandths of the font size.
  virtual double width(std::string_view bytes) const = 0;
  double width(std::u16string_view text) const;
  virtual std::u16string text(std::string_view bytes) const = 0;
  const PDFontMetrics& metrics() const { return metrics_; }

  const std::string& baseName() const { return baseName_; }
  virtual HSAtom collection() const { return kNoAtom; }
  virtual int32_t script() const = 0;
  virtual int32_t encodingIndex() const { return -1; }
  // Answers the name of /Encoding; empty for a font without one.
  const std::string& encodingName() const { return encodingName_; }

 protected:
  // Answers how wide the character is in a font of that name; 500 when nobody knows.
  double usualWidth(char32_t character) const;
  void readDescriptor(QPDFObjectHandle descriptor);

  QPDFObjectHandle dictionary_;

 private:
  virtual double widthOfCharacter(char16_t character) const = 0;

  std::string baseName_;
  std::string encodingName_;
  PDFontMetrics metrics_;
};

class Fonts {
 public:
  explicit Fonts(Document&) {}
  std::shared_ptr<const Font> of(MoxObj dictionary);
  void forget(MoxObj dictionary) { fonts_.erase(dictionary); }

 private:
  std::unordered_map<MoxObj, std::shared_ptr<const Font>> fonts_;
};

void provideFonts();

}  // namespace viewer

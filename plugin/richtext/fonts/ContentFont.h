// A font for page contents, given back to the host at the end of the scope.
#pragma once

#include <utility>

#include "host/api/PDFEditRead.h"

class ContentFont {
 public:
  ContentFont() = default;
  explicit ContentFont(PDEFont font) : font_(font) {}  // takes the reference over
  // The font that a document has in that dictionary. Raises for a dictionary that is no font.
  static ContentFont of(MoxObj dictionary) { return ContentFont(PDFEditRead::contentFontFromObject(dictionary)); }

  ContentFont(ContentFont&& other) noexcept : font_(other.release()) {}
  ContentFont& operator=(ContentFont&& other) noexcept {
    std::swap(font_, other.font_);
    return *this;
  }
  ~ContentFont() {
    if (font_) PDFEditRead::releaseContentFont(font_);
  }

  explicit operator bool() const { return bool(font_); }
  PDEFont get() const { return font_; }
  PDEFont release() noexcept { return std::exchange(font_, PDEFont()); }

 private:
  PDEFont font_;
};

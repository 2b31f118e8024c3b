// A text in any language, held as one text object of the host.
//
// This is the text that menus, dialogs, alerts and properties take and give. It behaves like a
// value: copying copies the text, moving moves it. Literals and std::string are UTF-8.
//
//   CHSText title("Delete %s?");
//   title.replace("%s", name);
//   HavrView::setMenuItemTitle(item, title.get());
#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

enum StrIDS : int32_t;  // numbers of the program's localized strings

class CHSText {
 public:
  // How a text is written as bytes.
  enum encodingType {
    kPDText = 0,          // PDFDocEncoding when that suffices, else FE FF and UTF-16 big-endian; what PDF files hold
    kScript = 1,          // 8-bit text of a host script; needs the script's number
    kEncoded = 2,         // 8-bit text of a host encoding; the viewer's language encoding unless another is named
    kPlatform = 3,        // 8-bit text as the operating system has it
    kViewerLanguage = 4,  // 8-bit text as menus and dialogs take it
    kUTF8 = 5,
    kMarkedUTF16 = 6,  // always FE FF and UTF-16 big-endian
  };

  // An encoding type with the script or encoding that it needs.
  struct Form {
    encodingType type;
    int32_t script = 0;
    HSEncoding encoding = nullptr;

    Form(encodingType type) : type(type) {}
    static Form ofEncoding(HSEncoding encoding) { return Form(kEncoded, 0, encoding); }

   private:
    Form(encodingType type, int32_t script, HSEncoding encoding) : type(type), script(script), encoding(encoding) {}
  };

  // --- Making one ------------------------------------------------------------------------------
  CHSText();                           // an empty text
  CHSText(std::nullptr_t) noexcept {}  // no text at all: get() is null
  CHSText(std::string_view utf8);
  CHSText(const char* utf8) : CHSText(std::string_view(utf8 ? utf8 : "")) {}
  CHSText(const std::string& utf8) : CHSText(std::string_view(utf8)) {}
  CHSText(std::u16string_view units);
  CHSText(std::string_view bytes, Form form);
  explicit CHSText(HSText text);  // a copy; no text for null
  // The text of a PDF string, name or stream; an empty one for any other object.
  explicit CHSText(MoxObj object, Form form = kPDText);
  template <std::integral Number>
  requires(!std::same_as<Number, bool> && !std::same_as<Number, char>) explicit CHSText(Number number)
      : CHSText(std::to_string(number)) {}

  // Takes over a text that the host has just made for the caller.
  static CHSText adopt(HSText text) noexcept;

  CHSText(const CHSText& other);
  CHSText(CHSText&& other) noexcept : text_(std::exchange(other.text_, nullptr)) {}
  CHSText& operator=(const CHSText& other);
  CHSText& operator=(CHSText&& other) noexcept;
  ~CHSText() { erase(); }

  friend void swap(CHSText& a, CHSText& b) noexcept { std::swap(a.text_, b.text_); }

  // --- The host's view of it -------------------------------------------------------------------
  HSText get() const { return text_; }                                 // null without a text; stays ours
  HSText release() noexcept { return std::exchange(text_, nullptr); }  // for host operations that take a text over
  HSText ensure();  // never null: makes an empty text when there is none

  // --- Replacing the content -------------------------------------------------------------------
  void set(std::string_view bytes, Form form);
  void set(HSText text);
  void set(StrIDS id);    // the localized string of that number
  void erase() noexcept;  // no text at all afterwards

  // --- Reading ---------------------------------------------------------------------------------
  bool isEmpty() const;
  std::string getString(Form form = kPDText) const;
  std::string utf8() const { return getString(kUTF8); }
  std::u16string_view units() const;  // valid until the text changes
  std::size_t charLen() const { return units().size(); }
  char16_t operator[](std::size_t index) const;  // 0 at and beyond the end
  int32_t valueAsHSInt32() const;                // leading white space, sign, digits; what follows is ignored
  HSAtom getHSAtom() const;                      // kNoAtom for an empty text
  bool canPDEncode() const;                      // every character exists in PDFDocEncoding
  HSEncoding getBestEncoding() const;            // null for an empty text

  // --- Comparison and search -------------------------------------------------------------------
  // Texts compare in the order of the user's language; no text comes before every text. 0 only for equal texts.
  int32_t compare(const CHSText& other) const;
  friend bool operator==(const CHSText& a, const CHSText& b) { return a.compare(b) == 0; }
  friend std::weak_ordering operator<=>(const CHSText& a, const CHSText& b) { return a.compare(b) <=> 0; }
  std::ptrdiff_t find(const CHSText& other) const;  // index of the unit where it begins, or -1

  // --- Changing --------------------------------------------------------------------------------
  CHSText& operator+=(const CHSText& other);
  friend CHSText operator+(CHSText a, const CHSText& b) { return std::move(a += b); }
  void replace(const CHSText& pattern, const CHSText& replacement);  // every occurrence
  // Turns the digits of one script into those of another; each script is named by its zero.
  // U+0BE6 and U+1368 name scripts that are written without a zero of their own.
  void replaceDigits(char32_t fromZero, char32_t toZero);
  void stripSpaces(bool everywhere = false);  // from the ends, or everywhere; no text at all when nothing is left
  void normalizeEndOfLineFast();              // CR, LF, CR LF and LF CR become one LF

  // --- Taking it apart -------------------------------------------------------------------------
  // The text between two delimiters, searched from a unit index on. An empty opening delimiter
  // stands for that index. Answers the index behind the closing delimiter; without one, the field
  // is all the rest and the answer the text's length. 0 when there is no such field.
  std::size_t snarf(std::size_t start, const CHSText& open, const CHSText& close, CHSText& field) const;
  // The next entry of a comma-separated list; moves the position behind its comma. Quotes enclose
  // commas, a backslash keeps the next character. False when there is no entry, or an empty one.
  bool snarfEntry(std::size_t& position, CHSText& entry) const;

  // The localized strings belong to a higher layer, which registers here how a text is filled with one.
  using LocalizedText = void(StrIDS id, HSText text);
  static void registerLocalizedText(LocalizedText* fill);

 private:
  HSText text_ = nullptr;
};

// Base of the window tests that work in the text of pages, see PagesOfText.h.
#pragma once

#include <algorithm>
#include <cmath>

#include "host/api/Core.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/PDModel.h"
#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/WindowDriver.h"

// Lets tests point at letters and lines instead of coordinates, and reads back the selected text
// and the letters that saved marks cover. The positions come from the same xOfLetter and yOfLine
// in both directions, so a mark can be compared with where the mouse went. The active tool is set
// without naming a document and would outlast the test, so TearDown goes back to the hand before
// the documents are closed.
class WithPageText : public WindowDriver {
 protected:
  void TearDown() override {
    useTool("Hand");
    WindowDriver::TearDown();
  }

  // Answers the spot in front of a letter.
  Spot before(double letter, int line = 0, int page = 0) { return at(xOfLetter(letter), yOfLine(line), page); }
  static void useTool(const char* type) { HavrView::setActiveTool(HavrView::toolOfType(viewer::atom(type)), true); }
  static std::string activeToolType() { return Core::atomText(HavrView::toolType(HavrView::activeTool())); }

  bool showsPart(const std::string& part) const {  // of any text on the screen
    return std::ranges::any_of(texts(), [&](const std::string& text) { return text.find(part) != text.npos; });
  }

  std::string selectedText() const {
    // The selection data is a text selection only under this type; the cast below would be wrong
    // for another.
    if (HavrView::selectionType(document) != viewer::atom("Text")) return "";
    std::u16string text;
    PDModel::enumerateSelectionText(
        static_cast<PDTextSelect>(HavrView::selectionData(document)),
        [](const uint8_t* bytes, int32_t count, void* data) {
          // The text comes as UTF-16 with the high byte first: 0x20 0xAC becomes U+20AC. Pieces
          // are appended in the order they arrive.
          for (int32_t i = 0; i + 1 < count; i += 2)
            *static_cast<std::u16string*>(data) += char16_t(bytes[i] << 8 | bytes[i + 1]);
          return true;
        },
        &text);
    std::erase(text, u'\r');
    return viewer::toUTF8(text);
  }

  // Answers what a saved mark covers, as line and letters: "0:4-9 1:0-5".
  static std::string covered(QPDFObjectHandle mark) {
    std::string result;
    QPDFObjectHandle numbers = mark.getKey("/QuadPoints");
    for (int i = 0; i + 8 <= numbers.getArrayNItems(); i += 8) {
      const auto number = [&](int index) { return numbers.getArrayItem(i + index).getNumericValue(); };
      const auto letter = [](double x) { return std::to_string(std::lround((x - xOfLetter(0)) / 12)); };
      result += (i ? " " : "") + std::to_string(std::lround((yOfLine(0) - (number(1) + number(5)) / 2) / 30)) + ":" +
                letter(number(0)) + "-" + letter(number(2));
    }
    return result;
  }
  std::vector<std::string> savedMarks(const char* subtype, int page = 0) {
    std::vector<std::string> all;
    for (const QPDFObjectHandle& mark : saved(page, subtype)) all.push_back(covered(mark));
    return all;
  }
  using Texts = std::vector<std::string>;
};

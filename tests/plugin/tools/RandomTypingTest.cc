// A hand without a plan that writes everywhere on the pages, at their edges too, and does something else in the middle
// of a word. For a longer search: MARQEL_RANDOM_SEED=7 MARQEL_RANDOM_TEXTS=300 test_plugin_tools
// --gtest_filter='Random*'
#include <map>
#include <random>

#include "tests/plugin/tools/ToolDriver.h"
#include "tests/support/NumberFrom.h"
#include "tests/support/PagesOfText.h"

namespace {

constexpr int kPages = 3;
constexpr int kLeft = 50, kBottom = 80, kRight = 560, kTop = 740;  // of what each page shows
constexpr const char* kShownPart = "/CropBox [50 80 560 740]";

class RandomTyping : public ToolDriver {
 protected:
  int below(int limit) { return int(random_() % unsigned(limit)); }
  const char* oneOf(std::initializer_list<const char*> choices) { return choices.begin()[below(int(choices.size()))]; }

  // Often beside an edge.
  int between(int least, int most) { return below(3) ? least + below(most - least) : below(2) ? least + 3 : most - 3; }
  Spot somewhere() {
    const int right = between(kLeft, kRight), up = between(kBottom, kTop);
    return at(right, up, below(kPages));
  }

  void doSomethingElse() {
    switch (below(8)) {
      case 0:
        return press("ctrl+s");
      case 1:
        return press(oneOf({"ctrl+plus", "ctrl+minus", "ctrl+0", "ctrl+2"}));
      case 2:
        return press("ctrl+z"), press("ctrl+shift+z");
      case 3:
        return press(oneOf({"Next", "Prior", "Home", "End", "Left", "Up"}));
      case 4:
        return press("ctrl+b");
      case 5:
        return wheel(at(300, 400, below(kPages)), below(9) - 4);
      default:
        return;
    }
  }

  std::map<char, int> savedLetters() {
    std::map<char, int> letters;
    for (int page = 0; page < kPages; ++page)
      for (const QPDFObjectHandle& comment : saved(page))
        for (const char letter : textIn(comment)) ++letters[letter];
    return letters;
  }

  std::mt19937 random_{unsigned(numberFrom("MARQEL_RANDOM_SEED", 1))};
};

TEST_F(RandomTyping, losesNoLetter) {
  std::vector<PageOfText> pages;
  for (const char* turned : {"", "/Rotate 90", "/Rotate 180"})
    pages.push_back({.lines = {"Some words"}, .entries = std::string(kShownPart) + turned});
  open(pagesOfText(pages));

  std::map<char, int> typed;
  for (int count = numberFrom("MARQEL_RANDOM_TEXTS", 25), i = 0; i < count; ++i) {
    const std::string tool = oneOf({"Text Box Tool", "Typewriter", "Callout Tool", "Sticky Note"});
    chooseTool(tool);
    const Spot place = somewhere();
    if (tool == "Callout Tool" || below(2))
      drag(place, place.movedBy(below(200) - 100, below(200) - 100));
    else
      click(place);
    for (int part = 0; part < 3; ++part) {
      const char letter = char('a' + i % 26);
      const int length = 1 + below(12);
      type(std::string(size_t(length), letter));
      typed[letter] += length;
      doSomethingElse();
    }
    press("Escape");
    press("ctrl+7");  // Closes the notes: a drag over an open one selects words, and typing replaces them.
  }
  EXPECT_EQ(savedLetters(), typed);
}

}  // namespace

/*
 * Types into a page through an input method that still holds the last letter, and checks that the
 * whole text reaches one caret annotation whatever interrupts the typing. start() opens a fresh
 * document and puts the cursor behind "The"; insertion() reads the result.
 */
#include "host/view/window/Windows.h"
#include "tests/support/PatientInputMethod.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WithPageText.h"

namespace {

const PageOfText kPage{{"The quick brown fox", "jumps over the dog"}};

// Typing with an input method that puts two letters together at a time.
class PageTypingTest : public WithPageText {
 protected:
  void start() {
    open(pagesOfText({kPage}));
    useTool("TextEdits");
    click(before(3));
  }
  // With no caret or several it answers their number, so a failed comparison shows "0" or "2"
  // instead of a text.
  std::string insertion() {
    std::vector<QPDFObjectHandle> carets = saved(0, "/Caret");
    return carets.size() == 1 ? carets[0].getKey("/Contents").getUTF8Value() : std::to_string(carets.size());
  }
};

TEST_F(PageTypingTest, theNoteOpensBetweenSyllables) {
  const PatientInputMethod method(PatientInputMethod::HandsOver::WhenReset, 2);
  start();
  type("abcde");
  // The letters go in pairs, so after ab and cd the e is still being composed, and no annotation
  // may exist yet.
  EXPECT_EQ(PDModel::countAnnotations(TestPage(model, 0)), 0) << "and takes the keyboard from the last letter";
  type(" fg h");
  EXPECT_EQ(insertion(), "abcde fg h");
}

TEST_F(PageTypingTest, whatOneComposesIsKeptWhateverComesNext) {
  for (const PatientInputMethod::HandsOver when : PatientInputMethod::kAll) {
    const PatientInputMethod method(when, 2);
    // Of abc the c is still open when next() runs. Backspace takes just that letter away; the
    // other steps have to keep it.
    const struct {
      const char* what;
      std::function<void()> next;
      const char* text = "abc";
    } cases[] = {{"saving", [] {}},
                 {"a command", [this] { press("ctrl+g"); }},
                 {"a click", [this] { click(before(5, 1)); }},
                 {"Return", [this] { press("Return"), type("d"); }, "abc\rd"},
                 {"Backspace", [this] { press("BackSpace"); }, "ab"},
                 {"another part of the window", [this] { press("F6"); }}};
    for (const auto& [what, next, text] : cases) {
      SCOPED_TRACE(what);
      start();
      type("abc");
      EXPECT_TRUE(isModified()) << "closing asks whether to save it";
      next();
      EXPECT_EQ(insertion(), text);
      EXPECT_EQ(savedMarks("/StrikeOut"), Texts{});
    }
  }
}

TEST_F(PageTypingTest, aFieldThatIsClickedMeanwhileKeepsTheKeyboard) {
  const PatientInputMethod method(PatientInputMethod::HandsOver::WhenReset, 2);
  start();
  press("ctrl+f");
  GtkWidget* const field = focused();
  click(before(3));
  type("abc");
  // This click ends the composition: abc goes to the page, while the field gets the keyboard and
  // keeps it.
  click(field);
  EXPECT_EQ(focused(), field);
  type("q ");
  EXPECT_EQ(textOf(field), "q ");
  EXPECT_EQ(insertion(), "abc");
}

}  // namespace

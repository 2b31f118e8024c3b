/*
 * Works a rich text editor by keyboard, mouse and clipboard and compares the text, styles, sizes
 * and notifications that come out. Markup is turned into a cabinet of runs and given to the
 * editor, and the fixture turns the runs read back into a short string. SetUp makes the editor and
 * a check box next to it, which serves as a place to click outside the editor. The window must be
 * shown before keys are sent, whereas setting and reading text also works without it.
 */
#include "host/core/Encodings.h"
#include "host/text/RichMarkup.h"
#include "plugin/ui/framework/views/CHVTextEditView.h"
#include "plugin/ui/framework/views/ControlViews.h"
#include "plugin/ui/framework/views/StaticViews.h"
#include "tests/plugin/ui/framework/views/WindowOfViews.h"

namespace {

// Adds the body element, so callers pass paragraphs only. The caller owns the cabinet; as a
// temporary it lasts until the call that is given its pointer has returned.
viewer::OwnedCabinet runsOf(const std::string& body) {
  return viewer::cabinetOf(viewer::runsOfMarkup("<body>" + body + "</body>").value());
}

class CHVTextEditViewTest : public WindowOfViews {
 protected:
  void SetUp() override {
    WindowOfViews::SetUp();
    root.SetHAlign(kAlignFill);
    editor.SetHVBaseView(HVTextEditView::create(root.view(), {}));
    CHVCheckBoxView(HVCheckBoxView::create(root.view(), 0)).SetText(CHSText("elsewhere").get());
  }

  // "*" marks bold runs, "/" italic ones and "#" coloured ones.
  std::string runs() const {
    // GetRichText fills a cabinet that the caller supplies. Brackets show where runs are split:
    // plain "one " and bold "two" give "[one ][*two]". Only a weight of exactly 700 counts as
    // bold, and any colour counts as coloured.
    const viewer::OwnedCabinet cabinet = viewer::newCabinet();
    editor.GetRichText(cabinet.get());
    std::string all;
    for (const viewer::RichRun& run : viewer::runsOf(cabinet.get()))
      all += std::string("[") + (run.style.weight == 700 ? "*" : "") + (run.style.fontStyle == "italic" ? "/" : "") +
             (run.style.color ? "#" : "") + viewer::toUTF8(run.text) + "]";
    return all;
  }

  CHVTextEditView editor;
};

TEST_F(CHVTextEditViewTest, keysChangeTheRuns) {
  // Typed text takes the style at the caret. A style switched on without a selection waits for the
  // next character and is dropped when the caret moves, as in the case with Left. Undo takes back
  // typing word by word: " and more" leaves " and". A paste is undone as one step, and Return
  // shows up as "\r" within the run.
  const struct {
    std::vector<std::string> keys;  // what begins with "'" is typed
    std::string runs;
  } cases[] = {
      {{"'s"}, "[one ][*twos]"},
      {{"Home", "'n"}, "[none ][*two]"},
      {{"ctrl+b", "ctrl+i", "'!"}, "[one ][*two][/!]"},
      {{"ctrl+i", "Left", "'!"}, "[one ][*tw!o]"},
      {{"ctrl+shift+Left", "'2"}, "[one ][*2]"},
      {{"ctrl+a", "ctrl+b"}, "[*one two]"},
      {{"ctrl+a", "ctrl+i", "ctrl+z"}, "[one ][*two]"},
      {{"' and more", "ctrl+z"}, "[one ][*two and]"},
      {{"ctrl+a", "Delete", "ctrl+z"}, "[one ][*two]"},
      {{"BackSpace", "BackSpace", "ctrl+z", "ctrl+shift+z"}, "[one ][*t]"},
      {{"ctrl+a", "ctrl+c", "End", "Return", "ctrl+v"}, "[one ][*two\r][one ][*two]"},
      {{"ctrl+a", "ctrl+c", "End", "ctrl+v", "ctrl+z"}, "[one ][*two]"},
  };
  show();
  for (const auto& [keys, expected] : cases) {
    // Each case starts from the same two runs with the caret at the end, which is why a plain "s"
    // becomes part of the bold word.
    editor.SetRichText(runsOf("<p>one <b>two</b></p>").get());
    for (const std::string& key : keys) key.starts_with("'") ? type(key.substr(1)) : press(key);
    EXPECT_EQ(runs(), expected) << keys.front() << " ... " << keys.back();
  }
}

TEST_F(CHVTextEditViewTest, whatWasReadOfASelectionCanBeWrittenBackWithoutFlatteningIt) {
  editor.SetRichText(runsOf("<p><span style='color:#ff0000'>red</span> plain</p>").get());
  editor.SelectAll();
  const viewer::OwnedCabinet attributes = viewer::newCabinet();
  editor.GetSelectionAttribs(attributes.get());
  // The selection is partly red and partly not, so there is no one colour to report. Were one
  // reported, writing the cabinet back would give it to both runs.
  EXPECT_EQ(attributes->find("textColor"), nullptr);
  EXPECT_EQ(attributes->textOrString("text"), u"red plain");
  attributes->put("fontWeight", 700);
  // The cabinet still holds the text and now a weight. Only the weight may change anything: both
  // runs turn bold, and only "red" keeps its colour.
  editor.SetSelectionAttribs(attributes.get());
  EXPECT_EQ(runs(), "[*#red][* plain]");
}

TEST_F(CHVTextEditViewTest, anEditEndsOnce) {
  editor.SetCommitOnDeactivate(true);
  editor.SetCancelOnEscape(true);
  editor.SetCommitProc([](HVView, HSCabinet text, void*) {
    told += "commit " + viewer::toUTF8(viewer::plainText(viewer::runsOf(text)));
    return true;
  });
  editor.SetCancelProc([](HVView view, int16_t reason, void*) {
    told += "cancel " + std::to_string(reason);
    // Hiding the view takes the keyboard from it, and with commit on deactivate that could end the
    // edit again. The last check expects the cancel alone.
    HVBaseView::showView(view, false);
  });
  show();
  type("a");
  // Opens the editor's own menu. It takes the keyboard for a while, which must not count as
  // leaving the editor, and the Escape that follows may only close the menu.
  press("Menu");
  press("Escape");
  EXPECT_EQ(takeTold(), "") << "its own menu does not end it";
  click("elsewhere");
  EXPECT_EQ(takeTold(), "commit a");
  // The commit left the keyboard with the check box, so the editor needs a click before it can get
  // the Escape.
  click(gtkOf(editor));
  press("Escape");
  EXPECT_EQ(takeTold(), "cancel 27");
}

TEST_F(CHVTextEditViewTest, isAsHighAsALabelOfTheSameTextAndGrows) {
  // The two labels differ only in the 2, which keeps cut to less than two thirds of the full
  // height.
  const CHVRichStaticTextView label(HVRichStaticTextView::create(root.view(), 0, 0, 0, 0)),
      cut(HVRichStaticTextView::create(root.view(), 0, 2, 0, 0));
  const auto text = runsOf(
      "<p>A text with <b>bold</b>, x<sup>2</sup> and <span style='color:#cc0000'>red</span> words, long enough to need "
      "several lines in a window as narrow as this one.</p><p style='text-align:right'>At the right</p>");
  editor.SetAutoResize(true, true, true);
  editor.SetRichText(text.get());
  label.SetText(text.get());
  cut.SetText(text.get());
  // At 300 the text has to wrap, so the equal heights show that editor and label break lines
  // alike.
  show(300);
  takePicture("editor");
  const int height = editor.GetClientRect().bottom;
  EXPECT_EQ(height, label.GetClientRect().bottom);
  EXPECT_LT(cut.GetClientRect().bottom, height * 2 / 3);
  type("\nmore");
  EXPECT_GT(editor.GetClientRect().bottom, height);
}

// Set as one paragraph it would take minutes.
TEST_F(CHVTextEditViewTest, aWordOfAMegabyteIsEditedAndComesBackWhole) {
  const std::string word(1'000'000, 'w');
  editor.SetText(CHSText(word).get());
  show();
  type("!");
  // Compared outside EXPECT_EQ, which would print both megabytes on failure.
  EXPECT_TRUE(textIn(editor) == word + "!");
}

TEST_F(CHVTextEditViewTest, takesStrangeTextsAndHoldsItsLimit) {
  // The line end becomes a single "\n", the lone surrogate becomes U+FFFD, and "<b>" stays text
  // because SetText reads no markup.
  editor.SetText(CHSText(std::u16string(u"a\r\nb\xD800<b>")).get());
  EXPECT_EQ(textIn(editor), "a\nb\uFFFD<b>");
  editor.SetText(CHSText("123").get());
  // The limit counts characters, not UTF-8 bytes: "123" and "é" make 4, so one of the three pasted
  // letters fits and the "x" is refused.
  editor.SetTextLimit(5);
  show();
  press("ctrl+a");
  press("ctrl+c");
  press("End");
  type("é");
  // Replaces what the editor itself copied just before, so the paste must take the foreign text
  // and not the editor's own copy.
  gtk_clipboard_set_text(gtk_clipboard_get(GDK_SELECTION_CLIPBOARD), "äöü", -1);
  press("ctrl+v");
  type("x");
  EXPECT_EQ(textIn(editor), "123éä");
}

}  // namespace

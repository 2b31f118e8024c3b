#include "host/core/Encodings.h"
#include "host/spelling/Words.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/WindowDriver.h"

namespace {

TEST(Words, areWhatADictionaryCanKnow) {
  const std::pair<const char16_t*, const char*> cases[] = {
      {u"We don't, don\u2019t 'say' well-known.", "We don't don\u2019t say well known "},
      {u"ann@exampel.org (https://exampel.org/pth) www.exampel.org exampel.org see", "see "},
      {u"R2D2 3rd 42 file_nmae ok", "ok "},
      {u"\U0001F600 one\rtwo \u65E5\u672C\u8A9E \u03BB\u03CC\u03B3\u03BF\u03C2 caf\u00E9", "one two caf\u00E9 "},
  };
  for (const auto& [units, expected] : cases) {
    const std::u16string text = units;
    std::string words;
    for (const viewer::WordPlace& place : viewer::wordsToCheck(text, "en_US"))
      words += viewer::toUTF8(text.substr(size_t(place.start), size_t(place.end - place.start))) + " ";
    EXPECT_EQ(words, expected);
  }
}

class SpellingTest : public WindowDriver {
 protected:
  std::string contents(int page, size_t index) { return saved(page).at(index).getKey("/Contents").getUTF8Value(); }
  void replaceBy(const char* word, const char* button) {
    press("ctrl+a");
    type(word);
    click(button);
  }
  const std::string square = "/Subtype /Square /IC [1 1 0] /Rect [100 600 200 700] ";
};

TEST_F(SpellingTest, changeAllReachesEveryCommentAndKeepsTheStyles) {
  open(
      {{"/Subtype /FreeText /Rect [100 600 500 700] /DA (/Helv 12 Tf 0 g) /RC (<body><p>&#x1F600; We <b>recieve</b> it "
        "and <i>recieve</i> more. That is all.</p></body>)"},
       {square + "/F 64 /Contents (recieve)"},
       {square + "/Contents (Fine.)", "/Subtype /Text /Rect [0 0 9 9] /IRT A3 /Contents (I recieve it.)"}});
  press("F7");
  takePicture("spelling");
  EXPECT_EQ(textOf(item("word")), "receive");
  replaceBy("do receive", "Change All");
  EXPECT_TRUE(shows("The spelling check is done."));
  takePicture("spelling-done");
  press("Return");
  ASSERT_FALSE(showsWindow("Check Spelling"));

  EXPECT_EQ(contents(0, 0), "\U0001F600 We do receive it and do receive more. That is all.");
  const std::string markup = saved(0)[0].getKey("/RC").getUTF8Value();
  EXPECT_TRUE(countOf(markup, "weight:700") == 1 && countOf(markup, "italic") == 1 &&
              countOf(markup, ">do receive<") == 2)
      << markup;
  EXPECT_EQ(countOf(textOfFile(path), "receive"), 2u) << "the text box shows it";
  EXPECT_EQ(contents(1, 0), "recieve") << "read-only";
  EXPECT_EQ(contents(2, 1), "I do receive it.");
  EXPECT_FALSE(saved(2)[1].hasKey("/RC")) << saved(2)[1].unparseResolved();
  press("ctrl+z");
  EXPECT_EQ(contents(2, 1), "I recieve it.");
  EXPECT_EQ(contents(0, 0), "\U0001F600 We recieve it and recieve more. That is all.") << "one step takes all back";
}

TEST_F(SpellingTest, changeAllDoesNotWaitForTheRestOfTheCheck) {
  open({{square + "/Contents (Fine.)", square + "/Contents (zzyx chekc blorp chekc)", square + "/Contents (chekc)"},
        {square + "/Contents (blorp chekc)"}});
  press("F7");
  click("Ignore");
  replaceBy("marqelish", "Change All");
  replaceBy("last", "Change");  // the check is where it was
  press("Escape");
  EXPECT_EQ(contents(0, 1), "zzyx marqelish last marqelish");
  EXPECT_EQ(contents(0, 2), "marqelish");
  EXPECT_EQ(contents(1, 0), "blorp marqelish");
  press("ctrl+z", 2);
  EXPECT_EQ(contents(0, 1), "zzyx chekc blorp chekc");
  EXPECT_EQ(contents(1, 0), "blorp chekc");

  press("F7");
  click("Ignore");
  replaceBy("", "Change All");  // leaves no text in the third comment
  click("Ignore");
  click("Ignore");
  EXPECT_TRUE(shows("The spelling check is done."));
}

TEST_F(SpellingTest, theMenuChecksTheSelectedCommentAloneAndAddedWordsStay) {
  open({{square + "/Contents (Teh marqelish zzyx zzyx blorp)",
         "/Subtype /Square /Rect [300 600 400 700] /Contents (wrnog)"}});
  click(at(150, 650));
  choose({"Edit", "Check Spelling"});
  EXPECT_EQ(menuItems(), (std::vector<std::string>{"Comment", "In Comments..."}));
  choose({"Comment"});
  replaceBy("The", "Change");
  click("Add");
  click("Ignore All");
  click("Ignore");
  EXPECT_TRUE(shows("The spelling check is done."));
  press("Escape");
  EXPECT_EQ(contents(0, 0), "The marqelish zzyx zzyx blorp");
  EXPECT_EQ(shell("cat ~/.config/enchant/en_US.dic"), "marqelish\n");

  press("F7");
  click("Ignore All");
  click("Ignore All");
  EXPECT_EQ(textOf(item("word")), "wrong") << "the added word is known, the ignored ones are not; then come all others";
  click("Change");
  EXPECT_TRUE(shows("The spelling check is done."));
}

TEST_F(SpellingTest, theKeyChecksAllCommentsAndWhatIsBeingTyped) {
  const std::pair<const char*, std::function<void()>> starts[] = {
      {"/Text",
       [&] {
         choose({"Comments", "Add Sticky Note"});
       }},
      {"/FreeText",
       [&] {
         click("Text Box Tool");
         click(at(300, 300));
       }},
  };
  for (const auto& [subtype, start] : starts) {
    open({{square + "/Contents (recieve)"}});
    start();
    type("A mistaek");
    press("F7");
    click("Change");
    click("Change");
    EXPECT_TRUE(shows("The spelling check is done."));
    press("Escape");
    EXPECT_EQ(saved(0, subtype).at(0).getKey("/Contents").getUTF8Value(), "A mistake");
    EXPECT_EQ(contents(0, 0), "receive");
  }
}

TEST_F(SpellingTest, theDictionaryIsKeptForTheNextStart) {
  shell(
      "mkdir -p ~/.config/enchant/hunspell; for kind in aff dic; do"
      " cp /usr/share/hunspell/en_US.$kind ~/.config/enchant/hunspell/en_GB.$kind; done");
  open({{square + "/Contents (recieve)"}});
  for (const char* language : {"en_GB", "en_US"}) {
    press("F7");
    click(item("lang"));
    choose({language});
    press("Escape");
    EXPECT_NE(shell("cat ~/.config/marqel-viewer/preferences/Spelling").find(language), std::string::npos);
  }
  shell("rm -r ~/.config/enchant/hunspell");
}

}  // namespace

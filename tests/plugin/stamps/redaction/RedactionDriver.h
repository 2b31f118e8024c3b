// Base of the tests that mark and redact in the window.
#pragma once

#include <filesystem>

#include "host/core/files/Files.h"
#include "host/pdf/pages/PageText.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/LongWork.h"
#include "plugin/core/Temporarily.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "tests/plugin/ui/properties/PropertiesDriver.h"
#include "tests/support/PagesOfText.h"
#include "tests/support/QueuedAnswers.h"

// Adds to the window driver the steps that redaction tests share: showing the toolbar, marking,
// saving under a new name, and looking into the saved file with pdftotext and qpdf.
class RedactionDriver : public PropertiesDriver {
 protected:
  using Texts = std::vector<std::string>;
  // Numbers of the answers given to alerts. Yes and No are the same numbers as OK and Cancel,
  // named for the other kind of question.
  static constexpr int kOK = 1, kCancel = 2, kYes = 1, kNo = 2;

  void SetUp() override {
    PropertiesDriver::SetUp();
    // Alerts raised while the window was set up would spoil the counts that tests take from the
    // log.
    viewer::takeAlertLog();
  }

  void showToolbar() {
    if (!HavrView::toolbarIsShown(HavrView::toolbarNamed("Redaction"), document))
      choose({"View", "Toolbars", "Redaction"});
  }
  void chooseMarkingTool() {
    showToolbar();
    click("Mark for Redaction");
    // The explanation does not have to appear, so it is answered only if it is there, and its
    // alerts are dropped from the log.
    if (showsWindow("Using Redaction Tools")) click("OK");
    viewer::takeAlertLog();
  }
  std::vector<CPDAnnot*> marks() const { return CHVRedact::instance()->getMarks(model); }

  // The entries of a mark over those letters of a line of pagesOfText.
  static std::string markOver(int firstLetter, int letters, int line = 0) {
    // Cuts off the decimals and adds the blank that separates the entries of /Rect. For "Dear
    // Alice", markOver(5, 5) spans the name, since "Dear " takes letters 0 to 4.
    const auto number = [](double value) { return std::to_string(int(value)) + " "; };
    return "/Subtype /Redact /IC [0 0 0] /Rect [" + number(xOfLetter(firstLetter)) + number(yOfLine(line) - 9) +
           number(xOfLetter(firstLetter + letters)) + number(yOfLine(line) + 11) + "]";
  }

  // Save asks for a name after a redaction. Answers the path of the new file.
  std::string saveUnderNewName() {
    const std::string name = viewer::temporaryPlatformPath("pdf");
    // The answer has to wait before Save is chosen, because the dialog opens during that call.
    viewer::answerNextFileDialog({name});
    choose({"File", "Save"});
    EXPECT_TRUE(waitFor([&] { return std::filesystem::exists(name); }));  // other windows may work meanwhile
    return name;
  }

  static std::string outputOf(std::vector<const char*> command) {
    // g_spawn_sync finds the end of the arguments by a null pointer. The loop below therefore
    // tests for null before it compares a word.
    command.push_back(nullptr);
    GError* error = nullptr;
    const std::string output = viewer::temporaryPlatformPath("txt");
    // The word OUTPUT stands for a temporary file, whose path lives in this function until the
    // program has ended.
    for (const char*& word : command)
      if (word && word == std::string_view("OUTPUT")) word = output.c_str();
    EXPECT_TRUE(g_spawn_sync(nullptr, const_cast<char**>(command.data()), nullptr, G_SPAWN_SEARCH_PATH, nullptr,
                             nullptr, nullptr, nullptr, nullptr, &error));
    return viewer::readWholeFile(output);
  }
  static std::string textOfFile(const std::string& file) { return outputOf({"pdftotext", file.c_str(), "OUTPUT"}); }
  // Streams are written out decoded, so a plain text search reaches page contents. Objects that
  // nothing refers to are kept, so remains of removed things would be found as well.
  static std::string bytesOfFile(const std::string& file) {
    return outputOf({"qpdf", "--qdf", "--decode-level=all", "--preserve-unreferenced", file.c_str(), "OUTPUT"});
  }
  // Goes on one character after each hit, so overlapping ones count too: "aa" is found twice in
  // "aaa".
  static size_t countOf(const std::string& word, const std::string& text) {
    size_t count = 0;
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) ++count;
    return count;
  }
  // On failure the whole text is shown, which tells what was said instead.
  static testing::AssertionResult says(const std::string& text, const std::string& words) {
    return countOf(words, text) ? testing::AssertionSuccess() : testing::AssertionFailure() << text;
  }

 private:
  // Redactions and searches run through at once, however busy the machine is.
  const Temporarily<std::chrono::milliseconds> atOnce_{viewer::gUnnoticedWork,
                                                       std::chrono::milliseconds(std::chrono::hours(1))};
};

/*
 * Opens documents that carry JavaScript and checks what their scripts print, in which order they
 * run and what holds them back. Most tests build catalog entries with action and named, pass them
 * to printedBy and compare the collected console text. The last test instead answers the viewer's
 * questions about reaching a site. The engine, the console window, the listeners and the answerer
 * are shared by the whole process, so a test that changes one of them has to set it back.
 */
#include <gtest/gtest.h>

#include "host/api/Notifications.h"
#include "host/api/SiteAccess.h"
#include "host/core/Console.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/script/DocumentScripts.h"
#include "host/script/ScriptEngine.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "tests/host/script/OpenedDocument.h"
#include "tests/support/QueuedAnswers.h"

namespace {

// Writes the source as a hex string, so brackets, backslashes and line breaks in a script need no
// escapes: a newline becomes 0A. The masks matter where char is signed: the byte C3 is -61 there,
// shifted right by 4 it is -4, and only & 15 turns that into 12, the digit C.
std::string action(const std::string& source) {
  std::string hex;
  for (const char byte : source) hex += "0123456789ABCDEF"[byte >> 4 & 15], hex += "0123456789ABCDEF"[byte & 15];
  return "<< /S /JavaScript /JS <" + hex + "> >>";
}

std::string named(const std::string& first, const std::string& second) {
  return "/Names << /JavaScript << /Names [(a) " + action(first) + " (b) " + action(second) + "] >> >>";
}

// Answers what the scripts of such a document print when it is opened.
std::string printedBy(const std::string& catalogEntries) {
  // The static makes this call happen once, however often the function is used.
  [[maybe_unused]] static const bool isStarted = (viewer::runScriptsOfOpenedDocuments(), true);
  std::string printed;
  // Has to be set before the document opens, since the scripts run during that. The callback holds
  // a reference to the local text, so it is taken away again before the function returns.
  viewer::setConsoleWindow({[&](std::string_view text) { printed += text; }, nullptr});
  const OpenedDocument document(catalogEntries);
  viewer::setConsoleWindow({});
  return printed;
}

}  // namespace

TEST(DocumentScripts, runInTheirOrderWhenTheDocumentOpens) {
  // Script b and the open action both call what script a defined, so this also shows that the
  // three share their globals.
  EXPECT_EQ(printedBy(named("function greet(who) { console.println('Hello ' + who) }", "greet(this.numPages)") +
                      "/OpenAction " + action("greet(event.target === this)")),
            "Hello 1\nHello true\n");
  EXPECT_EQ(printedBy(named("\nnowhere()", "console.println('next')")),
            "a:2: ReferenceError: identifier 'nowhere' undefined\nnext\n");
  EXPECT_EQ(printedBy("/OpenAction << /S /URI /URI (http://example.com) >>"), "");
}

// With such a key a script would reach what the engine keeps on its objects, and could end the viewer.
TEST(DocumentScripts, getNoKeyOfTheEngineFromTheNameInTheFile) {
  // EFBBBF marks a PDF text string as UTF-8.
  const auto scriptNamed = [](const std::string& utf8InHex, const std::string& source) {
    return "/Names << /JavaScript << /Names [<EFBBBF" + utf8InHex + "> " + action(source) + "] >> >>";
  };
  // None of these is valid UTF-8: 80, 81 and 82 are continuation bytes without a lead byte, and FF
  // never occurs in it.
  for (const char* key : {"8246696E616C697A6572", "FF636C617373", "80", "81"})
    EXPECT_EQ(printedBy(scriptNamed(key, "console.println(typeof (function () {}).fileName)")), "string\n") << key;
  EXPECT_EQ(printedBy(scriptNamed("C3A4F09F9880", "throw 'up'")), "\u00E4\U0001F600: up\n");
  EXPECT_EQ(printedBy(scriptNamed("C3A4F09F9880", "nowhere()")),
            "\u00E4\U0001F600:1: ReferenceError: identifier 'nowhere' undefined\n");
}

TEST(DocumentScripts, areStoppedWhenTheyTakeTooLong) {
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(300));
  // The second script prints nothing: after one has run out of time, those behind it are not
  // started.
  EXPECT_EQ(printedBy(named("while (true);", "console.println('next')")),
            "a: A script took too long and was stopped.\n");
  // The limit belongs to the shared engine and would otherwise stay at 300 ms for the tests that
  // follow.
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(5000));
  EXPECT_EQ(printedBy("/OpenAction " + action("console.println('alive')")), "alive\n");
}

TEST(DocumentScripts, haveOnlySoMuchText) {
  // 3 << 20 is 3,145,728 spaces. One such script is accepted and two are not, so it is their sum
  // that counts. The refusal is printed ahead of "first", which shows that the scripts are
  // gathered before any of them runs.
  const std::string padding(3 << 20, ' ');
  EXPECT_EQ(printedBy(named("console.println('first')" + padding, "console.println('second')" + padding)),
            "b: This script and those after it are not run: they are damaged, too long or too many.\nfirst\n");
}

TEST(DocumentScripts, runBeforePluginsHearOfTheDocument) {
  const auto heard = [](HVDoc, int32_t, void*) { viewer::printLine("heard"); };
  Notifications::documentDidOpen.listen(nullptr, heard, nullptr);
  EXPECT_EQ(printedBy("/OpenAction " + action("console.println('ran')")), "ran\nheard\n");
  // Needs the same function and data as the call to listen, or later documents would print "heard"
  // too.
  Notifications::documentDidOpen.stopListening(nullptr, heard, nullptr);
}

TEST(DocumentScripts, ofAFileOfCommentsAreNamedInTheQuestionForASite) {
  viewer::runScriptsOfOpenedDocuments();
  const OpenedDocument document;
  const auto mayReach = [&](const char* url) {
    const viewer::OwnedCabinet question = viewer::newCabinet();
    question->put("URL", viewer::OwnedText(viewer::newText(url)));
    question->put("ShowUI", true);
    return HavrViewUserInterface::allowsCrossDomain(document.get(), 1, question.get());
  };
  // Stands in for the user and keeps the text of the last question. Emptying asked after each look
  // lets the next check tell a new question from an answer that was remembered.
  struct Person : viewer::Answerer {
    Person() { viewer::gAnswerer = this; }
    ~Person() override { viewer::answerFromQueues(); }
    std::optional<int> answerAlert(viewer::Alert& alert) override {
      asked = alert.detail;
      return answer;
    }
    int answer = 1;  // yes
    std::string asked;
  } person;
  EXPECT_TRUE(mayReach("http://a.test/"));
  EXPECT_NE(std::exchange(person.asked, "").find("A script in"), std::string::npos);
  EXPECT_TRUE(mayReach("http://a.test/again"));
  EXPECT_EQ(person.asked, "");

  viewer::runScriptsOfCommentFile(document.get(), "/tmp/notes.fdf", QPDFObjectHandle::newString("1"), false);
  person.answer = 2;
  EXPECT_FALSE(mayReach("http://a.test/")) << "the yes was for the document's own scripts";
  EXPECT_NE(std::exchange(person.asked, "").find("or \"notes.fdf\" wants to reach that site"), std::string::npos);
  // The no is remembered as well: the same site is refused again without a question.
  EXPECT_FALSE(mayReach("http://a.test/"));
  EXPECT_EQ(person.asked, "");

  person.answer = 1;
  EXPECT_TRUE(mayReach("http://b.test/"));
  // Same file name, other folder: the yes given for b.test a moment ago must not carry over to the
  // scripts of this file.
  viewer::runScriptsOfCommentFile(document.get(), "/tmp/other/notes.fdf", QPDFObjectHandle::newString("1"), false);
  person.answer = 2;
  EXPECT_FALSE(mayReach("http://b.test/"));
}

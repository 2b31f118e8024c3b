// Runs the scripts that the documents show for the console: each does what the documents say.
#include "host/view/page/ShownDocuments.h"
#include "tests/plugin/script/ScriptWindow.h"
#include "tests/support/DAVServer.h"
#include "tests/support/DocumentedExamples.h"

namespace {

// Finds an example by a piece of its text, so a test fails when the documents no longer hold what
// it checks.
class DocumentedScriptsTest : public ScriptWindow {
 protected:
  // The one in which that text stands.
  static std::string exampleWith(const std::string& text, const std::vector<std::string>& examples) {
    for (const std::string& example : examples)
      if (example.find(text) != example.npos) return example;
    // This records the failure but does not end the test; the caller goes on with an empty script.
    ADD_FAILURE() << "no example has " << text;
    return "";
  }
  static std::string exampleWith(const std::string& text) {
    return exampleWith(text, examplesIn("docs/scripts.md", "js"));
  }
};

}  // namespace

TEST_F(DocumentedScriptsTest, dialogs) {
  console(exampleWith("Add a note"));
  click(item("text"));
  type("Read it");
  click("OK");
  EXPECT_EQ(printed(), "Read it");

  console(exampleWith("inheritDialog"));
  type("a");
  for (const char* button : {"Next", "Next", "Finish"}) click(button);
  EXPECT_EQ(printed(), "a,Here, for there is no initialize,Here, for there is no initialize");
}

TEST_F(DocumentedScriptsTest, buttons) {
  const std::string example = exampleWith("addToolButton"), removal = "app.removeToolButton";
  // The example is run in two parts, cut where it removes the button, since the click needs the
  // button to be there still.
  console(example.substr(0, example.find(removal)));
  click("Count");
  EXPECT_EQ(printed(), "true|0");
  console(example.substr(example.find(removal)));
  EXPECT_FALSE(shows("Count"));
}

TEST_F(DocumentedScriptsTest, reports) {
  open({{"/Subtype /Text /Rect [100 600 120 620] /Contents (Why?)"}});
  console(exampleWith("new Report", examplesIn("docs/reports.md", "js")));
  EXPECT_EQ(viewer::shownOf(viewer::activeDocument()).title(), "Questions");
}

TEST_F(DocumentedScriptsTest, comments) {
  console(exampleWith("inReplyTo"));
  // `question` is a global that the example has left, so this works only after it.
  console(
      "question.getStateInModel('Review')[0].state + ', ' + this.getAnnots({nSortBy: 1, nFilterBy: 1})[0].contents");
  EXPECT_EQ(printed(), "Accepted, Is this the latest figure?");
}

TEST_F(DocumentedScriptsTest, commentsInAFolder) {
  const DAVServer server;
  open({{}});
  // One comment is made before the example sets up its store and one after; the later one must
  // reach the server by sync().
  console("void this.addAnnot({type: 'Text', author: 'Ann', contents: 'earlier'})");
  console(exampleWith("FSAnnotStore", examplesIn("docs/scripts.md", "js", {{"https://server/", server.url()}})));
  console("void this.addAnnot({type: 'Text', author: 'Ann', contents: 'later'}); store.sync()");
  EXPECT_EQ(printed(), "true|true");
  EXPECT_NE(server.get("review/Ann.fdf").find("later"), std::string::npos);
}

TEST_F(DocumentedScriptsTest, stamps) {
  const std::string page = viewer::readWholeFile(MARQEL_SOURCE "/docs/scripts.md");
  const std::string table = page.substr(page.find("\n| verdicts |"));
  int count = 0;
  // Names stand between backticks, up to the blank line that ends the table. In "`A`, `B`" begin
  // is at the first backtick and end at the second; the search from end + 1 then finds the one
  // before B.
  for (size_t begin = table.find('`'), end; begin < table.find("\n\n"); begin = table.find('`', end + 1), ++count) {
    end = table.find('`', begin + 1);
    console("void this.addAnnot({type: 'Stamp', AP: '" + table.substr(begin + 1, end - begin - 1) + "'})");
  }
  // With too few names found, the silence expected below would prove little.
  EXPECT_GT(count, 20);
  EXPECT_EQ(printed(), "");
  // The misspelled name is meant: it shows that an unknown stamp does print something, so an empty
  // output above means that each name was known.
  console("void this.addAnnot({type: 'Stamp', AP: 'SBAproved'})");
  EXPECT_EQ(printed(), "There is no stamp of the name \"SBAproved\": a crossed box shows in its place.");
}

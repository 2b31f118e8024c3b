// Scripts of the person's own that keep the viewer busy.
#include <cstdlib>
#include <thread>

#include "host/core/files/Files.h"
#include "host/script/StopQuestion.h"
#include "samples/Places.h"
#include "tests/plugin/script/ScriptWindow.h"

namespace {

class LongScriptsTest : public ScriptWindow {
 protected:
  void SetUp() override {
    ScriptWindow::SetUp();
    viewer::askAboutLongScripts(MARQEL_PROGRAMS "/marqel-viewer");
    viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(300));
  }
  void TearDown() override {
    viewer::askAboutLongScripts("");
    ScriptWindow::TearDown();
  }

  // In place of the person, while this thread runs the script. The question comes from another process.
  // A window that has just opened may miss a key.
  static std::jthread answer(const std::string& key, const std::string& then = "") {
    const std::string find = "xdotool search --onlyvisible --name '^Marqel Viewer$' ";
    return std::jthread([command = "exec > /dev/null 2>&1; until " + find + "; do sleep 0.1; done; while " + find +
                                   "windowfocus --sync key " + key + "; do sleep 0.3; done" +
                                   then] { EXPECT_EQ(std::system(command.c_str()), 0); });
  }
};

TEST_F(LongScriptsTest, thePersonIsAskedAndNothingOfTheViewersOwnIsLost) {
  printed();  // what earlier tests have left
  console("mine = 1; this.addAnnot({type: 'Text', contents: 'kept'}); undefined");
  for (const char* script : {"while (1);", "while (1) try { while (1) this.numPages; } catch (e) {}"}) {
    const std::jthread person = answer("alt+s");
    console(script);
    EXPECT_EQ(printed(), "t.js: You have stopped the script.") << script;
  }
  console("say(typeof mine); say(this.getAnnots()[0].contents)");
  EXPECT_EQ(printed(), "undefined|kept");
  ASSERT_TRUE(waitFor([&] {
    choose({"Comments"});
    const bool isThere = shows("Start a Shared Review...") && shows("Ask for Approval...");
    press("Escape");
    return isThere;
  }));
}

TEST_F(LongScriptsTest, whoWaitsGetsTheResultAndTheQuestionGoesWithTheScript) {
  const std::string sign = viewer::temporaryPlatformPath();
  {
    const std::jthread person = answer("Escape", "; touch " + sign);
    console("while (!viewer.exists('" + sign + "')); 'done'");
  }
  EXPECT_EQ(printed(), "done");
  EXPECT_NE(std::system("xdotool search --onlyvisible --name '^Marqel Viewer$' > /dev/null"), 0);
}

}  // namespace

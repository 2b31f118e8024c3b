// Names stay for the whole run, so one document could use up those of everybody.
#include <cstdlib>

#include "tests/plugin/script/ScriptComments.h"

namespace {

using ScriptNamesTest = WithPlugin;

// Every object brings a thousand property names not used before, such as "a.0.0" to "a.0.999". The
// answer is "full" as soon as addAnnot throws, and "done" if it takes them all.
constexpr const char* kFlood = R"(
  function flood(objects) {
    for (var i = 0; i < objects; ++i) {
      var names = {};
      for (var j = 0; j < 1000; ++j) names[[KEY, i, j].join('.')] = 0;
      try { doc.addAnnot({type: 'Text', more: names}) } catch (e) { return 'full' }
    }
    return 'done';
  })";

std::string flood(const char* key, int objects) {
  return "var KEY = '" + std::string(key) + "', doc = this; " + kFlood + " flood(" + std::to_string(objects) + ")";
}

// The order matters, since later steps build on the names used up before. After the first document
// is full, known names still work there, a second document gets 3000 and the console 5000 more.
void useUpNames() {
  const ScriptComments first{{}}, second{{}};
  EXPECT_EQ(first.runWithoutRights(flood("a", 60)), "full");
  EXPECT_EQ(first.runWithoutRights("this.addAnnot({type: 'Redact', overlayText: 'Gone'}).overlayText"), "Gone");
  EXPECT_EQ(first.runWithoutRights("try { this.addAnnot({type: 'Unheard-of'}) } catch (e) { e.errorCode }"), "2");
  EXPECT_EQ(second.runWithoutRights(flood("b", 3)), "done");
  EXPECT_EQ(first.run(flood("c", 5)), "done");
  // Thirteen more documents now take what they can get. Their answers are not checked; what counts
  // is that the console still has room for 1000 names afterwards.
  for (int i = 0; i < 13; ++i) {
    const ScriptComments another{{}};
    another.runWithoutRights(flood(("d" + std::to_string(i)).c_str(), 60));
  }
  EXPECT_EQ(first.run(flood("e", 1)), "done");
  EXPECT_EQ(first.run(flood("f", 60)), "full");
  EXPECT_EQ(first.run("this.addAnnot({type: 'Text', contents: 'fine'}).contents"), "fine");
}

// This test has a process of its own.
TEST_F(ScriptNamesTest, eachDocumentHasARationAndThePersonMore) {
  // Failed checks in the child process would go unnoticed here, so they become its exit code: 0
  // without failures, 1 with them.
  const auto work = [] {
    useUpNames();
    std::_Exit(testing::Test::HasFailure());
  };
  EXPECT_EXIT(work(), testing::ExitedWithCode(0), "");
}

}  // namespace

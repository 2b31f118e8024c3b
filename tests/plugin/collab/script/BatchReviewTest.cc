// People take part in a shared review with the real program, each in a new home folder.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <set>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/DocumentedExamples.h"
#include "tests/support/OtherLocale.h"
#include "tests/support/TestScreen.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

std::multiset<std::string> notesIn(const std::string& file) {
  QPDF pdf;
  pdf.processFile(file.c_str());
  std::multiset<std::string> notes;
  for (QPDFAnnotationObjectHelper note : QPDFPageDocumentHelper(pdf).getAllPages()[0].getAnnotations("/Text"))
    notes.insert(note.getObjectHandle().getKey("/T").getUTF8Value() + ": " +
                 note.getObjectHandle().getKey("/Contents").getUTF8Value());
  return notes;
}

// The script of the documents that joins a review below the folder, and comments there.
std::string scriptToJoin(const std::string& folder, const std::string& name, const std::string& email) {
  return examplesIn("docs/collab.md", "js",
                    {{"/srv/reviews", folder},
                     {"name = \"A\"", "name = \"" + name + "\""},
                     {"email = \"a@", "email = \"" + email + "@"}})
      .at(0);
}

TEST(CollabBatchTest, twoPeopleExchangeCommentsThroughAFolder) {
  const SynchronizerHome first("first"), second("second");
  const std::string folder = first.path() / "our reviews";
  std::filesystem::create_directories(folder + "/plan/attachments");
  const auto takePart = [&](const SynchronizerHome& home, const std::string& name, const std::string& email) {
    home.makeCurrent();
    const std::string script = home.path() / "join.js", plan = home.path() / "plan.pdf", out = home.path() / "out.pdf";
    viewer::writeWholeFile(plan, ScriptedDocument::bytesOf({}, "plan", false));
    viewer::writeWholeFile(script, scriptToJoin(folder, name, email));
    EXPECT_EQ(printedBy(MARQEL_PROGRAMS "/marqel-viewer --script " + script + " " + plan + " --save " + out), "");
    EXPECT_TRUE(eventually([&] { return std::filesystem::exists(folder + "/plan/" + email + ".at.example.org.xml"); }));
    return notesIn(out);
  };
  const std::string byA = "A (a@example.org): Check this", byB = "B (b@example.org): Check this";
  EXPECT_EQ(takePart(first, "A", "a"), std::multiset{byA});
  EXPECT_EQ(takePart(second, "B", "b"), (std::multiset{byA, byB}));
}

// There "I" is not the capital of "i". Only the program with a window takes over the language of the desktop.
TEST(CollabBatchTest, aFeedHasTheSameNameOnATurkishDesktop) {
  startVirtualDisplay();
  const SynchronizerHome home;
  const std::string folder = home.path() / "reviews", plan = home.path() / "plan.pdf";
  const std::string scripts = home.path() / ".config/marqel-viewer/scripts";
  std::filesystem::create_directories(folder + "/plan/attachments");
  std::filesystem::create_directories(scripts);
  viewer::writeWholeFile(plan, ScriptedDocument::bytesOf({}, "plan", false));
  viewer::writeWholeFile(scripts + "/join.js", "function join() {" + scriptToJoin(folder, "I", "INFO") + "}");
  const OtherLocale desktop("tr_TR", "UTF-8");
  const pid_t viewer = fork();
  if (viewer == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    execl(MARQEL_PROGRAMS "/marqel-viewer", "marqel-viewer", plan.c_str(), nullptr);
    _exit(1);
  }
  printedBy("xdotool search --sync --onlyvisible --name '^plan.pdf' windowfocus --sync key ctrl+j");
  printedBy("xdotool search --sync --onlyvisible --name 'Console' windowfocus --sync type 'join.call(this)'");
  printedBy("xdotool key Return");
  EXPECT_TRUE(eventually([&] { return std::filesystem::exists(folder + "/plan/info.at.example.org.xml"); }));
  kill(viewer, SIGKILL);
  waitpid(viewer, nullptr, 0);
}

}  // namespace

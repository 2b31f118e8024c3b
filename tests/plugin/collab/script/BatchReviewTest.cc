// Two people take part in a shared review with the real program and no window, each in a new home folder.
#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <set>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/DocumentedExamples.h"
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

TEST(CollabBatchTest, twoPeopleExchangeCommentsThroughAFolder) {
  const SynchronizerHome first("first"), second("second");
  const std::string folder = first.path() / "our reviews";
  std::filesystem::create_directories(folder + "/plan/attachments");
  const auto takePart = [&](const SynchronizerHome& home, const std::string& name, const std::string& email) {
    home.makeCurrent();
    const std::string script = home.path() / "join.js", plan = home.path() / "plan.pdf", out = home.path() / "out.pdf";
    viewer::writeWholeFile(plan, ScriptedDocument::bytesOf({}, "plan", false));
    viewer::writeWholeFile(script, examplesIn("docs/collab.md", "js",
                                              {{"/srv/reviews", folder},
                                               {"name = \"A\"", "name = \"" + name + "\""},
                                               {"email = \"a@", "email = \"" + email + "@"}})
                                       .at(0));
    EXPECT_EQ(printedBy(MARQEL_PROGRAMS "/marqel-viewer --script " + script + " " + plan + " --save " + out), "");
    EXPECT_TRUE(eventually([&] { return std::filesystem::exists(folder + "/plan/" + email + ".at.example.org.xml"); }));
    return notesIn(out);
  };
  const std::string byA = "A (a@example.org): Check this", byB = "B (b@example.org): Check this";
  EXPECT_EQ(takePart(first, "A", "a"), std::multiset{byA});
  EXPECT_EQ(takePart(second, "B", "b"), (std::multiset{byA, byB}));
}

}  // namespace

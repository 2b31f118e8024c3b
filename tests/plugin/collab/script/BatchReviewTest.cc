// Two people take part in a shared review with the real program and no window, each in a new home folder.
#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <set>

#include "host/core/files/Files.h"
#include "samples/Places.h"
#include "tests/host/text/TextPage.h"
#include "tests/plugin/collab/script/ScriptedDocument.h"
#include "tests/support/sync/SynchronizerHome.h"

namespace {

// As in docs/collab.md, but it waits for what it needs, however slow the machine is.
constexpr const char* kJoin = R"(
  function until(isSo) { for (var left = 400; left > 0 && !isSo(); --left) viewer.wait(0.1); }
  viewer.name = name; viewer.email = name.toLowerCase() + "@example.org";
  Collab.registerReview({doc: this, initiator: "a@example.org", id: "plan", ui: false,
    source: Collab.uriConvertReviewSource("file://" + folder + "/")});
  var info = Collab.getReviewInfo("plan"), me = this.Collab.user, doc = this;
  until(function () { return info.nComments == others; });
  until(function () { return doc.Collab.sync({cUser: me, bUpdateStore: false}); });
  this.addAnnot({type: "Text", page: 0, point: [100, 700], author: me, contents: "Check this"});
  until(function () { return doc.Collab.sync({cUser: me, bUpdateDoc: false}); });
  until(function () { return viewer.exists(folder + "/" + name.toLowerCase() + ".at.example.org.xml"); });)";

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
  std::filesystem::create_directories(folder + "/attachments");
  const auto takePart = [&](const SynchronizerHome& home, const std::string& name, int others) {
    home.makeCurrent();
    const std::string script = home.path() / "join.js", plan = home.path() / "plan.pdf", out = home.path() / "out.pdf";
    viewer::writeWholeFile(plan, ScriptedDocument::bytesOf({}, "plan", false));
    viewer::writeWholeFile(script, "var name = '" + name + "', folder = '" + folder +
                                       "', others = " + std::to_string(others) + ";" + kJoin);
    EXPECT_EQ(printedBy(MARQEL_PROGRAMS "/marqel-viewer --script " + script + " " + plan + " --save " + out), "");
    return notesIn(out);
  };
  const std::string byA = "A (a@example.org): Check this", byB = "B (b@example.org): Check this";
  EXPECT_EQ(takePart(first, "A", 0), std::multiset{byA});
  EXPECT_EQ(takePart(second, "B", 1), (std::multiset{byA, byB}));
}

}  // namespace

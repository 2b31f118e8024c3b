/*
 * Checks which comments travel when somebody who reviews offline mails the document back while the
 * record of the review points to another open copy. The attachment must have the note from the
 * reviewer's own window, and the name of the reviewed document.
 */
#include "plugin/collab/status/CSharedDoc.h"
#include "tests/plugin/collab/shared/AnotherProgram.h"
#include "tests/support/MailProgram.h"
#include "tests/support/WithPlugin.h"
#include "tests/support/sync/Reviewer.h"

namespace {

using CSharedDocTest = WithPlugin;

TEST_F(CSharedDocTest, whoWorksOfflineMailsTheCopyInTheirWindow) {
  const SynchronizerHome place("shared");
  Reviewer ann("Ann", "file://" + place.path().string() + "/");
  ann.sitDown();
  const std::string copy = place.path() / "later.pdf";
  // The copy is made before the note is added, so an attachment taken from it would have no
  // comments.
  std::filesystem::copy_file(ann.file(), copy);
  ann.addNote("a");
  const HVDoc later = viewer::openShown(copy);
  CWorkflowInfo& review = *gCHVCollabMgr->getSharedReviewAnnotStore(ann.shown())->getWorkflowInfo();
  review.changePDDoc(HavrView::modelDocumentOf(later));

  const MailProgram mail;
  std::make_shared<CSharedDoc>(ann.shown())->returnToSender();
  const MailProgram::Call call = mail.call();
  EXPECT_TRUE(call.arguments.at(2).ends_with("/Plan.pdf")) << call.arguments.at(2);
  viewer::writeWholeFile(copy, call.attachment);
  EXPECT_EQ(AnotherProgram(copy).comments(), std::vector<std::string>{"a"});
  viewer::closeShown(later);
}

}  // namespace

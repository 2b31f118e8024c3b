/*
 * Embeds a file chosen in a dialog into a new document and reads it back. The dialog takes its
 * answer from a queue, so each call is preceded by one: a real file, no file, and a file that has
 * been deleted. The document stays open throughout, as the specifications belong to it.
 */
#include "host/api/CoreTool.h"
#include "host/api/Mox.h"
#include "host/core/files/Files.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/platform/unix/AttachDialog.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPlugin.h"

TEST_F(WithPlugin, theChosenFileIsEmbedded) {
  CPDDoc document;
  document.create();
  const std::string contents(5000, 'x');
  CHSPathName file;
  ASSERT_TRUE(file.makeTemp());
  CHSFile::replaceContents(file, contents);

  viewer::answerNextFileDialog({file.platformPath()});
  const MoxObj specification = mdCreateMoxObjAttachWithUI({}, document.getMoxDoc());
  int32_t length = 0;
  EXPECT_EQ(Mox::stringValue(Mox::entryValue(specification, F_K), &length), file.getFilename());
  const HSPath copy = PDModel::extractEmbeddedFile(CoreTool::fileOfFilespec(specification));
  const CHSPathName extracted = CHSPathName::adopt(copy, nullptr);
  // Asks for more than the 5,000 bytes written, so surplus bytes would show up too.
  EXPECT_EQ(CHSFile(extracted, kFileRead).readBytes(10000), contents);
  EXPECT_LT(Mox::streamLength(Mox::entryValue(Mox::entryValue(specification, EF_K), F_K)), 100) << "not compressed";

  // An empty answer stands for a cancelled dialog and gives a null object; the deleted file below
  // raises an error instead.
  viewer::answerNextFileDialog({});
  EXPECT_FALSE(mdCreateMoxObjAttachWithUI({}, document.getMoxDoc()));

  ASSERT_TRUE(file.rmFile());
  viewer::answerNextFileDialog({file.platformPath()});
  EXPECT_FALSE(guarded([&] { mdCreateMoxObjAttachWithUI({}, document.getMoxDoc()); }));
  extracted.rmFile();
  document.close();
}

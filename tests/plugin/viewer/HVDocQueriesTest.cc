/*
 * Finds the viewer's document by the model's object store, and tells mail attachments from other
 * files by the folder they lie in. The shown document counts as an ordinary file; a copy of it,
 * saved below a mail program's cache folder in HOME and opened from there, counts as an
 * attachment.
 */
#include <filesystem>

#include "host/api/HavrSupport.h"
#include "host/core/files/Files.h"
#include "plugin/viewer/HVDocQueries.h"
#include "tests/support/ShownPage.h"

TEST_F(ShownPage, filesOfMailProgramsAreKnownByTheirFolder) {
  EXPECT_EQ(HFMoxDocGetHVDoc(PDModel::objectStore(model)), document);
  EXPECT_FALSE(HVDocIsEmailAttachment(document));

  const std::string folder = std::string(getenv("HOME")) + "/.cache/evolution/tmp/evolution-1";
  std::filesystem::create_directories(folder);
  const HSPath path = viewer::newLocalPath(folder + "/a.pdf");
  PDSaveParameters copy;
  copy.flags = kSaveFull | kSaveCopy;
  copy.newPath = path;
  PDModel::saveDocumentWithParameters(model, &copy);
  const HVDoc attachment = HavrView::openFile(nullptr, path, nullptr);
  EXPECT_TRUE(HVDocIsEmailAttachment(attachment));
  HavrView::closeDocument(attachment, true);
  HavrSupport::releasePath(nullptr, path);
}

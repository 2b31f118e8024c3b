/*
 * Follows a document embedded in another one through a whole round trip: it is extracted to a
 * temporary file, opened, registered with its package, changed, saved and closed. The package must
 * then hold the new bytes and be marked as needing a save, and the temporary file must be gone.
 * Registration ties the open copy to its entry in the package, so it has to come before the save.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/CoreTool.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/core/HostStart.h"
#include "host/pdf/objects/EmbeddedFiles.h"
#include "tests/support/TextDocument.h"

namespace {

using viewer::atom;

TEST(EmbeddedFiles, savingAnEmbeddedDocumentPutsItBack) {
  PdfText inner;
  inner.add("<< /Type /Catalog /Pages 2 0 R /Mark (old) >>");
  inner.add("<< /Type /Pages /Kids [] /Count 0 >>");
  PdfText outer;
  outer.add("<< /Type /Catalog /Pages 2 0 R /Names << /EmbeddedFiles << /Names [(inner.pdf) 3 0 R] >> >> >>");
  outer.add("<< /Type /Pages /Kids [] /Count 0 >>");
  outer.add("<< /Type /Filespec /F (inner.pdf) /EF << /F 4 0 R >> >>");
  outer.addStream("/Type /EmbeddedFile", inner.file(1));
  const TextDocument package(outer, 1);

  PDEmbeddedRequest request;
  request.name = "inner.pdf";
  // The name goes with its length in bytes, and inner.pdf has 9.
  request.length = 9;
  // The file is in the package already, but a path is known just while a registered copy is open:
  // null here, the extracted file after registering, and null again after closing.
  EXPECT_EQ(PDModel::embeddedFilePath(package, &request), nullptr);
  const MoxObj entry = PDModel::nameTreeValue(PDModel::nameTree(package, "EmbeddedFiles", false), "inner.pdf", 9);
  const HSPath path = PDModel::extractEmbeddedFile(CoreTool::fileOfFilespec(entry));
  const PDDoc opened = PDModel::openDocument(path, nullptr, nullptr, true);
  PDModel::setDocumentFlags(opened, kDocTemporary);
  PDModel::registerEmbeddedDocument(package, &request, opened);
  const HSPath known = PDModel::embeddedFilePath(package, &request);
  EXPECT_TRUE(HavrSupport::isSamePath(nullptr, known, path));

  const MoxDoc store = PDModel::objectStore(opened);
  Mox::putEntry(Mox::documentCatalog(store), atom("Mark"), Mox::newString(store, false, "new", 3));
  PDSaveParameters parameters;
  PDModel::saveDocumentWithParameters(opened, &parameters);
  PDModel::closeDocument(opened);
  EXPECT_EQ(PDModel::embeddedFilePath(package, &request), nullptr);
  EXPECT_TRUE(PDModel::documentFlags(package) & kDocNeedsSave);
  // The entry handle taken before the save still leads to the current data, so the stream was
  // replaced behind the same file specification.
  EXPECT_NE(viewer::embeddedData(viewer::objectOf(entry)).find("(new)"), std::string::npos);

  HSItemProperties properties;
  HavrSupport::itemProperties(nullptr, path, &properties);
  EXPECT_FALSE(properties.exists) << "the temporary file goes with its document";
  // The lookup handed out a path of its own for the same file, so both are released, even though
  // the file no longer exists.
  for (const HSPath one : {path, known}) HavrSupport::releasePath(nullptr, one);
}

}  // namespace

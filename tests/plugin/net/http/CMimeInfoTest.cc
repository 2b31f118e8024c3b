/*
 * Looks up rows of the table of file types by extension, MIME type and type and creator codes, and
 * tells the rows apart by the spelling of their extension.
 */
#include "plugin/net/http/CMimeInfo.h"
#include "tests/support/WithPlugin.h"

using CMimeInfoTest = WithPlugin;

TEST_F(CMimeInfoTest, theLastRowThatFitsBestIsFound) {
  const CMimeInfoMgr table;
  const auto extensionOf = [](const CMimeInfo* row) { return row ? row->getExtension().utf8() : "none"; };
  // A name without a dot counts as an extension. Exact case wins, so "doc" and "Doc" find
  // different rows, while "pdf" still finds "PDF".
  for (const auto& [name, extension] :
       {std::pair{"report.pdf", "PDF"}, {"doc", "doc"}, {"Doc", "DOC"}, {"a.tar.gz", "none"}})
    EXPECT_EQ(extensionOf(table.fromExtension(name)), extension);
  EXPECT_EQ(extensionOf(table.fromMimeType("Application/MSWord")), "DOC");
  bool hasType = false, hasCreator = false;
  EXPECT_EQ(extensionOf(table.fromTypeAndCreator(FourCharCode("TEXT"), kAnyFileCode, &hasType, &hasCreator)), "XML");
  EXPECT_TRUE(hasType && hasCreator);
  // No row has this type, so the creator alone decides, and the two flags say which of them
  // matched.
  EXPECT_EQ(extensionOf(table.fromTypeAndCreator(FourCharCode("none"), FourCharCode("TVOD"), &hasType, &hasCreator)),
            "QTVR");
  EXPECT_TRUE(!hasType && hasCreator);
}

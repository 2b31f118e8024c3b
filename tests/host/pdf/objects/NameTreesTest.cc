/*
 * Reads name trees from hand-written files, including trees with loops, repeated branches, values
 * of the wrong type and names out of order, and then edits them. Enumeration collects the pairs in
 * order, so one comparison shows both content and sorting. Writing and removing go through the
 * same tree handle that was read.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/pdf/objects/ObjectStore.h"
#include "tests/support/TextDocument.h"

namespace {

using namespace std::string_literals;
using Names = std::vector<std::pair<std::string, int32_t>>;

Names namesOf(PDNameTree tree) {
  Names names;
  PDModel::enumerateNameTree(
      tree,
      [](MoxObj key, MoxObj value, void* found) {
        int32_t length = 0;
        const char* bytes = Mox::stringValue(key, &length);
        static_cast<Names*>(found)->emplace_back(std::string(bytes, size_t(length)), Mox::integerValue(value));
        return true;
      },
      &names);
  return names;
}

void put(PDDoc document, PDNameTree tree, const std::string& key, int32_t value) {
  const MoxDoc store = PDModel::objectStore(document);
  PDModel::putNameTreeValue(tree, Mox::newString(store, false, key.data(), int32_t(key.size())),
                            Mox::newInteger(store, false, value));
}

TEST(NameTrees, treesFromFilesAreReadAndBecomeSortedLists) {
  PdfText text;
  // The AP tree is a plain leaf, while JavaScript is a number and therefore no tree at all.
  text.add("<< /Type /Catalog /Pages 2 0 R /Names << /Pages 3 0 R /AP 6 0 R /JavaScript 7 >> >>");
  text.add("<< /Type /Pages /Kids [] /Count 0 >>");
  text.add("<< /Kids [4 0 R 5 0 R 3 0 R] >>");  // one branch leads back to the root
  text.add("<< /Limits [(a) (b)] /Names [(a) 1 (b) 2 (without value)] >>");
  text.add("<< /Limits [(c) (d)] /Kids [4 0 R] /Names [(d) 4] >>");
  text.add("<< /Names [(z) 26 (b) 2] >>");  // not in order
  const TextDocument document(text, 1);

  const PDNameTree pages = PDModel::nameTree(document, "Pages", false);
  // Node 4 is reached from two places and node 3 contains itself, yet each name is listed once.
  // The last name of node 4 has no value and is left out.
  EXPECT_EQ(namesOf(pages), (Names{{"a", 1}, {"b", 2}, {"d", 4}}));
  put(document, pages, "c", 3);
  // The suffix s keeps the zero byte inside the key, which is 4 bytes long. Keys are compared by
  // bytes, so it sorts after the letters.
  put(document, pages, "\xFE\xFF\0c"s, 5);  // the same text in other bytes is another key
  // The name exists, so its value is replaced and no second entry appears.
  put(document, pages, "a", 10);
  PDModel::removeNameTreeValue(pages, "d", 1);
  // Removing a name that is not there changes nothing.
  PDModel::removeNameTreeValue(pages, "nobody", 6);
  EXPECT_EQ(namesOf(pages), (Names{{"a", 10}, {"b", 2}, {"c", 3}, {"\xFE\xFF\0c"s, 5}}));
  EXPECT_EQ(Mox::integerValue(PDModel::nameTreeValue(pages, "\xFE\xFF\0c", 4)), 5);
  EXPECT_EQ(PDModel::nameTreeValue(pages, "d", 1), MoxObj());

  // The lookup must find b behind z, which a search that trusts the order could miss.
  EXPECT_EQ(Mox::integerValue(PDModel::nameTreeValue(PDModel::nameTree(document, "AP", false), "b", 1)), 2);
  for (const char* missing : {"EmbeddedFiles", "JavaScript"}) {
    EXPECT_FALSE(PDModel::isNameTreeValid(PDModel::nameTree(document, missing, false)));
    // Asking with true creates the tree and puts it into the document, replacing the number under
    // JavaScript, so the later lookup with false finds it.
    const PDNameTree made = PDModel::nameTree(document, missing, true);
    EXPECT_TRUE(PDModel::isNameTreeValid(made));
    put(document, made, "first", 1);
    EXPECT_EQ(namesOf(PDModel::nameTree(document, missing, false)), (Names{{"first", 1}}));
  }
}

TEST(NameTrees, oneDeeperThanTheStackIsRead) {
  constexpr int kLevels = 50'000;
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R /Names << /AP 3 0 R >> >>");
  text.add("<< /Type /Pages /Kids [] /Count 0 >>");
  // Level 0 is object 3 and points to object 4; the last level points to object 50003, the leaf
  // added after the loop. A walk that called itself for each level could run out of stack.
  for (int level = 0; level < kLevels; ++level) text.add("<< /Kids [" + std::to_string(level + 4) + " 0 R] >>");
  text.add("<< /Names [(deep) 1] >>");
  const TextDocument document(text, 1);
  EXPECT_EQ(namesOf(PDModel::nameTree(document, "AP", false)), (Names{{"deep", 1}}));
}

}  // namespace

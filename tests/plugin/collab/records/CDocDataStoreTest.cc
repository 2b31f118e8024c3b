#include <filesystem>

#include "host/core/files/SpecialFolders.h"
#include "plugin/collab/records/CDocDataStore.h"
#include "plugin/core/files/CHSPathName.h"
#include "tests/support/WithPlugin.h"

namespace {

using CDocDataStoreTest = WithPlugin;

std::string idsOf(const CDocDataStore& store) {
  std::string ids;
  store.visitDocs([&](HSCabinet, const DocIdentity& identity) { return ids += identity.docID, true; });
  return ids;
}

TEST_F(CDocDataStoreTest, findsTheBestMatchAndOfEqualOnesTheFirst) {
  CDocDataStore store("Test", "Matches");
  const std::string zeros("\0\1", 2), longOne(300, 'p');
  for (const DocIdentity& each :
       {DocIdentity{"a", "P", "1"}, {"b", "P", "2"}, {"c"}, {"", zeros, "3"}, {"d", longOne + "x"}})
    store.addDoc(each);

  const struct {
    DocIdentity wanted;
    const char* found;
    int32_t quality;
  } cases[] = {{{"b", "P", "2"}, "b", 7},
               {{"b", "P", "1"}, "b", 5},
               {{"x", "P", "2"}, "b", 3},
               {{"x", "P"}, "a", 1},
               {{"x", "Q", "1"}, "a", 2},
               {{"c"}, "c", 5},
               {{"c", "Q"}, "c", 4},
               {{"", zeros}, "", 1},
               {{}, nullptr, 0},
               {{"x"}, nullptr, 0},
               {{"", std::string("\0\2", 2)}, nullptr, 0},
               {{"", longOne + "y"}, nullptr, 0}};
  for (const auto& [wanted, found, expected] : cases) {
    SCOPED_TRACE(wanted.docID + "/" + wanted.permanentID + "/" + wanted.instanceID);
    int32_t quality = -1;
    const HSCabinet record = store.findDoc(wanted, &quality);
    EXPECT_EQ(quality, expected);
    ASSERT_EQ(record != nullptr, found != nullptr);
    if (found) {
      EXPECT_EQ(CDocDataStore::identityOf(record).docID, found);
    }
  }
}

TEST_F(CDocDataStoreTest, onlyAMatchingIDStandsForTheDocumentItself) {
  CDocDataStore store("Test", "Adding");
  const HSCabinet first = store.addDoc(DocIdentity{"a", "P", "1"});
  EXPECT_EQ(store.addDoc(DocIdentity{"a", "Q", "9"}), first);
  EXPECT_NE(store.addDoc(DocIdentity{"b", "P", "1"}), first);
  EXPECT_FALSE(store.removeDoc(DocIdentity{"x", "P", "1"}, 3));
  EXPECT_TRUE(store.removeRecord(store.addDoc(first)));
  EXPECT_EQ(idsOf(store), "ab");
  EXPECT_TRUE(store.removeDoc(DocIdentity{"x", "P", "1"}, 0));
  EXPECT_EQ(idsOf(store), "b");
}

TEST_F(CDocDataStoreTest, whatWasNotSavedIsInNoCopyAndCanBeForgotten) {
  CDocDataStore store("Test", "Saving"), second("Test", "Saving");
  store.addDoc(DocIdentity{"a"});
  store.saveAll();
  store.addDoc(DocIdentity{"b"});
  EXPECT_EQ(idsOf(second), "ab");
  EXPECT_EQ(idsOf(CDocDataStoreTemp("Test", "Saving")), "a");
  for (CDocDataStore* each : {&store, &second}) each->discardAll();
  for (CDocDataStore* each : {&store, &second}) each->reinitAll();
  EXPECT_EQ(idsOf(second), "a");

  CDocDataStore("Test", "InPreferences", true, true).addDoc(DocIdentity{"c"});
  EXPECT_EQ(idsOf(CDocDataStore("Test", "InPreferences", true, true)), "c");
}

TEST_F(CDocDataStoreTest, aViewerThatChangedNothingLeavesWhatAnotherHasSaved) {
  const std::string folder = viewer::userFolder(CHSPathName::kCabinets) + "/Test/";
  CDocDataStore("Test", "Theirs").addDoc(DocIdentity{"theirs"});
  {
    const CDocDataStore ours("Test", "Ours");
    std::filesystem::rename(folder + "Theirs", folder + "Ours");
  }
  EXPECT_EQ(idsOf(CDocDataStoreTemp("Test", "Ours")), "theirs");
}

}  // namespace

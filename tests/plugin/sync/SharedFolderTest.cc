// Two people and one folder, by the calls with which a review publishes and reads comments.
#include "host/api/Mox.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/uri/URIReference.h"
#include "tests/plugin/sync/ResourceClient.h"
#include "tests/support/DAVServer.h"

namespace {

class SharedFolderTest : public WithResources, public testing::WithParamInterface<std::string> {
 protected:
  SharedFolderTest() {
    server.put("the review/notes.txt", "no feed");
    home.makeCurrent();
  }

  ResourceID openReviewAs(const SynchronizerHome& person) {
    person.makeCurrent();
    restartViewer();
    const ResourceID review = manager().addResource(manager().getRootResourceID(kCollaborationRootURN),
                                                    std::string(kCollaborationRootURN) + "1", CResource::kSuspend, 0);
    const ResourceID source =
        manager().addResource(review, folder, CResource::kRequest, CResourceManager::IS_DIRECTORY);
    manager().addReference(review);
    return source;
  }

  static void writeAttachment(ResourceID id, const std::string& bytes) {
    const MoxDoc document = Mox::newObjectDocument();
    Mox::putEntry(Mox::documentCatalog(document), Core::atomFromText("-"),
                  Mox::newString(document, true, bytes.data(), int32_t(bytes.size())));
    CHSFile file(ResourcePath(id), kFileWrite | kFileCreate);
    const MoxSaveRecord how{.header = "%CSO-1.0"};
    Mox::saveObjectDocument(document, file.get(), 0x0B, &how);
    Mox::closeObjectDocument(document);
    file.close();
  }
  static std::string readAttachment(ResourceID id) {
    const CHSPathName path = ResourcePath(id);
    const MoxOpenRecord which{.fileSystem = path.getFileSystem(), .path = path.get(), .header = "%CSO-"};
    const MoxDoc document = Mox::openObjectDocument(&which);
    int32_t length = 0;
    const char* bytes =
        Mox::stringValue(Mox::entryValue(Mox::documentCatalog(document), Core::atomFromText("-")), &length);
    const std::string copy(bytes, std::size_t(length));
    Mox::closeObjectDocument(document);
    return copy;
  }

  const DAVServer server;
  const std::string folder = GetParam() == "file"
                                 ? std::string(URIReference::newURIFromFilename(server.file("the review/").string()))
                             : GetParam() == "https" ? server.secureURL("the review/")
                                                     : server.url("the%20review/");
  const SynchronizerHome& ann = home;
  const SynchronizerHome bob;
};

TEST_P(SharedFolderTest, oneWritesAndTheOtherGetsIt) {
  const std::string feedURL = folder + "zoë+1.at.example.org.xml", attachmentURL = folder + "attachments/0-a.bin";
  std::string sound;
  for (unsigned i = 0; i < 50'000; i++) sound += char(i * i >> 3);

  ResourceID source = openReviewAs(ann);
  const ResourceID own = manager().addResource(source, feedURL, CResource::kSuspend, 0);
  const ResourceID ownAttachment = manager().addResource(own, attachmentURL, CResource::kSuspend, 0);
  writeAttachment(ownAttachment, sound);
  CAgg channel = channelWith({"first", "zweite Änderung", "third"});
  channel[Items_K][0][Attachment_K] =
      CAgg::HSAtomMap{{URL_K, attachmentURL}, {ContentLength_K, "1"}, {ContentType_K, "application/octet"}};
  ASSERT_TRUE(manager().setResource(own, channel));
  manager().setIsRead(own, true);
  EXPECT_EQ(nextStatus(own), 200);  // the new contents, here
  EXPECT_EQ(nextStatus(own), 201);
  EXPECT_EQ(nextStatus(ownAttachment), 201);
  EXPECT_EQ(titles(own), (Strings{"first*", "zweite Änderung*", "third*"}));
  EXPECT_EQ(update(source, true), 207);
  EXPECT_EQ(manager().getDependencies(source), (IDs{own, ownAttachment}));

  source = openReviewAs(bob);
  ASSERT_EQ(nextStatus(source), 207);
  ASSERT_EQ(manager().getDirectDependencies(source).size(), 1u);
  const ResourceID feed = manager().isResourceKnown(feedURL, true);
  ASSERT_EQ(nextStatus(feed), 200);
  EXPECT_EQ(titles(feed), (Strings{"first", "zweite Änderung", "third"}));
  const ResourceID attachment = manager().getResourceEnclosures(feed, 0).at(0);
  ASSERT_EQ(nextStatus(attachment), 200);
  EXPECT_TRUE(manager().hasDependency(source, attachment, false));
  const CCommands::Progress progress = manager().commands().getProgress(attachment);
  EXPECT_EQ(progress.done, progress.size);
  EXPECT_EQ(progress.size, std::ssize(ann.storedContents(ownAttachment)));
  EXPECT_EQ(ann.storedContents(own), bob.storedContents(feed));
  EXPECT_TRUE(ann.storedContents(ownAttachment) == bob.storedContents(attachment));
  bob.makeCurrent();
  EXPECT_TRUE(readAttachment(attachment) == sound);

  openReviewAs(ann);
  ASSERT_TRUE(manager().setResource(own, channelWith({"short"})));
  while (nextStatus(own) == 200) continue;
  EXPECT_EQ(server.get("the review/zoë+1.at.example.org.xml"), ann.storedContents(own));

  source = openReviewAs(bob);
  manager().requestResource(source, true);
  ASSERT_EQ(nextStatus(feed), 200);
  EXPECT_EQ(titles(feed), Strings{"short"});
  EXPECT_EQ(removed, IDs{attachment});

  remove(server.file("the review/zoë+1.at.example.org.xml"));
  manager().requestResource(source, true);
  ASSERT_TRUE(runUntil([&] { return manager().getDependencies(source).empty(); }));
  EXPECT_EQ(removed, (IDs{attachment, feed}));
  EXPECT_EQ(manager().isResourceKnown(feedURL, false), kNoResource);
}

INSTANTIATE_TEST_SUITE_P(Folders, SharedFolderTest, testing::Values("http", "https", "file"),
                         [](const auto& info) { return info.param; });

}  // namespace

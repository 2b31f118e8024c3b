#include <sys/resource.h>

#include "host/api/HavrSupport.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "tests/plugin/sync/ResourceClient.h"

namespace {

class CSynchronizerFileSysTest : public WithResources {
 protected:
  bool write(int16_t mode, const std::string& bytes) const {
    return guarded([&] {
      CHSFile file(ResourcePath(id), mode);
      HavrSupport::writeFile(bytes.data(), int32_t(bytes.size()), file.get());  // a caller who does not look
      file.close();
    });
  }

  const ResourceID id = manager().addResource(root(), "http://127.0.0.1:1/a", CResource::kSuspend, 0);
};

TEST_F(CSynchronizerFileSysTest, contentsAreReplacedAsAWholeAndAReaderKeepsItsOwn) {
  EXPECT_EQ(CHSFile(ResourcePath(id), kFileRead).readBytes(10), "");
  ASSERT_TRUE(write(kFileWrite | kFileCreate, "a long text"));
  EXPECT_EQ(manager().getState(id), CResource::kCreate);
  CHSFile reader(ResourcePath(id), kFileRead);
  ASSERT_TRUE(write(kFileWrite | kFileCreate, "short"));
  ASSERT_TRUE(write(kFileWrite, "S"));
  EXPECT_EQ(manager().getState(id), CResource::kUpdate);
  EXPECT_EQ(reader.readBytes(100), "a long text");
  EXPECT_EQ(home.storedContents(id), "Short");
}

TEST_F(CSynchronizerFileSysTest, whatCannotBeWrittenWhollyChangesNothing) {
  EXPECT_FALSE(guarded([] { CHSFile(ResourcePath(kNoResource), kFileRead); }));
  EXPECT_FALSE(guarded([] { CHSFile(ResourcePath(999), kFileWrite | kFileCreate); }));

  rlimit room, little;
  getrlimit(RLIMIT_FSIZE, &room);
  signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &(little = {1 << 20, room.rlim_max}));
  const bool isWritten = write(kFileWrite | kFileCreate, std::string(2 << 20, 'x'));
  setrlimit(RLIMIT_FSIZE, &room);
  EXPECT_FALSE(isWritten);
  EXPECT_FALSE(guarded([&] {
    CHSFile file(ResourcePath(id), kFileWrite | kFileCreate);
    file.write("half of");
    raiseHostError(kErrorGeneric);
  }));
  {
    const ResourceLock somebodyElses(id);
    EXPECT_FALSE(write(kFileWrite | kFileCreate, "text"));  // after five seconds
  }
  EXPECT_EQ(home.storedContents(id), "");
  EXPECT_EQ(manager().commands().getResourceInfo(id).state, kSuspend);
}

}  // namespace

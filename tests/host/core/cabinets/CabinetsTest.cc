/*
 * Checks that cabinets survive writing, reading, copying and changes during a visit. The fixture
 * gives each test an empty cabinet and destroys it afterwards; other cabinets are destroyed by the
 * test that made them. Its helpers turn a cabinet into bytes and back through streams, so that a
 * test can damage or extend the bytes in between.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "host/api/Core.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/core/Texts.h"

namespace {

class Cabinets : public testing::Test {
 protected:
  ~Cabinets() override { HSExtra::destroyCabinet(cabinet_); }

  // The callback captures nothing, so the list travels through the data pointer. It returns true
  // to go on to the next entry, and the keys come in the order of the cabinet.
  static std::vector<std::string> keysOf(HSCabinet cabinet) {
    std::vector<std::string> keys;
    HSExtra::enumerateEntries(
        cabinet,
        [](const char* key, HSEntryKind, void* found) {
          static_cast<std::vector<std::string>*>(found)->push_back(key);
          return true;
        },
        &keys);
    return keys;
  }

  // The stream hands each block to the callback, which appends it and reports all of it as taken.
  // The stream is closed before the bytes are returned, as it may hold some back until then.
  static std::string written(HSCabinet cabinet) {
    std::string bytes;
    const HSStream stream = HavrSupport::openProcedureWriteStream(
        [](const void* block, int32_t count, void* all) {
          static_cast<std::string*>(all)->append(static_cast<const char*>(block), size_t(count));
          return count;
        },
        nullptr, &bytes);
    HSExtra::writeCabinet(cabinet, stream);
    HavrSupport::closeStream(stream);
    return bytes;
  }

  static bool read(const std::string& bytes, HSCabinet cabinet) {
    const HSStream stream = HavrSupport::openMemoryReadStream(bytes.data(), int64_t(bytes.size()));
    const bool understood = HSExtra::readCabinet(stream, cabinet);
    HavrSupport::closeStream(stream);
    return understood;
  }

  // Has values that are easily lost on the way: 0.1 has no exact binary form, the unsigned number
  // uses all 32 bits, and the three bytes have a zero in the middle. "Color:0" and "Color:1" make
  // a cabinet "Color" with the keys 0 and 1, and the empty entry ends the list.
  void fillWithEverything() {
    constexpr HSListEntry entries[] = {{"yes", true},
                                       {"count", -7},
                                       {"ratio", 0.1},
                                       {"name", "Ann"},
                                       {"Title", "Größe 日本", kTextEntry},
                                       {"type", "FreeText", kAtomEntry},
                                       {"none", kNullEntry},
                                       {"Color:0", "RGB"},
                                       {"Color:1", 0.5},
                                       {}};
    HSExtra::putEntryList(cabinet_, entries);
    HSExtra::putUnsigned(cabinet_, "flags", 0xFFFFFFFF);
    HSExtra::putBytes(cabinet_, "bytes", "a\0b", 3);
    HSExtra::putAtom(cabinet_, "no atom", kNoAtom);
  }

  HSCabinet cabinet_ = HSExtra::newCabinet();
};

TEST_F(Cabinets, comeBackFromFilesAsTheyWere) {
  fillWithEverything();
  const std::string bytes = written(cabinet_);
  const HSCabinet again = HSExtra::newCabinet();
  // The reader must stop where the cabinet ends, whatever follows it in the stream.
  ASSERT_TRUE(read(bytes + "what a longer cabinet left behind", again));
  EXPECT_TRUE(HSExtra::isEqualCabinet(cabinet_, again));
  EXPECT_EQ(keysOf(again), keysOf(cabinet_));
  EXPECT_EQ(HSExtra::atomEntry(again, "type", kNoAtom), Core::atomFromText("FreeText"));
  EXPECT_STREQ(HSExtra::stringEntry(HSExtra::cabinetEntry(again, "Color"), "0"), "RGB");
  HSExtra::destroyCabinet(again);
}

TEST_F(Cabinets, refuseDamagedFilesAndStayAsTheyAre) {
  fillWithEverything();
  const std::string bytes = written(cabinet_);
  const HSCabinet victim = HSExtra::newCabinet();
  HSExtra::putInteger(victim, "mine", 1);
  // Each byte is changed once, and the bytes are cut at each length from zero up. A refused
  // cabinet must leave nothing behind, so entries from even one partial reading would show up
  // beside "mine" after the loop.
  for (size_t at = 0; at < bytes.size(); ++at) {
    std::string damaged = bytes;
    damaged[at] = char(damaged[at] ^ 0x41);
    EXPECT_FALSE(read(damaged, victim)) << "changed byte " << at;
    EXPECT_FALSE(read(bytes.substr(0, at), victim)) << "cut at " << at;
  }
  EXPECT_EQ(keysOf(victim), std::vector<std::string>{"mine"});
  HSExtra::destroyCabinet(victim);
}

TEST_F(Cabinets, numberWhatComesWithoutAKey) {
  for (int value = 0; value < 30; ++value) HSExtra::putText(cabinet_, nullptr, viewer::newText(std::to_string(value)));
  // 29 entries remain, with keys up to 29. The next key has to be one above the highest number, as
  // the count would give 29, which is taken; and the highest must be found as a number, since as
  // text "9" comes after "29".
  HSExtra::removeEntry(cabinet_, "3");
  HSCabinet again = HSExtra::newCabinet();
  ASSERT_TRUE(read(written(cabinet_), again));
  HSExtra::putAtom(again, nullptr, 7);
  EXPECT_EQ(keysOf(again).back(), "30");
  EXPECT_EQ(HSExtra::countEntries(again), 30);
  HSExtra::destroyCabinet(again);
}

TEST_F(Cabinets, mayLoseEntriesWhileBeingVisited) {
  for (const char* key : {"a", "b", "c", "d"}) HSExtra::putBoolean(cabinet_, key, true);
  struct Visit {
    HSCabinet cabinet;
    std::string seen;
  } visit{cabinet_, ""};
  HSExtra::enumerateEntries(
      cabinet_,
      [](const char* key, HSEntryKind, void* data) {
        auto& visit = *static_cast<Visit*>(data);
        HSExtra::removeEntry(visit.cabinet, key);
        // Visiting a also removes b, which is then not visited, while c and d still are. The key
        // is read after its entry has gone, so it has to stay valid until the callback returns.
        if (*key == 'a') HSExtra::removeEntry(visit.cabinet, "b");
        visit.seen += key;
        return true;
      },
      &visit);
  EXPECT_EQ(visit.seen, "acd");
  EXPECT_TRUE(HSExtra::isEmptyCabinet(cabinet_));
}

TEST_F(Cabinets, destroyPointersOnceAndLeaveThemOutOfCopies) {
  static int destroyed = 0;
  int thing = 0;
  const auto destroy = [](void*) { ++destroyed; };
  HSExtra::putPointer(cabinet_, "owned", "Thing", &thing, destroy);
  HSExtra::putPointer(cabinet_, "taken", "Thing", &thing, destroy);
  HSExtra::putPointer(cabinet_, "lent", "HVIcon", &thing, nullptr);
  EXPECT_EQ(HSExtra::pointerEntry(cabinet_, "owned", "Other"), nullptr);
  EXPECT_EQ(HSExtra::detachPointer(cabinet_, "taken"), &thing);

  // A pointer with a destroy function has one owner, and a copy would destroy it a second time, so
  // only the lent one is copied. "taken" has left the cabinet by now without being destroyed.
  const HSCabinet copy = HSExtra::copyCabinet(cabinet_);
  EXPECT_EQ(keysOf(copy), std::vector<std::string>{"lent"});
  HSExtra::destroyCabinet(copy);
  EXPECT_EQ(destroyed, 0);
  // Putting another value under the key destroys the pointer that was there.
  HSExtra::putBoolean(cabinet_, "owned", true);
  EXPECT_EQ(destroyed, 1);
}

TEST_F(Cabinets, takeTheirOwnTextBack) {
  HSExtra::putText(cabinet_, "text", viewer::newText("4"));
  const HSText live = HSExtra::textEntry(cabinet_, "text");
  HSExtra::appendText(live, live);
  // The cabinet gets the very text it already holds. Destroying the old value before taking the
  // new one would leave it with a dead text.
  HSExtra::putText(cabinet_, "text", live);
  EXPECT_STREQ(HSExtra::encodedBytes(HSExtra::textEntry(cabinet_, "text"), nullptr), "44");
}

}  // namespace

/*
 * Writes preferences through the manager and reads them back by name, by number, and by section
 * and key. Restarting the manager shows what was really stored and what was only held in memory.
 * An observer logs each change, so the tests also see which writes are announced.
 */
#include <gtest/gtest.h>

#include "host/api/HavrView.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "tests/support/WithPlugin.h"

namespace {

class CHVPrefMgrTest : public WithPlugin {
 protected:
  // Ends the manager and starts it again, so that values read afterwards must come from storage.
  static void restart() {
    CHVPrefMgrTerm();
    CHVPrefMgrInit();
  }
};

// Listens for as long as it lives. The destructor unregisters from the manager that gCHVPrefMgr
// names at that moment, so do not restart while a Log exists.
class Log : public CHVPrefMgr::CHVPrefMgrObserver {
 public:
  Log() { gCHVPrefMgr->addObserver(this); }
  ~Log() override { gCHVPrefMgr->removeObserver(this); }
  void prefWasSet(const CEStr& name) override { text += name.utf8() + " "; }
  void prefWasSet(uint8_t number) override { text += std::to_string(number) + " "; }
  void prefWasSet(const char* section, const char* key, HSEntryKind) override { text += std::string(key) + " "; }
  std::string text;
};

}  // namespace

TEST_F(CHVPrefMgrTest, ourOwnLastOverRunsAndSteerTheFactory) {
  EXPECT_EQ(gCHVPrefMgr->getPref("maxPDFCommentsSize"), CAgg(5));
  EXPECT_EQ(gCHVPrefMgr->getPref("lastUsedStamp").getType(), CAgg::kVoid);
  EXPECT_TRUE(gCPDAnnotFactory->getSideNotesOn());
  EXPECT_TRUE(gCPDAnnotFactory->getTransparencyOK());

  gCHVPrefMgr->setPref("sideNotes", false);
  gCHVPrefMgr->setPref("lastUsedStamp", "SBDraft");
  EXPECT_FALSE(gCPDAnnotFactory->getSideNotesOn());
  // This goes to the factory alone and not into the preference, so the restart brings back the
  // stored false.
  gCPDAnnotFactory->setSideNotesOn(true);
  restart();
  EXPECT_FALSE(gCPDAnnotFactory->getSideNotesOn());
  EXPECT_EQ(gCHVPrefMgr->getPref("lastUsedStamp"), CAgg("SBDraft"));

  // True is the default, and a value equal to its default is not kept in the cabinet. That leaves
  // only the stamp there.
  gCHVPrefMgr->setPref("sideNotes", true);
  restart();
  CAgg stored = HSCab2CAgg(HSCabinetOwner(HavrView::cabinetPreference("Marqel", "Prefs")).get());
  EXPECT_EQ(stored.toMap().size(), 1);  // the stamp

  const CAgg favorites = CAgg::Vector{CAgg::HSAtomMap{{AP_K, HSAtom(Stamp_K)}}};
  gCHVPrefMgr->setPref("favoriteStamps", favorites);
  restart();
  EXPECT_EQ(gCHVPrefMgr->getPref("favoriteStamps"), favorites);
}

TEST_F(CHVPrefMgrTest, thoseOfTheViewerKeepTheirKinds) {
  // Numbers 24 and 200 do not take the value and read as void, but the observer hears of them like
  // the others.
  const PDColorValue green{kColorRGB, {0, kFixedOne, 0, 0}};
  const struct {
    uint8_t number;
    CAgg value, read;
  } cases[] = {{0, 7, 7},          {1, true, true}, {20, "text", "text"}, {133, 0.5, 0.5},
               {19, green, green}, {24, 1, {}},     {200, 1, {}}};
  Log log;
  for (const auto& one : cases) {
    gCHVPrefMgr->setPref(one.number, one.value);
    EXPECT_EQ(CHVPrefMgr::getPref(one.number), one.read) << int(one.number);
  }
  EXPECT_EQ(log.text, "0 1 20 133 19 24 200 ");
}

TEST_F(CHVPrefMgrTest, anySectionCanBeReadAndWritten) {
  // The absent value is what a key gives before it is set, such as true for a boolean and -1 for
  // an integer.
  const struct {
    HSEntryKind kind;
    CAgg absent, value;
  } cases[] = {{kBooleanEntry, true, false},
               {kIntegerEntry, -1, 12},
               {kAtomEntry, kNoAtom, Square_K},
               {kDoubleEntry, -1.0, 2.5},
               {kStringEntry, "", "bytes"},
               {kTextEntry, CHSText(nullptr), CHSText("\u0416")},
               {kCabinetEntry, CAgg::Vector(), CAgg::HSAtomMap{{width_K, 3}}}};
  Log log;
  for (const auto& one : cases) {
    // The kind is part of the key, so no case sees the value of another. The log ends with key8
    // because that is the number of kCabinetEntry.
    const std::string key = "key" + std::to_string(one.kind);
    EXPECT_EQ(CHVPrefMgr::getPref("Test", key.c_str(), one.kind), one.absent) << key;
    gCHVPrefMgr->setPref("Test", key.c_str(), one.kind, one.value);
    EXPECT_EQ(CHVPrefMgr::getPref("Test", key.c_str(), one.kind), one.value) << key;
  }
  EXPECT_EQ(log.text, "key0 key1 key2 key3 key4 key5 key8 ");
}

// Whatever a person sets, starts or joins in one viewer is there next time, whatever other viewers have done meanwhile.
#include "host/api/HavrView.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/ReviewServers.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/stamps/store/CStamps.h"
#include "tests/support/SideBySide.h"
#include "tests/support/WithPlugin.h"

namespace {

using SideBySideTest = WithPlugin;

constexpr int kViewers = 6;

// Answers what the next run finds.
CAgg preference(const char* section, const char* key) {
  const HSCabinetOwner stored(HavrView::cabinetPreference(section, key));
  return stored ? HSCabToCAggWithAtomMap(stored.get()) : CAgg();
}
std::size_t countReviews() {
  std::size_t count = 0;
  CDocDataStoreTemp("Collab", "Workflows").visitDocs([&](HSCabinet, const DocIdentity&) { return ++count; });
  return count;
}

TEST_F(SideBySideTest, eachViewersChangesLast) {
  static const HSAtom kKinds[kViewers] = {Square_K, Circle_K, Line_K, Ink_K, Polygon_K, Highlight_K};
  static const char* const kStamps[kViewers] = {"SBVoid", "SBTick", "SBDraft", "SBFinal", "SBApproved", "SBCross"};
  const struct {
    const char* name;
    void (*change)(int viewer);
    std::size_t (*countStored)();
  } kinds[] = {
      {"reviews",
       [](int viewer) {
         CDocDataStore store("Collab", "Workflows");
         HSCabPutString(store.addDoc(DocIdentity{"/review " + std::to_string(viewer)}), "from", "ann@example.org");
         store.saveAll();
       },
       &countReviews},
      {"defaults",
       [](int viewer) {
         gCPDAnnotFactory->setDefaults(kKinds[viewer], kNoAtom, CAgg::HSAtomMap{{opacity_K, 0.25}});
       },
       [] {
         CAgg stored = preference("Marqel", "Marqel");
         return std::size_t(std::ranges::count_if(kKinds, [&](HSAtom kind) { return stored[kind].has(opacity_K); }));
       }},
      {"preferences", [](int viewer) { gCHVPrefMgr->setPref("side" + CEStr(viewer), viewer); },
       [] {
         CAgg stored = preference("Marqel", "Prefs");
         return std::size_t(std::ranges::count_if(
             stored.toMap(), [](const auto& entry) { return entry.first.utf8().starts_with("side"); }));
       }},
      {"favourite stamps",
       [](int viewer) { CStamps()->markStampAsFavorite(CStamps()->getStamp(kStamps[viewer]), true); },
       [] { return preference("Marqel", "Prefs")["favoriteStamps"].toVector().size(); }},
      {"folders of reviews",
       [](int viewer) { CWorkflowMgr::get().addWorkflowFolder("Mine", "Folder " + CHSText(viewer)); },
       [] { return CWorkflowMgr::get().getWorkflowFolders("Mine").size(); }},
      {"review servers",
       [](int viewer) {
         ChangeReviewServers([&](auto& servers) { servers.push_back(CAgg::Map{{"UI", CEStr(viewer)}}); });
       },
       [] { return ReadReviewServers().size(); }},
      {"settings of comment stores",
       [](int viewer) {
         const HSAtom type = Core::atomFromText(("Side" + std::to_string(viewer)).c_str());
         gCHVCollabMgr->addAnnotStore(type, "Side", nullptr, false);
         gCHVCollabMgr->setAnnotStoreSettings(type, "https://server/");
       },
       [] {
         CAgg stored = preference("Collab", "ServerSettings");
         return stored.toHSAtomMap().size();
       }},
  };
  for (const auto& [name, change, countStored] : kinds) {
    SCOPED_TRACE(name);
    ASSERT_EQ(countStored(), 0u);
    EXPECT_EQ(sideBySide(kViewers, [&](int viewer) { return guarded([&] { change(viewer); }); }),
              std::vector<bool>(kViewers, true));
    EXPECT_EQ(countStored(), std::size_t(kViewers));
  }
}

}  // namespace

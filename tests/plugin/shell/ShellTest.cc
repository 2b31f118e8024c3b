// The plug-in as the viewer has it after the start.
#include <string>

#include "host/api/COMMENTS.h"
#include "host/api/Core.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/platform/unix/LanguageResources.h"
#include "plugin/platform/unix/NamedResources.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/shell/PluginMain.h"
#include "resources/strings/buttons.h"
#include "resources/strings/dates.h"
#include "resources/strings/email.h"
#include "tests/support/WithPlugin.h"

TEST(PluginMain, speaksOneVersionOfTheHandshake) {
  // A host at 0x00030000 is answered with 0x00020000, and one at 0x00010000 with its own number.
  // PluginMain succeeds for both; the refusal of 0x00010000 comes in the later steps below.
  for (auto [hostVersion, answer] : {std::pair(0x00030000u, 0x00020000u), std::pair(0x00010000u, 0x00010000u)}) {
    uint32_t version = 0;
    SetupProcedure* setup = nullptr;
    PlatformData platform{gHandle};
    EXPECT_TRUE(PluginMain(hostVersion, &version, &setup, &platform));
    EXPECT_EQ(version, answer);
  }
  SetupRecord record{0x00010000, gCoreHFT->version(), gExtensionID, gCoreHFT};
  EXPECT_FALSE(PISetupSDK(0x00010000, &record));
  HandshakeRecord handshake;
  EXPECT_FALSE(PIHandshake(0x00010000, &handshake));
}

TEST_F(WithPlugin, offersEachOfItsTablesInOneVersion) {
  for (const char* name : {"COMMENTS", "SOAP", "JSTDM"}) {
    const HSAtom atom = Core::atomFromText(name);
    HFT table = Core::requestTable(atom, 0x00010000);
    EXPECT_TRUE(HavrSupport::isTableValid(table)) << name;
    // The same pointer must come back for a second request, so callers share one table. A version
    // that is higher by one in its last digit gets null, not the nearest table.
    EXPECT_EQ(Core::requestTable(atom, 0x00010000), table) << name;
    EXPECT_EQ(Core::requestTable(atom, 0x00010001), nullptr) << name;
  }
}

TEST_F(WithPlugin, turnsObjectsIntoCabinetsAndBackForOtherPlugins) {
  // The table is fetched by its name and version, as another plug-in gets it, before the first
  // COMMENTS call.
  gCommentsHFT = Core::requestTable(Core::atomFromText("COMMENTS"), 0x00010000);
  const PDDoc document = GetScratchPDDoc(true);
  const MoxDoc store = PDModel::objectStore(document);
  const MoxObj object = Mox::newDictionary(store, true, 0);
  const CAgg list = CAgg::Vector{"text", 2.5, true};
  Mox::putEntry(object, Core::atomFromText("Width"), Mox::newInteger(store, false, 7));
  Mox::putEntry(object, Core::atomFromText("List"), list.toMoxObj(store));
  // The dictionary now holds itself. Followed blindly it would nest without end, so the conversion
  // must leave this entry out and keep the others.
  Mox::putEntry(object, Core::atomFromText("Self"), object);

  const HSCabinetOwner cabinet(COMMENTS::cabinetFromObject(object));
  EXPECT_EQ(HSExtra::integerEntry(cabinet.get(), "Width", 0), 7);
  EXPECT_EQ(HSExtra::cabinetEntry(cabinet.get(), "Self"), nullptr);

  // The way back must keep the kind of each value read here: a number, a text inside the list and
  // a fraction.
  CAgg copy = COMMENTS::objectFromCabinet(document, cabinet.get());
  EXPECT_EQ(copy["Width"].toHSInt32(), 7);
  EXPECT_EQ(copy["List"][0].toEStr(), CEStr("text"));
  EXPECT_EQ(copy["List"][1].todouble(), 2.5);
}

TEST_F(WithPlugin, findsTextsByNumberAndKey) {
  CHSText text;
  text.set(IDS_WILL_EMAIL_WARNING_TITLE_APPROVAL);
  EXPECT_EQ(text.utf8(), "Finished Approving?");
  EXPECT_EQ(miGetZString(IDS_YES), "Yes");
  miGetZStringExFromStrID("IDS_DATE_INDETERMINATE", text.get());
  EXPECT_EQ(text.utf8(), "Indeterminate");
  // An unknown one leaves nothing of the last text.
  miGetZStringEx(StrIDS(999999), text.get());
  EXPECT_TRUE(text.isEmpty());
}

TEST_F(WithPlugin, findsPicturesByTheirFileNames) {
  constexpr std::string_view kPNG = "\x89PNG\r\n";
  EXPECT_TRUE(mdGetDataFromName("A_TypeWriter_Lg_N.png").starts_with(kPNG));
  const std::string_view bundle = mdGetDataFromName("A_NoteToolDyn_Sm_N.bundle");
  EXPECT_TRUE(bundle.starts_with(kPNG));
  // The search starts at 1 because the first signature stands at 0; a hit further on means that a
  // second picture follows.
  EXPECT_NE(bundle.find(kPNG, 1), bundle.npos) << "the disabled picture follows the normal one";
  // The key is the whole file name: an empty name, one without its ending, one with another ending
  // and an unknown one give null.
  for (const char* unknown : {"", "A_TypeWriter_Lg_N", "A_TypeWriter_Lg_N.gif", "A_NoSuchThing_Lg_N.png"})
    EXPECT_EQ(mdGetIconDataFromName(unknown), nullptr) << unknown;
}

TEST_F(WithPlugin, speaksEnglishWithoutALibraryOfTheLanguage) {
  setenv("HAVR_LANG", "FRA", 1);
  mdCommonInit();
  // The variable belongs to the whole process, so it goes as soon as mdCommonInit has run and
  // later tests do not see it.
  unsetenv("HAVR_LANG");
  EXPECT_EQ(mdGetLocaleDependentResourceHandle(), gHandle);
}

TEST_F(WithPlugin, keepsOneScratchDocument) {
  const PDDoc document = GetScratchPDDoc(true);
  EXPECT_TRUE(document);
  EXPECT_EQ(GetScratchPDDoc(true), document);
  // Once the document exists, the argument makes no difference: true does not make a second one,
  // and false finds the first.
  EXPECT_EQ(GetScratchPDDoc(false), document);
}

/*
 * Runs the calculation scripts of stamp files and checks the values they leave in the fields.
 * calculate() builds a PDF with a stamp for each script, opens it and passes
 * Forms::calculateFields a cabinet that describes the event; valueOf() then reads the result from
 * the open document. Both work on the fixture's one file, so a test that calculates twice closes
 * it in between. The identity texts and the script engine's time limit lie outside the fixture and
 * outlast a test unless it resets them.
 */
#include <gtest/gtest.h>

#include "host/api/Forms.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrView.h"
#include "host/pdf/pages/Pages.h"
#include "host/script/ScriptRunner.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/HSCab.h"
#include "tests/support/PagePicture.h"
#include "tests/support/StampFolder.h"

namespace {

class CalculatedFieldsTest : public testing::Test {
 protected:
  void TearDown() override { file.close(); }

  void calculate(const std::vector<std::string>& scripts) {
    std::vector<TestStamp> stamps;
    // The names count up with the list: "#0", "#1" and so on. Stamp i is the first annotation of
    // page i, which valueOf() relies on.
    for (const std::string& script : scripts) stamps.push_back({"#" + std::to_string(stamps.size()), "", script});
    file.open(CHSPathName::fromPlatformPath(folder.put("stamps.pdf", stampFileOf("", stamps))), false);
    const HSCabinetOwner event(HSExtra::newCabinet());
    HSExtra::putText(event.get(), "stampName", CHSText("#\"1\\").release());
    HSExtra::putBoolean(event.get(), "forReal", true);
    HSExtra::putPointer(event.get(), "qsoSource", "QSObject", QSHFT::documentObject(file), nullptr);
    Forms::calculateFields(file, event.get());
  }
  std::string valueOf(int page) const {
    QPDFObjectHandle field =
        viewer::documentOf(file).part<viewer::PageList>().at(page).getKey("/Annots").getArrayItem(0);
    const std::string value = field.getKey("/V").getUTF8Value();
    // A field has an appearance exactly when it has a value.
    EXPECT_EQ(field.hasKey("/AP"), !value.empty());
    return value;
  }

  const StampFolder folder;
  CPDDoc file;
};

TEST_F(CalculatedFieldsTest, scriptsSeeTheStampAndThePersonAndNothingElse) {
  // With an empty name, identity.name has to fall back to the login name, as the third row
  // expects.
  HavrView::setIdentityText(kName, CHSText("").get());
  HavrView::setIdentityText(kOrganisation, CHSText("𠮷 & \"Sons\"").get());
  CHSText login;
  HavrView::identityText(kLoginName, login.get());
  // The scripts run in this order and share their globals: the first sets first to 7, so the
  // second gives 42. Writing to identity or numPages has no effect, and the page count stays at 9,
  // one for each row. A script that throws leaves its field empty, even if it had set a value
  // before.
  const std::pair<std::string, std::string> cases[] = {
      {"first = 7; event.value = event.stampName + event.forReal", "#\"1\\true"},
      {"event.value = first * 6", "42"},
      {"identity.name = 'Eve'; identity = {}; event.value = identity.name", login.utf8()},
      {"event.value = identity.corporation", "𠮷 & \"Sons\""},
      {"event.source.numPages = 0; event.value = event.source.documentFileName + event.source.numPages", "stamps.pdf9"},
      {"event.value = [typeof app, typeof SOAP, typeof event.source.addAnnot, typeof event.target].join()",
       "undefined,undefined,undefined,undefined"},
      {"event.value = 'half'; throw new Error('broken')", ""},
      {"var nothing", ""},
      {"}{", ""},
  };
  std::vector<std::string> scripts;
  for (const auto& [script, value] : cases) scripts.push_back(script);
  calculate(scripts);
  for (int i = 0; const auto& [script, value] : cases) EXPECT_EQ(valueOf(i++), value) << script;
  // Calculating alone does not make the document one that needs saving.
  EXPECT_FALSE(file.getFlags() & kDocNeedsSave);
}

TEST_F(CalculatedFieldsTest, aScriptThatNeverEndsCostsOnlyItsOwnField) {
  const auto usual = viewer::ScriptEngine::get().longestTime();
  viewer::ScriptEngine::get().setLongestTime(std::chrono::milliseconds(200));
  // The second script itself ends at once. It loops only when its value is turned into text, so
  // that step has to be under the time limit too.
  calculate({"for (;;);", "event.value = {toString: function () { for (;;); }}"});
  EXPECT_EQ(valueOf(0) + valueOf(1), "");
  file.close();
  calculate({"while (true);", "event.value = 'fine'"});
  EXPECT_EQ(valueOf(1), "fine");
  // The engine is shared, so the short limit would otherwise hold for later tests.
  viewer::ScriptEngine::get().setLongestTime(usual);
}

TEST_F(CalculatedFieldsTest, aLongNameBecomesSmallerUntilItFits) {
  HavrView::setIdentityText(kName, CHSText("Łukasz 山田 von Hohenstein-Ernstthal").get());
  calculate({"event.value = identity.name"});
  const std::string path = folder.path / "saved.pdf";
  file.save(CHSPathName::fromPlatformPath(path), kSaveFull | kSaveCopy);
  EXPECT_TRUE(printedBy("pdftotext " + path + " -").starts_with("Łukasz 山田 von Hohenstein-Ernstthal"));
  const HSFixedRect ink = PagePicture::byMupdf(path).withPaleInk().inkedBox();
  // Wide but low: the name still spans more than 94 units with ink less than 9 high, so it was
  // made smaller and not cut off.
  EXPECT_GT(ink.right - ink.left, 94 * kFixedOne);
  EXPECT_LT(ink.top - ink.bottom, 9 * kFixedOne);
}

}  // namespace

// A file with identifiers and scripts of its own, open as the viewer opens it; and the base of the tests of "Collab".
#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/files/Files.h"
#include "host/script/DocumentScripts.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/script/HexText.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WithPlugin.h"

// Builds a one-page PDF as text, writes it below the home folder, opens it in the viewer and runs
// scripts against it, with the console's rights or as the file's own. The constructor writes and
// opens; open() and close() may then alternate on the same file until the destructor deletes it.
// The conversion to PDDoc goes through the shown document, so scripts and record() need it open.
// The test base lets scripts run at opening and clears pending work, alerts and records after each
// test.
class ScriptedDocument {
 public:
  using Scripts = std::map<std::string, std::string>;

  // Files with one permanent identifier are copies of each other. The comment is by Bo.
  static std::string bytesOf(const Scripts& scripts, const std::string& permanentID, bool hasComment = true) {
    // A name tree needs its keys in byte order, which the map provides. Written as hex, names and
    // sources may contain any byte, parentheses included.
    std::string names;
    for (const auto& [name, source] : scripts)
      names += "<" + toHex(name) + "> << /S /JavaScript /JS <" + toHex(source) + "> >> ";
    PdfText text;
    // References such as 2 0 R count on the order of these add() calls: catalog 1, pages 2, page
    // 3, comment 4.
    text.add("<< /Type /Catalog /Pages 2 0 R /Names << /JavaScript << /Names [" + names + "] >> >> >>");
    text.add("<< /Type /Pages /MediaBox [0 0 612 792] /Count 1 /Kids [3 0 R] >>");
    text.add(std::string("<< /Type /Page /Parent 2 0 R ") + (hasComment ? "/Annots [4 0 R] >>" : ">>"));
    text.add("<< /Type /Annot /Subtype /Text /Rect [9 9 29 29] /NM (first) /T (Bo) /Contents (Too long) >>");
    return text.file(1, "/ID [(" + permanentID + ") (instance of " + permanentID + ")]");
  }

  explicit ScriptedDocument(const Scripts& scripts = {}, const std::string& permanentID = "") {
    // Without an identifier the path serves as one, so such documents are not copies of each
    // other.
    viewer::writeWholeFile(path_, bytesOf(scripts, permanentID.empty() ? path_ : permanentID));
    open();
  }
  ~ScriptedDocument() {
    close();
    std::filesystem::remove(path_);
  }
  ScriptedDocument(const ScriptedDocument&) = delete;
  ScriptedDocument& operator=(const ScriptedDocument&) = delete;

  void open() { shown_ = viewer::openShown(path_); }
  void close() {
    // The handle is cleared before closing, so a second close(), as from the destructor, does
    // nothing.
    if (shown_) HavrView::closeDocument(std::exchange(shown_, {}), true);
  }
  operator PDDoc() const { return HavrView::modelDocumentOf(shown_); }
  HVDoc shown() const { return shown_; }
  const std::string& path() const { return path_; }
  CWorkflowInfo* record() const { return CWorkflowMgr::get().findInfoForDoc(*this); }
  bool hasScript(const std::string& key) const {
    return bool(PDModel::nameTreeValue(PDModel::nameTree(*this, "JavaScript", false), key.data(), int32_t(key.size())));
  }

  // Both answer what the last statement gives, or "error 11": with the rights of the console, and as one of the file's
  // own scripts.
  std::string console(const std::string& source) const {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, *this, catching(source), "test.js").text;
  }
  std::string own(const std::string& source) const {
    const viewer::ScriptEngine::Scope scope;
    QSContext context = QSHFT::contextOfObject(QSHFT::documentObject(*this));
    QSObject event = QSHFT::newEvent(context, 0);
    QSValue result = QSHFT::newValue(context, kEngineOwns);
    // An error raised past the script's own catch ends up here as false, so the event is released
    // in either case.
    const bool isDone = viewer::shielded([&] { QSHFT::runScript(catching(source).c_str(), *this, event, result); });
    QSHFT::releaseEvent(event);
    return isDone ? viewer::textOf(*result) : viewer::lastErrorMessage();
  }

 private:
  static std::string catching(const std::string& source) {
    // The value of the try statement is that of the last statement run. The newline keeps a line
    // comment at the end of the source from swallowing the brace.
    return "try { " + source + "\n} catch (e) { e.errorCode ? 'error ' + e.errorCode : String(e); }";
  }

  const std::string path_ = std::string(getenv("HOME")) + "/" +
                            std::filesystem::path(viewer::temporaryPlatformPath("pdf")).filename().string();
  HVDoc shown_;
};

class CollabScriptTest : public WithPlugin {
 protected:
  using Scripts = ScriptedDocument::Scripts;
  struct Case {
    std::string script, answer;
  };

  void SetUp() override { viewer::runScriptsOfOpenedDocuments(); }
  void TearDown() override {
    // Idle work goes first, since it may still raise alerts or use records.
    viewer::runIdleWork();
    viewer::takeAlertLog();
    CWorkflowMgr::get().visitDocs([](CWorkflowInfo* record) { return CWorkflowMgr::get().removeInfo(record), true; });
  }

  static int countRecords() {
    int count = 0;
    CWorkflowMgr::get().visitDocs([&](CWorkflowInfo*) { return ++count, true; });
    return count;
  }
  static void expectInConsole(const ScriptedDocument& document, std::initializer_list<Case> cases) {
    for (const Case& each : cases) EXPECT_EQ(document.console(each.script), each.answer) << each.script;
  }
  static void expectInOwnScript(const ScriptedDocument& document, std::initializer_list<Case> cases) {
    for (const Case& each : cases) EXPECT_EQ(document.own(each.script), each.answer) << each.script;
  }
};

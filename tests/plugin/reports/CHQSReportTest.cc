/*
 * Runs scripts that make reports and checks what they return, refuse and write. Each script is
 * wrapped so that an exception comes back as "error" with its number or name. It then runs either
 * as trusted console input or as an event of the document itself, which may do less. Saved reports
 * go to the fixture's temporary file and are read back from there.
 */
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptRunner.h"
#include "tests/plugin/reports/Reviewed.h"
#include "tests/support/MailProgram.h"
#include "tests/support/ShownComments.h"

namespace {

class CHQSReportTest : public WithPlugin {
 protected:
  // Many scripts save nothing, so the file may not exist; std::remove then merely returns an
  // error.
  ~CHQSReportTest() override { std::remove(file.c_str()); }

  // The value, or "error N".
  std::string wrapped(const std::string& source) const {
    // The source sits inside a function so that it can use return. The Report is made outside the
    // try, so only errors of the source itself become "error N"; those without an errorCode give
    // their name, as in "error TypeError".
    return "var r = new Report(), doc = this, file = '" + file + "'; (function () { try { " + source +
           " } catch (e) { return 'error ' + (e.errorCode || e.name); } })()";
  }
  std::string run(const std::string& source) const {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, document, wrapped(source), "test").text;
  }
  // The same wrapped source, run as the document's own Open event on the guest side. The scope and
  // event objects last until the function returns and so cover the whole run.
  std::string runAsDocument(const std::string& source) const {
    const viewer::ScriptEngine::Scope scope;
    QSObject self = viewer::documentObject(document, viewer::DocumentSide::guest);
    const viewer::GuestEvent event(self->context, Core::atomFromText("Doc"), Core::atomFromText("Open"));
    QSValueRec result{self->context, {}};
    return viewer::runText(self->context, wrapped(source), "test", self, &result) ? viewer::textOf(result) : "failed";
  }

  const ShownComments document{{"/Subtype /Text /Rect [10 10 30 30] /C [0 1 0]"}};
  const std::string file = viewer::temporaryPlatformPath("pdf");
};

TEST_F(CHQSReportTest, membersAnswerAndRefuse) {
  // The numbers fit a page of 612 by 792 with margins of 36: text starts at 36, 756 and ends at
  // 576, so a line is 540 wide. A first column of 100 ends at 136 and leaves 440; columns of 400
  // and 200 exceed 540 and give one column again. An indent of 9999 stops at half the width, 36 +
  // 270 = 306. An image 20 high moves the next text from 756 to 736. Once saved, a report takes no
  // more text, even if a getter saves it in the middle of writeText.
  const std::pair<const char*, const char*> cases[] = {
      {"return r instanceof Report && r.writeText('a').slice(0, 3).join()", "36,756,576"},
      {"r.columns = [100, 200]; return r.columns.map(Math.round).join()", "540,440"},
      {"r.columns = [100, 200]; return r.writeText('a').slice(0, 3).join()", "36,756,136"},
      {"r.columns = [400, 200]; return r.columns.join()", "540"},
      {"r.outdent(10); r.indent(10); return r.absIndent", "0"},
      {"r.absIndent = 9999; return r.writeText('a')[0]", "306"},
      {"r.assocColor = ['RGB', 1, 0, 0]; return r.assocColor.join() + r.style", "RGB,1,0,0DefaultNoteText"},
      {"var icon = doc.getAnnots()[0].uiIcon; icon.width = 0; r.writeImage(20, icon, ['G', 0]); return "
       "r.writeText('a')[1]",
       "756"},
      {"var icon = doc.getAnnots()[0].uiIcon; icon.width = 99; r.writeImage(20, icon, ['G', 0]); return "
       "r.writeText('a')[1]",
       "756"},
      {"r.writeImage(20, doc.getAnnots()[0].uiIcon); return r.writeText('a')[1]", "756"},
      {"r.writeImage(20, doc.getAnnots()[0].uiIcon, ['G', 0]); return r.writeText('a')[1]", "736"},
      {"r.writeText([{text: 'a', textSize: NaN}, 3, null]); return 'alive'", "alive"},
      {"new Report([0, 0, 0, 0])", "error 1"},
      {"new Report([0, 1e9, 1e9, 0])", "error 1"},
      {"new Report([0, NaN, 100, 0])", "error 1"},
      {"new Report([0, 100, 100, 0], [0, 200, 200, 0])", "error 1"},
      {"Report.call(doc)", "error TypeError"},
      {"r.indent(NaN)", "error 1"},
      {"r.size = 200; r.writeText('too high for any page')", "error 1"},
      {"new Report([0, 40, 40, 0]).writeText('x\\r'.repeat(3000))", "error 1"},
      {"r.writeText('a', doc, 1)", "error 1"},
      {"r.writeText('a', {}, 0)", "error 14"},
      {"r.writeText.call(doc.getAnnots()[0], 'a')", "error 13"},
      {"r.save('relative.pdf')", "error 1"},
      {"r.save(file + '.sh')", "error 11"},
      {"r.save(viewer.pathOf(doc))", "error 11"},
      {"r.save('/no/such/folder.pdf')", "error 12"},
      {"r.save(file); return r.writeText('a')", "false"},
      {"r.save(file); r.open('Again')", "error 14"},
      {"r.save(file); return r.columns", ""},
      {"return r.writeText([{get text() { r.save(file); return 'a'; }}])", "false"},
  };
  for (const auto& [source, expected] : cases) EXPECT_EQ(run(source), expected) << source;
}

TEST_F(CHQSReportTest, aLongTextRunsOverPagesBetweenHeaderAndFooter) {
  ASSERT_EQ(run("r.setHeaderText('headtext'); r.setFooterText('foottext'); r.indent(50);"
                "r.writeText(new Array(200).join('line\\r') + 'lasttext'); return r.save(file)"),
            "true");
  EXPECT_EQ(commentsIn(file), "head foot |head foot |head foot |head last foot |");
  // Joining 200 empty places gives 199 lines; the count shows that none is lost or doubled where a
  // page ends.
  EXPECT_EQ(countOf(textOfFile(file), "line"), 199u);
}

TEST_F(CHQSReportTest, aDocumentsScriptMayOpenOneButNeitherSaveNorPrintUnasked) {
  EXPECT_EQ(runAsDocument("r.save(file)"), "error 11");
  // Printing gets as far as its dialog, where the user would be asked; the message shows that it
  // stops only there.
  EXPECT_EQ(runAsDocument("try { r.print(false) } catch (e) { return e.message }"),
            "print: There is no display for the print dialog.");
  EXPECT_EQ(runAsDocument("doc.MQsummarize(doc, 'Title', 1, false, file)"), "error 11");
  EXPECT_EQ(runAsDocument("r.writeText('a'); return r.open('Mine') === undefined"), "true");
  EXPECT_EQ(viewer::shownOf(viewer::activeDocument()).title(), "Mine");
  // The opened report is a document of its own, so it is closed here by hand.
  viewer::closeShown(viewer::activeDocument());
}

TEST_F(CHQSReportTest, mailHandsOverTheFileAndNoBrokenHeaders) {
  const MailProgram program;
  EXPECT_EQ(run("r.mail(false)"), "error 3");
  // A line break would let the subject start another header, so the call fails before the mail
  // program is started.
  EXPECT_EQ(run("r.mail(false, 'ann@example.org', '', '', 'Hello\\nBcc: eve@example.org')"), "error 5");
  EXPECT_FALSE(program.wasCalled());
  ASSERT_EQ(run("r.writeText('mailtext'); return r.mail(false, 'ann@example.org', '', '', 'Caf\\u00E9')"), "true");
  const MailProgram::Call call = program.call();
  // In UTF-8 the accented letter is C3 A9, hence %C3%A9 in the link.
  EXPECT_TRUE(countOf(call.arguments.back(), "mailto:ann") && countOf(call.arguments.back(), "Caf%C3%A9"))
      << call.arguments.back();
  viewer::writeWholeFile(file, call.attachment);
  EXPECT_EQ(commentsIn(file), "mail |");
}

}  // namespace

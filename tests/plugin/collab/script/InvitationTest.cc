// The dialog of a mail for scripts, and the invitation that makes another person's viewer join a review.
#include "host/pdf/CommentFile.h"
#include "host/pdf/objects/StreamData.h"
#include "plugin/collab/records/CTDMEmailReview.h"
#include "plugin/collab/script/invitation/CJSInviter.h"
#include "plugin/review/exchange/FDFDocument.h"
#include "tests/plugin/script/ScriptWindow.h"
#include "tests/support/MailProgram.h"

namespace {

class InvitationTest : public ScriptWindow {
 protected:
  void invite() {
    result_.reset();
    run([this] {
      EmailReviewTDMDialogInfoRec mail{.to = "", .cc = "", .bcc = "", .subject = "Join", .message = ""};
      result_ = CJSInviter().invite(document, FDFCreate(), mail);
    });
  }

  std::optional<InviteResult> result_;
};

}  // namespace

TEST_F(InvitationTest, aScriptGetsWhatThePersonHasWritten) {
  console(
      "JSON.stringify(Collab.collectEmailInfo({subj: 'On %docname%.', cc: 'a,b', deadDate: new Date(2e12),"
      " replyToAllDisabled: false}))");
  type("bob@example.org");
  click("Reply To All");
  click("Send");
  EXPECT_EQ(printed(), R"({"to":"bob@example.org","cc":"a;b","bcc":"","subj":"On .","msg":"","replyToAll":true,)"
                       R"("deadDate":"2033-05-18T03:33:20.000Z"})");

  console("Object.keys(Collab.collectEmailInfo({to: 'b', deadDate: new Date(), deadDateDisabled: true})).join()");
  click("Send");
  EXPECT_EQ(printed(), "to,cc,bcc,subj,msg");

  console("typeof Collab.collectEmailInfo({subj: Array(2049).join('x')})");
  click("Cancel");
  console("try { Collab.collectEmailInfo({subj: Array(2050).join('x')}) } catch (e) { e.errorCode }");
  EXPECT_EQ(printed(), "undefined|5");
}

TEST_F(InvitationTest, theMailOfADocumentIsWrittenInFrontOfIt) {
  GtkWidget* const sent = documentWindow();
  const std::string name = std::filesystem::path(path).filename();
  console("mailed = this; undefined");
  open({{}});
  ASSERT_NE(documentWindow(), sent);
  console("Collab.collectEmailInfo({doc: mailed, title: 'Mail', to: 'b', subj: '%docname%'}).subj");
  EXPECT_EQ(gtk_window_get_transient_for(GTK_WINDOW(window("Mail"))), GTK_WINDOW(sent));
  click("Send");
  EXPECT_EQ(printed(), name);
}

TEST_F(InvitationTest, aDocumentsOwnFunctionDecidesAndHasNoRights) {
  const std::pair<const char*, InviteResult> cases[] = {
      {"true", InviteResult::sent},     {"false", InviteResult::notHandled},
      {"7", InviteResult::sent},        {"0", InviteResult::cancelled},
      {"-1", InviteResult::notHandled}, {"'yes'", InviteResult::notHandled}};  // there is no store
  for (const auto& [answer, expected] : cases) {
    guest(std::string("var self = this; void (this.Collab.invite = function (doc, known, url) {"
                      " say([doc === self, known, url.slice(0, 8), typeof viewer]); return ") +
          answer + " })");
    invite();
    EXPECT_EQ(result_, expected) << answer;
    EXPECT_EQ(printed(), "true,false,file:///,undefined");
  }
}

TEST_F(InvitationTest, allThatIsInsertedStaysDataAlsoAfterAFailedMail) {
  const MailProgram program;
  console(
      R"(viewer.email = 'a"); evil("{to}'; this.collabStoreType = 'DAVFDF';)"
      R"(this.collabStoreFolder = 'it\'s'; void (this.collabStoreSettings = new String('https://ann:secret@server/\\"\u2028{cc}/')))");
  invite();
  type("it's@example.org");
  click("Send");
  click("OK");  // that cannot be used as an address
  press("ctrl+a");
  type(R"("Bob \\ {date}" <bob@example.org>)");
  click("Send");
  click("OK");
  ASSERT_EQ(result_, InviteResult::sent);

  const MailProgram::Call call = program.call();
  EXPECT_EQ(std::filesystem::path(call.arguments.at(2)).filename(),
            std::filesystem::path(path).filename().replace_extension("fdf"));
  const viewer::CommentFile file(call.arguments.at(2));
  std::vector<QPDFObjectHandle> scripts = file.scripts().wrapInArray().getArrayAsVector();
  ASSERT_EQ(scripts.size(), 1u);
  const std::string recorder =
      "var seen = [], Collab = {createAnnotStore: function (store) { seen.push(store.cName, escape(store.cSettings), "
      "store.cFolder) },"
      "  registerReview: function (doc, from, script, to, cc, bcc, date) {"
      "    eval(script); seen.push(from, to, Math.abs(date - Date.now()) < 1e6) }};";
  const std::string store = "DAVFDF|https%3A//server/%5C%22%u2028%7Bcc%7D/|it's|";
  EXPECT_EQ(
      viewer::ScriptSandbox().run(recorder + viewer::decodedData(scripts[0], 1 << 20) + ";seen.join('|')", "s").text,
      store + store + R"(a"); evil("{to}|"Bob \\ {date}" <bob@example.org>|true)");
}

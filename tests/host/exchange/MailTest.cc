/*
 * Sends mails with an attachment through SendMail and checks what the mail program is given, or
 * what the person is told when it fails. The fixture's send() writes a file, mails it, deletes it
 * and returns the text of the failure, which is empty on success. The tests then ask a MailProgram
 * for the arguments and the attachment it received. Tests that change the environment or gAnswerer
 * put it back themselves.
 */
#include <glib.h>

#include "host/api/SendMail.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/core/files/OwnedPath.h"
#include "host/core/files/SpecialFolders.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "tests/support/MailProgram.h"
#include "tests/support/QueuedAnswers.h"

namespace {

using namespace viewer;
namespace fs = std::filesystem;

class MailTest : public testing::Test {
 protected:
  // The failure, if any. The attachment is deleted at once, as plug-ins do.
  static std::string send(const std::string& to, const std::string& subject = "", const std::string& body = "",
                          const std::string& name = "plan.pdf") {
    const fs::path folder = temporaryPlatformPath("");
    fs::create_directory(folder);
    writeWholeFile(folder / name, "%PDF whole");
    // shielded() turns a raised error into false, so the folder below is removed after a failure
    // too.
    const bool isSent = shielded([&] {
      SendMail::sendMailWithFile({}, false, OwnedText(newText(to)).get(), OwnedText(newText("c@x.org")).get(), nullptr,
                                 OwnedText(newText(subject)).get(), OwnedText(newText(body)).get(), nullptr,
                                 OwnedPath(newLocalPath((folder / name).string())).get());
    });
    fs::remove_all(folder);
    return isSent ? "" : textOfError(lastErrorCode());
  }
  void TearDown() override { takeAlertLog(); }
};

TEST_F(MailTest, theProgramGetsEveryTextAsDataAndAFileThatLasts) {
  const MailProgram program;
  // The quoted name holds both separators, the second address tries to add a parameter, and the
  // list ends in an empty entry. Neither the name nor the empty entry may become an address.
  EXPECT_EQ(send(R"("Doe; Jo, Dr." <jo@x.org>; a&attach=b@x.org , )", "Zoë $(id)\nBcc: e@x.org", "a\\n\rb",
                 "it's, \"a\".pdf"),
            "");
  const MailProgram::Call call = program.call();
  ASSERT_EQ(call.arguments.size(), 4u);
  // The & and = of the second address are escaped, so they stay part of it. The line break in the
  // subject becomes a space, which leaves "Bcc:" as mere subject text. In the body the backslash
  // is kept as %5C, and the lone carriage return becomes a full line end, %0D%0A.
  EXPECT_EQ(call.arguments[3],
            "mailto:jo@x.org,a%26attach%3Db@x.org?cc=c@x.org&subject=Zo%C3%AB%20%24%28id%29%20Bcc%3A%20e%40x.org"
            "&body=a%5Cn%0D%0Ab");
  const fs::path kept = call.arguments[2];
  // The apostrophe, the comma and the quotes each become an underscore, while the space stays.
  EXPECT_EQ(kept.filename(), "it_s_ _a_.pdf");
  EXPECT_EQ(fs::status(kept.parent_path()).permissions(), fs::perms::owner_all);
  EXPECT_EQ(call.attachment, "%PDF whole");
}

TEST_F(MailTest, anAddressThatCouldSayMoreIsRefused) {
  const MailProgram program;
  // A quote, an escape that could be read as a quote, a space and a line break: each could end the
  // address early where the program's command is put together.
  for (const char* address : {"a@x.org'attachment='/etc/passwd", "Jo <a\\x27@x.org>", "a b@x.org", "a@x.org\nb@x.org"})
    EXPECT_TRUE(send(address).ends_with("cannot be used as an e-mail address.")) << address;
  EXPECT_FALSE(program.wasCalled());
}

TEST_F(MailTest, withoutAMailProgramThePersonLearnsWhereTheFileIs) {
  struct Person : Answerer {
    std::optional<int> answerAlert(Alert& alert) override {
      EXPECT_FALSE(alert.message.starts_with("The message has gone"));
      // Cuts the path out of the alert, from the first slash to the end of ".pdf".
      if (const std::string text = alert.message + alert.detail; text.starts_with("No mail program"))
        file = text.substr(text.find('/'), text.find(".pdf") + 4 - text.find('/'));
      return 1;
    }
    std::string file;
  };
  // The rows build on each other, as the files stay in the home folder. A taken plan.pdf gives
  // "plan (2).pdf", and sending that name counts on to 3 instead of adding a second number. 2026
  // is no such count, so it is kept and "(2)" follows it.
  const struct {
    const char *script, *sent, *kept;
  } cases[] = {{"exit 3", "plan.pdf", "plan.pdf"},
               {"sleep 1; exit 3", "plan.pdf", "plan (2).pdf"},
               {"exit 3", "plan (2).pdf", "plan (3).pdf"},  // to the next person
               {"exit 3", "plan (2026).pdf", "plan (2026).pdf"},
               {"exit 3", "plan (2026).pdf", "plan (2026) (2).pdf"}};
  // Files left by an earlier run would shift the numbers.
  for (const auto& one : cases) fs::remove(fs::path(g_get_home_dir()) / one.kept);
  setenv("BROWSER", "a-browser", 1);  // so that the script is expected to find one
  for (const auto& [script, sent, kept] : cases) {
    const MailProgram program(script);
    Person person;
    Answerer* const before = std::exchange(gAnswerer, &person);
    // Sending succeeds although the script exits with 3: the failure comes later as an alert, so
    // the main loop has to run until Person has found the path.
    EXPECT_EQ(send("a@x.org", "", "", sent), "");
    while (person.file.empty()) g_main_context_iteration(nullptr, true);
    gAnswerer = before;
    EXPECT_EQ(readWholeFile(person.file), "%PDF whole");
    EXPECT_EQ(fs::path(person.file).filename(), kept);
  }
  unsetenv("BROWSER");
}

TEST_F(MailTest, noFolderMaySayMoreThanItsName) {
  const MailProgram program;
  setenv("XDG_CACHE_HOME", (temporaryPlatformPath("") + "/Jo's, \"cache\"").c_str(), 1);
  EXPECT_EQ(send("a@x.org"), "");
  unsetenv("XDG_CACHE_HOME");
  const MailProgram::Call call = program.call();
  const fs::path kept = call.arguments.at(2);
  // The cache folder's own name holds these characters, so the file has to be kept elsewhere.
  EXPECT_EQ(kept.string().find_first_of("'\",\\"), std::string::npos) << kept;
  EXPECT_EQ(call.attachment, "%PDF whole");
  fs::remove_all(kept.parent_path());
}

TEST_F(MailTest, attachmentsOfMoreThanAWeekAgoGo) {
  const MailProgram program;
  const fs::path old = userCacheFolder() + "/mail/old", recent = userCacheFolder() + "/mail/recent";
  for (const auto& [folder, days] : {std::pair(old, 8), std::pair(recent, 6)}) {
    fs::create_directories(folder / "inside");
    // Set after "inside" is made, since a new entry would renew the folder's time. Eight and six
    // days lie on either side of a week.
    fs::last_write_time(folder, fs::file_time_type::clock::now() - std::chrono::days(days));
  }
  send("a@x.org");
  program.call();
  EXPECT_FALSE(fs::exists(old));
  EXPECT_TRUE(fs::exists(recent));
}

}  // namespace

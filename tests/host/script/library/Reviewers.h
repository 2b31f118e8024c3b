// Does what people do in reviews, with mouse and keyboard.
#pragma once

#include <optional>
#include <set>

#include "host/core/files/Files.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "samples/Places.h"
#include "tests/support/Cast.h"
#include "tests/support/DAVServer.h"
#include "tests/support/MailProgram.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/sync/SynchronizerHome.h"

// Steps of one person, in any test of the window.
template <class Driver>
class Reviewing : public Driver {
 protected:
  using Driver::at, Driver::choose, Driver::click, Driver::item, Driver::press, Driver::type, Driver::window;
  using Texts = std::set<std::string>;

  // The document that the driver means from now on: the one that was opened last.
  void turnToNewest() {
    this->document = viewer::shownDocuments().back();
    this->view = HavrView::pageViewOf(this->document);
    this->model = HavrView::modelDocumentOf(this->document);
    this->path = viewer::shownOf(this->document).path();
  }
  // Returns when it is open, or asks something.
  void openFile(const std::string& file) {
    this->run([file] { viewer::openShown(file); });
    if (!viewer::shownDocuments().empty()) turnToNewest();
  }
  std::string console(const std::string& source) {
    return viewer::runTrustedScript(viewer::TrustedEvent::kConsole, this->model, source, "test.js").text;
  }

  void fill(const char* id, const std::string& text) {
    click(item(id));
    press("ctrl+a");
    text.empty() ? press("BackSpace") : type(text);
  }
  // Waits for a text that has these words in it, and answers the whole of it.
  std::string read(const std::string& words) {
    std::string found;
    const bool isThere = this->waitFor([&] {
      for (const std::string& text : this->texts())
        if (text.find(words) != text.npos) found = text;
      return !found.empty();
    });
    if (!isThere) at(words);  // gives up, and tells what is there
    return found;
  }
  void confirm(const std::string& words, const char* button = "OK") {
    read(words);
    click(button);
  }

  void giveIdentity(const std::string& name, const std::string& address) {
    window("Identity Setup");
    fill("Name", name);
    fill("Mail", address);
    click("Complete");
  }
  void logIn() {
    window("Log In");
    type(std::string(DAVServer::kUser) + "\t" + DAVServer::kPassword + "\n");
  }

  struct Mail {
    std::string link, attachmentName, attachment;
  };
  // Sends from the dialog of a mail. Without an address the one that is there stays.
  Mail send(const std::string& to = "") {
    const MailProgram program(R"(printf '%s\n' "$@" >arguments; cp "$3" file; touch done)");
    item("toet");
    if (!to.empty()) fill("toet", to);
    click("Send");
    confirm("The message has gone to your mail program.");
    const MailProgram::Call call = program.call();
    return {call.arguments.at(3), std::filesystem::path(call.arguments.at(2)).filename(), call.attachment};
  }

  // The pop-up is closed again: it would cover the page.
  void addNote(double x, double y, const std::string& text) {
    click(at(5, 750));
    press("s");
    click(at(x, y));
    typeAndClose(text);
  }
  void replyTo(double x, double y, const std::string& text) {
    this->rightClick(at(x, y).movedBy(6, 6));
    choose({"Reply"});
    typeAndClose(text);
    choose({"Comments", "Hide Comments List"});
  }
  void typeAndClose(const std::string& text) {
    type(text);
    click(at(5, 750));
    console("this.getAnnots().forEach(function (a) { if (a.popupOpen) a.popupOpen = false })");
    this->settle();
  }

  // Answers the comments in the saved file: "text", and "text < text of its parent" for a reply.
  Texts savedComments() {
    Texts all;
    for (QPDFObjectHandle note : this->saved(0, "/Text")) {
      const auto textOf = [](QPDFObjectHandle one) { return one.getKey("/Contents").getUTF8Value(); };
      all.insert(textOf(note) + (note.hasKey("/IRT") ? " < " + textOf(note.getKey("/IRT")) : ""));
    }
    return all;
  }
};

class Reviewers : public Reviewing<Cast> {
 protected:
  void openPlan() {
    std::filesystem::copy_file(MARQEL_SAMPLES "/welcome.pdf", home() / "Plan.pdf");
    openFile(home() / "Plan.pdf");
  }

  // Up to the place of the comments.
  void startSharedReview(const std::string& place) {
    choose({"Comments", "Start a Shared Review..."});
    giveIdentity("Ann Archer", "ann@example.org");
    window("Start a Shared Review");
    type(place);
  }

  void post(const Mail& mail) {
    note("link", mail.link);
    note("attachment name", mail.attachmentName);
    note("attachment", mail.attachment);
  }
  // The last mail's attachment, saved in a new folder.
  void openAttachment(const std::string& folder = "Mail") {
    std::filesystem::create_directory(home() / folder);
    const std::string file = home() / folder / noted("attachment name");
    viewer::writeWholeFile(file, noted("attachment"));
    openFile(file);
  }

  std::optional<DAVServer> server_;  // off stage
};

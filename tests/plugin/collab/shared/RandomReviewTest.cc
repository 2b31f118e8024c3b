// Three people with two computers each, and two files of the review on each, review a document over a shared folder, in
// random order. They and somebody who takes no part have commented on it before. In the end all have the same comments:
// what each author has last published. Then somebody tidies up the folder, and still nobody misses any.
//
//   MARQEL_REVIEW=7:500 ...   another seed, and that many sittings
#include <array>
#include <qpdf/QPDF.hh>
#include <random>
#include <regex>

#include "host/pdf/documents/UndoHistory.h"
#include "tests/support/WithPlugin.h"
#include "tests/support/sync/Reviewer.h"

namespace {

// For each name the text, or nothing for a comment that was deleted.
using Edits = std::map<std::string, std::optional<std::string>>;

void carryOut(const Edits& edits, Edits& comments) {
  for (const auto& [name, text] : edits) {
    comments[name] = text;
    if (!text) comments.erase(name);
  }
}

class RandomReview {
 public:
  explicit RandomReview(unsigned seed) : random_(seed) {
    std::filesystem::create_directories(folder_);
    std::string notes;
    for (const std::string person : {"ida", "Bo", "Cy", "Dee"})
      for (int note = 0; note < 3; note++) {
        const std::string name = person + std::to_string(++names_);
        published_[name] = newText();
        notes += "<< /Subtype /Text /Rect [9 9 29 29] /M (D:20200101000000Z) /T (" + person + ") /NM (" + name +
                 ") /Contents (" + *published_[name] + ") >>";
      }
    const std::string document = Reviewer::emptyPages(2, notes);
    for (const char* name : {"ida", "Bo", "Cy"})
      for (int computer = 0; computer < 2; computer++)
        desks_.push_back({name, std::make_unique<Reviewer>(name, "file://" + folder_.string() + "/", document)});
    for (Desk& desk : desks_) {
      desk.files = {desk.reviewer->file(), desk.reviewer->home().path() / "Copy.pdf"};
      std::filesystem::copy_file(desk.files[0], desk.files[1]);
    }
    const Reviewer& ida = *desks_.front().reviewer;  // who begins the review
    desks_.front().reviewer->sitDown();
    waitFor(ida, [&] { return std::filesystem::exists(folder_ / "ida.at.example.org.xml"); });
  }

  void sit() {
    const int at = pick(desks_.size());
    Desk& desk = desks_[at];
    sitDown(desk, pick(2));
    const auto isDraftElsewhere = [&](const std::string& name) {  // two drafts of one comment have no right answer
      return std::ranges::any_of(
                 desks_,
                 [&](const Desk& other) { return other.drafts[0].contains(name) || other.drafts[1].contains(name); }) &&
             !desk.here().contains(name);
    };
    const bool hasReceived = pick(4) > 0;
    log_ += "\n" + desk.name + std::to_string(at % 2) + "ab"[desk.file] + (hasReceived ? "" : " unseeing");
    if (hasReceived) expectAll(desk);
    if (testing::Test::HasFailure()) return;

    Edits comments = published_;
    carryOut(desk.here(), comments);
    Edits edits;
    std::string last;
    for (const auto& [name, text] : comments) {
      const CPDAnnot* const comment = desk.reviewer->comment(name);  // none may be there before it is received
      const bool isOwn = comment && gCHVCollabMgr->ownAnnot(desk.reviewer->shown(), comment);
      EXPECT_EQ(isOwn, comment && name.starts_with(desk.name)) << name << log_;
    }
    for (int count = 1 + pick(3); count > 0; count--) {
      std::string own, others;
      for (const auto& [name, text] : comments) {
        if (!name.starts_with(desk.name)) others = name;
        if (name.starts_with(desk.name) && !isDraftElsewhere(name) && (own.empty() || pick(2))) own = name;
      }
      const int act = hasReceived ? pick(4) : 0;
      last.clear();
      if (act == 1 && !own.empty()) {
        log_ += " delete " + own;
        desk.reviewer->comment(own)->destroy(true);
        edits[own] = std::nullopt;
      } else if (act == 2 && !own.empty()) {
        edits[own] = newText();
        log_ += " change " + own + " " + *edits[own];
        desk.reviewer->comment(own)->setParam(contents_K, *edits[own], kUserEdit);
        last = own;
      } else {
        const std::string name = desk.name + std::to_string(++names_);
        edits[name] = newText();
        log_ += " add " + name + " " + *edits[name];
        CPDAnnot* const note = desk.reviewer->addNote(name, *edits[name]);
        if (act == 3 && !others.empty()) note->setParam(inReplyTo_K, others, kUserEdit);
      }
      carryOut(edits, comments);
    }
    rise(desk, edits, last);
  }

  void end() {
    for (Desk& desk : desks_)
      for (const int file : {0, 1}) {
        sitDown(desk, file);
        expectAll(desk);
        publish(desk, {});
        desk.reviewer->leave();
      }
    expectSameForAll("at last");
    tidyUp();
    expectSameForAll("after tidying up");
  }

 private:
  struct Desk {
    std::string name;
    std::unique_ptr<Reviewer> reviewer;
    std::array<std::string, 2> files = {};
    std::array<Edits, 2> drafts = {};  // saved in each file, and not published
    int file = 0;

    Edits& here() { return drafts[file]; }
    const Edits& here() const { return drafts[file]; }
  };

  int pick(std::size_t count) { return int(random_() % count); }
  std::string newText() { return "t" + std::to_string(++texts_); }

  static void sitDown(Desk& desk, int file) {
    desk.file = file;
    desk.reviewer->useFile(desk.files[file]);
    desk.reviewer->sitDown();
  }

  void expectSameForAll(const std::string& when) {
    for (const int file : {0, 1})
      for (Desk& desk : desks_) {
        if (testing::Test::HasFailure()) return;
        log_ += "\n" + when + " " + desk.name + "ab"[file];
        sitDown(desk, file);
        expectAll(desk);
        EXPECT_FALSE(desk.reviewer->store().hasSomethingToPublish()) << log_;
        for (const auto& [name, text] : published_) {
          const std::string author = desk.reviewer->comment(name)->getParam(author_K).toEStr().utf8();
          EXPECT_TRUE(name.starts_with("Dee") ? author == "Dee" : author.ends_with("@example.org)")) << author << log_;
          EXPECT_TRUE(name.starts_with(author.substr(0, author.find(' ')))) << name << " by " << author << log_;
        }
        desk.reviewer->leave();
      }
  }

  // Somebody has deleted the initiator's feed, or all: whoever wrote one publishes its comments again.
  void tidyUp() {
    const std::size_t count = pick(2) ? desks_.size() : 1;
    for (std::size_t at = 0; at < count; at += 2) std::filesystem::remove(feedOf(desks_[at]));
    log_ += "\ntidied up " + std::to_string(count);
    for (std::size_t at = 0; at < desks_.size() && !testing::Test::HasFailure(); at += 2) {
      sitDown(desks_[at], 0);
      expectComments(desks_[at]);
      if (desks_[at].reviewer->store().hasSomethingToPublish()) publish(desks_[at], {});
      desks_[at].reviewer->leave();
    }
  }
  std::filesystem::path feedOf(const Desk& desk) const {
    std::string name = desk.name;
    std::ranges::transform(name, name.begin(), [](char c) { return char(std::tolower(c)); });
    return folder_ / (name + ".at.example.org.xml");
  }

  void expectAll(const Desk& desk) {
    expectComments(desk);
    EXPECT_EQ(desk.reviewer->store().countPendingToPublishComments(), int(desk.here().size())) << log_;
  }
  void expectComments(const Desk& desk) {
    Edits comments = published_;
    carryOut(desk.here(), comments);
    std::vector<std::string> expected;
    for (const auto& [name, text] : comments) expected.push_back(name + ": " + *text);
    std::ranges::sort(expected);
    const Reviewer& reviewer = *desk.reviewer;
    reviewer.receive();
    const auto hasAll = [&] {
      if (reviewer.store().getWaitingChanges().total() > 0)
        gCHVCollabMgr->syncSharedReview(reviewer.shown(), true, false);
      return reviewer.comments() == expected;
    };
    waitFor(reviewer, hasAll);
    EXPECT_EQ(reviewer.comments(), expected) << log_;
  }
  // The folder's list may be read before the feeds in it.
  static void waitFor(const Reviewer& reviewer, const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    reviewer.wait([&] { return condition() || std::chrono::steady_clock::now() > deadline; });
  }

  void publish(Desk& desk, const Edits& edits) {
    log_ += " publish";
    EXPECT_TRUE(desk.reviewer->publish()) << log_;
    carryOut(desk.here(), published_);
    carryOut(edits, published_);
    desk.here().clear();
  }

  // Whoever takes in what they have written on a third computer, and then presses Undo and Redo, keeps it.
  void changeElsewhere(Desk& desk, const std::string& name) {
    const std::string text = newText();
    log_ += " change elsewhere " + name + " " + text;
    std::string feed = viewer::readWholeFile(feedOf(desk));
    const std::size_t begin = feed.find("0-" + name + "<"), end = feed.find("</item>", begin);
    ASSERT_LT(end, feed.size()) << log_;
    std::string item = feed.substr(begin, end - begin);
    item = std::regex_replace(item, std::regex("\\b" + *published_[name] + "\\b"), text);
    item = std::regex_replace(item, std::regex(" date=\"D:...."), " date=\"D:" + std::to_string(2100 + texts_));
    viewer::writeWholeFile(feedOf(desk), feed.replace(begin, end - begin, item));
    published_[name] = text;
    expectAll(desk);
    viewer::UndoHistory& history = viewer::UndoHistory::of(desk.reviewer->shown());
    history.undo();
    history.redo();
    expectAll(desk);
  }

  void rise(Desk& desk, const Edits& edits, const std::string& last) {
    const int way = pick(5);
    if (way < 3) publish(desk, edits);
    if (way < 3 && !last.empty() && pick(2)) changeElsewhere(desk, last);
    if (way == 1) desk.reviewer->addNote("regretted");
    const bool saves = way == 0 || way == 3;
    log_ += saves ? " save" : " forget";
    if (way == 3)
      for (const auto& [name, text] : edits) {
        const bool wasNeverPublished = !text && !published_.contains(name);
        if (wasNeverPublished) {
          desk.here().erase(name);
        } else {
          desk.here()[name] = text;
        }
      }
    if (pick(5) == 0) endSynchronizer(SIGKILL);
    const std::vector<std::string> shown = desk.reviewer->comments();
    desk.reviewer->leave(saves);
    if (saves) {
      EXPECT_EQ(commentsIn(desk.files[desk.file]), shown) << log_;
    }
  }

  // As another program finds them in the file.
  static std::vector<std::string> commentsIn(const std::string& path) {
    QPDF file;
    file.processFile(path.c_str());
    std::vector<std::string> all;
    for (QPDFObjectHandle page : file.getAllPages())
      for (QPDFObjectHandle comment : page.getKey("/Annots").wrapInArray().getArrayAsVector())
        if (!comment.getKey("/Subtype").isNameAndEquals("/Popup"))
          all.push_back(comment.getKey("/NM").getUTF8Value() + ": " + comment.getKey("/Contents").getUTF8Value());
    std::ranges::sort(all);
    return all;
  }

  std::mt19937 random_;
  const SynchronizerHome place_{"shared"};
  const std::filesystem::path folder_ = place_.path() / "review";
  std::vector<Desk> desks_;  // the two of a person beside each other
  Edits published_;
  int names_ = 0, texts_ = 0;
  std::string log_;
};

TEST_F(WithPlugin, aRandomReviewEndsWithTheSameCommentsForAll) { playRandomReview<RandomReview>(25); }

}  // namespace

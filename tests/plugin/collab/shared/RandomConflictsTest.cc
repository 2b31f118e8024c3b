// A person changes the same comments on two computers, in two files on each, without looking what they have written
// elsewhere; a colleague does so on one. Clocks go wrong, files are moved, copied and imported, the folder is away,
// Synchronizers are killed. Somebody who takes no part writes into everybody's comments with another program, and mails
// the files back. In the end all have the same comments, and each text is in one of them, unless its author has
// replaced or deleted it with that text before their eyes. What the outsider has written says so.
//
//   MARQEL_REVIEW=7:50 ...   another seed, and that many sittings
#include <random>

#include "host/pdf/documents/UndoHistory.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CommentWords.h"
#include "tests/plugin/collab/shared/AnotherProgram.h"
#include "tests/support/WithPlugin.h"
#include "tests/support/sync/Reviewer.h"

namespace {

class RandomConflicts {
 public:
  explicit RandomConflicts(unsigned seed) : random_(seed) {
    std::filesystem::create_directories(folder_);
    for (const auto& [name, clockError] : {std::pair{"Ann", 0}, {"Ann", -3600}, {"Bo", 600}}) {
      auto reviewer = std::make_unique<Reviewer>(name, "file://" + folder_.string() + "/");
      const std::string file = reviewer->file(), copy = reviewer->home().path() / "Copy.pdf";
      std::filesystem::copy_file(file, copy);
      desks_.push_back({std::move(reviewer), {file, copy}, clockError});
    }
  }

  void sit() {
    const int at = pick(desks_.size());
    Desk& desk = desks_[at];
    const int which = pick(desk.files.size());
    log_ += "\n" + desk.reviewer->author().substr(0, 3) + std::to_string(at) + char('a' + which);
    arrangeFiles(desk, which);
    const std::string file = desk.files[which];
    const bool isAway = pick(5) == 0;
    if (isAway) {
      log_ += " away";
      std::filesystem::rename(folder_, away_);
    }
    sitDown(desk, file);
    const Reviewer& reviewer = *desk.reviewer;
    const auto mayReceive = [&] {
      if (isAway || pick(2)) return;
      log_ += " receive";
      reviewer.receive();
    };
    mayReceive();
    std::vector<Edit> edits;
    for (int count = 1 + pick(3); count > 0; count--) edits.push_back(edit(desk));
    mayReceive();
    undoAndRedo(reviewer);
    importAnother(reviewer, file);
    const bool publishes = pick(5) < 3, saves = isAway || pick(3) > 0;
    if (publishes) {
      EXPECT_NE(reviewer.publish(), isAway) << log_;
      mayReceive();
      undoAndRedo(reviewer);
    }
    log_ += std::string(publishes ? " publish" : "") + (saves ? " save" : " forget");
    if (publishes || saves)
      for (const Edit& edit : edits) {
        replaced_.insert(edit.seen);
        written_.insert(edit.written);
      }
    if (pick(5) == 0) endSynchronizer(SIGKILL);
    desk.reviewer->leave(saves);
    if (isAway) std::filesystem::rename(away_, folder_);
  }

  void end() {
    constexpr int kRounds = 3;  // what the last one publishes, the first ones have to receive
    std::vector<std::string> all;
    for (int round = 1; round <= kRounds; round++)
      for (Desk& desk : desks_)
        for (const std::string& file : desk.files) {
          sitDown(desk, file);
          const Reviewer& reviewer = *desk.reviewer;
          reviewer.receive();
          if (reviewer.store().hasSomethingToPublish()) {
            EXPECT_TRUE(reviewer.publish()) << log_;
          }
          if (all.empty() && round == kRounds) all = reviewer.comments();
          if (round == kRounds) {
            EXPECT_EQ(reviewer.comments(), all) << file << log_;
            expectNobodySpeaksForTheOutsider(reviewer);
          }
          desk.reviewer->leave();
        }
    for (const std::string& text : written_)
      EXPECT_TRUE(replaced_.contains(text) ||
                  std::ranges::any_of(all, [&](const std::string& comment) { return comment.ends_with(": " + text); }))
          << text << " is lost" << log_ << "\n"
          << testing::PrintToString(all);
  }

 private:
  struct Desk {
    std::unique_ptr<Reviewer> reviewer;
    std::vector<std::string> files;
    int clockError;  // in seconds
  };
  struct Edit {
    std::string seen, written;  // nothing for a comment that was not there before, or is not there afterwards
  };

  void expectNobodySpeaksForTheOutsider(const Reviewer& reviewer) const {
    for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(reviewer.document())) {
      const std::string text = comment->getParam(contents_K).toEStr().utf8();
      if (!text.starts_with("outside")) continue;
      EXPECT_TRUE(IsSubjectOfStranger(comment->getParams({subject_K}))) << text << log_;
    }
  }

  // From any file of the review, which others may have mailed.
  void importAnother(const Reviewer& reviewer, const std::string& file) {
    if (pick(3) > 0) return;
    const Desk& other = desks_[std::size_t(pick(desks_.size()))];
    const std::string& source = other.files[std::size_t(pick(other.files.size()))];
    if (source == file) return;
    const std::string copy = reviewer.home().path() / "import.pdf";
    std::filesystem::copy_file(source, copy, std::filesystem::copy_options::overwrite_existing);
    log_ += " import from " + other.reviewer->author().substr(0, 3) + std::to_string(&other - desks_.data()) +
            char('a' + (&source - other.files.data()));
    CPDDoc document;
    document.open(CHSPathName::fromPlatformPath(copy), false);
    PDModel::importAnnotationsFromDocument(reviewer.document(), document, nullptr, nullptr, nullptr, nullptr, nullptr);
    document.close();
    undoAndRedo(reviewer);
    if (pick(3) == 0 && viewer::UndoHistory::of(reviewer.shown()).undoTitle().find("Import") != std::string::npos) {
      log_ += " undo";
      viewer::UndoHistory::of(reviewer.shown()).undo();
    }
  }

  // What a person does in a file manager, before they open the file.
  void arrangeFiles(Desk& desk, int which) {
    const int act = pick(10);
    const std::string file = desk.files[which],
                      place = desk.reviewer->home().path() / (std::to_string(++count_) + ".pdf");
    if (act < 3) {
      log_ += " moved";
      std::filesystem::rename(file, place);
      desk.files[which] = place;
      if (act == 0) {
        log_ += ", the other file to its place";
        std::filesystem::rename(std::exchange(desk.files[which == 0], file), file);
      }
    } else if (act == 3) {
      log_ += " copied";
      std::filesystem::copy_file(file, place);
      desk.files.push_back(place);
      if (pick(2)) writeWithAnotherProgram(place);
    } else if (act == 4) {
      const Desk& other = desks_[std::size_t(pick(desks_.size()))];
      log_ += " mailed by " + other.reviewer->author().substr(0, 3);
      std::filesystem::copy_file(other.files[std::size_t(pick(other.files.size()))], place);
      AnotherProgram(place).save();  // what one computer remembers of the file, the other must not know
      desk.files.push_back(place);
    }
  }

  void writeWithAnotherProgram(const std::string& file) {
    AnotherProgram program(file);
    const std::vector<std::string> comments = program.comments();
    if (comments.empty()) return;
    const std::string& comment = comments[std::size_t(pick(comments.size()))];
    const std::string text = "outside " + std::to_string(++count_) + ".";
    const auto date = miTimeRecToString(miTimeGetTime(start_ + 3 * count_), HSTimeForm::pdfDateWithZone);
    log_ += " with " + text + " in " + comment;
    program.write(comment, text, pick(2) ? date : "").save();
    written_.insert(text);
  }

  int pick(std::size_t count) { return int(random_() % count); }

  static void sitDown(Desk& desk, const std::string& file) {
    desk.reviewer->useFile(file);
    desk.reviewer->sitDown();
  }

  static std::vector<CPDAnnot*> ownComments(const Reviewer& reviewer) {
    gCPDAnnotFactory->internPDDoc(reviewer.document());
    std::vector<CPDAnnot*> own = gCPDAnnotFactory->getAnnotVector(reviewer.document());
    std::erase_if(own, [&](const CPDAnnot* comment) { return !gCHVCollabMgr->ownAnnot(reviewer.shown(), comment); });
    return own;
  }

  Edit edit(const Desk& desk) {
    const std::vector<CPDAnnot*> own = ownComments(*desk.reviewer);
    const std::string id = std::to_string(++count_), text = "text " + id + ".";  // which no other one contains
    const CAgg now(miTimeGetTime(start_ + 3 * count_ + desk.clockError));
    const int act = pick(8);
    if (own.size() < 3 || act == 0) {
      log_ += " add " + id;
      desk.reviewer->addNote(id, text)->setParam(modDate_K, now, kNoTrace);
      return {"", text};
    }
    CPDAnnot& comment = *own[std::size_t(pick(own.size()))];
    const std::string seen = comment.getParam(contents_K).toEStr().utf8();
    log_ += (act == 1 ? " delete " : act == 2 ? " move " : " change to " + id + " ") + seen;
    if (act == 1) {
      comment.destroy(true);
      return {seen, ""};
    }
    if (act == 2) {
      comment.setParams(CAgg::HSAtomMap{{point_K, CAgg::Vector{20 + pick(400), 700}}, {modDate_K, now}}, kUserEdit);
      return {};
    }
    comment.setParams(CAgg::HSAtomMap{{contents_K, text}, {modDate_K, now}}, kUserEdit);
    return {seen, text};
  }

  void undoAndRedo(const Reviewer& reviewer) {
    viewer::UndoHistory& history = viewer::UndoHistory::of(reviewer.shown());
    int undone = 0;
    for (int steps = pick(4); steps > 0 && history.undo(); steps--) undone++;
    if (undone > 0) log_ += " undo and redo " + std::to_string(undone);
    for (; undone > 0; undone--) history.redo();
  }

  std::mt19937 random_;
  const SynchronizerHome place_{"shared"};
  const std::filesystem::path folder_ = place_.path() / "review", away_ = place_.path() / "away";
  const std::time_t start_ = std::time(nullptr) - 1000;  // each edit has a date of its own, and none lies ahead
  std::vector<Desk> desks_;
  std::set<std::string> written_ = {}, replaced_ = {""};
  int count_ = 0;
  std::string log_;
};

TEST_F(WithPlugin, noTextIsLostInARandomReviewThatIsFullOfConflicts) { playRandomReview<RandomConflicts>(12); }

}  // namespace

// People who take part in the review of a document at a web address, and what may happen to them. Each has a viewer of
// their own: ann on two computers, and bo. They write, send and receive, go offline with a copy and come back, import
// older copies; the place for comments is a folder or a WebDAV server, and is away now and then; an earlier version of
// the program has written some files; clocks are wrong.
//
// Each text is written once, so this knows who wrote it, and whether its writer has replaced or deleted it with the
// text before their eyes. The program is not told. In the end all copies come back online, and everybody sends and
// receives, until nothing changes. Then `end` answers what does not hold:
//
//   lost      a text that was sent, or saved in an offline copy, and that nobody has replaced or deleted
//   back      a text that was replaced or deleted, and stands somewhere again
//   place     a comment stands where it stood before somebody has moved it
//   thread    a reply has lost its comment
//   name      words under the name of somebody who has not written them
//   differs   two viewers show different comments
//   restless  sending and receiving never come to an end
//   twice     one text in two comments
//   message   the person was told that comments have been imported or sent, and it is not true
//   broken    a viewer has raised, crashed or hung
#pragma once

#include <ctime>
#include <deque>
#include <map>
#include <memory>
#include <set>

#include "tests/support/Chance.h"
#include "tests/support/DAVServer.h"
#include "tests/support/RandomStory.h"
#include "tests/support/sync/DistantReviewer.h"
#include "tests/support/sync/SeenComments.h"

class RandomWebReview : Chance {
 public:
  // What all reviews have in common: to start it takes long.
  struct Stage {
    Stage();
    void setAway(bool isAway) const;
    DAVServer server;
    std::map<std::pair<std::string, int>, std::unique_ptr<DistantReviewer>> viewers;
    int reviews = 0;
  };

  RandomWebReview(unsigned number, Stage& stage);
  void step(unsigned seed);
  random_story::Outcome end();

 private:
  using Comment = SeenComment;
  using Comments = SeenComments;
  enum class How { kEdit, kImport };
  struct Change {
    How how;
    int exposures;  // of the document, before it
  };
  // One document at a time is open there: the one at the address, or the copy.
  struct Computer {
    std::string person;
    int number;
    enum { kClosed, kOnline, kOffline } state = kClosed;
    Comments comments = {}, copy = {};  // of the open document, and of the copy as it was saved last
    bool hasCopy = false;
    std::vector<Change> done = {}, undone = {};
    std::vector<std::pair<bool, std::string>> log = {};  // texts that live or are gone here, once others can see it
    std::set<std::string> known = {};                    // texts that the document had when others could see it last
    int exposures = 0;
    std::vector<std::string> messages = {};  // of the last step

    std::string label() const { return person + std::to_string(number); }
    std::string copyPath() const { return label() + ".pdf"; }
  };
  struct OldCopy {
    std::string path, label, person;
  };

  std::string newText(const std::string& writer);
  void tell(const std::string& what) { story_.push_back({what}); }
  // Places count as texts, too: "c1@100,682".
  static std::set<std::string> textsOf(const Comments& comments);
  std::string sentBy(const std::string& person) const;  // their files at the place for comments

  // The document at the address and the copy are two: what is brought back in one may be replaced in the other.
  int placeOf(const Computer& computer) const {
    return 2 * int(&computer - &computers_.front()) + (computer.state == Computer::kOffline);
  }
  DistantReviewer& viewerOf(const Computer& computer);
  bool act(Computer& computer, DistantReviewer::Act what, const DistantReviewer::Texts& given = {});
  bool actPerhapsAway(Computer& computer, DistantReviewer::Act what, const DistantReviewer::Texts& given = {});
  void separateDates();
  void didOpen(Computer& computer);
  void expose(Computer& computer);

  void openOnline(Computer& computer);
  void openCopy(Computer& computer);
  void goOffline(Computer& computer);
  void goOnline(Computer& computer);
  void edit(Computer& computer);
  void undo(Computer& computer, bool redoes);
  void exchange(Computer& computer, bool sends, bool receives);
  void importCopy(Computer& computer);
  void save(Computer& computer);
  void close(Computer& computer, bool saves);
  void dropMarks();
  void checkImport(Computer& computer);
  void checkSending(Computer& computer);

  bool settle();
  void compare();

  Stage& stage_;
  bool isOnServer_, placeIsAway_, hasImports_, hasEarlierVersion_;
  unsigned clocks_;
  const SynchronizerHome home_{"web"};  // for the copies
  std::string address_;
  std::filesystem::path place_;  // of the comments
  std::time_t now_ = 1'600'000'000, lastFileDate_ = now_;
  std::map<std::string, std::filesystem::file_time_type> fileDates_;
  std::deque<Computer> computers_;
  std::vector<OldCopy> oldCopies_;
  std::map<std::string, std::string> writers_;        // of all texts
  std::map<std::string, std::map<int, bool>> alive_;  // texts that others could see, and where they are gone
  std::set<std::string> excused_;                     // nobody can tell what an undone import has meant for them
  std::set<std::string> imported_;                    // before they were sent: to delete them leaves no trace
  // They were sent and stood in the copy at the same time: a note may keep them that the copy does not know.
  std::set<std::string> parted_;
  std::vector<random_story::Fault> faults_;
  std::vector<random_story::Event> story_;
  std::map<std::string, std::string> answered_;  // by each reply
  std::set<std::string> rewritten_;              // comments whose words somebody has changed, or deleted
  int nameCount_ = 0, moveCount_ = 0;
};

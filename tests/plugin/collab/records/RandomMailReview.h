// People who take part in a review by mail, and what may happen to their files. ida has begun it; ann reviews on two
// computers, and bo on one. Each has one file of the review, and mails copies of it: ida invites the others again and
// again, and they send their comments back. All may write into comments by others. Mail may go by way of dan, whose
// other program does so, too. It is opened and merged in any order, also twice, and comments are imported from any of
// it. Clocks are wrong.
//
// Each text is written once, so this knows who wrote it, and who has replaced or deleted it. The program is not told.
// What does not hold is a fault at once, and ends the story:
//
//   lost      a text that a document had, or that came with a mail, and that nobody has replaced or deleted
//   back      a text that was replaced or deleted, and has come back with a mail
//   twice     one text in two comments
//   name      words under the name of somebody who has not written them
//   subject   a note says that nobody knows who has written its words, though its author just has
//   review    what somebody else has written into ida's comment passes for hers, though a mail has her words
//   look      an older place or colour took that of a later one
//   undo      Undo or Redo has left something else than there was
//   changed   saving, sending or opening has changed a comment, or merging the same mail again
//   broken    a viewer has raised, crashed or hung
#pragma once

#include <ctime>
#include <deque>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "tests/support/Chance.h"
#include "tests/support/RandomStory.h"
#include "tests/support/sync/DistantReviewer.h"

class RandomMailReview : Chance {
 public:
  struct Options {
    bool hasOutsider = false, hasImports = false, hasEditors = false, areClocksWrong = false;
    std::string text() const;
  };
  // Of each computer. To start one takes long, so the next review has the same.
  using Viewers = std::map<std::pair<std::string, int>, std::unique_ptr<DistantReviewer>>;

  RandomMailReview(const Options& options, Viewers& viewers);
  void step(unsigned seed);
  void end();
  const std::vector<random_story::Fault>& faults() const { return faults_; }
  const std::vector<random_story::Event>& story() const { return story_; }

 private:
  struct Comment {
    std::string author, text, subject, place, color, answers;
    std::time_t changed;
    std::string look() const { return place + " " + color; }
    bool shows(const Comment& other) const {
      return author == other.author && text == other.text && look() == other.look() && answers == other.answers;
    }
  };
  using Comments = std::map<std::string, Comment>;
  using Texts = std::set<std::string>;
  struct Change {
    Comments before, after;
    bool hasComeIn;  // with a mail
  };
  using Places = std::set<std::pair<std::string, std::string>>;  // names of comments, each with a text
  struct Content {
    Comments comments;
    Texts had, gone;  // all texts that it has ever had, and those that this person has replaced or deleted
    Places givenUp;   // likewise by anybody who may, as far as mails have told
  };
  struct File : Content {
    std::string person, path;
    int computer;
    bool isOpen = false;
    Content saved = {};
    std::vector<Change> done = {}, undone = {};
  };
  struct Mail {
    std::string path, label;
    Comments comments;
    Places givenUp;
  };
  struct Former {
    std::string text, author;  // of the comment
  };
  using Act = DistantReviewer::Act;

  std::string newText(const std::string& writer);
  std::string newName() { return "c" + std::to_string(++nameCount_); }
  void tell(const std::string& what) { story_.push_back({what}); }
  void blame(const std::string& kind, const std::string& what) { faults_.push_back({kind, what}); }
  static std::string label(const File& file);
  static Texts textsOf(const Comments& comments);
  static std::string whatDiffers(const Comments& one, const Comments& other);

  // What people do
  bool act(File& file, Act what, const DistantReviewer::Texts& given = {});
  void actOnly(File& file, Act what, const DistantReviewer::Texts& given = {});  // and no comment changes
  void open(File& file);
  void close(File& file, bool saves);
  void save(File& file);
  void expose(File& file);
  void edit(File& file);
  static void giveUp(File& file, const std::string& name, const std::string& text);
  void undo(File& file, bool redoes);
  Mail& send(File& file);
  void takeIn(File& file, Mail mail, Act how);
  void writeAsOutsider(Mail& mail);

  // What must hold
  bool isSigned(const std::string& text) const;
  bool isReplaced(const std::string& text, const Texts& others) const;
  static bool isGivenUp(std::string name, const std::string& text, const Places& places);
  const Comment* whoLooksLater(const std::string& name, const Comment& one, const Comment& other) const;
  void judge(const File& file, const Comments& before, const Mail& mail);
  void judgeNames(const File& file);

  const Options options_;
  const SynchronizerHome place_{"mail"};
  std::time_t now_ = 1'600'000'000;
  Viewers& viewers_;
  std::deque<File> files_;  // ida's first
  std::deque<Mail> invitations_, answers_;
  std::map<std::string, std::string> writers_;  // of all texts
  std::map<std::string, Former> grownFrom_;     // which text each has replaced
  std::set<std::string> undone_;  // texts that Undo or Redo has taken away or brought, or an import by hand
  std::map<std::string, std::string> movedFrom_;  // names and looks, and what each has replaced
  std::set<std::string> hasComeBack_;             // comments that Undo has moved, or an import by hand
  std::set<std::string> mended_;                  // texts in comments of others
  std::set<std::string> untold_;                  // texts whose marks do not tell who has written them
  std::vector<random_story::Fault> faults_;
  std::vector<random_story::Event> story_;
  int nameCount_ = 0, mailCount_ = 0, moveCount_ = 0;
};

// People who take part in a shared review, and what may happen to them. Each has a viewer of their own, and up to three
// work at the same time: two reviewers, one of them on two computers, and who has begun the review, perhaps as its
// administrator. Files are saved or forgotten, moved, copied and mailed; somebody who takes no part writes into them
// with another program; clocks are wrong, the folder is away, feeds vanish, Synchronizers are killed.
//
// Each text is written once, so this knows who wrote it, and whether somebody who may has replaced or deleted it with
// the text before their eyes. The program is not told. In the end everybody opens all files, publishes and receives,
// until nothing changes. Then `end` answers what does not hold:
//
//   lost      a text that others could see, and that nobody who may has replaced or deleted
//   back      a text that was replaced or deleted, and stands somewhere again
//   name      words under the name of somebody who has not written them
//   differs   two files of the review have different comments
//   restless  publishing and receiving never come to an end
//   twice     one text in two comments
//   unasked   a feed has words that its writer has neither written nor adopted
//   undo      what was undone before others could see it has left something to publish
//   broken    a viewer has raised, crashed or hung
#pragma once

#include <ctime>
#include <deque>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "tests/support/Chance.h"
#include "tests/support/RandomStory.h"
#include "tests/support/sync/DistantReviewer.h"
#include "tests/support/sync/SeenComments.h"

class RandomReview : Chance {
 public:
  struct Options {
    bool feedsVanish = false, folderIsAway = false, hasAdministrator = false, isSentUnopened = false,
         synchronizersAreKilled = false;
    unsigned clocks = 0;  // which of them are wrong
    std::string text() const;
  };
  using Fault = random_story::Fault;
  using Event = random_story::Event;

  // Of each person's computers. To start one takes long, so the next review has the same.
  using Viewers = std::map<std::pair<std::string, int>, std::unique_ptr<DistantReviewer>>;

  RandomReview(const Options& options, Viewers& viewers);
  void step(unsigned seed);
  std::vector<Fault> end();
  const std::vector<Event>& story() const { return story_; }

 private:
  using Comment = SeenComment;
  using Comments = SeenComments;
  struct File {
    std::string path, person;
    int computer;
    Comments comments = {};
    std::set<std::string> returned = {};  // texts that were gone, and were published again, but not saved since
  };
  enum class How { kEdit, kAdoption, kImport };
  struct Change {
    int number;
    How how;
    int exposures;  // of the sitting, before it
    bool operator==(const Change& other) const { return number == other.number; }
  };
  struct Sitting {
    File* file;
    Comments comments = {};
    int pending = 0;
    std::vector<Change> done = {}, undone = {};
    std::vector<std::pair<bool, std::string>> log = {};  // texts that live or are gone here, once others can see it
    std::set<std::string> known = {};                    // texts that it had when others could see it last
    std::set<std::string> adopted = {};
    int exposures = 0;
    std::optional<std::pair<std::vector<Change>, int>> before = {};  // changes and drafts as others could see them last
    bool waitsForUpload = false;

    std::set<std::string> texts() const;
    void remember() { before = {done, pending}; }
  };

  // Small things
  std::string newText(const std::string& writer);
  std::string newName() { return "c" + std::to_string(++nameCount_); }
  void tell(const std::string& what) { story_.push_back({what}); }
  std::string label(const File& file) const;
  bool mayWrite(const Sitting& sitting, const Comment& comment) const;
  bool mayTakeAway(const Sitting& sitting, const std::string& name, const std::string& text) const;
  // Whether others have seen there that the text is gone, or has come back.
  std::optional<bool> fateIn(const File& file, const std::string& text) const;
  bool isAdopted(const std::string& name, const std::string& subject) const;
  std::string feeds() const;
  bool isElsewhere(const Sitting& sitting, const std::string& text) const;
  bool isOpen(const File& file) const;
  File& addFile(const std::string& from, const std::string& person, int computer, Comments comments);

  // What people do
  DistantReviewer& viewerFor(const File& file);
  bool act(Sitting& sitting, DistantReviewer::Act what, const DistantReviewer::Texts& given = {});
  bool actPerhapsAway(Sitting& sitting, DistantReviewer::Act what, const DistantReviewer::Texts& given = {});
  void didChange(Sitting& sitting, How how);
  Sitting* open(File* file = nullptr);
  void edit(Sitting& sitting);
  void undo(Sitting& sitting, bool redoes);
  void receive(Sitting& sitting);
  void importFile(Sitting& sitting);
  void publish(Sitting& sitting);
  void save(Sitting& sitting);
  void close(Sitting& sitting, bool saves);
  void expose(Sitting& sitting);

  // What happens to files
  void copyFile();
  void moveFile();
  void mailFile();
  std::string writeAsOutsider(File& file);
  void removeFeed();

  bool settle();
  void compare(std::vector<Fault>& faults) const;
  void findWordsPublishedUnasked(std::vector<Fault>& faults) const;

  Options options_;
  const SynchronizerHome place_{"shared"};
  const std::filesystem::path folder_ = place_.path() / "review", away_ = place_.path() / "away";
  const std::string source_ = "file://" + folder_.string() + "/";
  const std::time_t start_ = 1'600'000'000;
  std::time_t now_ = start_;
  Viewers& viewers_;
  std::set<DistantReviewer*> atWork_;
  std::deque<File> files_;
  std::list<Sitting> sittings_;
  std::map<std::string, std::string> writers_;                // of all texts
  std::map<std::string, std::string> makers_;                 // of comments
  std::map<std::string, std::map<const File*, bool>> alive_;  // texts that others could see, and where they are gone
  std::set<std::string> excused_;  // texts that may be gone or not: another may have adopted the comment first, for one
  std::set<std::string> untold_;   // texts by a program that has left no trace: they pass for their author's
  std::set<std::string> restored_;  // texts that an administrator has brought back, and now stands for
  std::set<std::string> adopted_;   // comments
  std::set<std::string> answers_;   // comments: like notes, they have no place of their own, also when theirs is gone
  std::string left_;                // feeds that have vanished
  std::vector<Fault> faults_;
  std::vector<Event> story_;
  int nameCount_ = 0, changeCount_ = 0;
};

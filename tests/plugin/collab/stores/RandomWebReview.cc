/*
 * Plays random stories of three computers, two of ann and one of bo, that share comments on one
 * document through a folder or a web server, and looks for words that get lost, come back or
 * differ. The functions ending in There run in a person's viewer; act sends them there and takes
 * back what is seen. Meanwhile the story keeps its own account of which words were replaced or
 * brought back where, fed by the log of each computer through expose. step draws one deed; end
 * lets all computers exchange until nothing changes, then compares them with that account.
 */
#include "tests/plugin/collab/stores/RandomWebReview.h"

#include <array>
#include <fstream>
#include <regex>

#include "host/core/IdleCalls.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Answerer.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/offline/ShowDiscussTDMDialog.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "resources/strings/collab-manager.h"
#include "tests/support/sync/CommentActs.h"

namespace fs = std::filesystem;

namespace {

constexpr std::time_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
// By how much a computer's clock is wrong. act chooses the entry from the computer and clocks_, so
// it stays the same during a story.
constexpr std::time_t kClockErrors[] = {0, -5 * kDay, kHour, 9 * kDay};
constexpr std::size_t kMostOldCopies = 4;

// --- In the viewer of a reviewer: see DistantReviewer ----------------------------------------------------------------

using Texts = DistantReviewer::Texts;

// Has to be one word: act splits what was told at blanks. exchangeThere adds it, and exchange
// looks for it.
constexpr const char* kSent = "sent";

// Presses what the person presses, and remembers what they were told.
struct Person : viewer::Answerer {
  std::optional<int> answerAlert(viewer::Alert& alert) override {
    // Only the warning about closing without sending gets this answer; any other alert gets 1.
    constexpr int kYes = 2;  // close without them
    messages.push_back(alert.message);
    return is(alert.message, IDS_CLOSE_WITHOUT_SENDING) ? kYes : 1;
  }
  std::optional<std::vector<std::string>> chooseFiles() override { return std::vector{file}; }
  static bool is(const std::string& message, StrIDS text) {
    // The first 40 characters decide, so a message still matches if something is filled in after
    // them.
    return message.substr(0, 40) == miGetZString(text).substr(0, 40);
  }
  std::vector<std::string> messages;
  std::string file;
} gPerson;

// Answers what the person sees.
Texts look(const Reviewer& person, bool isDone) {
  // Becomes the numbers of the two texts that matter to the story, each with a blank behind it, so
  // that exchangeThere can append a further word. They follow the order of this list, not that of
  // the alerts.
  std::string told;
  for (const StrIDS text : {IDS_OFFLINE_DID_IMPORT, IDS_CLOSE_WITHOUT_SENDING})
    for (const std::string& message : gPerson.messages)
      if (Person::is(message, text)) told += std::to_string(text) + " ";
  // Each act reports only what was told since the last look.
  gPerson.messages.clear();
  // act relies on these places: an empty first text means that the act has failed, and the second
  // is what was told.
  Texts seen{isDone ? "done" : "", told};
  if (!person.shown()) return seen;
  tellComments(person, seen);
  return seen;
}

using Acts = CommentActs<&look>;

// Takes the login name, the type of the store and its place, in this order. The settings are
// stored under the type before it becomes the default.
Texts sitDownThere(Reviewer& person, const Texts& given) {
  viewer::gAnswerer = &gPerson;
  HavrView::setIdentityText(kLoginName, CHSText(given[0]).get());
  const HSAtom type = Core::atomFromText(given[1].c_str());
  gCHVCollabMgr->setAnnotStoreSettings(type, given[2]);
  gCHVCollabMgr->setDefaultAnnotStore(type);
  return look(person, true);
}

// Returns when one document is open, and nothing more happens to it.
Texts lookAtNext(Reviewer& person, bool isOnline) {
  // A window alone is not enough online: the document must also be open for collaboration. A copy
  // must be outside the browser, so the online document that is still shown while somebody goes
  // offline does not pass for it.
  const auto isThere = [&] {
    const std::vector<HVDoc> all = viewer::shownDocuments();
    return all.size() == 1 && HavrView::isInBrowser(all[0]) == isOnline &&
           (!isOnline || gCHVCollabMgr->isOpenForCollab(all[0]));
  };
  // Idle work runs before each test of the condition, so that what was put off until then can
  // finish while this waits.
  if (!eventually([&] { return viewer::runIdleWork(), isThere(); }))
    throw std::runtime_error(isOnline ? "the review does not begin" : "the copy does not open");
  // The following acts concern this document, until closeThere takes it back.
  person.mean(viewer::activeDocument());
  return look(person, true);
}

Texts openOnlineThere(Reviewer& person, const Texts& given) {
  viewer::openForReview(given[0]);
  return lookAtNext(person, true);
}

Texts openCopyThere(Reviewer& person, const Texts& given) {
  viewer::openShown(given[0]);
  return lookAtNext(person, false);
}

Texts goOfflineThere(Reviewer& person, const Texts& given) {
  // Must be set before the command runs, because chooseFiles hands it out when the command asks
  // where to save.
  gPerson.file = given[0];
  CollabSaveAndWorkOffline(person.shown());
  return lookAtNext(person, false);
}

Texts goOnlineThere(Reviewer& person, const Texts&) {
  if (!ShowDiscussTDMDialog(person.shown())) throw std::runtime_error("the document does not open");
  return lookAtNext(person, true);
}

// Takes the name, the text and the name of the comment that is answered, which is empty for a new
// thread. The author is whoever the document takes the person for, not a name from the story.
Texts addThere(Reviewer& person, const Texts& given) {
  person.add(Text_K, given[0],
             CAgg::HSAtomMap{{point_K, CAgg::Vector{100, 700}},
                             {contents_K, given[1]},
                             {inReplyTo_K, given[2]},
                             {author_K, gCHVCollabMgr->getUserName(person.shown())}});
  return look(person, true);
}

Texts exchangeThere(Reviewer& person, const Texts& given) {
  // Asked before the exchange, since a document that had nothing to send is not dirty afterwards
  // either. Only one that was dirty and no longer is reports kSent; if the comments are away, it
  // stays dirty and the act counts as failed.
  const bool hasNews = gCHVCollabMgr->isDirty(person.shown());
  ExchangeComments(!given[0].empty(), !given[1].empty());
  Texts seen = look(person, !gCHVCollabMgr->isDirty(person.shown()));
  if (hasNews && !seen[0].empty()) seen[1] += kSent;
  return seen;
}

Texts saveThere(Reviewer& person, const Texts&) { return look(person, viewer::saveShown(person.shown())); }

Texts closeThere(Reviewer& person, const Texts&) {
  // Only an online document may hold unsent comments that the person is asked about; Person agrees
  // to close without them, so a refusal here is an error. A copy closes without the question.
  if (HavrView::isInBrowser(person.shown()) && !viewer::mayClose(person.shown()))
    throw std::runtime_error("it stays open");
  viewer::closeShown(person.shown());
  // With no document left, look returns just its two texts.
  person.mean({});
  return look(person, true);
}

// Expects the words as act has split them, where a message is the decimal number of its text.
bool isTold(const std::vector<std::string>& messages, StrIDS text) {
  return std::ranges::count(messages, std::to_string(text)) > 0;
}

}  // namespace

// --- The stage -------------------------------------------------------------------------------------------------------

// The server answers for the comments that they are away while a file says so.
RandomWebReview::Stage::Stage()
    : server(R"(
LoadModule rewrite_module /usr/lib/apache2/modules/mod_rewrite.so
<Location /comments>
  RewriteEngine On
  RewriteCond ${FOLDER}/files/away -f
  RewriteRule ^ - [R=503,L]
</Location>
)") {}

void RandomWebReview::Stage::setAway(bool isAway) const {
  // The server tests for the file at each request, so this works at once and without a restart.
  // Removing a file that is not there does no harm.
  isAway ? server.put("away", "") : void(fs::remove(server.file("away")));
}

RandomWebReview::RandomWebReview(unsigned number, Stage& stage) : stage_(stage) {
  // All options below are drawn from this one number, in this order. A draw that is added or moved
  // gives every number another story.
  random_.seed(number);
  isOnServer_ = happens(40);
  placeIsAway_ = happens(40);
  hasImports_ = happens(50);
  clocks_ = unsigned(pick(4));
  hasEarlierVersion_ = happens(20);
  // The stage outlives the story, and its server is shared, so each review gets folders of its
  // own.
  const std::string review = std::to_string(++stage.reviews);
  stage.server.put("documents/" + review + "/Plan.pdf", Reviewer::emptyPages(2, ""));
  address_ = stage.server.url("documents/" + review + "/Plan.pdf");
  stage.server.put("comments/" + review + "/.keep", "");  // makes the folder
  // Even with a server the place is the folder on its disk, so that sentBy, separateDates and
  // dropMarks can read and write the files directly.
  place_ = isOnServer_ ? stage.server.file("comments/" + review) : home_.path() / "comments";
  fs::create_directories(place_);
  // The order matters: step takes the third for bo, and compare measures the others against the
  // first.
  for (const auto& [person, computer] : {std::pair{"ann", 0}, {"ann", 1}, {"bo", 0}})
    computers_.push_back(Computer{person, computer});
  for (Computer& computer : computers_) {
    // The viewers are kept from story to story, so each has to start afresh here.
    viewerOf(computer).begin("a new computer");
    // act writes into the last entry of the story, so there must be one before the first tell.
    // These entries are dropped below, as sitting down is no part of the story.
    story_.push_back({});
    const std::string place = isOnServer_ ? stage.server.url("comments/" + review + "/") : place_.string() + "/";
    act(computer, sitDownThere, {computer.person, isOnServer_ ? "DAVFDF" : "FSFDF", place});
  }
  story_.clear();
}

// --- Small things ----------------------------------------------------------------------------------------------------

std::string RandomWebReview::newText(const std::string& writer) {
  // The dot ends the number: "t1." is not found in "t12.", so a plain search through a file tells
  // whether a text is there.
  const std::string text = "t" + std::to_string(writers_.size() + 1) + ".";  // which no other one contains
  writers_[text] = writer;
  return text;
}

// Joins the contents of all files with the person's name, to be searched for texts. Both computers
// of ann count as one here. The place must be reachable, so this is not to be called while
// actPerhapsAway has moved it.
std::string RandomWebReview::sentBy(const std::string& person) const {
  std::string files;
  for (const auto& entry : fs::recursive_directory_iterator(place_))
    if (entry.path().filename() == person + ".fdf") files += contentsOfFile(entry.path());
  return files;
}

std::set<std::string> RandomWebReview::textsOf(const Comments& comments) {
  std::set<std::string> all;
  // A comment counts twice: by its words, and by its place as in "c3@12". Words and places can
  // thus be logged, exposed and compared in the same way, and the "@" tells them apart.
  for (const auto& [name, comment] : comments) all.insert(comment.text()), all.insert(name + "@" + comment.look);
  return all;
}

// --- What people do --------------------------------------------------------------------------------------------------

DistantReviewer& RandomWebReview::viewerOf(const Computer& computer) {
  // Made at the first use, and again after a broken story has cleared them all.
  auto& viewer = stage_.viewers[{computer.person, computer.number}];
  if (!viewer) viewer = std::make_unique<DistantReviewer>(computer.person);
  return *viewer;
}

bool RandomWebReview::act(Computer& computer, DistantReviewer::Act what, const Texts& given) {
  // With clocks_ 2, ann's first computer gets (110 + 0 + 2) % 4 = 0 and is right, and her second
  // gets 1 and is five days behind; 110 is the letter n.
  const std::time_t error =
      kClockErrors[(computer.person.back() + computer.number + clocks_) % std::size(kClockErrors)];
  const Texts seen = viewerOf(computer).ask(what, given, now_ + error);
  // Must follow each act, as any of them may have written files, and the next one may compare
  // their dates.
  separateDates();
  std::istringstream told(seen[1]);
  computer.messages.assign(std::istream_iterator<std::string>(told), {});
  // Replaces what is known of the computer's comments, so callers that need the former ones copy
  // them before. The story needs an entry by now: call tell first.
  takeSeen(seen, computer.comments, writers_, faults_, story_.back());
  return !seen[0].empty();
}

bool RandomWebReview::actPerhapsAway(Computer& computer, DistantReviewer::Act what, const Texts& given) {
  // The second draw happens only in stories where the place can be away at all. settle turns that
  // off, so that the end is not disturbed.
  const bool isAway = placeIsAway_ && happens(20);
  const fs::path away = place_.string() + " away";
  if (isAway) {
    story_.back().what += ", while the comments are away";
    if (isOnServer_) {
      stage_.setAway(true);
    } else {
      fs::rename(place_, away);
      // A file in place of the folder keeps the program from simply making a new folder there,
      // whose comments would be lost when the real one returns.
      std::ofstream(place_) << "no folder";
    }
  }
  const bool isDone = act(computer, what, given);
  if (!isAway) return isDone;
  if (isOnServer_) {
    stage_.setAway(false);
  } else {
    // The file has to go first, since a folder cannot be renamed onto a file.
    fs::remove(place_);
    fs::rename(away, place_);
  }
  return isDone;
}

// People do not write two files in one second.
void RandomWebReview::separateDates() {
  // While the folder is away, a plain file stands in its place and cannot be walked through.
  if (!fs::is_directory(place_)) return;
  for (const auto& entry : fs::recursive_directory_iterator(place_)) {
    if (!entry.is_regular_file()) continue;
    // A new path starts with an empty date and so counts as changed.
    fs::file_time_type& known = fileDates_[entry.path()];
    if (entry.last_write_time() == known) continue;
    // Dates rise by at least a second from one changed file to the next: if the last was 1000 and
    // it is 1000 now, two files get 1001 and 1002. The story's time is used without any computer's
    // clock error.
    lastFileDate_ = std::max(lastFileDate_ + 1, now_);
    fs::last_write_time(
        entry, known = fs::file_time_type::clock::from_sys(std::chrono::system_clock::from_time_t(lastFileDate_)));
  }
}

void RandomWebReview::didOpen(Computer& computer) {
  // What was there at the opening is not this person's doing, and expose will not count it as
  // brought back.
  computer.known = textsOf(computer.comments);
  computer.done.clear();
  computer.undone.clear();
  // Drops what was not exposed, so whoever wants to keep the changes calls expose before this.
  computer.log.clear();
}

void RandomWebReview::openOnline(Computer& computer) {
  tell(computer.label() + " open online");
  actPerhapsAway(computer, openOnlineThere, {address_});
  computer.state = Computer::kOnline;
  checkImport(computer);
  didOpen(computer);
}

void RandomWebReview::openCopy(Computer& computer) {
  tell(computer.label() + " open the copy");
  // The copy lies on the computer itself, so it opens whether or not the comments are away.
  act(computer, openCopyThere, {home_.path() / computer.copyPath()});
  computer.state = Computer::kOffline;
  didOpen(computer);
}

void RandomWebReview::goOffline(Computer& computer) {
  tell(computer.label() + " save and work offline");
  // Read before the act, which may itself send. What is not in the person's files by now is noted
  // as parted: compare lets it stand if it is found in a comment whose name has a "-".
  const std::string sent = sentBy(computer.person);
  for (const std::string& text : textsOf(computer.comments))
    if (sent.find(text) == std::string::npos) parted_.insert(text);
  actPerhapsAway(computer, goOfflineThere, {home_.path() / computer.copyPath()});
  computer.state = Computer::kOffline;
  computer.hasCopy = true;
  computer.copy = computer.comments;
  // Needs the log, which didOpen clears.
  expose(computer);
  didOpen(computer);
}

void RandomWebReview::goOnline(Computer& computer) {
  tell(computer.label() + " go back online");
  // The act replaces the comments by those of the online document, and checkImport has to know
  // what the copy had.
  const Comments copy = computer.comments;
  // Comes before the act, so that the account already has the copy's changes when checkImport asks
  // what was replaced.
  expose(computer);
  actPerhapsAway(computer, goOnlineThere);
  computer.copy = copy;
  computer.state = Computer::kOnline;
  checkImport(computer);
  didOpen(computer);
}

// What only the copy had is there now, unless somebody has replaced it elsewhere. They may have undone that since, and
// not sent it yet.
void RandomWebReview::checkImport(Computer& computer) {
  // Without the message nothing was promised, and nothing is checked.
  if (!isTold(computer.messages, IDS_OFFLINE_DID_IMPORT)) return;
  story_.back().what += ", \"have been imported\"";
  const std::string sent = sentBy(computer.person);
  const std::set<std::string> present = textsOf(computer.comments);
  for (const auto& [name, comment] : computer.copy) {
    const std::string text = comment.text();
    // An entry for some place means that the words were removed or brought back there, so their
    // absence can have a reason.
    const bool isReplaced = !alive_[text].empty();
    const bool isKnownThere = sent.find(text) != std::string::npos;  // and comes from there, once it can be reached
    if (comment.isOwn && !present.contains(text) && !isReplaced && !isKnownThere && !excused_.contains(text))
      faults_.push_back({"message", text + " has been imported, but " + computer.label() + " does not see it"});
  }
}

void RandomWebReview::edit(Computer& computer) {
  enum { kAdd, kAnswer, kDelete, kMove, kWrite };
  // Writing stands here three times and so is drawn in three of seven cases.
  constexpr std::array kActs{kAdd, kAnswer, kDelete, kMove, kWrite, kWrite, kWrite};
  // The empty name lets an answer start a new thread instead.
  std::vector<std::string> mine, all{""};
  for (const auto& [name, comment] : computer.comments) {
    all.push_back(name);
    if (comment.isOwn) mine.push_back(name);
  }
  constexpr std::size_t kMany = 3;  // people meet more often in few comments
  auto what = oneOf(kActs);
  // Keeps each person at few comments; answers are not held back by this.
  if (what == kAdd && mine.size() >= kMany) what = kWrite;
  const std::string story = computer.label() + (computer.state == Computer::kOnline ? "" : " (offline)");
  computer.done.push_back({How::kEdit, computer.exposures});
  // A new edit ends what could be redone, as in the viewer.
  computer.undone.clear();
  // Who has no comment of their own cannot change one, and adds one instead.
  if (what == kAdd || what == kAnswer || mine.empty()) {
    // Names are counted over all computers and have no "-", by which compare knows other names.
    const std::string name = "c" + std::to_string(++nameCount_), text = newText(computer.person),
                      parent = what == kAnswer ? oneOf(all) : "";
    tell(story + " add " + name + ": " + text + (parent.empty() ? "" : " to " + parent));
    act(computer, addThere, {name, text, parent});
    answered_[name] = parent;
    return;
  }
  // Copied now, because the act replaces the comments.
  const std::string name = oneOf(mine), before = computer.comments.at(name).text();
  if (what == kMove) {
    // No two moves share a place, so "c1@11" can only come from this one move.
    const std::string place = std::to_string(10 + ++moveCount_), former = computer.comments.at(name).look;
    tell(story + " move " + name + " to " + place);
    act(computer, Acts::move, {name, place});
    return computer.log.emplace_back(false, name + "@" + former), void();
  }
  // From here on compare does not judge where this comment stands, nor whether its answers still
  // hang below it. A move alone does not count.
  rewritten_.insert(name);
  if (what == kDelete) {
    tell(story + " delete " + name + ": " + before);
    act(computer, Acts::remove, {name});
    // Only the loss is logged. New words need no entry, as expose takes them from the comments
    // that are present.
    computer.log.emplace_back(false, before);
  } else {
    const std::string text = newText(computer.person);
    tell(story + " write " + name + ": " + before + " -> " + text);
    act(computer, Acts::write, {name, text});
    computer.log.emplace_back(false, before);
  }
}

void RandomWebReview::undo(Computer& computer, bool redoes) {
  auto &from = redoes ? computer.undone : computer.done, &to = redoes ? computer.done : computer.undone;
  if (from.empty()) return;
  const Change change = from.back();
  // What an undo does is not predicted but read off: the texts before and after are compared. If
  // writing "t2." over "t1." is undone, the log gets "t2." as gone and "t1." as living.
  const Comments before = computer.comments;
  tell(computer.label() + (redoes ? " redo" : " undo"));
  const bool isDone = act(computer, redoes ? Acts::redo : Acts::undo);
  // Moves even when nothing was left to do, so that this list and the other keep their sum.
  from.pop_back();
  to.push_back(change);
  if (!isDone) story_.back().what += ", and nothing is left to do";
  const std::set<std::string> present = textsOf(computer.comments), former = textsOf(before);
  for (const std::string& text : former)
    if (!present.contains(text)) story_.back().what += " -" + text, computer.log.emplace_back(false, text);
  for (const std::string& text : present)
    if (!former.contains(text)) story_.back().what += " +" + text, computer.log.emplace_back(true, text);
  // What an import brought or replaced is no longer judged once it has been undone or redone, in
  // either direction.
  if (change.how != How::kImport) return;
  for (const std::set<std::string>& texts : {former, present})
    for (const std::string& text : texts)
      if (former.contains(text) != present.contains(text)) excused_.insert(text);
}

void RandomWebReview::exchange(Computer& computer, bool sends, bool receives) {
  tell(computer.label() + (sends ? " send" : "") + (receives ? " receive" : ""));
  const std::set<std::string> before = textsOf(computer.comments);
  const bool isSent = actPerhapsAway(computer, exchangeThere, {sends ? "yes" : "", receives ? "yes" : ""});
  // News from others must not pass for words that this person has brought back, so it counts as
  // known before expose looks at the log.
  for (const std::string& text : textsOf(computer.comments))
    if (!before.contains(text)) computer.known.insert(text);
  if (!sends) return;
  // The log stays as it is, so a later exchange that succeeds exposes these changes too.
  if (!isSent) return void(story_.back().what += ", which fails");
  expose(computer);
  // Without news to send, there is nothing that could be checked.
  if (std::ranges::count(computer.messages, kSent)) checkSending(computer);
}

// Others find in the person's file what the document has of them.
void RandomWebReview::checkSending(Computer& computer) {
  const std::string sent = sentBy(computer.person);
  // Only own comments count, since those of others stand in the files of others.
  for (const auto& [name, comment] : computer.comments)
    if (comment.isOwn && sent.find(comment.text()) == std::string::npos)
      faults_.push_back({"message", comment.text() + " has been sent, but is not there"});
}

void RandomWebReview::importCopy(Computer& computer) {
  std::vector<OldCopy> mine;
  // People import only copies of their own.
  std::ranges::copy_if(oldCopies_, std::back_inserter(mine),
                       [&](const OldCopy& copy) { return copy.person == computer.person; });
  if (mine.empty()) return;
  const OldCopy& copy = oneOf(mine);
  tell(computer.label() + " import " + copy.label);
  const std::set<std::string> before = textsOf(computer.comments);
  // A failed import changes nothing, so it must not enter the list of what can be undone.
  if (!act(computer, Acts::importFile, {copy.path})) return;
  computer.done.push_back({How::kImport, computer.exposures});
  computer.undone.clear();
  const std::string sent = sentBy(computer.person);
  for (const std::string& text : textsOf(computer.comments)) {
    if (before.contains(text)) continue;
    story_.back().what += " +" + text;
    computer.log.emplace_back(true, text);
    // Words that the person's files do not have are noted, and compare will not call them "back"
    // if they turn up after a removal.
    if (sent.find(text) == std::string::npos) imported_.insert(text);
    // The copy has never known this comment. Where it is known, later words stay.
    if (std::ranges::any_of(alive_[text], [](const auto& entry) { return !entry.second; })) excused_.insert(text);
  }
}

void RandomWebReview::save(Computer& computer) {
  tell(computer.label() + " save");
  // Ends the story as broken: with no saved copy, all that follows would be compared with a wrong
  // one.
  if (!act(computer, saveThere)) throw std::runtime_error("the copy is not saved");
  computer.copy = computer.comments;
  expose(computer);
  // The last draw is made only if the other conditions allow a copy.
  if (!hasImports_ || oldCopies_.size() >= kMostOldCopies || !happens(40)) return;
  const std::string name = "copy " + std::to_string(oldCopies_.size() + 1);
  oldCopies_.push_back({home_.path() / (name + ".pdf"), name, computer.person});
  // Taken after saving, so the file has the comments as they are now.
  fs::copy_file(home_.path() / computer.copyPath(), oldCopies_.back().path);
  story_.back().what += ", and keep this as " + name;
}

void RandomWebReview::close(Computer& computer, bool saves) {
  const bool isOnline = computer.state == Computer::kOnline;
  if (saves && !isOnline) save(computer);
  tell(computer.label() + " close");
  if (isOnline) {
    // Closing leaves no comments, but the account below needs those that were there last.
    const Comments last = computer.comments;
    actPerhapsAway(computer, closeThere);
    computer.comments = last;
    if (isTold(computer.messages, IDS_CLOSE_WITHOUT_SENDING)) {
      story_.back().what += ", without sending";
      excused_.merge(textsOf(last));  // the person was told that they will be lost, and agrees
      // Changes of this computer that were already noted may be lost with the rest, so all words
      // it has removed or brought back are excused as well.
      for (const auto& [text, gone] : alive_)
        for (const int place : {placeOf(computer), placeOf(computer) + 1})  // the copy's changes were there, too
          if (gone.contains(place)) excused_.insert(text);
    } else {
      // Closed without the warning, so nothing was held back and others can see it.
      expose(computer);
    }
  } else {
    act(computer, closeThere);
  }
  computer.comments.clear();
  computer.state = Computer::kClosed;
}

// Files that an earlier version of the program has written have no marks. No word of them is lost, but a note may keep
// some that were replaced. Of words that were brought back, nobody can tell whether they were ever replaced: whoever
// has the later ones takes them for older.
void RandomWebReview::dropMarks() {
  static const std::regex marks(R"(/FormerWords ?\([^)]*\))");
  for (const auto& entry : fs::recursive_directory_iterator(place_)) {
    if (entry.path().extension() != ".fdf") continue;
    std::string file = contentsOfFile(entry.path());
    // Excuses each text in this file that was brought back anywhere, before the marks that could
    // prove it are gone.
    for (const auto& [text, gone] : alive_)
      if (file.find(text) != file.npos && std::ranges::any_of(gone, [](const auto& place) { return place.second; }))
        excused_.insert(text);
    // As many blanks as the mark was long, so all other bytes keep their positions. A blanked mark
    // no longer matches, which ends the loop.
    for (std::smatch found; std::regex_search(file, found, marks);)
      file.replace(std::size_t(found.position()), std::size_t(found.length()), std::size_t(found.length()), ' ');
    std::ofstream(entry.path(), std::ios::binary) << file;
  }
  tell("an earlier version writes all files");
}

// Others can see from now on what the person has done.
void RandomWebReview::expose(Computer& computer) {
  computer.exposures++;
  const std::set<std::string> present = textsOf(computer.comments);
  const int place = placeOf(computer);
  std::map<std::string, bool> last;
  // Only the last word on a text counts: gone and then undone leaves it living.
  for (const auto& [lives, text] : computer.log) last[text] = lives;
  for (const auto& [text, lives] : last) {
    // Living words are news only if they are still there and were not known at the last exposure.
    if (lives && (!present.contains(text) || computer.known.contains(text))) continue;
    // A loss counts only for words that others could have seen. If "t4." is replaced by "t5."
    // before anything is sent, nobody else ever knew "t4.", and it leaves no trace.
    if (lives || alive_.contains(text)) alive_[text][place] = lives;
  }
  computer.log.clear();
  computer.known = present;
  // Makes an entry without places: the text exists, and nobody has removed it. compare expects to
  // find it at the end.
  for (const std::string& text : present) alive_[text];
}

// --- One step --------------------------------------------------------------------------------------------------------

void RandomWebReview::step(unsigned seed) {
  if (!faults_.empty()) return;
  // Each step has a seed of its own, so its draws do not depend on how many numbers earlier steps
  // have used.
  random_.seed(seed);
  constexpr std::time_t kPauses[] = {1, 2, kMinute, kHour, kDay};
  now_ += oneOf(kPauses);
  try {
    if (hasEarlierVersion_ && happens(8)) return dropMarks();
    Computer& computer = computers_[std::size_t(happens(15) ? 2 : pick(2))];  // most happens between ann's two
    if (computer.state == Computer::kClosed)
      return computer.hasCopy && happens(60) ? openCopy(computer) : openOnline(computer);
    const bool isOnline = computer.state == Computer::kOnline;
    int choice = pick(24);
    // Takes the weights off the drawn number until it falls below zero. 11 becomes 1 after edit
    // and -1 after undo, so it undoes. The weights add up to 22 of 24, and the rest closes.
    const auto is = [&](int weight) { return (choice -= weight) < 0; };
    if (is(10)) return edit(computer);
    if (is(2)) return undo(computer, false);
    if (is(1)) return undo(computer, true);
    if (is(2)) return hasImports_ ? importCopy(computer) : edit(computer);
    if (is(4)) return isOnline ? exchange(computer, happens(70), happens(70)) : save(computer);
    if (is(3)) return isOnline ? goOffline(computer) : goOnline(computer);
    close(computer, happens(70));
  } catch (const std::exception& error) {
    // After an exception nobody knows what the viewers are doing, so none is used again; end sees
    // from this that there is nothing to close.
    stage_.viewers.clear();
    faults_.push_back({"broken", error.what()});
  }
}

// --- The end ---------------------------------------------------------------------------------------------------------

bool RandomWebReview::settle() {
  tell("--- the end");
  placeIsAway_ = false;
  // Saves the copies, so that their changes can still come in when the review is next opened
  // online.
  for (Computer& computer : computers_)
    if (computer.state != Computer::kClosed) close(computer, true);
  constexpr int kMostRounds = 6;
  std::vector<Comments> seen(computers_.size());
  // Quiet counts visits in a row, across rounds, in which a computer saw the same as at its last
  // visit. Three in a row are rest, so with comments the earliest end is usually after the second
  // round.
  for (int round = 0, quiet = 0; round < kMostRounds; round++)
    for (std::size_t at = 0; at < computers_.size(); at++) {
      now_ += kMinute;
      Computer& computer = computers_[at];
      openOnline(computer);
      exchange(computer, true, true);
      const Comments now = computer.comments;
      close(computer, false);
      quiet = now == seen[at] ? quiet + 1 : 0;
      // close has emptied the comments; compare needs them as they were last seen.
      computer.comments = seen[at] = now;
      if (quiet == int(computers_.size())) return true;
    }
  return false;
}

random_story::Outcome RandomWebReview::end() {
  try {
    if (faults_.empty()) {
      // Compared even if there is no rest, as the differences tell more about the reason.
      if (!settle()) faults_.push_back({"restless", "it never comes to rest"});
      compare();
    }
  } catch (const std::exception& error) {
    stage_.viewers.clear();
    faults_.push_back({"broken", error.what()});
  }
  for (Computer& computer : computers_)
    if (computer.state != Computer::kClosed && !stage_.viewers.empty()) act(computer, closeThere);
  const std::string options = std::string(isOnServer_ ? "comments on a server" : "comments in a folder") +
                              (hasEarlierVersion_ ? ", an earlier version" : "") + ", clocks " +
                              std::to_string(clocks_);
  // Moves the faults and the story out, so this is the last call for the object.
  return {options, std::move(faults_), std::move(story_)};
}

void RandomWebReview::compare() {
  const auto shown = [](const Comments& comments, const std::string& name) {
    const auto found = comments.find(name);
    return found == comments.end() ? "nothing"
                                   : found->second.author + ": " + found->second.contents + " at " +
                                         found->second.look + " to " + found->second.answers;
  };
  const Comments& first = computers_.front().comments;
  std::set<std::string> words, kept;
  // Names from edit have no "-", so these are comments that got their names elsewhere.
  for (const auto& [name, comment] : first)
    if (name.find('-') != std::string::npos) kept.insert(comment.text());
  for (const Computer& computer : computers_) {
    std::set<std::string> names;
    // Names from both sides, so that a comment missing on either one is found, and shows as
    // "nothing".
    for (const Comments* comments : {&first, &computer.comments})
      for (const auto& [name, comment] : *comments) names.insert(name);
    for (const std::string& name : names)
      if (const std::string here = shown(computer.comments, name), there = shown(first, name); here != there)
        faults_.push_back({"differs", name + ": " + computer.label() + " has " + here + ", and ann0 " + there});
    // Gathers what any computer shows; words are lost only if none of them has them.
    words.merge(textsOf(computer.comments));
  }
  for (const auto& [text, gone] : alive_) {
    const std::size_t at = text.find('@');
    const bool isPlace = at != std::string::npos;
    if (excused_.contains(text) || (isPlace && rewritten_.contains(text.substr(0, at)))) continue;
    // Each entry is one place: false if the words were removed there, true if they were brought
    // back. Both can hold at once, from different places, and then the words may be there or not.
    const bool isGone = std::ranges::any_of(gone, [](const auto&entry) { return !entry.second; }),
               isRestored = std::ranges::any_of(gone, [](const auto&entry) { return entry.second; });
    if (!isGone && !isPlace && !words.contains(text)) faults_.push_back({"lost", text});
    const bool isExcused = imported_.contains(text) || (parted_.contains(text) && kept.contains(text));
    // If ann replaces "t1." and nobody brings it back, "t1." on any computer is a fault. Stories
    // with an earlier version are exempt, since their notes may keep replaced words.
    if (isGone && !isRestored && words.contains(text) && !isExcused && !hasEarlierVersion_)
      faults_.push_back({isPlace ? "place" : "back", text});
  }
  std::map<std::string, std::string> places;
  for (const auto& [name, comment] : first) {
    const std::string answered = answered_[name];
    // Top comments have an empty name here, which no comment bears, so they are not checked. Nor
    // are answers to a comment that is gone or was rewritten.
    if (comment.answers != answered && first.contains(answered) && !rewritten_.contains(answered))
      faults_.push_back({"thread", name + " answers " + answered + ", and stands below " + comment.answers});
    const std::string text = comment.text(), writer = writers_.contains(text) ? writers_.at(text) : "nobody";
    // try_emplace keeps the first name, so the fault tells both comments that share the words.
    if (const auto& [other, isNew] = places.try_emplace(text, name); !isNew && !hasEarlierVersion_)
      faults_.push_back({"twice", text + " in " + name + " and " + other->second});
    const bool isNamed = comment.subject.find("[" + writer + "]") != std::string::npos;  // by whoever has imported it
    // Words may stand under another author only if the subject says whose they are, or has "From
    // ".
    if (writer != comment.author && !isNamed && comment.subject.find("From ") == std::string::npos)
      faults_.push_back({"name", name + ": " + comment.author + " has not written " + text + ", but " + writer +
                                     ", and the subject is \"" + comment.subject + '"'});
    if (writer == comment.author && !hasEarlierVersion_ && comment.subject.find("From ") != std::string::npos)
      faults_.push_back({"subject", name + ": " + comment.author + " has written " + text + ", and the subject is \"" +
                                        comment.subject + '"'});
  }
}

/*
 * Plays a shared review in random steps and keeps, beside it, its own account of what has to
 * become of the texts. A step reaches a person's viewer through act, which hands one of the
 * functions at the top to a DistantReviewer and takes what is then seen into the sitting. Edits,
 * undos and imports go to the sitting's log; publishing and saving call expose, which moves the
 * outcome to alive_. At the end, settle lets the files exchange their news until they rest, and
 * compare holds them against each other and against that account. A fault ends the steps.
 */
#include "tests/plugin/collab/shared/RandomReview.h"

#include <array>
#include <regex>

#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/miTime.h"
#include "plugin/script/HexText.h"
#include "resources/strings/buttons.h"
#include "resources/strings/shared-review.h"
#include "tests/plugin/collab/shared/AnotherProgram.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/sync/CommentActs.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* kPeople[] = {"ann", "bo", "ida"};  // ida has begun the review
constexpr const char *kOutsider = "dan", *kInitiator = "ida";
constexpr std::time_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
constexpr std::time_t kClockErrors[] = {0, -5 * kDay - 20, kHour + 20, 9 * kDay + 40};  // no pauses make up for them
// A review begins with four files, so copying and mailing can add five more.
constexpr std::size_t kMostFiles = 9, kMostSittings = 3;

// --- In the viewer of a reviewer: see DistantReviewer ----------------------------------------------------------------

using Texts = DistantReviewer::Texts;

// Answers what the person sees, once nothing is under way.
Texts look(const Reviewer& person, bool isDone = true) {
  using enum TransferState;
  CAsyncAnnotStore& store = person.store();
  // Relies on the order of TransferState: whatever is at least kStateFailed counts as finished, be
  // it well or badly.
  const bool isAtRest =
      person.wait([&] { return store.getSyncState() >= kStateFailed && store.getPublishState() >= kStateFailed; });
  if (!isAtRest) throw std::runtime_error("the review is not at rest after a minute");
  // The layout that act relies on: first "done" or nothing, then the number of comments still to
  // be published, and from the third text on the comments.
  Texts seen{isDone ? "done" : "", std::to_string(store.countPendingToPublishComments())};
  tellComments(person, seen);
  return seen;
}

// Takes the path, the source, the start of the review in seconds, and any text at all for an
// administrator. The seconds are multiplied by 1000 because a JavaScript Date counts milliseconds.
Texts openThere(Reviewer& person, const Texts& given) {
  person.useFile(given[0]);
  person.open();
  if (!given[3].empty()) gCHVCollabMgr->setHaveAdminPrivs(person.shown(), true);
  person.run("Collab.registerReview({doc: this, ui: false, id: 'thePlan', initiator: 'ida@example.org', source: '" +
             given[1] + "', sentDate: new Date(" + given[2] + " * 1000)})");
  if (!gCHVCollabMgr->getSharedReviewAnnotStore(person.shown())) throw std::runtime_error("the review is not joined");
  return look(person);
}

// Takes the name, the text and the name of the comment that is answered, which is empty for a
// comment of its own.
Texts addThere(Reviewer& person, const Texts& given) {
  person.add(Text_K, given[0],
             CAgg::HSAtomMap{{point_K, CAgg::Vector{100, 700}}, {contents_K, given[1]}, {inReplyTo_K, given[2]}});
  return look(person);
}

using Acts = CommentActs<look>;

Texts receiveThere(Reviewer& person, const Texts&) {
  person.receive();
  return look(person);
}

// As the button does it, with a Yes to the question about comments by people who take no part.
Texts publishThere(Reviewer& person, const Texts&) {
  if (const std::vector<CPDAnnot*> others = person.store().commentsToAdopt(); !others.empty()) {
    // The answer has to wait in the queue before the question comes up in the next line.
    viewer::answerNextAlert(3);
    if (!HVDocSharedReviewTakeOwnership(person.shown(), others, IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO))
      throw std::runtime_error("the question has another answer");
  }
  // The argument is evaluated first, so look sees the comments after publishing. A false from
  // publish leaves the first text empty, and act returns false.
  return look(person, person.publish());
}

Texts saveThere(Reviewer& person, const Texts&) {
  viewer::saveShown(person.shown());
  return look(person);
}

// Leaves without saving, so whoever wants to keep the changes calls saveThere before. The empty
// result tells act that there are no comments to take over.
Texts closeThere(Reviewer& person, const Texts& given) {
  if (!given[0].empty()) endSynchronizer(SIGKILL);
  person.leave(false);
  return {};
}

}  // namespace

// With folderIsAway alone and clocks at 2, this gives "the folder is away, clocks 2".
std::string RandomReview::Options::text() const {
  std::string all;
  for (const auto& [isSet, name] : {std::pair{feedsVanish, "feeds vanish"},
                                    {folderIsAway, "the folder is away"},
                                    {hasAdministrator, "ida is administrator"},
                                    {isSentUnopened, "files without marks"},
                                    {synchronizersAreKilled, "Synchronizers are killed"}})
    if (isSet) all += std::string(name) + ", ";
  return all + "clocks " + std::to_string(clocks);
}

// The review begins with a document that has three comments: by ida, by ann, and by eve, who takes no part.
RandomReview::RandomReview(const Options& options, Viewers& viewers) : viewers_(viewers) {
  // Just these two count while the review is set up. The folder stays in its place and no
  // Synchronizer is killed until the last line of the constructor sets the other options.
  options_.hasAdministrator = options.hasAdministrator;
  options_.clocks = options.clocks;
  fs::create_directories(folder_);
  std::string notes;
  const std::string date = miTimeRecToString(miTimeGetTime(now_ - kDay), HSTimeForm::pdfDateWithZone);
  Comments comments;
  for (const std::string writer : {"eve", "ida", "ann"}) {
    // The names become x1 for eve, x2 for ida and x3 for ann. findWordsPublishedUnasked knows by
    // the x what was there before the review.
    const std::string name = "x" + std::to_string(comments.size() + 1), text = newText(writer);
    notes += "<< /Subtype /Text /Rect [9 9 29 29] /M (" + date + ") /T (" + writer + ") /NM (" + name +
             ") /Contents (" + text + ") >>";
    comments[name] = {writer, text, "", "", "", false};
    makers_[name] = writer;
    // An entry without any file: nobody has told the fate of this text yet, so compare wants to
    // find it at the end.
    alive_[text];
  }
  const std::string original = place_.path() / "original.pdf";
  viewer::writeWholeFile(original, Reviewer::emptyPages(2, notes));
  File& first = addFile(original, kInitiator, 0, comments);
  // The initiator opens the file and saves it, after which first.comments are those the viewer has
  // shown, no longer the ones put together above.
  close(*open(&first), true);
  // Either everybody gets the untouched original, or a copy of what ida's viewer has saved.
  const File sent = options.isSentUnopened ? File{original, "", 0, comments} : first;
  for (const char* person : kPeople)
    if (person != std::string(kInitiator)) addFile(sent.path, person, 0, sent.comments);
  // Ann gets a second computer, so one person can change the same comments in two viewers at a
  // time.
  addFile(sent.path, kPeople[0], 1, sent.comments);
  story_.clear();
  options_ = options;
}

// --- Small things ----------------------------------------------------------------------------------------------------

std::string RandomReview::newText(const std::string& writer) {
  // The number comes from the size of writers_, so no entry may ever be taken out of it. The full
  // stop keeps a search for "t1." from finding "t11.".
  const std::string text = "t" + std::to_string(writers_.size() + 1) + ".";  // which no other one contains
  writers_[text] = writer;
  return text;
}

// Compares addresses and has no other end, so the file must be an element of files_, not a copy.
// Ann's second computer begins with "ann1/3".
std::string RandomReview::label(const File& file) const {
  std::size_t number = 0;
  while (&files_[number] != &file) number++;
  return file.person + std::to_string(file.computer) + "/" + std::to_string(number);
}

// Being the writer is not enough: the viewer must also treat the comment as the person's own. An
// administrator may write in the comments of others under the same condition.
bool RandomReview::mayWrite(const Sitting& sitting, const Comment& comment) const {
  const std::string& person = sitting.file->person;
  return comment.isOwn && (comment.writer() == person || (options_.hasAdministrator && person == kInitiator));
}

// Whoever has adopted a comment, or has words in a note, takes none of them from the reviewer who has written them.
bool RandomReview::mayTakeAway(const Sitting& sitting, const std::string& name, const std::string& text) const {
  // Throws for a text that newText has not made.
  const std::string &person = sitting.file->person, &writer = writers_.at(text);
  const auto maker = makers_.find(name);
  if (writer == person || (maker != makers_.end() && maker->second == person)) return true;
  if (options_.hasAdministrator && person == kInitiator) return true;
  const auto isText = [&](const auto& entry) { return entry.second.text() == text && entry.second.writer() == writer; };
  // What remains is somebody else's text in somebody else's comment. It can be taken away only
  // when no file of its writer, as last saved, still has it under the writer's name.
  return std::ranges::none_of(
      files_, [&](const File& file) { return file.person == writer && std::ranges::any_of(file.comments, isText); });
}

// Has three answers: true if the text was last told to live in this file, false if it was told to
// be gone, and nothing if this file has told neither.
std::optional<bool> RandomReview::fateIn(const File& file, const std::string& text) const {
  const auto known = alive_.find(text);
  const bool isTold = known != alive_.end() && known->second.contains(&file);
  return isTold ? std::optional(known->second.at(&file)) : std::nullopt;
}

// Also notes with words of an adopted comment, or of a stranger: whoever was first has those.
bool RandomReview::isAdopted(const std::string& name, const std::string& subject) const {
  // The hyphen on both sides makes "x1-2" belong to "x1", but not "x12", and lets "x1" match
  // itself.
  const auto isAbout = [&](const std::string& adopted) { return (name + '-').starts_with(adopted + '-'); };
  return std::ranges::any_of(adopted_, isAbout) || subject.find("From ") != std::string::npos;
}

// The order of the files is left to the directory, so the result is good for searching only. The
// folder must be in its place, which actPerhapsAway sees to before it returns.
std::string RandomReview::feeds() const {
  std::string all;
  for (const auto& entry : fs::directory_iterator(folder_))
    if (entry.is_regular_file()) all += contentsOfFile(entry.path());
  return all;
}

// Looks at other files as last saved, at other open sittings with their unsaved changes, and at
// the feeds.
bool RandomReview::isElsewhere(const Sitting& sitting, const std::string& text) const {
  const auto has = [&](const Comments& comments) {
    return std::ranges::any_of(comments, [&](const auto& entry) { return entry.second.text() == text; });
  };
  return std::ranges::any_of(files_, [&](const File& file) { return &file != sitting.file && has(file.comments); }) ||
         std::ranges::any_of(sittings_, [&](const Sitting& one) { return &one != &sitting && has(one.comments); }) ||
         feeds().find(text) != std::string::npos;
}

std::set<std::string> RandomReview::Sitting::texts() const {
  std::set<std::string> all;
  for (const auto& [name, comment] : comments) all.insert(comment.text());
  return all;
}

bool RandomReview::isOpen(const File& file) const {
  return std::ranges::any_of(sittings_, [&](const Sitting& sitting) { return sitting.file == &file; });
}

// Sittings and alive_ hold pointers to the elements of files_, so these must stay where they are
// when it grows. As files are not taken out either, the number in the path is new each time.
RandomReview::File& RandomReview::addFile(const std::string& from, const std::string& person, int computer,
                                          Comments comments) {
  const std::string path = place_.path() / (std::to_string(files_.size()) + ".pdf");
  fs::copy_file(from, path);
  return files_.emplace_back(File{path, person, computer, std::move(comments)});
}

// --- What people do --------------------------------------------------------------------------------------------------

DistantReviewer& RandomReview::viewerFor(const File& file) {
  // There is one viewer for each person and computer, whichever of their files is open. The map
  // comes from the caller and can bring viewers from before, so begin is called once for each
  // viewer in this review, with this review's source.
  auto& viewer = viewers_[{file.person, file.computer}];
  if (!viewer) viewer = std::make_unique<DistantReviewer>(file.person);
  if (atWork_.insert(viewer.get()).second) viewer->begin(source_);
  return *viewer;
}

bool RandomReview::act(Sitting& sitting, DistantReviewer::Act what, const Texts& given) {
  const File& file = *sitting.file;
  // The clock depends on the last letter of the name, the computer and the option. With clocks at
  // 0, ann's first computer has 110 + 0 + 0, which leaves 2 when divided by 4, so it is an hour
  // and 20 seconds ahead; her second one is 9 days and 40 seconds ahead.
  const std::time_t error =
      kClockErrors[(file.person.back() + file.computer + options_.clocks) % std::size(kClockErrors)];
  const Texts seen = viewerFor(file).ask(what, given, now_ + error);
  // closeThere answers with nothing, and then the sitting keeps the comments it had.
  if (seen.empty()) return true;
  sitting.pending = std::stoi(seen[1]);
  // Also gets the last step of the story, so a step has to be told before it is done.
  takeSeen(seen, sitting.comments, writers_, faults_, story_.back());
  return !seen[0].empty();
}

bool RandomReview::actPerhapsAway(Sitting& sitting, DistantReviewer::Act what, const Texts& given) {
  const bool isAway = options_.folderIsAway && happens(20);
  // The folder is away for this one act alone; the next lines bring it back before anybody reads
  // the feeds.
  if (isAway) story_.back().what += ", while the folder is away", fs::rename(folder_, away_);
  const bool isDone = act(sitting, what, given);
  if (isAway) fs::rename(away_, folder_);
  return isDone;
}

void RandomReview::didChange(Sitting& sitting, How how) {
  // Keeps the number of exposures at this moment, by which undo can tell whether others could see
  // the change in the meantime.
  sitting.done.push_back({++changeCount_, how, sitting.exposures});
  // After a new change there is nothing left to redo.
  sitting.undone.clear();
}

// A viewer has one document at a time here.
RandomReview::Sitting* RandomReview::open(File* file) {
  // Without a given file, one is drawn among those whose person and computer have no sitting; if
  // all are busy, the result is null. A given file is not checked, so the caller must know that
  // its viewer is free.
  std::vector<File*> free;
  for (File& one : files_)
    if (std::ranges::none_of(sittings_, [&](const Sitting& other) {
          return other.file->person == one.person && other.file->computer == one.computer;
        }))
      free.push_back(&one);
  if (!file && !free.empty()) file = oneOf(free);
  if (!file) return nullptr;
  Sitting& sitting = sittings_.emplace_back(Sitting{file});
  tell("open " + label(*file));
  const bool isAdministrator = options_.hasAdministrator && file->person == kInitiator;
  actPerhapsAway(sitting, openThere, {file->path, source_, std::to_string(start_), isAdministrator ? "yes" : ""});
  // What is there on opening is not this person's doing, and expose passes over living texts that
  // are known.
  sitting.known = sitting.texts();
  sitting.remember();
  return &sitting;
}

void RandomReview::edit(Sitting& sitting) {
  enum { kAdd, kAnswer, kDelete, kMove, kWrite };
  // Writing stands here three times, so it comes up in three of seven draws.
  constexpr std::array kActs{kAdd, kAnswer, kDelete, kMove, kWrite, kWrite, kWrite};
  // The empty name lets an answer turn out as a comment of its own.
  std::vector<std::string> mine, all{""};
  for (const auto& [name, comment] : sitting.comments) {
    all.push_back(name);
    if (mayWrite(sitting, comment)) mine.push_back(name);
  }
  const std::string person = sitting.file->person;
  const auto what = oneOf(kActs);
  std::string story = label(*sitting.file);
  // Whoever has no comment to change adds one, whatever was drawn.
  if (what == kAdd || what == kAnswer || mine.empty()) {
    const std::string name = newName(), text = newText(person), parent = what == kAnswer ? oneOf(all) : "";
    makers_[name] = person;
    tell(story + " add " + name + ": " + text + (parent.empty() ? "" : " to " + parent));
    act(sitting, addThere, {name, text, parent});
    sitting.log.emplace_back(true, text);
    if (!parent.empty()) answers_.insert(name);
    return didChange(sitting, How::kEdit);
  }
  const std::string name = oneOf(mine);
  // A copy, because act replaces the comments of the sitting, and the old text is needed after
  // that.
  const Comment before = sitting.comments.at(name);
  if (what == kMove) {
    const std::string place = std::to_string(10 + pick(390));
    tell(story + " move " + name + " to " + place);
    act(sitting, Acts::move, {name, place});
  } else if (what == kDelete) {
    tell(story + " delete " + name + ": " + before.text());
    act(sitting, Acts::remove, {name});
  } else {
    const std::string text = newText(person);
    tell(story + " write " + name + ": " + before.text() + " -> " + text);
    act(sitting, Acts::write, {name, text});
    sitting.log.emplace_back(true, text);
  }
  // Writing "t5." over "t2." logs that "t5." lives and "t2." is gone. If the old text is not the
  // person's to take away, it stays out of the log and still has to be somewhere at the end.
  if (what != kMove && mayTakeAway(sitting, name, before.text())) {
    sitting.log.emplace_back(false, before.text());
    // With an adopted comment, the text may end either way, so compare does not ask for it.
    if (isAdopted(name, before.subject)) excused_.insert(before.text());
  }
  didChange(sitting, How::kEdit);
}

void RandomReview::undo(Sitting& sitting, bool redoes) {
  // Redo is the same work with the two stacks exchanged.
  auto &from = redoes ? sitting.undone : sitting.done, &to = redoes ? sitting.done : sitting.undone;
  if (from.empty()) return;
  const Change change = from.back();
  const Comments before = sitting.comments;
  tell(label(*sitting.file) + (redoes ? " redo" : " undo"));
  // The stacks here and the history in the viewer must agree; if the viewer has nothing to undo,
  // the account is worthless and the review breaks off.
  if (!act(sitting, redoes ? Acts::redo : Acts::undo)) throw std::runtime_error("there is nothing to undo or redo");
  from.pop_back();
  to.push_back(change);

  // Names from before and after, as a comment may have vanished or come back.
  std::set<std::string> names;
  for (const auto& [name, comment] : before) names.insert(name);
  for (const auto& [name, comment] : sitting.comments) names.insert(name);
  // Includes the feeds that were removed, since others may have read them.
  const std::string review = feeds() + left_;
  std::set<std::string> back;  // texts that have a new place now, perhaps instead of another
  // Collects texts that now stand under a name where they did not stand before. A removed text
  // that is among them has moved and is not deleted.
  for (const auto& [name, comment] : sitting.comments)
    if (const auto former = before.find(name); former == before.end() || former->second.text() != comment.text())
      back.insert(comment.text());
  for (const std::string& name : names) {
    const auto former = before.find(name);
    const auto present = sitting.comments.find(name);
    // An empty text stands for a comment that does not exist on that side.
    const std::string removed = former == before.end() ? "" : former->second.text(),
                      restored = present == sitting.comments.end() ? "" : present->second.text();
    if (removed == restored) continue;
    story_.back().what += " " + name + ": " + removed + " -> " + restored;
    const bool isTheirs = !removed.empty() && mayTakeAway(sitting, name, removed);
    if (isTheirs && isAdopted(name, former->second.subject)) excused_.insert(removed);
    if (isTheirs && mayWrite(sitting, former->second) && !back.contains(removed)) {
      const bool isOutSince = change.exposures != sitting.exposures;
      const bool isInReview = review.find('"' + name + '"') != std::string::npos;
      const bool wasDeletedBefore = std::ranges::count(sitting.log, std::pair{false, removed}) > 0;
      const bool hadComeBack = fateIn(*sitting.file, removed) == true;
      // Undoing an import merely forgets what it brought, if nobody could see it yet or the whole
      // comment goes and no feed names it, and if the person had neither deleted the text nor
      // brought it back before.
      const bool isHarmless = (!isOutSince || (restored.empty() && !isInReview)) && !wasDeletedBefore && !hadComeBack;
      // Say an import brings "t6." and is undone at once: the other file still has the text, so
      // nothing is logged and "t6." must survive. In other cases the undo counts as a deletion.
      if (change.how != How::kImport || !isHarmless || !isElsewhere(sitting, removed))
        sitting.log.emplace_back(false, removed);
      else if (isOutSince && sitting.waitsForUpload)
        excused_.insert(removed);  // once that has gone out, the undo deletes it
    }
    if (restored.empty() || !mayWrite(sitting, present->second)) continue;
    // Only an administrator gets here with another's text. Its comment may then bear the
    // initiator's name, which compare allows for texts in restored_.
    if (present->second.writer() != sitting.file->person) restored_.insert(restored);
    // Searched from the end, for the latest time that this text was taken away.
    const auto replaced = std::find(sitting.log.rbegin(), sitting.log.rend(), std::pair{false, restored});
    // Nobody has seen the edit, so its deletion is struck out. After "t2." became "t5." and back,
    // the log has "t5." living and then gone, and no word about "t2.".
    if (change.how == How::kEdit && change.exposures == sitting.exposures && replaced != sitting.log.rend())
      sitting.log.erase(std::next(replaced).base());  // a note may have the words, and their comment has lost them
    else if (change.how != How::kImport || !redoes || replaced != sitting.log.rend() ||
             fateIn(*sitting.file, restored) == false)
      sitting.log.emplace_back(true, restored);
  }
  // When the same changes are done as at the last remembered moment, as many comments must wait
  // for publishing as then: an edit and its undo leave the number unchanged.
  if (sitting.before && sitting.before->first == sitting.done && sitting.before->second != sitting.pending)
    faults_.push_back({"undo", std::to_string(sitting.before->second) + " were to be published before, and now " +
                                   std::to_string(sitting.pending)});
}

void RandomReview::receive(Sitting& sitting) {
  tell(label(*sitting.file) + " receive");
  const std::set<std::string> before = sitting.texts();
  actPerhapsAway(sitting, receiveThere);
  // What arrives is the doing of others, so expose must not count it as this person's.
  for (const std::string& text : sitting.texts())
    if (!before.contains(text)) sitting.known.insert(text);
  // News from others can change the number to be published, so undo has nothing to compare it with
  // until the next remember.
  sitting.before.reset();
}

void RandomReview::importFile(Sitting& sitting) {
  std::vector<const File*> others;
  for (const File& file : files_)
    if (&file != sitting.file) others.push_back(&file);
  const File& file = *oneOf(others);
  tell(label(*sitting.file) + " import " + label(file));
  const Comments before = sitting.comments;
  // A failed import leaves nothing to undo, so it does not become a change.
  if (!act(sitting, Acts::importFile, {file.path})) return;
  for (const auto& [name, comment] : sitting.comments) {
    const auto former = before.find(name);
    if (former != before.end() && former->second == comment) continue;
    // Who asks for it gets back what they have deleted, perhaps in an earlier sitting.
    const auto known = alive_.find(comment.text());
    // It is enough that one file has told the text to be gone.
    const bool wasGone =
        known != alive_.end() && std::ranges::any_of(known->second, [](const auto& entry) { return !entry.second; });
    if (!wasGone && !std::ranges::count(sitting.log, std::pair{false, comment.text()})) continue;
    // Otherwise expose would pass over the text as one that was there all along, and its return
    // would not be recorded.
    sitting.known.erase(comment.text());
    sitting.log.emplace_back(true, comment.text());
    // A note goes again when the person has replaced its words in the comment, perhaps in a later sitting.
    if (name.find('-') != name.npos) excused_.insert(comment.text());
  }
  didChange(sitting, How::kImport);
}

void RandomReview::publish(Sitting& sitting) {
  const Comments before = sitting.comments;
  tell(label(*sitting.file) + " publish");
  const bool isDone = actPerhapsAway(sitting, publishThere);
  bool hasAdopted = false;
  for (const auto& [name, comment] : sitting.comments) {
    const auto former = before.find(name);
    // An adoption shows in a comment that was there before and whose writer has become this
    // person.
    if (former == before.end() || former->second.writer() == comment.writer() ||
        comment.writer() != sitting.file->person)
      continue;
    adopted_.insert(name);
    hasAdopted |= sitting.adopted.insert(name).second;  // after an undo, nobody is asked again
    story_.back().what += ", adopt " + name;
  }
  // Must come before expose: the change keeps the old number of exposures, so a later undo knows
  // that the adoption is already out.
  if (hasAdopted) didChange(sitting, How::kAdoption);
  // Done after a failure too, since the upload may still follow.
  expose(sitting);
  sitting.remember();
  if (isDone) return;
  story_.back().what += ", which fails";
  sitting.waitsForUpload = true;  // the Synchronizer may yet do it
  sitting.before.reset();
}

void RandomReview::save(Sitting& sitting) {
  tell(label(*sitting.file) + " save");
  act(sitting, saveThere);
  expose(sitting);
  // From here on, the account of the file is what it has on the disk; copies, mailed files and
  // imports go by that.
  sitting.file->comments = sitting.comments;
  // The file now has the returned texts itself, so removeFeed may count on it again. This has to
  // follow expose, which fills the set.
  sitting.file->returned.clear();
  sitting.remember();
}

void RandomReview::close(Sitting& sitting, bool saves) {
  // After a failed publish the file is saved in any case, as its changes may go out without the
  // person.
  if (saves || sitting.waitsForUpload) save(sitting);
  const bool isKilled = options_.synchronizersAreKilled && happens(30);
  tell(label(*sitting.file) + " close" + (isKilled ? ", and the Synchronizer is killed" : ""));
  act(sitting, closeThere, {isKilled ? "kill" : ""});
  // Destroys the sitting, so the caller must not touch the reference afterwards.
  sittings_.remove_if([&](const Sitting& one) { return &one == &sitting; });
}

// Others can see from now on what the person has done.
void RandomReview::expose(Sitting& sitting) {
  sitting.exposures++;
  const std::set<std::string> present = sitting.texts();
  std::map<std::string, bool> last;
  // The last entry for a text wins, however often it came and went.
  for (const auto& [lives, text] : sitting.log) last[text] = lives;
  for (const auto& [text, lives] : last) {
    // A living text counts only if it is still to be seen and was not known before.
    if (lives && (!present.contains(text) || sitting.known.contains(text))) continue;
    if (lives && alive_.contains(text)) sitting.file->returned.insert(text);
    // What waits for the folder may go out before an undo.
    if (lives || sitting.waitsForUpload || alive_.contains(text)) alive_[text][sitting.file] = lives;
  }
  sitting.log.clear();
  sitting.known = present;
  // Whatever is visible now needs an entry, even without a fate, or compare would not miss it.
  for (const std::string& text : present) alive_[text];
}

// --- What happens to files -------------------------------------------------------------------------------------------

void RandomReview::copyFile() {
  if (files_.size() >= kMostFiles) return;
  // The copy has the saved state, also while the file is open with other changes. It may land on
  // the person's other computer.
  const File &file = oneOf(files_), &copy = addFile(file.path, file.person, pick(2), file.comments);
  tell("copy " + label(file) + " to " + label(copy));
}

// Another file of the review may get its place.
void RandomReview::moveFile() {
  File &one = oneOf(files_), &other = oneOf(files_);
  // A viewer works with the path it has opened, so open files stay where they are.
  if (isOpen(one) || isOpen(other)) return;
  const std::string free = place_.path() / ("moved " + std::to_string(++nameCount_) + ".pdf");
  fs::rename(one.path, free);
  tell("move " + label(one) + (&one == &other ? "" : ", and " + label(other) + " to its place"));
  // If both draws gave the same file, it just gets a new path. Otherwise the other one moves to
  // the place that has become free, and its path is exchanged in the same line.
  if (&one != &other) fs::rename(std::exchange(other.path, one.path), one.path);
  one.path = free;
}

// It may go by way of dan.
void RandomReview::mailFile() {
  if (files_.size() >= kMostFiles) return;
  File& file = oneOf(files_);
  const std::string sender = label(file);
  File& mailed = addFile(file.path, oneOf(kPeople), 0, file.comments);
  const std::string changes = happens(70) ? writeAsOutsider(mailed) : "";
  tell("mail " + sender + " to " + label(mailed) + changes);
}

std::string RandomReview::writeAsOutsider(File& file) {
  const bool drops = pick(2), dates = pick(2), names = pick(2);
  const std::string date = miTimeRecToString(miTimeGetTime(now_), HSTimeForm::pdfDateWithZone);
  std::string story = drops ? ", dan's program drops the marks" : ", by way of dan";
  AnotherProgram program(file.path);
  // The outsider's texts need an entry at once, as no sitting will expose them.
  const auto see = [&](const std::string& text) {
    alive_[text];
    return text;
  };
  for (QPDFObjectHandle note : program.notes()) {
    const std::string name = note.getKey("/NM").getUTF8Value();
    // Each change is made twice, in the PDF and in file.comments, so that the two agree without a
    // viewer opening the file.
    Comment& comment = file.comments[name];
    if (drops) {
      AnotherProgram::dropMarks(note);
      // Without marks, nobody can tell who wrote the text, so the checks of names and of unasked
      // publishing leave it out.
      untold_.insert(comment.text());
    }
    if (happens(30)) {
      comment.contents = see(newText(kOutsider));
      if (drops) untold_.insert(comment.contents);
      // RC is the rich version of the contents in a PDF, and would go on saying the old words.
      note.removeKey("/RC");
      program.write(name, comment.contents, dates ? date : "");
      // If dan's name is not put in, his text stands under the name of the former author.
      if (names) note.replaceKey("/T", QPDFObjectHandle::newString(comment.author = kOutsider));
      story += " " + name + "=" + comment.contents;
    } else if (happens(10)) {
      program.remove(note);
      file.comments.erase(name);
      story += " " + name + " deleted";
    } else if (happens(10)) {
      note.replaceKey("/C", QPDFObjectHandle::parse("[1 0 0]"));
      note.replaceKey("/M", QPDFObjectHandle::newString(date));  // without it, that file would keep the colour
      story += " " + name + " coloured";
    }
  }
  if (happens(30)) {
    const std::string writer = pick(2) ? kOutsider : oneOf(kPeople);  // who may have two programs
    const std::string author = writer == kOutsider ? writer : writer + " (" + writer + "@example.org)";
    const std::string name = newName(), text = see(newText(writer));
    program.add(name, author, text, pick(2) ? date : "D:20200101");
    file.comments[name] = {author, text, "", "", "", false};
    story += " " + name + "=" + text + " by " + writer;
  }
  program.save();
  return story;
}

void RandomReview::removeFeed() {
  std::vector<fs::path> all;
  for (const auto& entry : fs::directory_iterator(folder_))
    if (entry.is_regular_file()) all.push_back(entry.path());
  if (all.empty()) return;
  // A directory has no fixed order; sorted, the same seed removes the same feed.
  std::ranges::sort(all);
  const fs::path gone = oneOf(all);
  const std::string feed = contentsOfFile(gone);
  fs::remove(gone);
  // Kept, because the removed feed may have been read before: undo and compare still search it.
  left_ += feed;
  std::set<std::string> held;
  for (const File& file : files_)
    for (const auto& [name, comment] : file.comments) held.insert(comment.text());
  // Such texts have been brought back but not yet saved there, so they do not count as held.
  for (const File& file : files_)  // other files have the version that was replaced or deleted
    for (const std::string& text : file.returned) held.erase(text);
  for (const auto& [text, writer] : writers_)
    if (!held.contains(text) && feed.find(text) != std::string::npos) excused_.insert(text);
  tell("remove " + gone.filename().string());
}

// --- One step --------------------------------------------------------------------------------------------------------

void RandomReview::step(unsigned seed) {
  if (!faults_.empty()) return;
  // Every step has a seed of its own, so its draws do not depend on how many numbers earlier steps
  // have used.
  random_.seed(seed);
  constexpr std::time_t kPauses[] = {0, 1, kMinute, kHour, kDay};
  now_ += oneOf(kPauses);
  try {
    if (options_.feedsVanish && happens(2)) return removeFeed();
    if (happens(12)) {
      constexpr std::array kActs{&RandomReview::mailFile, &RandomReview::copyFile, &RandomReview::moveFile};
      return (this->*oneOf(kActs))();
    }
    if (sittings_.empty() || (sittings_.size() < kMostSittings && happens(20))) return void(open());
    Sitting& sitting = oneOf(sittings_);
    int choice = pick(24);
    // Takes the weights off one after the other until the choice falls below zero. With 12,
    // editing leaves 4, undo leaves 1, and redo gets it. The weights add up to 22 of 24, so
    // closing has the last two.
    const auto is = [&](int weight) { return (choice -= weight) < 0; };
    if (is(8)) return edit(sitting);
    if (is(3)) return undo(sitting, false);
    if (is(2)) return undo(sitting, true);
    if (is(2)) return receive(sitting);
    if (is(3)) return publish(sitting);
    if (is(2)) return save(sitting);
    if (is(2)) return importFile(sitting);
    close(sitting, happens(60));
  } catch (const std::exception& error) {
    // The viewers are given up, as nobody knows what state they are in.
    viewers_.clear();
    faults_.push_back({"broken", error.what()});
  }
}

// --- The end ---------------------------------------------------------------------------------------------------------

bool RandomReview::settle() {
  tell("--- the end");
  while (!sittings_.empty()) close(sittings_.front(), true);
  // The sittings were still closed with all disturbances; from here on nothing may keep the news
  // from getting through.
  options_.feedsVanish = options_.folderIsAway = options_.synchronizersAreKilled = false;
  constexpr std::size_t kMostRounds = 8;
  std::size_t quiet = 0;  // files, one after the other, that had nothing new and nothing to publish
  for (std::size_t at = 0; at < kMostRounds * files_.size() && quiet < files_.size(); at++) {
    // Gives each visit a time of its own.
    now_++;
    File& file = files_[at % files_.size()];
    const Comments before = file.comments;
    Sitting& sitting = *open(&file);
    receive(sitting);
    // Who publishes also tells what they have replaced, without any change to publish.
    const bool isQuiet = sitting.pending == 0 && sitting.comments == before && at >= files_.size();
    if (!isQuiet) {
      publish(sitting);
      save(sitting);
    }
    close(sitting, false);
    // One file with news starts the count again, because all the others may have to receive it.
    quiet = isQuiet ? quiet + 1 : 0;
  }
  return quiet == files_.size();
}

std::vector<RandomReview::Fault> RandomReview::end() {
  std::vector<Fault> faults = std::exchange(faults_, {});
  try {
    if (faults.empty() && !settle()) faults.push_back({"restless", "it never comes to rest"});
    // Files that never rest are still compared, which shows where they differ; after other faults
    // the comparison would mean little.
    if (faults.empty() || faults.back().kind == "restless") compare(faults);
  } catch (const std::exception& error) {
    viewers_.clear();
    faults.push_back({"broken", error.what()});
  }
  faults.insert(faults.end(), faults_.begin(), faults_.end());
  return faults;
}

void RandomReview::compare(std::vector<Fault>& faults) const {
  // A comment may differ between files if a removed feed has named it, in quotes or in
  // hexadecimal. For a note, the part before the hyphen counts.
  const auto isLeft = [&](const std::string& name) {
    const std::string comment = name.substr(0, name.find('-'));
    return left_.find('"' + comment + '"') != comment.npos || left_.find(' ' + toHex(comment)) != comment.npos;
  };
  const auto shown = [&](const Comments& comments, const std::string& name) -> std::string {
    const auto found = comments.find(name);
    if (found == comments.end()) return "nothing";
    const auto& [author, contents, subject, look, answers, isOwn] = found->second;
    const bool isAnswer = answers_.contains(name) || name.find('-') != name.npos;
    // For answers and notes, the look is compared from its first space on, without the first word.
    const std::string place = isAnswer ? look.substr(look.find(' ')) : look;
    // A parent that this file does not have counts as nothing.
    return author + ": " + contents + " at " + place + " to " + (comments.contains(answers) ? answers : "nothing");
  };
  const Comments& first = files_.front().comments;
  std::set<std::string> words, adopted;
  for (const File& file : files_) {
    std::set<std::string> names;
    // Names from both sides, so that a comment missing in either file is found.
    for (const Comments* comments : {&first, &file.comments})
      for (const auto& [name, comment] : *comments) names.insert(name);
    for (const std::string& name : names)
      if (const std::string here = shown(file.comments, name), there = shown(first, name);
          here != there && !isLeft(name))
        faults.push_back(
            {"differs", name + ": " + label(file) + " has " + here + ", and " + label(files_.front()) + " " + there});
    for (const auto& [name, comment] : file.comments)
      (adopted_.contains(name) ? adopted : words).insert(comment.text());
  }
  for (const auto& [text, gone] : alive_) {
    if (excused_.contains(text)) continue;
    // One file that tells of the end is enough to excuse a missing text. To complain of one that
    // is back, some file must have told its fate and none may say that it lives.
    const bool isGone = std::ranges::any_of(gone, [](const auto&entry) { return !entry.second; }),
               isGoneForGood =
                   !gone.empty() && std::ranges::none_of(gone, [](const auto&entry) { return entry.second; });
    if (!isGone && !words.contains(text) && !adopted.contains(text)) faults.push_back({"lost", text});
    // Not asked once a feed has been removed, as the news of the deletion may have gone with it.
    if (isGoneForGood && words.contains(text) && left_.empty()) faults.push_back({"back", text});
  }
  findWordsPublishedUnasked(faults);
  std::map<std::string, std::string> places;
  for (const auto& [name, comment] : first) {
    const std::string text = comment.text(), writer = writers_.contains(text) ? writers_.at(text) : "nobody";
    // The first comment with a text keeps its place in the map, and a second one with the same
    // text is a fault.
    if (const auto& [other, isNew] = places.try_emplace(text, name); !isNew)
      faults.push_back({"twice", text + " in " + name + " and " + other->second});
    const bool mayHaveWritten = writer == comment.writer() || (options_.hasAdministrator && writer == kInitiator);
    const bool mayHaveRestored = comment.writer() == kInitiator && restored_.contains(text);
    if (!mayHaveWritten && !mayHaveRestored && !isAdopted(name, comment.subject) && !untold_.contains(text))
      faults.push_back({"name", name + ": " + comment.author + " has not written " + text + ", but " + writer +
                                    ", and the subject is \"" + comment.subject + '"'});
  }
}

// In the feed of somebody who has neither written nor adopted them. The initiator's has what was there before the
// review, and what an administrator has touched.
void RandomReview::findWordsPublishedUnasked(std::vector<Fault>& faults) const {
  for (const auto& entry : fs::directory_iterator(folder_)) {
    // A feed belongs to the person whose name stands before the first full stop.
    const std::string file = entry.path().filename(), person = file.substr(0, file.find('.'));
    const std::string feed = entry.is_regular_file() ? contentsOfFile(entry.path()) : "";
    for (std::size_t at = 0; (at = feed.find("<item>", at)) != std::string::npos; at++) {
      const auto attribute = [&](const std::string& name) {
        // The 3 stands for the space, the equals sign and the quotation mark, so for "name" the
        // value begins 7 characters after the match.
        const std::size_t begin = feed.find(' ' + name + "=\"", at) + name.size() + 3;
        return feed.substr(begin, feed.find('"', begin) - begin);
      };
      const std::string item = feed.substr(at, feed.find("</item>", at) - at), name = attribute("name");
      for (const auto& [text, writer] : writers_) {
        // The x marks comments from before the review, which the initiator's feed may have whoever
        // wrote them.
        const bool mayHave = writer == person || untold_.contains(text) || isAdopted(name, attribute("subject")) ||
                             (options_.hasAdministrator && writer == kInitiator) ||
                             (person == kInitiator && (options_.hasAdministrator || name.starts_with("x")));
        if (!mayHave && item.find(text) != std::string::npos)
          faults.push_back({"unasked", person + " has published " + name + ": " + text});
      }
    }
  }
}

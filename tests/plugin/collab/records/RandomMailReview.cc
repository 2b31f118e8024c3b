#include "tests/plugin/collab/records/RandomMailReview.h"

#include <algorithm>
#include <array>

#include "host/api/viewer/CommentFiles.h"
#include "host/core/IdleCalls.h"
#include "host/script/DocumentScripts.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/comments/AttributeText.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "synchronizer/shared/LostTexts.h"
#include "tests/plugin/collab/shared/AnotherProgram.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/sync/CommentActs.h"

namespace fs = std::filesystem;

namespace {

constexpr const char *kInitiator = "ida", *kOutsider = "dan";
constexpr std::time_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;

// --- In the viewer of each person: see DistantReviewer ---------------------------------------------------------------

using Texts = DistantReviewer::Texts;

Texts look(const Reviewer& person, bool isDone = true) {
  viewer::runIdleWork();
  Texts seen{isDone ? "done" : ""};
  gCPDAnnotFactory->internPDDoc(person.document());
  for (const CPDAnnot* comment : gCPDAnnotFactory->getAnnotVector(person.document())) {
    const auto text = [&](HSAtom key) { return comment->getParam(key).toEStr().utf8(); };
    const std::string parent = text(inReplyTo_K), answered = person.comment(parent) ? parent : "";  // else it is gone
    seen.insert(seen.end(),
                {text(name_K), text(author_K), text(contents_K), text(subject_K),
                 answered.empty() ? setVectorString(comment->getParam(rect_K)) : "",  // others have no place
                 setColor(comment->getParam(strokeColor_K).toPDColorValueRec()), answered,
                 std::to_string(miTimeSeconds(comment->getParam(modDate_K).toHSTimeRec()))});
  }
  return seen;
}

void require(bool holds, const std::string& what) {
  std::string alerts;
  for (const std::string& alert : viewer::takeAlertLog()) alerts += " \"" + alert + "\"";
  if (!holds) throw std::runtime_error(what + alerts);
}

CWorkflowInfo* reviewOf(const Reviewer& person) { return CWorkflowMgr::get().findInfoForDoc(person.document()); }

// What comes in can be undone in one step.
Texts changeThere(const Reviewer& person, const std::function<void()>& change) {
  viewer::UndoHistory& history = viewer::UndoHistory::of(person.shown());
  history.beginGroup();
  change();
  viewer::runIdleWork();
  const bool hasDoneSomething = !history.isGroupEmpty();
  history.endGroup("Undo", "Redo");
  return look(person, hasDoneSomething);
}

Texts beginThere(Reviewer&, const Texts&) {
  static const bool runsScripts = (viewer::runScriptsOfOpenedDocuments(), true);
  CWorkflowMgr::get().visitDocs([](CWorkflowInfo* review) { return CWorkflowMgr::get().removeInfo(review), true; });
  gCHVPrefMgr->setPref("confirmEBRMerge", false);
  return {runsScripts ? "done" : ""};
}

Texts openThere(Reviewer& person, const Texts& given) {
  const std::string author = person.author();
  HavrView::setIdentityText(kLoginName, CHSText(author.substr(0, author.find(' '))).get());
  person.useFile(given[0]);
  person.open();
  viewer::runIdleWork();
  require(given.size() > 1 || reviewOf(person), "the file has no review");
  return look(person);
}

Texts addThere(Reviewer& person, const Texts& given) {
  gCPDAnnotFactory->newAnnot(person.document(),
                             CAgg::HSAtomMap{{type_K, Text_K},
                                             {name_K, given[0]},
                                             {author_K, authorOfNewAnnots(person.shown())},
                                             {page_K, 0},
                                             {point_K, CAgg::Vector{100, 700}},
                                             {contents_K, given[1]},
                                             {inReplyTo_K, given[2]}},
                             kUserEdit);
  return look(person);
}

using Acts = CommentActs<look>;

Texts saveThere(Reviewer& person, const Texts&) {
  require(viewer::saveShown(person.shown()), "the file was not saved");
  return look(person);
}

Texts closeThere(Reviewer& person, const Texts&) {
  person.leave(false);
  return {};
}

// As "Start a Review by Mail" and "Invite Others" do it, without their dialog.
Texts inviteThere(Reviewer& person, const Texts& given) {
  const std::string answer = person.run(
      "var isKnown = Collab.isEmailReview(this), sent = new Date(), self = this;"
      "function register() {"
      "  return Collab.registerReview({doc: self, initiator: {}, invitees: 'ann@example.org', sentDate: sent}) }"
      "if (!viewer.save(this, {identified: true}) || (!isKnown && !register())) throw 'it was not sent';"
      "viewer.saveCopy(this, '" +
      given[0] +
      "', {scripts: {'com.tovra.havrela.EmailReview.Register':"
      "  'Collab.registerReview({doc: this, initiator: \"ida@example.org\", invitees: \"ann@example.org\","
      "   sentDate: new Date(' + sent.getTime() + '), selfDestruct: true})'}});"
      "if (isKnown) register();"
      "'sent'");
  require(answer == "sent", answer);
  return look(person);
}

// As "Send Comments" does it. Those of a large document go alone.
Texts answerThere(Reviewer& person, const Texts& given) {
  const std::string answer = person.run(
      given[0].ends_with(".fdf") ? "viewer.saveComments(this, '" + given[0] + "'); 'sent'"
                                 : "viewer.saveCopy(this, '" + given[0] +
                                       "', {scripts: {'com.tovra.havrela.EmailReview.Register': null}}); 'sent'");
  require(answer == "sent", answer);
  return look(person);
}

// Who has begun the review merges an answer by opening it. The others choose "Merge Comments onto Master PDF", and may
// write into the copy before.
Texts mergeThere(Reviewer& person, const Texts& given) {
  return changeThere(person, [&] {
    viewer::takeAlertLog();
    const HVDoc copy = viewer::openShown(given[0]);
    viewer::runIdleWork();
    if (copy == person.shown() || !viewer::findShown(copy)) return;
    if (!given[2].empty()) {
      const PDDoc model = HavrView::modelDocumentOf(copy);
      const PDAnnot written = CPDAnnotMgr::fromName(model, 0, given[2]);
      gCPDAnnotFactory->fromPDAnnot(0, written)->setParam(contents_K, given[3], kUserEdit);
    }
    gCHVCollabMgr->importNotesIntoReviewOnIdle(copy, true);
    viewer::runIdleWork();
    require(!viewer::findShown(copy), "the copy was not merged");
  });
}

// The document is not open yet: that of the answer leads to it.
Texts openByMailThere(Reviewer& person, const Texts& given) {
  person.home().makeCurrent();
  viewer::openShown(given[0]);
  viewer::runIdleWork();
  openThere(person, {given[1]});
  return look(person, false);
}

Texts importThere(Reviewer& person, const Texts& given) {
  return changeThere(person, [&] {
    viewer::takeAlertLog();
    viewer::answerNextFileDialog({given[0]});
    HavrView::importComments(person.shown());
    for (const std::string& alert : viewer::takeAlertLog())
      if (alert.find("could not be imported") != std::string::npos) throw std::runtime_error(alert);
  });
}

}  // namespace

std::string RandomMailReview::Options::text() const {
  return std::string(hasOutsider ? "dan writes into mail, " : "") + (hasImports ? "imports, " : "") +
         (hasEditors ? "they mend what others write, " : "") + (areClocksWrong ? "wrong clocks" : "right clocks");
}

// The review begins with a document that has three comments: by eve, who takes no part, by ida, and by ann.
RandomMailReview::RandomMailReview(const Options& options, Viewers& viewers) : options_(options), viewers_(viewers) {
  std::string notes;
  const std::string date = miTimeRecToString(miTimeGetTime(now_ - kDay), HSTimeForm::pdfDateWithZone);
  for (const std::string writer : {"eve", "ida", "ann"}) {
    const std::string text = newText(writer);
    notes += "<< /Subtype /Text /Rect [9 9 29 29] /M (" + date + ") /T (" + writer + ") /NM (x" +
             std::to_string(writers_.size()) + ") /Contents (" + text + ") >>";
  }
  for (const auto& [person, computer] :
       std::initializer_list<std::pair<std::string, int>>{{kInitiator, 0}, {"ann", 0}, {"ann", 1}, {"bo", 0}}) {
    auto& viewer = viewers_[{person, computer}];
    if (!viewer) viewer = std::make_unique<DistantReviewer>(person);
    viewer->begin("");
    viewer->ask(&beginThere, {""}, now_);
    files_.push_back({{}, person, place_.path() / (person + std::to_string(computer) + ".pdf"), computer});
  }
  File& first = files_.front();
  viewer::writeWholeFile(first.path, Reviewer::emptyPages(2, notes));
  first.isOpen = true;
  tell("begin");
  act(first, &openThere, {first.path, "is no review yet"});
  first.had = textsOf(first.comments);
  const Mail invitation = send(first);
  save(first);
  for (File& file : files_)
    if (&file != &first) {
      fs::copy_file(invitation.path, file.path);
      file.comments = invitation.comments;
      file.had = textsOf(file.comments);
      file.saved = file;
      open(file);
    }
  story_.clear();
}

// --- Small things ----------------------------------------------------------------------------------------------------

std::string RandomMailReview::newText(const std::string& writer) {
  const std::string text = "t" + std::to_string(writers_.size() + 1) + ".";  // which no other one contains
  writers_[text] = writer;
  return text;
}

std::string RandomMailReview::label(const File& file) { return file.person + std::to_string(file.computer); }

RandomMailReview::Texts RandomMailReview::textsOf(const Comments& comments) {
  Texts all;
  for (const auto& [name, comment] : comments) all.insert(comment.text);
  return all;
}

// Answers the name of a comment that only one of them has, or that looks different there.
std::string RandomMailReview::whatDiffers(const Comments& one, const Comments& other) {
  const auto isIn = [](const Comments& comments, const auto& entry) {
    const auto found = comments.find(entry.first);
    return found != comments.end() && found->second.shows(entry.second);
  };
  for (const auto& entry : one)
    if (!isIn(other, entry)) return entry.first;
  for (const auto& entry : other)
    if (!isIn(one, entry)) return entry.first;
  return "";
}

// --- What people do --------------------------------------------------------------------------------------------------

bool RandomMailReview::act(File& file, Act what, const DistantReviewer::Texts& given) {
  constexpr std::time_t kErrors[] = {0, -5 * kDay, kHour, 9 * kDay};
  const std::time_t error =
      options_.areClocksWrong ? kErrors[(file.person.back() + file.computer) % std::size(kErrors)] : 0;
  const DistantReviewer::Texts seen = viewers_.at({file.person, file.computer})->ask(what, given, now_ + error);
  if (seen.empty()) return true;
  const Comments before = std::exchange(file.comments, {});
  for (auto value = seen.begin() + 1; value != seen.end(); value += 8)
    if (!file.comments
             .try_emplace(value[0],
                          Comment{value[1], value[2], value[3], value[4], value[5], value[6], std::stoll(value[7])})
             .second)
      blame("twice", value[0] + " is there twice");
  std::string& shown = story_.back().shown;
  shown.clear();
  if (!whatDiffers(before, file.comments).empty())
    for (const auto& [name, comment] : file.comments) shown += " " + name + "=" + comment.author + ":" + comment.text;
  return !seen.front().empty();
}

void RandomMailReview::actOnly(File& file, Act what, const DistantReviewer::Texts& given) {
  const Comments before = file.comments;
  act(file, what, given);
  if (const std::string name = whatDiffers(before, file.comments); !name.empty()) blame("changed", name);
}

void RandomMailReview::open(File& file) {
  tell(label(file) + " open");
  file.isOpen = true;
  actOnly(file, &openThere, {file.path});
}

void RandomMailReview::save(File& file) {
  tell(label(file) + " save");
  actOnly(file, &saveThere);
  file.saved = file;
  expose(file);
}

// The marks in a file do not tell who has written into a comment of somebody else.
void RandomMailReview::expose(File& file) {
  for (const auto& [name, comment] : file.comments)
    if (mended_.contains(comment.text)) untold_.insert(comment.text);
}

void RandomMailReview::close(File& file, bool saves) {
  if (saves) save(file);
  tell(label(file) + " close");
  act(file, &closeThere);
  file.isOpen = false;
  file.done.clear();
  file.undone.clear();
  static_cast<Content&>(file) = file.saved;
}

void RandomMailReview::giveUp(File& file, const std::string& name, const std::string& text) {
  file.gone.insert(text);
  file.givenUp.emplace(name, text);
}

// Who has begun the review deletes also what others have written, and may mend it.
void RandomMailReview::edit(File& file) {
  enum { kAdd, kAnswer, kDelete, kMove, kWrite };
  constexpr std::array kActs{kAdd, kAnswer, kDelete, kMove, kWrite, kWrite, kWrite};
  std::vector<std::string> mine, all{""};
  for (const auto& [name, comment] : file.comments) {
    all.push_back(name);
    if (comment.author == file.person) mine.push_back(name);
  }
  const auto what = oneOf(kActs);
  const Comments before = file.comments;
  const auto tellEdit = [&](const std::string& story) { tell(label(file) + " " + story); };
  if (what == kAdd || what == kAnswer || mine.empty()) {
    const std::string name = newName(), text = newText(file.person), parent = what == kAnswer ? oneOf(all) : "";
    tellEdit("add " + name + ": " + text + (parent.empty() ? "" : " to " + parent));
    act(file, &addThere, {name, text, parent});
  } else if (what == kMove) {
    const std::string name = oneOf(mine), place = std::to_string(10 + ++moveCount_);  // each once
    tellEdit("move " + name + " to " + place);
    act(file, &Acts::move, {name, place});
    const std::string look = file.comments.at(name).look(), former = before.at(name).look();
    if (look != former) movedFrom_[name + look] = name + former;  // an answer has no place
  } else if (what == kDelete) {
    const std::string name = file.person == kInitiator ? oneOf(file.comments).first : oneOf(mine);
    tellEdit("delete " + name + ": " + before.at(name).text);
    act(file, &Acts::remove, {name});
    for (const auto& [one, comment] : before)
      if (!file.comments.contains(one)) giveUp(file, one, comment.text);
  } else {
    const bool isEditor = options_.hasEditors && happens(40);
    const std::string name = isEditor ? oneOf(file.comments).first : oneOf(mine), text = newText(file.person);
    if (before.at(name).author != file.person) mended_.insert(text);
    if (isOfStranger(before.at(name).subject)) untold_.insert(text);
    tellEdit("write " + name + ": " + before.at(name).text + " -> " + text);
    act(file, &Acts::write, {name, text});
    if (isSigned(text)) giveUp(file, name, before.at(name).text);  // else it comes back
    grownFrom_[text] = {before.at(name).text, before.at(name).author};
  }
  file.had.merge(textsOf(file.comments));
  file.done.push_back({before, file.comments, false});
  file.undone.clear();
}

void RandomMailReview::undo(File& file, bool redoes) {
  auto &from = redoes ? file.undone : file.done, &to = redoes ? file.done : file.undone;
  if (from.empty()) return;
  const Change change = from.back();
  tell(label(file) + (redoes ? " redo" : " undo"));
  if (!act(file, redoes ? &Acts::redo : &Acts::undo)) return blame("undo", "there is nothing to undo or redo");
  from.pop_back();
  to.push_back(change);
  const Comments &before = redoes ? change.before : change.after, &expected = redoes ? change.after : change.before;
  if (const std::string name = whatDiffers(expected, file.comments); !name.empty())
    return blame("undo", name + " is not as it was");
  for (const auto& [name, comment] : expected)
    if (const auto former = before.find(name); former == before.end() || !former->second.shows(comment))
      hasComeBack_.insert(name);
  const Texts removed = textsOf(before), restored = textsOf(expected);
  for (const std::string& text : removed) {
    if (restored.contains(text)) continue;
    if (change.hasComeIn) {
      file.had.erase(text);  // it may come again
    } else {
      file.gone.insert(text);
      undone_.insert(text);
    }
  }
  for (const std::string& text : restored) {
    if (removed.contains(text)) continue;
    file.had.insert(text);
    file.gone.erase(text);
    if (!change.hasComeIn) undone_.insert(text);
  }
}

// ida sends invitations, the others their comments.
RandomMailReview::Mail& RandomMailReview::send(File& file) {
  const bool isInvitation = file.person == kInitiator, isAlone = !isInvitation && happens(20);
  Mail& mail = (isInvitation ? invitations_ : answers_).emplace_back();
  mail.label = "mail" + std::to_string(++mailCount_);
  mail.path = place_.path() / (mail.label + (isAlone ? ".fdf" : ".pdf"));
  tell(label(file) + (isInvitation ? " invite with " : " answer with ") + mail.label +
       (isAlone ? ", comments alone" : ""));
  actOnly(file, isInvitation ? &inviteThere : &answerThere, {mail.path});
  mail.comments = file.comments;
  mail.givenUp = file.givenUp;
  if (isInvitation) file.saved = file;  // which comes first
  expose(file);
  if (options_.hasOutsider && !isAlone && mailCount_ > 1 && happens(40)) writeAsOutsider(mail);
  return mail;
}

void RandomMailReview::takeIn(File& file, Mail mail, Act how) {
  tell(label(file) + (how == &importThere ? " import " : file.isOpen ? " merge " : " open by way of ") + mail.label);
  file.isOpen = true;
  const Comments before = file.comments;
  std::vector<std::string> mine;
  for (const auto& [name, comment] : mail.comments)
    if (comment.author == file.person) mine.push_back(name);
  DistantReviewer::Texts given{mail.path, file.path, "", ""};
  if (how == &mergeThere && file.person != kInitiator && !mine.empty() && happens(30)) {
    Comment& written = mail.comments.at(given[2] = oneOf(mine));
    const std::string former = std::exchange(written.text, given[3] = newText(file.person));
    story_.back().what += " after writing " + given[2] + ": " + former + " -> " + given[3];
    if (isOfStranger(written.subject)) untold_.insert(given[3]);
    giveUp(file, given[2], former);
    grownFrom_[given[3]] = {former, file.person};
  }
  const bool hasDoneSomething = act(file, how, given);
  for (const auto& [name, comment] : file.comments)  // who asks for it gets back what they have deleted
    if (how == &importThere && comment.author == file.person && !before.contains(name)) {
      undone_.insert(comment.text);
      hasComeBack_.insert(name);
    }
  file.givenUp.insert(mail.givenUp.begin(), mail.givenUp.end());
  judge(file, before, mail);
  file.had.merge(textsOf(file.comments));
  if (!hasDoneSomething) return;
  file.done.push_back({before, file.comments, true});
  file.undone.clear();
}

void RandomMailReview::writeAsOutsider(Mail& mail) {
  const bool drops = pick(2), dates = pick(2);
  const std::string date = miTimeRecToString(miTimeGetTime(now_), HSTimeForm::pdfDateWithZone);
  if (drops) mail.givenUp.clear();
  AnotherProgram program(mail.path);
  std::string& story = story_.back().what;
  story += drops ? ", by way of dan, whose program drops the marks:" : ", by way of dan:";
  for (QPDFObjectHandle note : program.notes()) {
    const std::string name = note.getKey("/NM").getUTF8Value();
    Comment& comment = mail.comments.at(name);
    if (drops) AnotherProgram::dropMarks(note);
    if (happens(30)) {
      const std::string former = std::exchange(comment.text, newText(kOutsider));
      grownFrom_[comment.text] = {former, comment.author};
      note.removeKey("/RC");
      program.write(name, comment.text, dates ? date : "");
      if (dates) comment.changed = now_;
      story += " " + name + "=" + comment.text;
    } else if (happens(10)) {
      note.replaceKey("/C", QPDFObjectHandle::parse("[1 0 0]"));
      if (dates) note.replaceKey("/M", QPDFObjectHandle::newString(date));
      comment.color = "#ff0000";
      if (dates) comment.changed = now_;
      story += " " + name + " coloured";
    }
    if (drops) untold_.insert(comment.text);
  }
  program.save();
}

// --- What must hold --------------------------------------------------------------------------------------------------

// Only who has begun the review signs what they write into comments by others.
bool RandomMailReview::isSigned(const std::string& text) const {
  const std::string& writer = writers_.at(text);
  return writer == kInitiator || (writer != kOutsider && !mended_.contains(text));
}

// Whether one of the others has grown from it. Words that nobody signs count only for who has written the former ones,
// and when ida has gone on from them.
bool RandomMailReview::isReplaced(const std::string& text, const Texts& others) const {
  return std::ranges::any_of(others, [&](std::string other) {
    bool counts = false;
    for (auto former = grownFrom_.find(other); former != grownFrom_.end(); former = grownFrom_.find(other)) {
      const auto& [formerText, author] = former->second;
      counts |= author != kInitiator && writers_.at(other) == kInitiator;
      if (formerText == text) return counts || isSigned(other) || writers_.at(other) == writers_.at(text);
      other = formerText;
    }
    return false;
  });
}

// In the comment, or in the one whose words it keeps.
bool RandomMailReview::isGivenUp(std::string name, const std::string& text, const Places& places) {
  for (; !name.empty(); name = partsOfNoteName(name).first)
    if (places.contains({name, text})) return true;
  return false;
}

// Null when nobody can tell.
const RandomMailReview::Comment* RandomMailReview::whoLooksLater(const std::string& name, const Comment& one,
                                                                 const Comment& other) const {
  const auto hasGrownFrom = [&](const Comment& later, const Comment& former) {
    for (auto look = movedFrom_.find(name + later.look()); look != movedFrom_.end();
         look = movedFrom_.find(look->second))
      if (look->second == name + former.look()) return true;
    return false;
  };
  if (hasComeBack_.contains(name) || one.look() == other.look()) return nullptr;
  if (hasGrownFrom(one, other)) return &one;
  if (hasGrownFrom(other, one)) return &other;
  if (options_.areClocksWrong || one.changed == other.changed) return nullptr;
  return one.changed > other.changed ? &one : &other;
}

void RandomMailReview::judge(const File& file, const Comments& before, const Mail& mail) {
  const Texts had = textsOf(before), present = textsOf(file.comments);
  Texts known = textsOf(mail.comments);
  known.insert(file.had.begin(), file.had.end());
  for (const auto& [name, text] : file.givenUp) known.insert(text);  // with all that it has replaced
  std::map<std::string, std::string> places;
  for (const auto& [name, comment] : file.comments) {
    const auto answers = [&](const auto& e) { return e.second.answers == name; };
    const bool isAnswered = std::ranges::any_of(file.comments, answers);
    const bool isAnsweredByPerson = std::ranges::any_of(
        file.comments, [&](const auto& e) { return answers(e) && partsOfNoteName(e.first).first.empty(); });
    if (const auto& [other, isNew] = places.try_emplace(comment.text, name); !isNew && !isAnswered)
      blame("twice", comment.text + " in " + name + " and " + other->second);
    const bool wasReplaced = isGivenUp(name, comment.text, file.givenUp) &&
                             (file.gone.contains(comment.text) || isReplaced(comment.text, file.had));
    const bool isFromReview = comment.author == kInitiator && file.person != kInitiator;
    if (!had.contains(comment.text) && file.had.contains(comment.text) && wasReplaced && !isFromReview &&
        !isAnsweredByPerson && !undone_.contains(comment.text))
      blame("back", comment.text + " in " + name);
  }
  // What this person has written into the note that keeps a text gives way as soon as a mail has the note.
  const auto isWrittenOver = [&](const std::string& name, const std::string& text) {
    return std::ranges::any_of(file.comments, [&](const auto& e) {
      const auto former = grownFrom_.find(e.second.text);
      return partsOfNoteName(e.first).first == name && former != grownFrom_.end() && former->second.text == text;
    });
  };
  for (const Comments* all : {&before, &mail.comments})
    for (const auto& [name, comment] : *all)
      if (!present.contains(comment.text) && !file.gone.contains(comment.text) && !undone_.contains(comment.text) &&
          !isReplaced(comment.text, known) && !isGivenUp(name, comment.text, file.givenUp) &&
          !isWrittenOver(name, comment.text))
        blame("lost", comment.text + " of " + name + (all == &before ? ", which was there" : ", which came"));
  for (const auto& [name, comment] : file.comments) {
    const auto here = before.find(name), there = mail.comments.find(name);
    if (here == before.end() || there == mail.comments.end() || here->second.text != there->second.text ||
        here->second.text != comment.text || here->second.author != there->second.author ||
        here->second.place.empty() != there->second.place.empty())
      continue;
    const Comment* const later = whoLooksLater(name, here->second, there->second);
    if (later && later->look() != comment.look())
      blame("look", name + " is at " + comment.look() + ", not " + later->look());
  }
  for (const auto& [name, comment] : mail.comments)
    if (comment.author == kInitiator && writers_.at(comment.text) == kInitiator && !untold_.contains(comment.text) &&
        file.comments.contains(name) && !isSigned(file.comments.at(name).text) && !isReplaced(comment.text, file.had) &&
        !isGivenUp(name, comment.text, file.givenUp))
      blame("review", name + " has " + file.comments.at(name).text + ", but in the review it has " + comment.text);
  judgeNames(file);
}

// Words that came by way of dan pass for those of who has sent them, but not for those of who gets them.
void RandomMailReview::judgeNames(const File& file) {
  for (const auto& [name, comment] : file.comments) {
    const std::string writer = writers_.contains(comment.text) ? writers_.at(comment.text) : "nobody";
    const bool isTold = isOfStranger(comment.subject);
    const bool isMended = mended_.contains(comment.text) || untold_.contains(comment.text);
    if (writer != comment.author && !isTold && !isMended && (writer != kOutsider || comment.author == file.person))
      blame("name", name + ": " + comment.author + " has not written " + comment.text + ", but " + writer +
                        ", and the subject is \"" + comment.subject + '"');
    if (writer == comment.author && isTold && !untold_.contains(comment.text))
      blame("subject",
            name + ": " + writer + " has written " + comment.text + ", and the subject is \"" + comment.subject + '"');
  }
}

// --- One step, and the end -------------------------------------------------------------------------------------------

void RandomMailReview::step(unsigned seed) {
  if (!faults_.empty()) return;
  random_.seed(seed);
  constexpr std::time_t kPauses[] = {0, 1, kMinute, kHour, kDay};
  now_ += oneOf(kPauses);
  try {
    File& file = happens(40) ? files_.front() : oneOf(files_);
    const bool isInitiator = &file == &files_.front();
    if (!file.isOpen && isInitiator && !answers_.empty() && happens(50))
      return takeIn(file, oneOf(answers_), &openByMailThere);
    if (!file.isOpen) return open(file);
    int choice = pick(24);
    const auto is = [&](int weight) { return (choice -= weight) < 0; };
    if (is(8)) return edit(file);
    if (is(2)) return undo(file, false);
    if (is(1)) return undo(file, true);
    if (is(2)) return save(file);
    if (is(3)) return void(send(file));
    if (is(5)) {
      auto& mails = isInitiator ? answers_ : invitations_;
      if (!mails.empty()) takeIn(file, oneOf(mails), &mergeThere);
      return;
    }
    if (is(1)) {
      auto& mails = happens(50) && !answers_.empty() ? answers_ : invitations_;
      if (options_.hasImports) takeIn(file, oneOf(mails), &importThere);
      return;
    }
    close(file, happens(60));
  } catch (const std::exception& error) {
    viewers_.clear();
    blame("broken", error.what());
  }
}

// All answer, and ida merges each answer twice.
void RandomMailReview::end() {
  if (!faults_.empty()) return;
  tell("--- the end");
  try {
    for (File& file : files_)
      if (file.isOpen) close(file, true);
    File& ours = files_.front();
    open(ours);
    for (File& file : files_) {
      if (&file == &ours) continue;
      open(file);
      const Mail& answer = send(file);
      takeIn(ours, answer, &mergeThere);
      const Comments before = ours.comments;
      takeIn(ours, answer, &mergeThere);
      if (const std::string name = whatDiffers(before, ours.comments); !name.empty())
        blame("changed", name + " by the same mail again");
      close(file, false);
      if (!faults_.empty()) break;
    }
    close(ours, true);
  } catch (const std::exception& error) {
    viewers_.clear();
    blame("broken", error.what());
  }
}

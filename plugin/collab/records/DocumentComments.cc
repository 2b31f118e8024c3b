/*
 * Keeps a sorted list of a document's comments and works out which version of them others should
 * be told of. Observer calls put changed comments into stale_, and the next question reads those
 * again, so a pointer into all_ may not be kept beyond it. Before a change by the person, pasts_
 * takes what others have seen; versionOf and deletionOf compare the present with it. Changes made
 * while isReceiving_ is set leave no such past. Before others get the file, writeVersions must run
 * and then expose, from which the comparison starts anew.
 */
#include "plugin/collab/records/DocumentComments.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "plugin/model/NameOfContents.h"

namespace {

// Without what an undo of other comments may leave different, what nobody else gets, and the date: an undo need not
// bring that back.
CAgg contentOf(const CPDAnnot& annot) {
  CAgg content = annot.getParams();
  for (const CLazyAtom* property : {&inReplyTo_K, &refType_K, &seqNum_K, &popupOpen_K, &modDate_K})
    content.remove(*property);
  return content;
}

}  // namespace

DocumentComments::DocumentComments(PDDoc document, MayChange mayChange)
    : document_(document), mayChange_(std::move(mayChange)) {
  gCPDAnnotFactory->addObserver(this);
  gCPDAnnotFactory->addOmniObserver(this);
}

DocumentComments::~DocumentComments() {
  gCPDAnnotFactory->removeOmniObserver(this);
  gCPDAnnotFactory->removeObserver(this);
}

const DocumentComments::All& DocumentComments::all() {
  refresh();
  return all_;
}

const DocumentComments::Local* DocumentComments::find(const CAnnotRef& reference) {
  // Of several comments with equal references this is the first. lower_bound may also stop at a
  // greater one, hence the second test.
  const auto found = all().lower_bound(reference);
  return found == all_.end() || CAnnotRefLess()(reference, found->first) ? nullptr : &found->second;
}

bool DocumentComments::hasChanged(const CAnnotRef& reference) {
  const Local* const local = find(reference);
  const auto past = pasts_.find(reference);
  // A past without a comment means that it has gone from here, which is a change. Without a past,
  // nothing has happened to it.
  if (!local || past == pasts_.end()) return past != pasts_.end();
  const std::optional<CommentVersion>& seen = past->second.seen;
  return !seen || versionOf(reference, *local).modified != seen->modified;
}

uint64_t DocumentComments::getVersion() {
  refresh();
  return version_;
}

// --- Versions --------------------------------------------------------------------------------------

// The annotation has the marks that it was last seen with, or that an import has brought. Whoever writes into it here
// changes none of them, and neither does another program.
CommentVersion DocumentComments::versionOf(const CAnnotRef& reference, const Local& local) const {
  const auto past = pasts_.find(reference);
  const bool isVersion = past == pasts_.end() || mayChange_(local.author);
  // The kept version holds until read makes a new entry or setHistory clears it. Where the person
  // may not change the comment but it has a past, nothing is kept, and the answer is made from the
  // annotation at each call.
  if (isVersion && local.version) return *local.version;
  const PDAnnot annotation = local.annot->getAnnot();
  CommentVersion version{HistoryOfWords(annotation, local.annot->getParam(contents_K).toEStr()), local.modified};
  if (!isVersion) return version;
  if (past == pasts_.end()) return local.version.emplace(std::move(version));

  const std::optional<CommentVersion>& seen = past->second.seen;
  Mark words = version.history.present();
  if (words.kind == Mark::kUnsigned) words.times = 1;        // an undo has brought them back, and notes no mark
  const bool isKnown = seen && seen->history.covers(words);  // else an import tells that they were replaced since
  // Back at the very content that others saw, the comment is that version again, with its former
  // date, so a change that was undone is not told to anybody.
  if (isKnown && contentOf(*local.annot) == past->second.content) return local.version.emplace(*seen);
  version.history = MarksOf(annotation);
  if (seen && (version.history.isEmpty() || !version.knows(*seen))) {  // an undo has brought back older marks, or none
    // Going on from the history that others have seen keeps their version among the former ones;
    // from the annotation's own marks, ours would not know theirs.
    version.history = seen->history;
    version.history.grow(words.digest, seen->isDeleted);
  }
  version.history.grow(words.digest);
  // A slow clock must not make the new version look older: seen at 1000 and now dated 990, it
  // becomes 1001; dated 1005, it stays 1005.
  if (seen) version.modified = std::max(version.modified, seen->modified + 1);
  return local.version.emplace(std::move(version));
}

std::optional<CommentVersion> DocumentComments::deletionOf(const CAnnotRef& reference) {
  const auto past = pasts_.find(reference);
  // find may read stale comments and add to pasts_ meanwhile; an iterator of std::map outlives
  // that.
  if (past == pasts_.end() || !past->second.seen || find(reference)) return std::nullopt;
  // With nothing removed there is a deletion only if setDeletions or expose has put one into seen,
  // and that one is answered as it is.
  if (!past->second.removed) return past->second.seen->isDeleted ? past->second.seen : std::nullopt;
  CommentVersion deletion = *past->second.removed;
  deletion.isDeleted = true;
  // The deletion has to be later than what it deletes: a comment last dated 1000 is deleted at
  // 1001.
  deletion.modified++;
  return deletion;
}

std::optional<CommentVersion> DocumentComments::presentOf(const CAnnotRef& reference) {
  const Local* const local = find(reference);
  return local ? versionOf(reference, *local) : deletionOf(reference);
}

std::map<CAnnotRef, CommentVersion, CAnnotRefLess> DocumentComments::deletions() {
  std::map<CAnnotRef, CommentVersion, CAnnotRefLess> all;
  // Asking deletionOf may add pasts while this loop runs, which a std::map allows.
  for (const auto& [reference, past] : pasts_)
    if (const std::optional<CommentVersion> deletion = deletionOf(reference)) all[reference] = *deletion;
  return all;
}

void DocumentComments::setDeletions(const CommonComments& deleted) {
  for (const auto& [reference, date] : deleted.dates) {
    if (find(reference)) continue;  // an older copy of the file may have brought it back
    const CommentVersion deletion = deleted.deletionOf(reference);
    const std::optional<CommentVersion> here = deletionOf(reference);
    if (!here)
      pasts_[reference] = {.seen = deletion};
    else if (deletion.isLaterThan(*here))
      pasts_[reference].removed = deletion;
  }
}

void DocumentComments::writeVersions() {
  refresh();
  // Otherwise paramsWillChange would take the new date for a change by the person.
  const Temporarily notByThePerson = receiving();
  for (const auto& [reference, past] : pasts_) {
    const Local* const local = find(reference);
    if (!local) continue;
    CPDAnnot& annot = *local->annot;
    const CommentVersion version = versionOf(reference, *local);
    RememberMarks(annot, version.history);
    if (version.modified != local->modified) annot.setParam(modDate_K, miTimeGetTime(version.modified), kNoTrace);
  }
  // The dates just written have made their comments stale.
  refresh();
}

void DocumentComments::expose(const std::function<bool(const CAnnotRef&)>& isPublished) {
  std::map<CAnnotRef, Past, CAnnotRefLess> gone;
  // deletions() needs the old pasts, so the new map is filled before it replaces them. The
  // deletion moves into seen: a comment removed at 1000 is answered as deleted at 1001, and stays
  // at 1001 instead of gaining a second with each expose.
  for (const auto& [reference, deletion] : deletions()) gone[reference].seen = deletion;
  pasts_ = std::move(gone);
  // Without its entry, an import that is undone later counts as a deletion like any other.
  std::erase_if(imported_, [&](const auto& import) { return isPublished(import.first); });
  version_++;
}

void DocumentComments::markAll() {
  for (const auto& [reference, local] : all()) {
    // Comments with marks keep them; for the others, history begins with their present words.
    if (!MarksOf(local.annot->getAnnot()).isEmpty()) continue;
    History history;
    history.grow(DigestOfWords(local.annot->getParam(contents_K).toEStr()));
    setHistory(local, history);
  }
}

// What has come in counts as seen: with the past gone, the person's next change is compared with
// this version.
void DocumentComments::take(const CAnnotRef& reference, const History& history) {
  pasts_.erase(reference);
  imported_.erase(reference);
  if (const Local* const local = find(reference)) setHistory(*local, history);
}

void DocumentComments::setHistory(const Local& local, const History& history) {
  const CKeepPDDocFlags keepFlags(document_);  // nobody is asked to save marks
  RememberMarks(*local.annot, history);
  // The kept version still has the former history.
  local.version.reset();
}

// --- Names -----------------------------------------------------------------------------------------

namespace {

// A feed drops control codes: the comment would come back from there under another name, as a second one.
bool canTravel(const CEStr& name) {
  return !name.isEmpty() && std::ranges::none_of(name.utf16(), [](char16_t unit) { return unit < ' '; });
}

}  // namespace

// Walks the groups of equal references in the sorted list. Of three comments with one usable name,
// the one whose contents sort first keeps it and two are renamed; if the name cannot travel, all
// three are.
void DocumentComments::nameAll() {
  std::multimap<std::string, CPDAnnot*> unnamed;  // in an order that all copies of the file share
  const All& comments = all();
  for (auto first = comments.begin(); first != comments.end();) {
    const auto isNamesake = [first](const auto& next) { return !CAnnotRefLess()(first->first, next.first); };
    const auto end = std::find_if_not(std::next(first), comments.end(), isNamesake);
    const bool mayKeepName = canTravel(first->first.name);
    if (!mayKeepName || std::next(first) != end) {
      std::multimap<std::string, CPDAnnot*> namesakes;
      for (; first != end; ++first)
        namesakes.emplace(NameOfContents(first->second.annot->getAnnot()), first->second.annot);
      if (mayKeepName) namesakes.erase(namesakes.begin());
      unnamed.merge(namesakes);
    }
    first = end;
  }
  if (unnamed.empty()) return;
  const Temporarily notByThePerson = receiving();
  const CKeepPDDocFlags keepFlags(document_);
  for (const auto& [contents, annot] : unnamed) {
    NameAfterContents(annot->getPage(), annot->getAnnot());
    stale_.insert(annot);  // which no observer hears of
  }
  // Has to run while notByThePerson lives, for only then does read hand a past on to the new name.
  refresh();
}

// --- Reading ---------------------------------------------------------------------------------------

// Comments hear nothing of pages that come or go before theirs.
void DocumentComments::refresh() {
  // pageCount_ starts at -1, which no document has, so the first call takes in all comments.
  if (const int32_t pageCount = PDModel::countPages(document_); pageCount != std::exchange(pageCount_, pageCount)) {
    gCPDAnnotFactory->internPDDoc(document_);
    for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document_)) stale_.insert(annot);
  }
  // Reading may make more comments stale. Each round takes the whole set away first, because an
  // insertion into the set that the loop walks could invalidate its iterators.
  while (!stale_.empty())
    for (CPDAnnot* annot : std::exchange(stale_, {}))
      if (!annot->isDying()) read(annot);
}

void DocumentComments::read(CPDAnnot* annot) {
  if (annot->getSubtype() == Popup_K) return;
  const CAgg params = annot->getParams({name_K, author_K, modDate_K, stateModel_K});
  if (CHVActionHandler::isPrivate(params)) return;
  const CAnnotRef reference{params[name_K].toEStr(), annot->getPage()};
  // A known comment is taken out and put in again, since its key may have changed; that also drops
  // its kept version. former refers to the key in all_, so it must not be used after the erasing.
  if (const auto place = places_.extract(annot)) {
    const CAnnotRef& former = place.mapped()->first;
    // A name given by the review takes the past along. When the person moves or renames a comment,
    // paramsWillChange has noted it as removed from its old place instead.
    const bool hasNewName = isReceiving_ && former.name.compare(reference.name) != 0;
    if (const auto past = pasts_.find(former); hasNewName && past != pasts_.end()) pasts_[reference] = past->second;
    all_.erase(place.mapped());
  }
  // A comment with a negative page is on none, and gets no entry.
  if (reference.page >= 0)
    places_[annot] = all_.emplace(reference, Local{annot, params[author_K].toEStr(), SecondsOfDate(params[modDate_K])});
  version_++;
}

// Reads just this comment, even a dying one that refresh would pass over, so that observers can
// ask in the middle of a change.
const DocumentComments::All::value_type* DocumentComments::placeOf(CPDAnnot* annot) {
  if (stale_.erase(annot) > 0 || !places_.contains(annot)) read(annot);
  const auto place = places_.find(annot);
  return place == places_.end() ? nullptr : &*place->second;
}

// --- What happens to comments ----------------------------------------------------------------------

bool DocumentComments::isUndoing() const {
  const HVDoc view = HavrView::documentShowing(document_);
  return view && HavrView::isUndoing(view) && !HVUndoIsRedoing();
}

// Only the first change since the last expose is noted: a later one finds a past and leaves it
// alone. versionOf has to be asked before there is an entry, or it would take the comment for a
// new one.
void DocumentComments::remember(CPDAnnot* annot) {
  const auto* const place = placeOf(annot);
  if (!place || pasts_.contains(place->first)) return;
  const CommentVersion seen = versionOf(place->first, place->second);
  pasts_[place->first] = {.seen = seen, .content = contentOf(*annot)};
}

void DocumentComments::didInternAnnot(CPDAnnot* annot) {
  if (annot->getDoc() == document_) stale_.insert(annot);
}

void DocumentComments::didAddAnnot(CPDAnnot* annot) {
  if (annot->getDoc() != document_) return;
  stale_.insert(annot);
  if (!isReceiving_) noteNew(annot);
}

// The person becomes the author of what comes in.
void DocumentComments::willImportAnnot(PDDoc document, PDPage page, const CEStr& name) {
  if (document == document_) willImport({name, PDModel::pageNumber(page)});
}

// The host tells so of what an import brings.
void DocumentComments::didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg*, const CAgg*) {
  if (annot->getDoc() == document_ && type == kCreated && !isReceiving_) noteNew(annot);
}

// An entry without seen marks the comment as new, whereas one that is there already, say from a
// deletion now undone, stays as it is. An import keeps the first copy of this past, for willDie to
// bring back.
void DocumentComments::noteNew(CPDAnnot* annot) {
  const CAnnotRef reference = CAnnotRef::of(annot->getParams({name_K, page_K}));
  const Past& past = pasts_[reference];
  if (const auto import = imported_.find(reference); import != imported_.end() && !import->second)
    import->second = past;
}

void DocumentComments::paramsWillChange(CPDAnnot* annot, const CAgg& change) {
  if (annot->getDoc() != document_ || isReceiving_ || annot->isDying()) return;
  // The former content can be read now, but no more in paramsDidChange.
  remember(annot);
  const auto* const place = change.has(page_K) || change.has(name_K) ? placeOf(annot) : nullptr;
  if (place) pasts_[place->first].removed = versionOf(place->first, place->second);  // it goes from there
}

void DocumentComments::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  if (annot->getDoc() == document_) stale_.insert(annot);
}

void DocumentComments::willDie(CPDAnnot* annot) {
  if (annot->getDoc() != document_) return;
  if (isReceiving_) {  // others have deleted it, and know which words they meant
    if (const auto* const place = placeOf(annot)) pasts_.erase(place->first);
    return;
  }
  remember(annot);
  const auto* const place = placeOf(annot);
  if (!place) return;
  const auto import = isUndoing() ? imported_.find(place->first) : imported_.end();
  const bool takesImportBack = import != imported_.end() && import->second;
  // The past is again what it was when the import came. For a comment that was new then, seen is
  // empty and deletionOf answers nothing; if others knew a deletion under that reference, it holds
  // again.
  if (takesImportBack) {
    pasts_[place->first] = *import->second;
    return;
  }
  Past& past = pasts_[place->first];
  if (past.seen && past.seen->isDeleted && HVUndoIsRedoing()) return;  // the deletion means the same words as before
  const CommentVersion removed = versionOf(place->first, place->second);
  // With nothing removed, deletionOf falls back on seen, which reports nothing unless it is a
  // deletion itself.
  past.removed = mayChange_(place->second.author) ? std::optional(removed) : std::nullopt;
  if (!past.seen && !MarksOf(annot->getAnnot()).isEmpty()) {  // it has come from others
    past.seen = removed;
    past.content = contentOf(*annot);
  }
}

void DocumentComments::didDie(CPDAnnot* annot) {
  stale_.erase(annot);
  // A multimap keeps its iterators valid when other entries come and go, so places_ can hold them.
  // Both entries must go now, as they hold a pointer to an annotation that is no more.
  if (const auto place = places_.extract(annot)) {
    all_.erase(place.mapped());
    version_++;
  }
}

// What the host and other plug-ins do to comments, in the form in which observers and undo know changes through the
// handles.
#include <algorithm>
#include <utility>

#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/PlaceOnPage.h"
#include "resources/strings/undo.h"

namespace {

using Observer = CPDAnnotFactoryObserver;

// The property behind an entry whose changes are reported, or kNoAtom. The popup's entries are those of its comment,
// and it alone can be moved without its owner's knowing.
HSAtom reportedProperty(HSAtom key, bool isPopup) {
  if (key == Contents_K) return contents_K;
  if (key == RC_K) return richContents_K;
  if (key == Open_K) return popupOpen_K;
  if (key == IRT_K) return inReplyTo_K;
  if (key == RT_K) return refType_K;
  // Any change of the flags entry is announced under lock_K, whichever flag it was. What goes to
  // undo comes from comparing all properties in doPDAnnotDidChange, not from this name.
  if (key == F_K) return lock_K;
  if (key == Rect_K && isPopup) return popupRect_K;
  return kNoAtom;
}

// The limit also ends a ring: if A answers B and B answers A, the walk in repliesDidChange stops
// after 50 rounds.
constexpr int kMostToldAbove = 50;

// Every entry not named here counts as changing the look, unknown ones included. AP holds the
// appearance itself, so a write to it must not ask for a new one.
bool attribMightChangeAppearance(HSAtom key) {
  return key != AP_K && key != NM_K && key != Sequence_K && key != IRT_K && key != RT_K && key != M_K &&
         key != CreationDate_K;
}

// Opening a pop-up is no step, nor is the date that may come with it. Objects are copied for each reading, and never
// the same.
bool isWorthUndoing(HSAtom key, const CAgg& value) {
  return key != popupOpen_K && key != modDate_K && value.getType() != CAgg::kMoxObj;
}

CPDAnnotFactory* self(void* clientData) { return static_cast<CPDAnnotFactory*>(clientData); }

}  // namespace

// --- Telling the observers -------------------------------------------------------------------------------

void CPDAnnotFactory::didPerformUndoable(Observer::UndoType type, CPDAnnot* annot, const CAgg* params,
                                         const CAgg* previous) {
  // Once a comment is dying, only its deletion is still reported. An observer could do nothing
  // with a change to it.
  if (annot->isDying() && type != Observer::kDeleted) return;
  // A change needs params that hold a map; previous may be null. With previous, a property counts
  // when its value differs. Without it, being given is enough, except that popupOpen_K does not
  // count and modDate_K does so only when alone. So popupOpen_K with modDate_K reports nothing,
  // modDate_K by itself is reported, and an empty map never is.
  if (type == Observer::kChanged) {
    const CAgg::HSAtomMap* const given = params->getIf<CAgg::kHSAtomMap>();
    const auto differs = [previous, given](const auto& entry) {
      return previous ? isWorthUndoing(entry.first, entry.second) && !previous->hasSameValue(entry.first, entry.second)
                      : entry.first != popupOpen_K && (entry.first != modDate_K || given->size() == 1);
    };
    if (std::ranges::none_of(*given, differs)) return;
  }
  // Both pointers lead to values of the caller, for changes by the host to locals of
  // doPDAnnotDidChange. An observer that needs them later must copy them.
  observers_.tell([&](Observer& observer) { observer.didPerformUndoable(type, annot, params, previous); });
}

void CPDAnnotFactory::beginUndoableBlock(PDDoc document) {
  observers_.tell([&](Observer& observer) { observer.beginUndoableBlock(document); });
}
void CPDAnnotFactory::endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                                       bool leavesNoRecord) {
  observers_.tell(
      [&](Observer& observer) { observer.endUndoableBlock(document, undoTitle, redoTitle, leavesNoRecord); });
}
void CPDAnnotFactory::beginGroupedOps() {
  omniObservers_.tell([](CPDAnnotObserver& observer) { observer.beginGroupedEvents(); });
}
void CPDAnnotFactory::endGroupedOps() {
  omniObservers_.tell([](CPDAnnotObserver& observer) { observer.endGroupedEvents(); });
}
void CPDAnnotFactory::willImportAnnot(PDDoc document, PDPage page, const CEStr& name) {
  observers_.tell([&](Observer& observer) { observer.willImportAnnot(document, page, name); });
}
void CPDAnnotFactory::adjustParamsForPaste(PDDoc document, CAgg& params) {
  observers_.tell([&](Observer& observer) { observer.willPaste(document, params); });
}

void CPDAnnotFactory::repliesDidChange(PDAnnot comment) {
  // A reply that is being made is announced when it is complete.
  CPDAnnot* annot = creating_ ? nullptr : fromPDAnnot(kOnlyKnown, comment);
  // The change names the property and carries no value; whoever is told has to ask the handle for
  // the rest.
  CAgg change;
  change[refType_K];
  // A review state answers the state before it, and shows at the comment that both are about. People's threads are
  // short; in one without end every new reply would be told to all.
  for (int above = 0; annot && above < kMostToldAbove; above++) {
    // Those who are told may delete the comment. The use spans both calls and the questions to the
    // handle after them.
    const CPDAnnot::Use use(*annot);
    annot->paramsWillChange(change);
    annot->paramsDidChange(change);
    // Goes one comment up. If B answers A, a call for B tells B and then A, and ends there because
    // A answers nothing.
    annot = annot->isDying() ? nullptr : annot->getInReplyTo();
  }
}

// --- Documents -------------------------------------------------------------------------------------------

void CPDAnnotFactory::doPDDocWillClose(PDDoc document) {
  // The first message comes while the handles still exist, so observers can let go of them; at the
  // second they are gone.
  observers_.tell([&](Observer& observer) { observer.willClearPDDocAnnotCache(document); });
  forget(document);
  observers_.tell([&](Observer& observer) { observer.didClearPDDocAnnotCache(document); });
}

// Runs twice for a closing document. The second time it usually finds nothing and returns, unless
// a handle was asked for in between.
void CPDAnnotFactory::forget(PDDoc document) {
  const auto known = documents_.find(document);
  if (known == documents_.end()) return;
  // Has to be set before the first drop: a handle made meanwhile would keep the loop below from
  // coming to an end. That loop takes the first entry afresh each time, since drop removes it from
  // the map.
  known->second.isClosing = true;
  while (!known->second.annots.empty()) drop(known->second.annots.begin()->second.get());
  documents_.erase(known);
}

void CPDAnnotFactory::doPDDocWillDeletePages(PDDoc document, int32_t first, int32_t last) {
  // Both ends belong to the range: 2 to 4 means three pages. The pages must still be there, as
  // their lists say which handles to drop.
  for (int32_t page = first; page <= last; page++)
    for (PDAnnot annotation : annotsOfPage(document, page))
      if (CPDAnnot* annot = find(annotation)) drop(annot);
}

// --- Annotations that come and go --------------------------------------------------------------------------

void CPDAnnotFactory::doPDPageDidAddAnnot(PDPage page, PDAnnot annotation, int32_t error) {
  // An annotation that is being made here has no handle yet and is announced by its maker. One
  // with a handle is no news either.
  if (error != 0 || creating_ || fromPDAnnot(kOnlyKnown, annotation)) return;
  // With a real page number the handle is made, where kOnlyKnown above merely looked for it. It
  // stays null for subtypes without a model.
  CPDAnnot* const annot = fromPDAnnot(PDModel::pageNumber(page), annotation);
  if (!annot) return;
  const CPDAnnot::Use use(*annot);
  // Set before the report, so that observers of the creation already see the comment as added.
  annot->setWasAdded(true);
  didPerformUndoable(Observer::kCreated, annot);
  annot->notifyReplyee();
}

void CPDAnnotFactory::doPDPageWillRemoveAnnot(PDPage page, int32_t index) {
  const PDAnnot annotation = PDModel::annotationAt(page, index);
  if (PDModel::annotationSubtype(annotation) == Popup_K || PlaceOnPage::isChanging()) return;  // its comment stays
  // Makes the handle if nobody has asked for it yet, so that the deletion of such a comment is
  // reported as well.
  CPDAnnot* const annot = fromPDAnnot(PDModel::pageNumber(page), annotation);
  if (!annot || annot->ignoreRemove()) return;
  const CPDAnnot::Use use(*annot);
  // Observers need the comment whole to record it, so the handle is dropped last. The host has not
  // yet taken the annotation off the page.
  didPerformUndoable(Observer::kDeleted, annot);
  annot->notifyReplyee();
  drop(annot);
}

// --- Entries that change -------------------------------------------------------------------------------------

void CPDAnnotFactory::doPDAnnotWillChange(PDAnnot annotation, HSAtom key) {
  // Asks as if for a pop-up, which accepts the most keys, and so spares the search for a handle.
  // Rect_K of the comment itself passes here and is turned away below, once the handle shows which
  // of the two annotations it is.
  if (reportedProperty(key, true) == kNoAtom) return;  // of neither a comment nor its pop-up
  CPDAnnot* const annot = fromPDAnnot(kOnlyKnown, annotation);
  // Changes through the handle are reported by the handle; going on would report them twice.
  if (!annot || annot->inSetParams()) return;
  const HSAtom property = reportedProperty(key, annotation != annot->getAnnot());
  if (property == kNoAtom) return;
  // The old values must be copied now, because the host overwrites the entry before
  // doPDAnnotDidChange is called. Annotation and key together find them again, so several changes
  // may be open at once.
  hostChanges_.push_back({annot, annotation, key, annot->getParams()});
  CAgg change;
  change[property];
  annot->paramsWillChange(change);
}

void CPDAnnotFactory::doPDAnnotDidChange(PDAnnot annotation, HSAtom key, int32_t error) {
  const auto open = std::ranges::find_if(
      hostChanges_, [&](const HostChange& change) { return change.annot == annotation && change.key == key; });
  // Without an open change there is no step to report, at most an appearance to renew, and that
  // only after a write that succeeded.
  if (open == hostChanges_.end() && (error != 0 || !attribMightChangeAppearance(key))) return;
  const bool isOfComment = open != hostChanges_.end() || find(annotation);  // else of its pop-up, which is not drawn
  CPDAnnot* const annot = isOfComment ? fromPDAnnot(kOnlyKnown, annotation) : nullptr;
  if (open == hostChanges_.end()) {
    if (annot && !annot->inSetParams()) annot->generateAppearance(true);
    return;
  }
  // Taken out before anybody is told: observers may cause further changes, which add to and remove
  // from this vector and would make the iterator invalid. It also goes when the handle has
  // vanished since.
  const CAgg before = std::move(open->before);
  hostChanges_.erase(open);
  if (!annot) return;
  const CPDAnnot::Use use(*annot);
  // A failed write is no step, but paramsDidChange below still follows, as the answer to
  // paramsWillChange. The same holds for a pop-up that was merely opened: didPerformUndoable drops
  // it, the observers of the comment hear of it.
  if (error == 0) {
    const CAgg now = annot->getParams();
    didPerformUndoable(Observer::kChanged, annot, &now, &before);
  }
  CAgg change;
  change[reportedProperty(key, annotation != annot->getAnnot())];
  annot->paramsDidChange(change);
  if (error == 0 && (key == IRT_K || key == RT_K)) annot->notifyReplyee();
}

// --- Listening to the host -------------------------------------------------------------------------------------

void CPDAnnotFactory::listen(bool start) {
  // One list serves for starting and stopping, so nothing stays registered by oversight. The plus
  // sign before each lambda makes it a plain function pointer, the same in both calls; the factory
  // travels along as client data and comes back through self.
  const auto hear = [&](const auto& notification, auto* handler) {
    if (start) {
      notification.listen(gExtensionID, handler, this);
    } else {
      notification.stopListening(gExtensionID, handler, this);
    }
  };
  hear(
      Notifications::pagesWillBeDeleted, +[](PDDoc document, int32_t first, int32_t last, void* factory) {
        self(factory)->doPDDocWillDeletePages(document, first, last);
      });
  hear(
      Notifications::modelDocumentWillClose,
      +[](PDDoc document, void* factory) { self(factory)->doPDDocWillClose(document); });
  // Others who heard of the end may have asked for a comment once more.
  hear(
      Notifications::modelDocumentCloses, +[](PDDoc document, void* factory) { self(factory)->forget(document); });
  hear(
      Notifications::modelDocumentWillBeSaved, +[](PDDoc document, const PDSaveParameters* parameters, void* factory) {
        // There may be tens of thousands that nobody has looked at yet, so others can work between two pages.
        const HSProgressMonitor* const monitor = parameters->monitor;
        for (int32_t page = 0; page < PDModel::countPages(document); page++) {
          // The value stays 0: the call is there to give others their turn, not to show progress.
          // Both the monitor and its function may be null.
          if (monitor && monitor->setValue) monitor->setValue(0, parameters->monitorData);
          self(factory)->generateAllAppearances(document, page, page);
        }
      });
  hear(
      Notifications::pagesWillPrint, +[](PDDoc document, int32_t first, int32_t last, int32_t, int32_t, void* factory) {
        self(factory)->generateAllAppearances(document, first, last);
      });
  hear(
      Notifications::annotationWillBeRemoved,
      +[](PDPage page, int32_t index, void* factory) { self(factory)->doPDPageWillRemoveAnnot(page, index); });
  hear(
      Notifications::annotationWasAdded, +[](PDPage page, PDAnnot annotation, int32_t error, void* factory) {
        self(factory)->doPDPageDidAddAnnot(page, annotation, error);
      });
  hear(
      Notifications::annotationWillChange,
      +[](PDAnnot annotation, HSAtom key, void* factory) { self(factory)->doPDAnnotWillChange(annotation, key); });
  hear(
      Notifications::annotationDidChange, +[](PDAnnot annotation, HSAtom key, int32_t error, void* factory) {
        self(factory)->doPDAnnotDidChange(annotation, key, error);
      });
  // Comments added between this and the next notification are reported one by one, but inside one
  // block with the titles of the import.
  hear(
      Notifications::commentsWillBeImported,
      +[](PDDoc document, void* factory) { self(factory)->beginUndoableBlock(document); });
  hear(
      Notifications::commentsWereImported, +[](PDDoc document, void* factory) {
        CHSText undoTitle, redoTitle;
        undoTitle.set(IDS_UNDO_ANNOT_IMPORT);
        redoTitle.set(IDS_REDO_ANNOT_IMPORT);
        self(factory)->endUndoableBlock(document, undoTitle, redoTitle);
      });
}

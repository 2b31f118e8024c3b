// Makes, finds and lists the comments of open documents, and tells everybody what happens to them.
//
// It gives each annotation its one handle (CPDAnnot) and picks the model for it by subtype. What the host or other
// plug-ins do to annotations reaches the observers in the same form as changes through the handles. It also keeps the
// properties that new comments start with, in layers: for all, for a subtype, for a subtype with an intent.
//
// The functions live in one file a subject: CPDAnnotFactory.cc (finding and making handles), CPDAnnotFactoryEvents.cc
// (what the host tells), CPDAnnotFactoryDefaults.cc, CPDAnnotFactoryVectors.cc (filtered and sorted lists).
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <vector>

#include "plugin/core/ObserverList.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotImplFactory.h"
#include "resources/StrIDS.h"

struct PDSaveParameters;
enum class CPDFilterCategory : int32_t;  // CPDAnnotFilter.h
enum class CPDSortBy : int32_t;          // CPDAnnotLess.h

class CPDAnnotFactory {
 public:
  CPDAnnotFactory();
  ~CPDAnnotFactory();
  CPDAnnotFactory(const CPDAnnotFactory&) = delete;
  CPDAnnotFactory& operator=(const CPDAnnotFactory&) = delete;

  // --- Subtypes ----------------------------------------------------------------------------------
  void addImplFactory(HSAtom subtype, std::unique_ptr<CPDAnnotImplFactory> factory);  // replaces an earlier one
  std::unique_ptr<CPDAnnotImplFactory> removeImplFactory(HSAtom subtype);
  bool isGenericType(HSAtom subtype) const { return !implFactories_.contains(subtype); }  // has no model
  bool isGeneric(const CPDAnnot* annot) const { return isGenericType(annot->getSubtype()); }
  std::vector<HSAtom> getAnnotTypeVector() const;              // all that have a model
  static bool annotInClass(HSAtom subtype, HSAtom typeClass);  // Draw, Markup, Highlight, Stamp, Comment ...

  // --- Finding comments --------------------------------------------------------------------------
  // These stand in place of a page number. The first finds only handles that exist already; with the second, the
  // annotation may be on any page.
  static constexpr int32_t kOnlyKnown = -1;
  static constexpr int32_t kAnyPage = -2;

  // The handle of an annotation; for a pop-up that of its comment, if known. Null for subtypes without a model, and
  // while a handle is being made. Never raises, and leaves the annotation where it is.
  CPDAnnot* fromPDAnnot(int32_t page, PDAnnot annot);
  void internPDDoc(PDDoc document);  // makes the handles of all comments
  void internPage(PDDoc document, int32_t page);
  // Whoever reads a page piece by piece calls these: they tell the observers, as internPage does.
  void willInternPage(PDDoc document, int32_t page);
  void didInternPage(PDDoc document, int32_t page);

  // The handles that exist: of a document in no useful order, of a page in the order of its list.
  std::vector<CPDAnnot*> getAnnotVector(PDDoc document) const;
  std::vector<CPDAnnot*> getAnnotVectorForPage(PDDoc document, int32_t page);  // empty when there is no such page
  // The handles that pass the filter, sorted. Without an order (kSortByInternal) they stay as above, or are reversed.
  std::vector<CPDAnnot*> getAnnotVector(PDDoc document, CPDSortBy sortBy, bool descending, CPDFilterCategory category);
  std::vector<CPDAnnot*> getAnnotVectorForPage(PDDoc document, int32_t page, CPDSortBy sortBy, bool descending,
                                               CPDFilterCategory category);
  bool hasAnnots(PDDoc document);  // of any subtype, also links; makes all handles first

  // --- Making and deleting comments --------------------------------------------------------------
  // Makes a comment with these properties over the defaults of its "type" and "intent". Null for a type without a
  // model.
  CPDAnnot* newAnnot(PDDoc document, CAgg params, uint32_t trace);
  // Puts a deleted comment back onto a page, as it was. Null when it is gone for good.
  CPDAnnot* restoreAnnot(int32_t page, PDAnnot annot);
  void destroy(const std::vector<CPDAnnot*>& annots, bool undoable);  // as one step; for one see CPDAnnot::destroy

  int32_t getAddedAnnotCount(PDDoc document) const;            // came since the document was opened, and still there
  void setDocNamePrefix(PDDoc document, const CEStr& prefix);  // of names given to comments; no text ends it
  void setUniqueName(int32_t page, PDAnnot annot);
  bool hasInfoForPDDoc(PDDoc document) const { return documents_.contains(document); }

  void generateAllAppearances(PDDoc document, int32_t first, int32_t last);  // where missing; -1: of all pages
  // Likewise for who is about to ask where the comments of a page lie: some programs leave that to the drawing. As when
  // somebody looks at the page, there is nothing to save afterwards.
  void drawPage(PDDoc document, int32_t page);

  // --- Settings, kept by the preferences manager ---------------------------------------------------
  bool getTransparencyOK() const { return transparencyOK_; }
  void setTransparencyOK(bool ok) { transparencyOK_ = ok; }
  bool getSideNotesOn() const { return sideNotesOn_; }
  void setSideNotesOn(bool on) { sideNotesOn_ = on; }
  bool getStickyNotesPrint() const { return stickyNotesPrint_; }
  void setStickyNotesPrint(bool print) { stickyNotesPrint_ = print; }

  // --- Observers -----------------------------------------------------------------------------------
  void addObserver(CPDAnnotFactoryObserver* observer) { observers_.add(observer); }
  void removeObserver(CPDAnnotFactoryObserver* observer) { observers_.remove(observer); }
  void addOmniObserver(CPDAnnotObserver* observer) { omniObservers_.add(observer); }  // of every comment
  void removeOmniObserver(CPDAnnotObserver* observer) { omniObservers_.remove(observer); }

  // Undoable work in several steps: blocks come in pairs, also after a failure (see CPDUndoableBlock).
  void beginUndoableBlock(PDDoc document);
  void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText& redoTitle,
                        bool leavesNoRecord = false);
  void beginGroupedOps();
  void endGroupedOps();
  void willImportAnnot(PDDoc document, PDPage page, const CEStr& name);
  void repliesDidChange(PDAnnot comment);  // tells its observers and those of the next comments that it answers
  void adjustParamsForPaste(PDDoc document, CAgg& params);
  // Reports a step unless nothing but the pop-up's state and the date change.
  void didPerformUndoable(CPDAnnotFactoryObserver::UndoType type, CPDAnnot* annot, const CAgg* params = nullptr,
                          const CAgg* previous = nullptr);

  // --- Defaults ------------------------------------------------------------------------------------
  CAgg getDefaults(HSAtom subtype, HSAtom intent = kNoAtom);
  void setDefaults(HSAtom subtype, HSAtom intent, const CAgg& values);
  void pushDefaults();  // a copy that popDefaults drops again
  void popDefaults();
  CAgg getAllDefaults();  // the layers by name
  void setAllDefaults(const CAgg& layers, bool clean);
  static HSAtom getIntentType(HSAtom subtype, HSAtom intent);  // the layer's name: "Line:LineDimension"
  // Properties that are not kept as defaults: in any layer, in the one for all comments, or in those of single kinds.
  void addBadDefault(HSAtom key) { badDefaults_.push_back(key); }
  void addBadGenericDefault(HSAtom key) { badGenericDefaults_.push_back(key); }
  void addBadSpecificDefault(HSAtom key) { badSpecificDefaults_.push_back(key); }

 private:
  friend class CPDAnnot;  // reports its changes and its end

  // What is known about one open document.
  struct Document {
    std::map<PDAnnot, std::unique_ptr<CPDAnnot>> annots;
    int32_t addedCount = 0;
    CEStr namePrefix;
    bool isClosing = false;  // no handles are made any more
  };
  // A change that the host is making to a comment.
  struct HostChange {
    const CPDAnnot* handle;
    PDAnnot annot;  // the comment or its pop-up
    HSAtom key;
    CAgg before;
  };

  CPDAnnotImplFactory* implFactoryOf(HSAtom subtype) const;
  std::unique_ptr<CPDAnnotImpl> newAnnotImpl(PDDoc document, CAgg& params);
  std::unique_ptr<CPDAnnotImpl> wrap(PDAnnot annot);
  CPDAnnot* adopt(std::unique_ptr<CPDAnnotImpl> impl);               // gives a model its handle
  void rebind(CPDAnnot* annot, std::unique_ptr<CPDAnnotImpl> impl);  // and a handle another model
  void drop(CPDAnnot* annot);                                        // ends the handle; the annotation stays as it is
  CPDAnnot* find(PDAnnot annot) const;
  CPDAnnot* announce(CPDAnnot* annot);  // a comment that is new in the document; null when an observer deleted it
  static std::vector<PDAnnot> annotsOfPage(PDDoc document, int32_t page);
  void forget(PDDoc document);
  void countAdded(PDDoc document, int32_t difference);

  // What the host tells.
  void listen(bool start);
  void doPDDocWillDeletePages(PDDoc document, int32_t first, int32_t last);
  void doPDDocWillClose(PDDoc document);
  void doPDPageWillRemoveAnnot(PDPage page, int32_t index);
  void doPDPageDidAddAnnot(PDPage page, PDAnnot annotation, int32_t error);
  void doPDAnnotWillChange(PDAnnot annotation, HSAtom key);
  void doPDAnnotDidChange(PDAnnot annotation, HSAtom key, int32_t error);

  CAgg withDefaults(CAgg params);  // all properties of a new comment
  void nameBadDefaults();
  void maybeLoadDefaults();
  void removeBadDefaults();

  std::map<HSAtom, std::unique_ptr<CPDAnnotImplFactory>> implFactories_;
  std::map<PDDoc, Document> documents_;
  ObserverList<CPDAnnotFactoryObserver> observers_;
  ObserverList<CPDAnnotObserver> omniObservers_;
  std::vector<HostChange> hostChanges_;
  bool creating_ = false;  // a model is being made: its annotation has no handle yet

  std::deque<CAgg> defaultsStack_{CAgg::HSAtomMap()};  // the front is current
  bool defaultsLoaded_ = false;
  std::vector<HSAtom> badDefaults_, badGenericDefaults_, badSpecificDefaults_;

  bool transparencyOK_ = false;
  bool sideNotesOn_ = false;
  bool stickyNotesPrint_ = false;
};

extern CPDAnnotFactory* gCPDAnnotFactory;  // from PDAnnotInit to PDAnnotTerm

// The comment of an annotation on any page; null for a subtype without a model, and for one that is gone.
inline CPDAnnot* commentOf(PDAnnot annot) { return gCPDAnnotFactory->fromPDAnnot(CPDAnnotFactory::kAnyPage, annot); }
// The same, but null while nobody has asked for its handle.
inline CPDAnnot* knownComment(PDAnnot annot) {
  return gCPDAnnotFactory->fromPDAnnot(CPDAnnotFactory::kOnlyKnown, annot);
}

void PDAnnotInit();
void PDAnnotTerm();

// Undoable work in several steps, closed on every way out. Without titles the Edit menu names it after its first step.
class CPDUndoableBlock {
 public:
  explicit CPDUndoableBlock(PDDoc document, bool leavesNoRecord = false);
  CPDUndoableBlock(PDDoc document, StrIDS undoTitle, StrIDS redoTitle);
  ~CPDUndoableBlock() { gCPDAnnotFactory->endUndoableBlock(document_, undoTitle_, redoTitle_, leavesNoRecord_); }
  CPDUndoableBlock(const CPDUndoableBlock&) = delete;
  CPDUndoableBlock& operator=(const CPDUndoableBlock&) = delete;

 private:
  PDDoc document_;
  CHSText undoTitle_, redoTitle_;
  bool leavesNoRecord_ = false;
};

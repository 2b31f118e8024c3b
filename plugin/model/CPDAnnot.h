// The handle of one comment of an open document: everybody works with comments through it.
//
//   CPDAnnot* annot = gCPDAnnotFactory->fromPDAnnot(page, annotation);
//   annot->setParam(strokeColor_K, red, kUserEdit);
//   CEStr author = annot->getParam(author_K).toEStr();
//
// There is at most one for an annotation, so pointers can be compared and used as keys. The factory makes and deletes
// them; a handle ends when its comment is deleted or its document closes (see CPDAnnotObserver). A pop-up has none
// of its own: it is reached through its comment.
//
// Properties are named by atoms. All comments know
//   type page name rect rotate author subject contents richContents creationDate modDate inReplyTo refType intent
//   seqNum strokeColor opacity width style dash borderEffectStyle borderEffectIntensity popupOpen popupRect
//   hidden print noView readOnly lock toggleNoView lockContents exdata delay
// and each subtype adds its own.
#pragma once

#include <initializer_list>
#include <map>
#include <memory>

#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/ObserverList.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CPDAnnotObserver.h"

// What a change leaves behind.
enum CPDTrace : uint32_t {
  kNoTrace = 0,
  kUndoable = 1,      // a step in the history of the document
  kStampModDate = 2,  // the present time as modification date, unless one is given
  kUserEdit = kUndoable | kStampModDate,
};

class CPDAnnot {
 public:
  ~CPDAnnot();
  CPDAnnot(const CPDAnnot&) = delete;
  CPDAnnot& operator=(const CPDAnnot&) = delete;

  PDAnnot getAnnot() const { return impl_->getAnnot(); }
  PDDoc getDoc() const { return impl_->getDoc(); }
  int32_t getPage() const { return impl_->getPage(); }  // -1 on no page
  CSmartPDPage getPDPage() const;                       // raises on no page
  HSAtom getSubtype() const { return impl_->getSubtype(); }
  HSAtom getIntent() const { return impl_->getIntent(); }  // the subtype when it has none of its own
  HSAtom getDriver() const { return impl_->getDriverType(); }
  bool hasMarqelSubtype() const;
  bool hasTextRelatedSubtype() const;  // marks text on the page: Highlight, Caret ...

  // What others keep about this comment, such as its row in a panel. The pointers are theirs.
  std::map<HSAtom, void*>& getClientMap() { return clientMap_; }

  // --- Properties --------------------------------------------------------------------------------
  // Reading never changes the document. What is held back (see below) reads as if it were written.
  CAgg getParams() const;                                    // all
  CAgg getParams(std::initializer_list<HSAtom> keys) const;  // those; unknown ones are void
  CAgg getParam(HSAtom key) const;
  CHSText getParamAsText(HSAtom key) const;

  // Writes the properties that the record has and leaves the others. From delay = true on, changes are only held
  // back, until a record with delay = false comes: then all are written at once. What is given later wins.
  void setParams(CAgg params, uint32_t trace);
  void setParam(HSAtom key, CAgg value, uint32_t trace);
  // Whether no other property changes when these are written.
  bool standAlone(const CAgg::HSAtomMap& params) const;
  bool inSetParams() const { return paramsDepth_ > 0; }  // a change of the dictionary is our own

  void setSubtype(HSAtom subtype);  // a new annotation takes the place of the old one

  // --- Place and shape ---------------------------------------------------------------------------
  HSFixed hitTest(HSFixedPoint point) const { return impl_->hitTest(point); }
  CPDRectRotatePair getRectRotatePair() const { return impl_->getRectRotatePair(); }
  void setRectRotatePair(const CPDRectRotatePair& pair) { setParams(impl_->evalRectRotatePair(pair), kUserEdit); }
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) const {
    impl_->doInMovementLayout(layout, dx, dy, scale);
  }
  void doInRotateLayout(CLayout& layout, double angle, const HSFixedQuad* quad) const {
    impl_->doInRotateLayout(layout, angle, quad);
  }
  bool canCopy() const { return impl_->canCopy(); }

  // --- Appearance --------------------------------------------------------------------------------
  void generateAppearance(bool force);  // a failure leaves the old one
  void invalAppearance();               // draws it anew; raises on failure
  // The stream under that key of /AP (N, R, D), made when missing; the null object when there can be none.
  MoxObj getFace(HSAtom face);
  MoxObj generateBackground(const HSFixedRect* box, HSFixedRect* bounds) {
    return impl_->generateBackground(box, bounds);
  }
  MoxObj getSelectedShapeAppearance() { return impl_->getSelectedShapeAppearance(); }

  // --- Pop-up ------------------------------------------------------------------------------------
  PDAnnot getPopup() { return impl_->getPopup(true); }                // made when missing; null for subtypes without
  PDAnnot getPresentPopup() const { return impl_->getPopup(false); }  // null when it has none of its own
  void heelPopup() { impl_->heelPopup(); }
  HSFixedPoint getPopupHeelPoint(bool noTweak) const { return impl_->getPopupHeelPoint(noTweak); }
  bool suppressPopup() const { return impl_->suppressPopup(); }

  // --- Replies -----------------------------------------------------------------------------------
  CPDAnnot* getInReplyTo() const;        // the comment that this one answers, or null
  CPDAnnot* getTopLevelReplyParent();    // the one that began the thread; this one when it answers nobody
  CPDAnnot* getReferencedAnnot() const;  // what /IRT refers to, if that has a handle
  bool isInReplyTo() const;
  void notifyReplyee() const { impl_->notifyReplyee(); }

  // --- Life --------------------------------------------------------------------------------------
  void destroy(bool undoable);  // deletes the comment and this handle
  bool isDying() const { return dying_; }
  bool wasAdded() const { return added_; }  // it came while the document was open
  void setWasAdded(bool added);

  void addObserver(CPDAnnotObserver* observer) { observers_.add(observer); }
  void removeObserver(CPDAnnotObserver* observer) { observers_.remove(observer); }

 private:
  friend class CPDAnnotFactory;  // makes and deletes handles, and reports what the host does to comments

  // Observers may delete the comment that they are told about. The handle then goes when the last function that works
  // with it has returned.
  class Use {
   public:
    explicit Use(CPDAnnot& annot) : annot_(annot) { annot_.useDepth_++; }
    ~Use() {
      if (--annot_.useDepth_ == 0) {
        const auto ended = std::move(annot_.ended_);
      }
    }
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

   private:
    CPDAnnot& annot_;
  };
  class ParamsScope;
  class Change;

  explicit CPDAnnot(std::unique_ptr<CPDAnnotImpl> impl) : impl_(std::move(impl)) {}

  CAgg answer(CPDParamsRequest request) const;
  bool releaseDelayed(CAgg& params);
  void paramsWillChange(const CAgg& change);
  void paramsDidChange(const CAgg& change);
  void willDie();
  bool ignoreRemove() const { return impl_->ignoreRemove(); }

  std::unique_ptr<CPDAnnotImpl> impl_;
  ObserverList<CPDAnnotObserver> observers_;
  std::optional<CAgg::HSAtomMap> delayedParams_;  // while changes are held back
  std::map<HSAtom, void*> clientMap_;
  int useDepth_ = 0;     // functions of ours that are running
  int paramsDepth_ = 0;  // writing properties, or drawing the appearance
  int changeDepth_ = 0;  // observers hear of the outermost change only
  bool dying_ = false;
  bool added_ = false;
  std::unique_ptr<CPDAnnot> ended_;  // this very handle, to be deleted when its last function returns
};

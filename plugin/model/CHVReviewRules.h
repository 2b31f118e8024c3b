// What the review of a document allows: the one place where tools, handlers, panels and menus ask.
//
//   if (!gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot)) return;
//
// This class gives the answers for a document that is in no review. Who runs reviews derives from it and puts that
// object into gCHVReviewRules. The models of review states are in gCHVActionHandlers (CHVActionHandler.h).
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/ObserverList.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/model/CPDAnnotFilter.h"

class CPDAnnot;

// Hears of the course of reviews.
class CHVCollabMgrObserver {
 public:
  virtual ~CHVCollabMgrObserver() = default;
  virtual void didSyncCollab(HVDoc document) {}
  virtual void didBeginCollab(HVDoc document) {}
  virtual void didEndCollab(HVDoc document) {}
  virtual void didDirtyCollab(HVDoc document) {}
  virtual void didSetUsername() {}
};

// Whether a menu of states offers a state, or, for kNoAtom, anything of the model. Menus pass true and no options.
using HVStateFilterProc = bool (*)(HSAtom model, HSAtom state, bool isHidden, bool forMenu, int32_t options);

class CHVReviewRules {
 public:
  virtual ~CHVReviewRules() = default;

  // Whether all these comments take part in something. Changing or deleting them (kFilterModify) needs a window that
  // is not in full screen, the permission of the document, and the consent of its review; the rest is up to the filter.
  // Without comments the question is whether the document may be commented on at all.
  bool should(HVDoc document, CPDFilterCategory category, const std::vector<CPDAnnot*>& annots) const;
  bool should(HVDoc document, CPDFilterCategory category, CPDAnnot* annot = nullptr) const;

  // The name under which this person writes comments in the document now.
  CEStr getUserName(HVDoc document) const;
  // Null: all models that are not hidden.
  HVStateFilterProc getStateFilterProc(HVDoc document) const;

  // --- What a review changes -----------------------------------------------------------------------
  virtual bool isOpenForCollab(HVDoc document) const { return false; }
  virtual bool isOpenForEMailCollab(HVDoc document) const { return false; }
  virtual CEStr getReviewerName(HVDoc document) const { return {}; }  // no text: the review prescribes none
  virtual bool ownAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const;     // all are by this person
  virtual bool collabAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const;  // all came after opening
  virtual bool getShowAnnotToolsWhenNoCollab(HVDoc document) const;
  virtual bool getPrivateAnnotsAllowed(HVDoc document) const { return false; }
  virtual bool getShowBasicAuditTrail(HVDoc document) const { return false; }

  void addObserver(CHVCollabMgrObserver* observer) { observers_.add(observer); }
  void removeObserver(CHVCollabMgrObserver* observer) { observers_.remove(observer); }

 protected:
  ObserverList<CHVCollabMgrObserver> observers_;

 private:
  bool mayModify(HVDoc document, const std::vector<CPDAnnot*>& annots) const;
};

extern CHVReviewRules* gCHVReviewRules;  // never null

void CHVReviewRulesInit();

// What the review of a document allows: the one place where tools, handlers, panels and menus ask.
//
//   if (!gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot)) return;
//
// This class gives the answers for a document that is in no review. CHVCollabMgr derives from it and takes its place
// in gCHVReviewRules. The models of review states are in gCHVActionHandlers (CHVActionHandler.h).
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "plugin/core/ObserverList.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/model/CPDAnnotFilter.h"

class CAnnotStore;
class CPDAnnot;

// Hears of the course of reviews.
class CHVCollabMgrObserver {
 public:
  virtual ~CHVCollabMgrObserver() = default;
  virtual void didSyncCollab(HVDoc document) {}
  virtual void didBeginCollab(HVDoc document) {}
  virtual void didEndCollab(HVDoc document) {}
  virtual void didDirtyCollab(HVDoc document) {}  // it has changes to send now, or has none any more
  virtual void didChangeDefaultStore() {}
  virtual void didChangeStoreSettings(HSAtom storeType) {}
  virtual void didSetUsername() {}
  virtual void didUpdateAsyncComments(HVDoc document, CAnnotStore* store) {}  // a shared review has received some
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

  // Null: all models that are not hidden.
  HVStateFilterProc getStateFilterProc(HVDoc document) const;

  // --- What a review changes -----------------------------------------------------------------------
  virtual bool isOpenForCollab(HVDoc document) const { return false; }
  virtual bool isOpenForEMailCollab(HVDoc document) const { return false; }
  virtual CEStr getUserName(HVDoc document) const;                    // whom a review knows this person as
  virtual CEStr getReviewerName(HVDoc document) const { return {}; }  // the same; no text outside a review
  virtual bool ownAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const;     // all are by this person
  virtual bool collabAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const;  // all came after opening
  virtual bool getShowAnnotToolsWhenNoCollab(HVDoc document) const;
  virtual bool getPrivateAnnotsAllowed(HVDoc document) const { return false; }
  virtual bool getShowBasicAuditTrail(HVDoc document) const { return false; }
  virtual bool announcesImports(PDDoc document) const { return false; }  // by willImportAnnot, for a take-over
  // Whether a comment that is imported gets into the document, also in the place of one of its name. It may get its
  // name here. Nothing when the dates tell.
  virtual std::optional<bool> takesIn(PDDoc document, int32_t page, PDAnnot incoming) { return std::nullopt; }
  virtual void setDirty(HVDoc document, bool isDirty) {}  // it has changes that were not sent yet

  void addObserver(CHVCollabMgrObserver* observer) { observers_.add(observer); }
  void removeObserver(CHVCollabMgrObserver* observer) { observers_.remove(observer); }

 protected:
  static inline ObserverList<CHVCollabMgrObserver> observers_;  // they stay when the rules are replaced

 private:
  bool mayModify(HVDoc document, const std::vector<CPDAnnot*>& annots) const;
};

extern CHVReviewRules* gCHVReviewRules;  // never null

void CHVReviewRulesReplace(CHVReviewRules* rules);  // null: those for documents in no review

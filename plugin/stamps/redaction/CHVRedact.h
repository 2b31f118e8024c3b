// Redaction marks on the page, and the index of all marks of each open document.
//
// A mark only says what is to go. CHVRedactTool makes marks, RedactionRun has the viewer remove what lies under them,
// and whoever saves a document that still has marks is asked first (CHVRedactSaving.cc).
#pragma once

#include <map>
#include <set>
#include <vector>

#include "host/api/PDModel.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/tools/text/CHVTextMarkHandler.h"

class CHVRedact : public CPDAnnotFactoryObserver, public CHVTextMarkupHandler {
 public:
  CHVRedact();
  ~CHVRedact() override;
  static CHVRedact* instance();  // null outside CHVRedactInit and CHVRedactTerm

  // --- The index. All but mHasRedactions without `intern` read the comments that are not known yet ---
  // All marks, ordered by the pages on which they lie now, and on a page as they came.
  std::vector<CPDAnnot*> getMarks(PDDoc document);
  // Without `intern`, a document whose comments are not all known counts as having marks.
  bool mHasRedactions(PDDoc document, bool intern);
  // Without `includeEmbedded`, so does a package.
  bool mHasRedactions(HVDoc document, bool intern, bool includeEmbedded);
  bool mIsMarked(PDDoc document, PDTextSelect selection);  // all of it
  bool mIsMarked(PDDoc document, int32_t page, const HSFixedQuad& quad);

  static FixedQuadVector getRegions(const CPDAnnot& mark);    // its quadrilaterals, or else its rectangle
  static void setStandardParams(CAgg& params, int32_t page);  // of a new mark
  static void mShowRedactionTips();                           // after the present event

  // --- Applying and saving ---
  void ApplyRedactions(HVDoc document, bool interactive);  // as COMMENTS::applyRedactions
  static void doApplyRedactionsExecute(void* = nullptr);
  static bool doApplyRedactionsEnabled(void* = nullptr);
  bool mVerifySave(HVDoc document);

  // --- On the page ---
  bool adjustCursorEx(PDAnnot annot, HVPageView pageView, const HVAdjustCursorParams& cursor) override;
  bool doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) override;
  void cursorEnter(PDAnnot annot, HVPageView pageView) override;
  void cursorExit(PDAnnot annot, HVPageView pageView) override;
  bool getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                     MoxObj& selectionAppearance) override;
  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override;
  HSFixed getLayerEx(PDAnnot annot, HVPageView pageView) override;
  bool supportsGrouping() const override { return true; }
  bool wantsTooltip() const override { return false; }
  CHSText getAccessibilityValue(const CPDAnnot& annot) const override;
  void addContextMenuItems(CPDAnnot& annot, bool fromPopup, HVPageView pageView, HVMenu menu) override;

 private:
  void willInternPDDoc(PDDoc document) override { interned_.erase(document); }
  void didInternPDDoc(PDDoc document) override { interned_.insert(document); }
  void didInternAnnot(CPDAnnot* annot) override { didAddAnnot(annot); }
  void didAddAnnot(CPDAnnot* annot) override;
  void willDie(CPDAnnot* annot) override;
  void willClearPDDocAnnotCache(PDDoc document) override;

  bool isInterned(PDDoc document) const;
  void intern(PDDoc document);

  std::set<PDDoc> interned_;
  // Each mark with the number of its arrival. Pages are not kept: they move, and so do marks.
  std::map<PDDoc, std::map<CPDAnnot*, uint64_t>> marks_;
  uint64_t arrivals_ = 0;
  PDAnnot entered_;  // by the pointer
};

void CHVRedactInit();  // the handler, the tool, the toolbar and the tab of properties
void CHVRedactTerm();
void CHVRedactReplaceHFTs();  // puts mVerifySave in front of the viewer's three ways to save

// Entries of the table "COMMENTS".
void CommentApplyRedactions(HVDoc document, bool interactive);
bool CommentIsTextSelectedRedacted(PDDoc document, PDTextSelect selection);

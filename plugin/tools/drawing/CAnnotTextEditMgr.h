// An edit of the text of a comment in its place on the page: of a free text, or of the caption of a line.
//
// Each form of comment derives its own and says how the edited text is stored. Whatever happens meanwhile, the edit is
// over when the host has ended it; a comment that is deleted ends its edit, and nothing is stored then.
#pragma once

#include <functional>
#include <memory>

#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/richtext/runs/CHavrTextEditMgr.h"
#include "resources/StrIDS.h"

class CHVTextEditingTool;

class CAnnotTextEditMgr : public CHavrTextEditMgr, private CPDAnnotObserver {
 public:
  ~CAnnotTextEditMgr() override;

  CPDAnnot* getAnnot() const { return annot_; }            // null once it is deleted
  virtual uint32_t getTrace() const { return kUserEdit; }  // of changes to the comment meanwhile
  void finish();                                           // as a click elsewhere does; this object is gone afterwards

 protected:
  CAnnotTextEditMgr(CHVTextEditingTool& tool, CPDAnnot& annot, HVPageView pageView,
                    const ATSInteractiveParamsRec& parameters);

  // Called when the edit ends, and each time that the document is saved meanwhile. An unchanged text is not stored.
  virtual void store(CPDAnnot& annot);
  virtual void end(CPDAnnot& annot) { store(annot); }                               // called once
  virtual CAgg paramsForRuns(const CPDAnnot& annot, const CAgg::Vector& runs) = 0;  // not for an empty text
  // Called at the end: what was typed and then undone comes into the comment when somebody chooses Redo.
  void leaveUndoneToRedo(const CPDAnnot& annot);
  virtual std::function<void()> changeForRedo(const CPDAnnot& annot, CAgg params);

  bool ControlRectDidChange(const HSFixedRect& control, HSFixedRect& background) override;
  MoxObj GenerateBackground() override;
  virtual MoxObj makeFirstBackground(CPDAnnot& annot) { return annot.generateBackground(nullptr, nullptr); }

 private:
  CAgg paramsOfText(const CPDAnnot& annot);
  static void documentWillBeSaved(PDDoc document, const PDSaveParameters*, void* edit);
  void FinalizeEditSession() final;
  void willDie(CPDAnnot* annot) override;

  CHVTextEditingTool& tool_;
  CPDAnnot* annot_;
  MoxObj background_;
};

// The part of a tool that has at most one such edit open.
class CHVTextEditingTool {
 public:
  CAnnotTextEditMgr* getEdit() const { return edit_.get(); }
  void finishEdit();  // the text is stored

  // An edit that is ending takes itself from its tool. Null for any but the open one.
  std::unique_ptr<CAnnotTextEditMgr> unawaken(const CAnnotTextEditMgr& edit);

 protected:
  ~CHVTextEditingTool() = default;

  // Ends what is selected or edited in the document, and the edit that this tool may have open in another. False, and
  // nothing happens, when the text of the comment may not be changed.
  bool prepareEdit(HVPageView pageView, CPDAnnot& annot);
  // The caret stands at that device point; for (0, 0) at the end of the text.
  void openEdit(std::unique_ptr<CAnnotTextEditMgr> edit, HVPageView pageView, int32_t x, int32_t y);
  // What all edits have in common. The host reads the text from the comment, and takes the title over.
  static ATSInteractiveParamsRec newEditParameters(ATSEditKind kind, StrIDS title);

 private:
  std::unique_ptr<CAnnotTextEditMgr> edit_;
};

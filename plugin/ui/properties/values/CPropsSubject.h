// What the properties window and the properties toolbar show and edit: selected comments, or what a tool will make.
//
// The property handler makes one for each update and hands it to all panels and widgets. So there is one list of the
// comments, which each of them leaves when it dies, and one document, which is forgotten when it closes.
#pragma once

#include <unordered_set>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnotObserver.h"

class CHVAnnotTool;

class CPropsSubject : private CPDAnnotObserver {
 public:
  CPropsSubject(HVDoc document, std::vector<CPDAnnot*> annots);
  CPropsSubject(HVDoc document, CHVAnnotTool* tool);  // null: one that makes no comments
  ~CPropsSubject() override;
  CPropsSubject(const CPropsSubject&) = delete;
  CPropsSubject& operator=(const CPropsSubject&) = delete;

  HVDoc getDoc() const;  // null once it closes

  bool isTool() const { return isTool_; }  // comments that have all died do not turn into a tool
  CHVAnnotTool* getTool() const { return tool_; }
  HSAtom getToolIntent() const;  // that of its comments; kNoAtom without a tool

  const std::vector<CPDAnnot*>& getAnnots() const;
  bool contains(const CPDAnnot* annot) const { return living_.contains(annot); }

  // The named properties that the comments have in common; for a tool, the defaults of that subtype and intent.
  CAgg getParams(std::initializer_list<HSAtom> keys, HSAtom subtype, HSAtom intent) const;
  // Writes just these, unless all of them are so already.
  void setParams(CAgg params, HSAtom subtype, HSAtom intent) const;
  // Turns the comments into straight or squiggly underlines; they stay selected.
  void setSubtype(HSAtom subtype) const;

 private:
  void willDie(CPDAnnot* annot) override { living_.erase(annot); }

  const HVDoc document_;
  const bool isTool_;
  CHVAnnotTool* const tool_ = nullptr;
  mutable std::vector<CPDAnnot*> annots_;  // the dead are taken out when it is next asked for
  std::unordered_set<const CPDAnnot*> living_;
};

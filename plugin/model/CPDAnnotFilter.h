// Answers whether a comment takes part in something: whether it prints, shows on the page, may be changed, is listed
// ...
//
//   if (gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot)) ...
//
// Hooks decide first, then the flags of the comment and its place in a thread, then the rules that a person has set for
// the document with the Show menu. Rules last until the document closes.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "plugin/core/ObserverList.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnotFilterRule.h"

enum class CPDFilterCategory : int32_t {  // the numbers are known to scripts
  kFilterPrint = 0,
  kFilterView = 1,    // draw it on the page, let clicks hit it
  kFilterModify = 2,  // change or delete it
  kFilterList = 3,    // in the comments panel and for searches
  kFilterListAlt = 4,
  kFilterExport = 5,
  kFilterPublish = 6,  // send it to a shared review
  kFilterAll = 7,      // everything takes part
};

// Vetoes or forces an answer before anything else is asked.
class CPDAnnotFilterHook {
 public:
  enum Answer { kNoOpinion = 0, kReject = 1, kAccept = 2 };
  virtual ~CPDAnnotFilterHook() = default;
  virtual Answer should(CPDFilterCategory category, const std::vector<CPDAnnot*>& annots) { return kNoOpinion; }
  virtual Answer should(CPDFilterCategory category, CPDAnnot* annot) = 0;
};

class CPDAnnotFilterObserver {
 public:
  virtual ~CPDAnnotFilterObserver() = default;
  virtual void filterChanged(CPDFilterCategory category, PDDoc document) = 0;
};

class CPDAnnotFilter {
 public:
  using FilterCategory = CPDFilterCategory;

  CPDAnnotFilter();
  ~CPDAnnotFilter();
  CPDAnnotFilter(const CPDAnnotFilter&) = delete;
  CPDAnnotFilter& operator=(const CPDAnnotFilter&) = delete;

  bool should(FilterCategory category, CPDAnnot* annot) const;
  bool should(FilterCategory category, PDAnnot annot) const;                         // also of one without a handle
  bool should(FilterCategory category, const std::vector<CPDAnnot*>& annots) const;  // all of them
  void keep(FilterCategory category, std::vector<CPDAnnot*>& annots) const;          // removes those that should not
  bool canEditLock(const std::vector<CPDAnnot*>& annots) const;                      // may they be locked and unlocked?

  // --- Rules, one for each document and category ---------------------------------------------------
  void setRule(FilterCategory category, PDDoc document, CPDAnnotFilterRule rule);
  CPDAnnotFilterRule getRule(FilterCategory category, PDDoc document) const;

  // What the Show menu stores for a document:
  //   "hidden": everything is hidden.
  //   "Filter": what is shown: {"Class": {Markup: true}, "Author": {"Ann": true}, "state": {Review: {Accepted: true}},
  //             "Marked": {Marked: true}, "Expiration": time}. A missing part shows all; one with nothing but false
  //             shows nothing. What was made after "Expiration" shows in any case.
  CAgg& getSettings(PDDoc document) { return documents_[document].settings; }
  void setSimpleFilter(PDDoc document);                    // puts "Filter" in force
  void filterAll(PDDoc document, const HSTimeRec* since);  // hides everything that was made before
  void clearRules(PDDoc document);                         // shows everything
  bool isEmptyRule(PDDoc document) const;                  // everything is hidden
  bool isFilterSet(PDDoc document) const;                  // something is chosen in "Filter"

  void addHook(CPDAnnotFilterHook* hook) { hooks_.add(hook); }
  void removeHook(CPDAnnotFilterHook* hook) { hooks_.remove(hook); }
  void addObserver(CPDAnnotFilterObserver* observer) { observers_.add(observer); }
  void removeObserver(CPDAnnotFilterObserver* observer) { observers_.remove(observer); }
  void filterChanged(FilterCategory category, PDDoc document);

 private:
  struct Document {
    std::map<FilterCategory, CPDAnnotFilterRule> rules;
    CAgg settings = CAgg::HSAtomMap();
  };
  using Decisions = std::unordered_map<const CPDAnnot*, std::optional<bool>>;  // nothing while it is being made

  template <class Subject>
  CPDAnnotFilterHook::Answer askHooks(FilterCategory category, const Subject& subject) const;
  bool should(FilterCategory category, CPDAnnot* annot, Decisions& known) const;
  static bool shouldImplied(FilterCategory category, const CPDAnnot& annot);
  std::optional<bool> decideWithoutRules(FilterCategory category, CPDAnnot* annot) const;
  std::optional<bool> decide(FilterCategory category, CPDAnnot*& annot) const;
  bool passesRule(FilterCategory category, const CPDAnnot* annot) const;
  void setShownRule(PDDoc document, const CPDAnnotFilterRule& rule);
  static void willClose(PDDoc document, void* filter);

  std::map<PDDoc, Document> documents_;
  mutable ObserverList<CPDAnnotFilterHook> hooks_;
  ObserverList<CPDAnnotFilterObserver> observers_;
};

extern std::unique_ptr<CPDAnnotFilter> gCPDAnnotFilter;

void CPDAnnotFilterInit();
void CPDAnnotFilterTerm();

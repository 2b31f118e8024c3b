// Follows comments that are imported or pasted. In a review pasted ones are the reviewer's. So are imported ones in a
// review at a web address and in its offline copies: the store takes nobody else's. After an import the list of
// comments opens, if the person wants that.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"
#include "plugin/model/CPDAnnotID.h"

class CCollisionWarning;
class CIdleTasks;

class CImportWatcher : private CPDAnnotFactoryObserver {
 public:
  // What a store brings in opens no list.
  CImportWatcher(CIdleTasks& idleTasks, CCollisionWarning& collisionWarning,
                 std::function<bool(HVDoc document)> isStoreAtWork);
  ~CImportWatcher() override;
  CImportWatcher(const CImportWatcher&) = delete;
  CImportWatcher& operator=(const CImportWatcher&) = delete;

  std::optional<bool> takesIn(PDDoc document, int32_t page, PDAnnot incoming);  // as CHVReviewRules has it

 private:
  void willImportAnnot(PDDoc document, PDPage page, const CEStr& name) override;
  void willPaste(PDDoc document, CAgg& params) override;

  static void WillImportAnnotsEBR(PDDoc document, void* self);
  static void DidImportAnnots(PDDoc document, void* self);
  static void DidImportAnnotsEBR(PDDoc document, void* self);
  void DoTakeover(PDDoc document);

  // Words for a comment that the store has from its author.
  struct Answer {
    CPDAnnotID comment;
    CAgg words;
  };

  CIdleTasks& idleTasks_;
  CCollisionWarning& collisionWarning_;
  const std::function<bool(HVDoc document)> isStoreAtWork_;
  // Until the document's import has ended.
  std::map<PDDoc, std::vector<CPDAnnotID>> toTakeOver_;
  std::map<PDDoc, std::vector<Answer>> answers_;
};

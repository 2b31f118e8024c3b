// Follows comments that are imported or pasted. In a review pasted ones are the reviewer's, and so are those that are
// imported into an offline copy. After an import the list of comments opens, if the person wants that.
#pragma once

#include <functional>
#include <map>
#include <vector>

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

 private:
  void willImportAnnot(PDDoc document, PDPage page, const CEStr& name) override;
  void willPaste(PDDoc document, CAgg& params) override;

  static void WillImportAnnotsEBR(PDDoc document, void* self);
  static void DidImportAnnots(PDDoc document, void* self);
  static void DidImportAnnotsEBR(PDDoc document, void* self);
  void DoTakeover(PDDoc document);

  CIdleTasks& idleTasks_;
  CCollisionWarning& collisionWarning_;
  const std::function<bool(HVDoc document)> isStoreAtWork_;
  std::map<PDDoc, std::vector<CPDAnnotID>> toTakeOver_;  // when the document's import has ended
};

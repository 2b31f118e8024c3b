// Keeps the records of all reviews over runs, finds the one of a document, and follows documents through opening,
// importing, saving and closing.
//
//   if (CWorkflowInfo* review = CWorkflowMgr::get().findInfoForDoc(document)) ...
//
// A strict lookup finds the record of this very file. A loose one also finds that of which the document is a copy.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "plugin/collab/records/CDocDataStore.h"
#include "plugin/collab/records/CWorkflowInfo.h"
#include "plugin/core/ObserverList.h"
#include "plugin/model/CPDAnnotFactoryObserver.h"

class FollowedDocument;
struct PDSaveParameters;

class CWorkflowMgr : private CPDAnnotFactoryObserver {
 public:
  class CWorkflowMgrObserver {
   public:
    virtual ~CWorkflowMgrObserver() = default;
    virtual void didChange() {}
    virtual void willRemove(CWorkflowInfo* info) {}
    virtual void didAdd(CWorkflowInfo* info) {}
    // Whoever gets its comments now has to learn from their marks what they have grown from. `isCopy`: the document's
    // own file stays as it is.
    virtual void commentsWillLeave(PDDoc document, bool isCopy) {}
  };

  // While one lives, changes are collected; the end of the last tells the observers and saves the store.
  class Batch {
   public:
    Batch();
    ~Batch();
    Batch(const Batch&) = delete;
    Batch& operator=(const Batch&) = delete;
  };

  enum Lookup : bool { kStrict = false, kLoose = true };

  static inline CWorkflowMgr* sm_self = nullptr;  // null before its first use, and after CWorkflowMgrTerm
  static CWorkflowMgr& get();                     // makes it
  ~CWorkflowMgr() override;

  // --- Finding records. Null for none. `match`: kMatchDocID and its kin -------------------------------
  CWorkflowInfo* findInfoForDoc(PDDoc document, bool loose = kStrict, int32_t* match = nullptr);
  // The one that goes with the file when it is saved, thrown away, or enters another review.
  CWorkflowInfo* findInfoOfFile(PDDoc document);
  CWorkflowInfo* findInfoForDocID(std::string_view id);
  // The ID of its review, if it is at a web address: its own ID changes there with the network (see
  // DocumentID.h).
  std::string getDocID(PDDoc document);
  CWorkflowInfo* findInfoForFDF(MoxDoc fdf);
  HSCabinet findCabForDoc(PDDoc document, bool loose = kStrict, int32_t* match = nullptr);
  HSCabinet findCabForDocID(std::string_view id);
  HSCabinet findCabForFDF(MoxDoc fdf);
  HSCabinet findFirstProxy(std::string_view id);
  HSCabinet getRealCabWithProxy(HSCabinet proxy);
  static CWorkflowInfo* getWorkflowObjForCab(HSCabinet record);
  static bool isProxy(HSCabinet record);
  static bool isTemp(PDDoc document);  // deleted on closing, or in the folder of temporary files
  static bool FDFHasURLFKey(MoxDoc fdf);

  // Every review, without proxies, until the visitor answers false. It may remove the one that it is at.
  using CVisitor = std::function<bool(CWorkflowInfo*)>;
  void visitDocs(const CVisitor& visit);

  // --- Changing records ------------------------------------------------------------------------------
  // The new record takes the place of the one that the document has. `remote`: it is known by its URL, not by its path.
  CWorkflowInfo* addInfoForDoc(PDDoc document, bool remote);
  static void setPathInfoForDoc(PDDoc document, HSCabinet record, bool remote);
  void removeInfo(CWorkflowInfo* info);
  void saveAllDocInfo();
  void reload();  // another viewer has changed the store: tells the observers what came and went

  // Between these a save leaves the record where it is: what is written is the offline copy.
  void beginGoingOffline() { goingOffline_++; }
  void endGoingOffline() { goingOffline_--; }

  // --- Documents of reviews, whose comments get marks. Those of a shared review have them from its store. -----------
  std::shared_ptr<FollowedDocument> follow(PDDoc document);
  FollowedDocument* findFollowed(PDDoc document);
  void leaveToStore(PDDoc document);

  // --- Observers -------------------------------------------------------------------------------------
  void addObserver(CWorkflowMgrObserver* observer) { observers_.add(observer); }
  void removeObserver(CWorkflowMgrObserver* observer) { observers_.remove(observer); }
  // The document may be null. `refresh` shows its status items again though the person has closed them.
  void broadcastChange(PDDoc document, bool refresh = false);
  void broadcastQueuedChanges();

  // --- The person's folders of reviews, in named sets ------------------------------------------------
  void addWorkflowFolder(const CEStr& set, const CHSText& name);
  void removeWorkflowFolder(const CEStr& set, const CHSText& name);  // its reviews are in no folder then
  std::vector<CHSText> getWorkflowFolders(const CEStr& set);

  void showToolbarsForWorkflow(HVDoc view, CWorkflowInfo* info = nullptr);

 private:
  friend class CWorkflowInfo;
  CWorkflowMgr();

  HSCabinet findCabForSameURL(PDDoc document);
  void forget(HSCabinet record);  // tells the observers, and no more
  void moveRecord(CWorkflowInfo& info, PDDoc document, bool keepsDocID);
  void visitProxies(std::string_view id, const std::function<void(HSCabinet)>& visit);
  void tellOfChange(const std::map<HVDoc, bool>& views);

  // What happens to documents: CWorkflowMgrEvents.cc
  friend class CInitOnFirstDocOpen;
  void listen(bool start);
  static void SaveWithParams(PDDoc document, PDSaveParameters* parameters);
  static MoxDoc ExportAnnotations(PDDoc document, const PDAnnotList* pages, const HSProgressMonitor* monitor,
                                  void* monitorData, PDModel::AnnotationFilter* filter, void* filterData,
                                  int32_t* count);
  static int32_t ImportAnnotations(PDDoc document, PDDoc source, const HSAtom* subtypes,
                                   const HSProgressMonitor* monitor, void* monitorData, PDModel::ImportFilter* filter,
                                   void* filterData);
  void commentsWillLeave(PDDoc document, bool isCopy);
  void didOpen(PDDoc document);
  void willClose(PDDoc document, bool fromView);
  void didImportAnnots(PDDoc document);
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg*, const CAgg*) override;
  void beginUndoableBlock(PDDoc document) override;
  void endUndoableBlock(PDDoc document, const CHSText&, const CHSText&, bool) override;

  CDocDataStore store_;
  ObserverList<CWorkflowMgrObserver> observers_;
  int32_t batchDepth_ = 0, goingOffline_ = 0;
  bool wasSaved_ = true;          // the last time that it was tried
  std::map<HVDoc, bool> queued_;  // with their refresh flags; the null view stands for changes without one
  struct UndoableBlock {
    int32_t depth = 0;
    bool hasChanges = false;
  };
  std::map<PDDoc, UndoableBlock> undoableBlocks_;  // that are open
  std::map<PDDoc, std::shared_ptr<FollowedDocument>> followed_;
};

void StopFetchingReview(const std::string& docID);  // the Synchronizer lets that shared review go

void CWorkflowMgrInit();
void CWorkflowMgrTerm();

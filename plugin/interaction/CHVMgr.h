// Finds the tool or the annotation handler behind a record with which the host calls back.
//
// It also draws a page view anew when the filter changes what it shows.
#pragma once

#include <map>
#include <memory>

#include "host/api/HavrView.h"
#include "plugin/model/CPDAnnotFilter.h"

class CHVAnnotHandler;
class CHVTool;

class CHVMgr : private CPDAnnotFilterObserver {
 public:
  CHVMgr();
  ~CHVMgr() override;
  CHVMgr(const CHVMgr&) = delete;
  CHVMgr& operator=(const CHVMgr&) = delete;

  // Looking up and removing answer null for a record that is not known.
  void addCHVTool(const HVTool* record, CHVTool* tool) { tools_.emplace(record, tool); }  // the first one stays
  CHVTool* getCHVTool(const HVTool* record) const;
  CHVTool* removeCHVTool(const HVTool* record);

  void addCHVAnnotHandler(const HVAnnotHandler* record, CHVAnnotHandler* handler) { handlers_[record] = handler; }
  CHVAnnotHandler* getCHVAnnotHandler(const HVAnnotHandler* record) const;
  CHVAnnotHandler* removeCHVAnnotHandler(const HVAnnotHandler* record);

 private:
  void filterChanged(CPDFilterCategory category, PDDoc document) override;

  std::map<const HVTool*, CHVTool*> tools_;
  std::map<const HVAnnotHandler*, CHVAnnotHandler*> handlers_;
};

// Whoever registers something calls HVMgrInit. Callbacks and destructors only look whether there is one.
extern std::unique_ptr<CHVMgr> gCHVMgr;

CHVMgr& HVMgrInit();  // makes it unless it is there
void HVMgrTerm();

// A comment store whose work is done by the methods of a script object: "enumerate" (with "next" on its answer),
// "update", "complete" and "getDocInfo". With "init" or "sync" of its own it also replaces the first load or the merge.
// A method that throws has failed; nothing is raised here.
#pragma once

#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/script/ScriptHandles.h"

class CJSAnnotStore : public CAnnotStore {
 public:
  CJSAnnotStore(PDDoc document, CEStr userName, QSObject object);  // takes a reference of its own

  bool init(bool skipOwn) override;
  bool sync(bool send, bool receive) override;
  std::unique_ptr<CAnnotEnum> enumerate(bool forSync) override;
  bool update(const Refs& deleted, const Records& added, const Records& changed) override;
  bool complete(Records& records) override;
  bool getDocInfo(CAgg& info) override;

 private:
  const ScriptObject object_;
};

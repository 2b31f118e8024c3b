// The types of comment store that scripts define: one registry for all contexts.
//
//   Collab.addAnnotStore({cName: "Mine", cUIName: "My server", factory: {create: function (doc, user, settings)
//   {...}}});
//
// A type lasts as long as the scripts that have added it: one of a document makes no store after that has closed, and
// none for any other document.
#pragma once

#include <map>
#include <memory>

#include "plugin/core/text/CEStr.h"
#include "plugin/script/ScriptHandles.h"

class CAnnotStore;

class CJSHSMgr {
 public:
  static CJSHSMgr& get();
  static void term();

  // A name that has a living factory keeps it, but for the viewer's scripts those of documents count for nothing. The
  // settings are for a type that has none yet.
  void addAnnotStore(HSAtom type, const CEStr& uiName, QSObject factory, const CEStr& settings, bool hidden);

  // A document's script may do so only with types that it has added.
  bool mayChange(HSAtom type) const;

  // Leaves the store's object, the type, the settings and the folder on the document's object, as "collabStore",
  // "collabStoreType", "collabStoreSettings" and "collabStoreFolder". No text stands for the present reviewer, for the
  // settings of the type, and for the document's ID: who has invited others may know it by another. Null when the
  // factory made none.
  std::unique_ptr<CAnnotStore> createAnnotStore(HSAtom type, PDDoc document, CEStr user, CEStr settings,
                                                CEStr folder = {}) const;
  static std::unique_ptr<CAnnotStore> CreateAnnotStore(HSAtom type, PDDoc document, const CEStr& user);

 private:
  struct Factory {
    ScriptObject object;
    PDDoc owner;  // null when it is for all documents
  };
  const Factory* factoryOf(HSAtom type) const;  // null when it has none, or no more

  std::map<HSAtom, Factory> factories_;
};

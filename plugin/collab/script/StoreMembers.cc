// The types of comment store: defining one, giving a document its store, and the person's settings for each.
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/script/CJSHSMgr.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/stores/CAnnotStore.h"
#include "plugin/script/QSValToCAgg.h"

namespace collabscript {
namespace {

// For the methods whose only argument is cName. It parses the whole call, so a method with further
// arguments must parse for itself, as setStoreSettings does.
HSAtom parseType(const MemberCall& call) {
  const char* name = "";
  call.parse({{"cName", &name}});
  return atomForScript(name);
}

void addAnnotStore(const MemberCall& call) {
  const char* name = "";
  HSText uiName = nullptr, settings = nullptr;
  QSObject factory = nullptr;
  bool hidden = false;
  call.parse({{"cName", &name},
              {"cUIName", &uiName},
              {"factory", &factory},
              {"cSettings", &settings, kOptional},
              {"bHidden", &hidden, kOptional}});
  const HSAtom type = atomForScript(name);
  // Goes through CJSHSMgr and not straight to gCHVCollabMgr, because the store is made by a script
  // object, the factory. Settings that were not given arrive as a null text.
  CJSHSMgr::get().addAnnotStore(type, CEStr(uiName), factory, CEStr(settings), hidden);
}

// Invitations call it without a document: it is then the one for which the script runs.
void createAnnotStore(const MemberCall& call) {
  // Starts as null, unlike the names in the other methods, so that a missing cName can be told
  // from an empty one. Only a missing one selects the default store.
  const char* name = nullptr;
  QSObject document = nullptr;
  HSText user = nullptr, settings = nullptr, folder = nullptr;
  call.parse({{"cName", &name, kOptional},
              {"doc", &document, kOptional},
              {"cUser", &user, kOptional},
              {"cSettings", &settings, kOptional},
              {"cFolder", &folder, kOptional}});
  const HSAtom type = name ? atomForScript(name) : gCHVCollabMgr->getDefaultAnnotStore();
  // The document is sought in three places: the doc argument, then the object the method was
  // called on if that is a document, and last the target object of the context.
  if (!document) document = DocumentOfScriptObject(call.object) ? call.object : QSHFT::targetObject(call.context());
  // The script learns only whether a store was made; the store itself is not handed out.
  call.answer(CJSHSMgr::get().createAnnotStore(type, DocumentOfScriptObject(document), CEStr(user), CEStr(settings),
                                               CEStr(folder)) != nullptr);
}

void defaultStore(const MemberCall& call) {
  const HSAtom type = gCHVCollabMgr->getDefaultAnnotStore();
  // No default store is answered as an empty text, so kNoAtom is never passed to atomText.
  call.answer(type == kNoAtom ? "" : Core::atomText(type));
}

void setDefaultStore(const MemberCall& call) {
  // The engine keeps ownership of the bytes, so nothing is freed here.
  gCHVCollabMgr->setDefaultAnnotStore(atomForScript(QSHFT::valueToBytes(call.value, kEngineOwns)));
}

void getStoreSettings(const MemberCall& call) {
  // If the manager has no settings for the type, no answer is given, which differs from answering
  // an empty text.
  if (const CEStr* settings = gCHVCollabMgr->getAnnotStore(parseType(call))) call.answer(settings->utf8());
}

void setStoreSettings(const MemberCall& call) {
  const char* name = "";
  HSText settings = nullptr;
  call.parse({{"cName", &name}, {"cSettings", &settings}});
  gCHVCollabMgr->setAnnotStoreSettings(atomForScript(name), CEStr(settings));
}

void getStoreFSBased(const MemberCall& call) { call.answer(gCHVCollabMgr->getAnnotStoreFSBased(parseType(call))); }
void getStoreNoSettings(const MemberCall& call) {
  call.answer(gCHVCollabMgr->getAnnotStoreNoSettings(parseType(call)));
}

// Shared by the two setters below, which differ only in the parameter's name and the manager's
// method. A type for which mayChange says no is left as it is without an error, so the script is
// not told that its call had no effect.
void setFlag(const MemberCall& call, const char* parameter, void (CHVCollabMgr::*set)(HSAtom, bool)) {
  const char* name = "";
  bool flag = false;
  call.parse({{"cName", &name}, {parameter, &flag}});
  if (const HSAtom type = atomForScript(name); CJSHSMgr::get().mayChange(type)) (*gCHVCollabMgr.*set)(type, flag);
}

void setStoreFSBased(const MemberCall& call) { setFlag(call, "bFSBased", &CHVCollabMgr::setAnnotStoreFSBased); }
void setStoreNoSettings(const MemberCall& call) {
  setFlag(call, "bNoSettings", &CHVCollabMgr::setAnnotStoreNoSettings);
}

constexpr Member kMembers[] = {
    method<addAnnotStore, Access::ownDocument>("addAnnotStore"),
    method<createAnnotStore, Access::ownDocument>("createAnnotStore"),
    property<defaultStore, setDefaultStore, Access::guarded>("defaultStore"),
    method<getStoreSettings, Access::guarded>("getStoreSettings"),
    method<setStoreSettings, Access::guarded>("setStoreSettings"),
    method<getStoreFSBased, Access::anybody>("getStoreFSBased"),
    method<setStoreFSBased, Access::ownDocument>("setStoreFSBased"),
    method<getStoreNoSettings, Access::anybody>("getStoreNoSettings"),
    method<setStoreNoSettings, Access::ownDocument>("setStoreNoSettings"),
};

}  // namespace

Members StoreMembers() { return kMembers; }

}  // namespace collabscript

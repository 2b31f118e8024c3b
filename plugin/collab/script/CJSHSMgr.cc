/*
 * Keeps the script factories that make comment stores, and runs them when a document needs a
 * store. addAnnotStore files a factory under its type, together with the document whose script is
 * running, and registers the type with gCHVCollabMgr, giving it the static CreateAnnotStore to
 * call. createAnnotStore fills in what the caller left null, calls the script's "create" and
 * describes the store on the document's object before wrapping it. Whoever needs a factory asks
 * factoryOf, which passes over those whose scripts have gone.
 */
#include "plugin/collab/script/CJSHSMgr.h"

#include "host/api/ScriptMembers.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/stores/CJSAnnotStore.h"
#include "plugin/script/HQSUtil.h"

namespace {

// Private data of a factory. They go with its heap, while the handle stays ours.
constexpr const char* kLiving = "AnnotStoreFactory";

std::unique_ptr<CJSHSMgr> gManager;

QSValue textValue(QSContext context, const CEStr& text) {
  return QSHFT::newTextValue(context, kEngineOwns, CHSText(text.utf16()).get());
}

void describeStore(QSObject document, HSAtom type, const CEStr& settings, const CEStr& folder) {
  QSContext context = QSHFT::contextOfObject(document);
  setScriptProperty(document, "collabStoreType", QSHFT::newStringValue(context, kEngineOwns, Core::atomText(type)));
  setScriptProperty(document, "collabStoreSettings", QSValCreateSafeString(context, settings));
  setScriptProperty(document, "collabStoreFolder", textValue(context, folder));
}

}  // namespace

CJSHSMgr& CJSHSMgr::get() {
  if (!gManager) gManager = std::make_unique<CJSHSMgr>();
  return *gManager;
}

void CJSHSMgr::term() { gManager.reset(); }

// An entry can stay in the map after the factory's heap has gone. It then counts as missing, and
// the type can be added again.
const CJSHSMgr::Factory* CJSHSMgr::factoryOf(HSAtom type) const {
  const auto found = factories_.find(type);
  return found != factories_.end() && QSHFT::getPrivateData(found->second.object, kLiving) ? &found->second : nullptr;
}

bool CJSHSMgr::mayChange(HSAtom type) const {
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  const Factory* const known = factoryOf(type);
  return !owner || (known && known->owner == owner);
}

void CJSHSMgr::addAnnotStore(HSAtom type, const CEStr& uiName, QSObject factory, const CEStr& settings, bool hidden) {
  const PDDoc owner = QSHFT::ownerOfRunningScript();
  // A document's script cannot replace a living factory, not even its own. One that belongs to no
  // document replaces only what a document has added.
  if (const Factory* const known = factoryOf(type); known && (owner || !known->owner)) return;
  // This is the mark that factoryOf looks for; without it the new factory would count as gone at
  // once.
  QSHFT::setPrivateData(factory, kLiving, this);
  factories_[type] = {ScriptObject::hold(factory), owner};
  CEStr* const known = gCHVCollabMgr->addAnnotStore(type, uiName, &CreateAnnotStore, hidden);
  // The pointer leads to the settings that are kept for the type, so the assignment changes them
  // in place.
  if (known && known->isEmpty() && !settings.isNull()) *known = settings;
}

std::unique_ptr<CAnnotStore> CJSHSMgr::CreateAnnotStore(HSAtom type, PDDoc document, const CEStr& user) {
  // Does not go through get(), which would make a new manager after term(). The null settings
  // stand for those of the type.
  return gManager ? gManager->createAnnotStore(type, document, user, nullptr) : nullptr;
}

std::unique_ptr<CAnnotStore> CJSHSMgr::createAnnotStore(HSAtom type, PDDoc document, CEStr user, CEStr settings,
                                                        CEStr folder) const {
  const Factory* const known = factoryOf(type);
  if (!known || !document) return nullptr;
  // Holds the factory for the whole call: "create" runs script code, which may add types and
  // replace the entry in factories_.
  const ScriptObject factory = ScriptObject::hold(known->object);
  QSContext context = QSHFT::contextOfObject(factory);
  const ScriptBracket bracket(context);
  QSObject target = QSHFT::documentObjectFor(context, document);
  if (!target) return nullptr;

  const HVDoc view = collabscript::ViewOf(document);
  // Only null is filled in, here and below; an empty text counts as given and reaches the script
  // as it is.
  if (user.isNull()) user = gCHVCollabMgr->getUserName(view);
  if (const CEStr* own = gCHVCollabMgr->getAnnotStore(type); own && settings.isNull()) settings = *own;
  if (folder.isNull()) folder = CWorkflowMgr::get().getDocID(document);
  gCHVCollabMgr->setInviter(view, nullptr);

  const ScriptArguments arguments(context, {QSHFT::newObjectValue(target, kEngineOwns), textValue(context, user),
                                            QSValCreateSafeString(context, settings), textValue(context, folder)});
  const ScriptValue store(context);
  // A call that fails and a result that is no object both mean that there is no store.
  const bool isMade = QSObjectSafeCall(factory, "create", arguments, store) && QSHFT::valueType(store) == kQSObject;
  if (!isMade || !DocumentOfScriptObject(target)) return nullptr;  // the document may have closed meanwhile

  // The store itself goes only onto the object in the factory's context; the application's object
  // for the document gets the description alone.
  setScriptProperty(target, "collabStore", store);
  describeStore(target, type, settings, folder);
  // Invitations are written among the application's scripts, whoever has made the store.
  if (QSObject other = QSHFT::documentObjectFor(QSHFT::applicationContext(), document); other != target)
    describeStore(other, type, settings, folder);
  return std::make_unique<CJSAnnotStore>(document, std::move(user), ScriptObject(store));
}

#include "plugin/collab/script/HQSCollab.h"

#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/script/CJSHSMgr.h"
#include "plugin/collab/script/DeclinedReviews.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/collab/script/PreferenceGuard.h"
#include "plugin/collab/script/StartScriptRemoval.h"
#include "plugin/collab/script/folders/FolderMembers.h"
#include "plugin/collab/script/invitation/CJSInviter.h"
#include "plugin/collab/script/invitation/EmailMembers.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/script/ScriptObjectsInit.h"

using namespace collabscript;

namespace {

constexpr const char* kCollab = "Collab";

constexpr Members (*kGlobalFamilies[])() = {
    &RegistrationMembers, &RecordMembers,     &ReviewInfoMembers, &StoreMembers, &SettingsMembers, &StateModelMembers,
    &DriverMembers,       &ConversionMembers, &DialogMembers,     &EmailMembers, &FolderMembers,
};

CJSInviter gInviter;

bool contextBegins(QSContext context, void*) {
  HQSCollabGlobalInit(context, FindOrNewScriptObject(QSHFT::globalObject(context), kCollab));
  return true;
}

QSObject documentBegins(void*, QSObject document) {
  if (QSObject collab = QSAddObjectProperty(document, kCollab, kCollab))
    HQSCollabDocInit(QSHFT::contextOfObject(document), document, collab);
  return document;
}

// Scripts may still hold the object.
void documentEnds(QSContext, QSObject document, void*) {
  if (const ScriptObject collab(scriptProperty(document, kCollab)); collab)
    QSHFT::setPrivateData(collab, "PDDoc", nullptr);
}

}  // namespace

void HQSCollabInit() {
  QSHFT::setGuard([] { return MayAccessReviewPreferences(); });
  QSHFT::registerContextProcedure(&contextBegins, nullptr);
  QSHFT::registerObjectProcedure(&documentBegins, "Doc", nullptr);
  QSHFT::registerObjectEndProcedure(&documentEnds, "Doc", nullptr);
}

void HQSCollabGlobalTerm() {
  QSHFT::setGuard(nullptr);
  PreferenceGuardTerm();
  StartScriptRemovalTerm();
  DeclinedReviewsTerm();
  CJSHSMgr::term();
}

void HQSCollabGlobalInit(QSContext context, QSObject collab) {
  const ScriptBracket bracket(context);
  for (auto* family : kGlobalFamilies) addMembers(collab, family());
  if (gCHVCollabMgr) gCHVCollabMgr->setDefaultInviter(&gInviter);
}

void HQSCollabDocInit(QSContext context, QSObject document, QSObject collab) {
  const ScriptBracket bracket(context);
  QSHFT::setPrivateHandle(collab, "PDDoc", DocumentOfScriptObject(document));
  addMembers(collab, DocumentMembers());
}

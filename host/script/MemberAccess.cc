/*
 * Decides whether the running script may use a member, and offers that decision to the host
 * through its function table. mayCall() asks isAllowed() and turns a refusal into a script error.
 * isAllowed() lets privileged scripts pass at once; for others it weighs the access word, mostly
 * by comparing the script's document with the one behind the object.
 */
#include "host/script/MemberAccess.h"

#include <bit>

#include "host/api/ScriptMembers.h"
#include "host/script/ScriptEvents.h"
#include "host/script/ScriptObjects.h"

namespace viewer {
namespace {

using members::Access;

bool (*gGuard)() = nullptr;

PDDoc documentBehind(QSObject object) {
  return object ? std::bit_cast<PDDoc>(getPrivateData(object, "PDDoc")) : PDDoc();
}

PDDoc ownerOfRunningScript() {
  const ScriptRealm& realm = *ScriptEngine::get().current()->realm;
  return realm.kind == ScriptRealm::kDocument ? realm.first->document : PDDoc();
}

bool isAllowed(Access access, QSObject object) {
  if (access == Access::anybody || QSHFT::isPrivileged(nullptr)) return true;
  const PDDoc owner = ownerOfRunningScript(), document = documentBehind(object);
  switch (access) {
    case Access::ownDocument:
      // Refuses only when both documents are known and differ; an object without a document is
      // open here.
      return !owner || !document || owner == document;
    case Access::noDocument:
      return !owner && !document && !documentBehind(QSHFT::targetObject(nullptr));
    case Access::guarded:
      // Until setGuard has provided a function, guarded members are refused.
      return gGuard && gGuard();
    case Access::trusted:
      return isTrustedEvent();
    default:
      return false;
  }
}

bool mayCall(Access access, QSObject object, const char* name, QSArguments arguments) {
  if (isAllowed(access, object)) return true;
  const bool isForThePerson = access == Access::trusted || access == Access::privileged;
  return QSHFT::raiseError(object, name, arguments, kQSNotAllowed, 0,
                           isForThePerson ? "only the console and --script may do that" : nullptr);
}

}  // namespace

void provideMemberAccess() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::mayCall, &mayCall>();
  table.provide<QSHFT::setGuard, [](bool (*ask)()) { gGuard = ask; }>();
  table.provide<QSHFT::ownerOfRunningScript, &ownerOfRunningScript>();
}

}  // namespace viewer

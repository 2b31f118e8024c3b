#include "plugin/collab/script/MemberTable.h"

#include "plugin/collab/script/PreferenceGuard.h"

namespace collabscript {

void AddMembers(QSObject object, Members members) {
  for (const Member& member : members) {
    if (member.method)
      QSHFT::addMethod(object, member.name, member.method);
    else
      QSHFT::addProperty(object, member.name, member.getter, member.setter);
  }
}

bool RunMember(Procedure* procedure, Access access, const MemberCall& call) {
  try {
    if (access == Access::privileged) call.requirePrivilege();
    if (access == Access::guarded && !MayAccessReviewPreferences()) call.refuse(kQSNotAllowed);
    procedure(call);
    return true;
  } catch (const MemberCall::Refused&) {
    return false;
  }
}

}  // namespace collabscript

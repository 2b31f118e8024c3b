/*
 * Runs a member's procedure and turns a refusal, thrown as Refused, into false.
 */
#include "plugin/collab/script/MemberTable.h"

namespace collabscript {

bool RunMember(Procedure* procedure, const MemberCall& call) {
  try {
    procedure(call);
    return true;
  } catch (const MemberCall::Refused&) {
    return false;
  }
}

}  // namespace collabscript

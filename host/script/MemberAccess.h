// Decides who may call which member of a script object: host/api/ScriptMembers.h tells what the words mean.
#pragma once

namespace viewer {

void provideMemberAccess();

}  // namespace viewer

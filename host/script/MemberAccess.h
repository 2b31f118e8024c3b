// Decides who may call which member of a script object: host/api/ScriptMembers.h explains the words.
#pragma once

namespace viewer {

void provideMemberAccess();

}  // namespace viewer

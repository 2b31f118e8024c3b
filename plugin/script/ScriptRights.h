// Whose script is running: what it may do depends on that. Of the scripts that come with documents, none may do what is
// asked for here. Who may call a member at all stands in its table: see host/api/ScriptMembers.h.
#pragma once

// The person started it: from the console, or as one of the start-up scripts.
bool isScriptOfUser();
// It speaks for the person: it may know the name, and sign with it. So may also --script, and dynamic stamps.
bool mayUseIdentity();

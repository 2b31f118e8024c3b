// Whose script is running: what it may do depends on that. Of the scripts that come with documents, none may do what is
// asked for here. Who may call a member at all stands in its table: see host/api/ScriptMembers.h.
#pragma once

// Whether the person has started the running script: from the console, or as one of the start-up scripts.
bool isScriptOfUser();
// Whether the running script speaks for the person, and so may know the name and sign with it: also true for --script
// and for dynamic stamps.
bool mayUseIdentity();

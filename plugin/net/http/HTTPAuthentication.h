// What the plug-in answers when a server or a proxy asks for a log-in.
#pragma once

#include "host/api/Wirola.h"

// Serves documents and comment files: it shows the log-in dialog, for as long as the user confirms it.
Wirola::AuthenticationProcedure DoAuthentication;

// Serves web services. The client data may be a CAgg with "Username" and "Password", which is then the only answer.
// Else the credential store is tried first, and the user is asked up to the third attempt.
Wirola::AuthenticationProcedure InteractiveAuthCB;

// The question for a name and a password that offers to remember them. Web services and the Synchronizer's client ask.
#pragma once

#include "synchronizer/shared/credentials/CredentialStore.h"

// Fills in name and password, and puts them into the store if the user wants that, which `save` tells. False when the
// user cancels, or cannot be asked. `wasRefused`: the server has just refused an answer, whose user name is proposed.
bool askForCredential(sec::Credential& credential, bool& save, bool wasRefused = false);

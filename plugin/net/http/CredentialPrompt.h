// The question for a name and a password that offers to remember them. Web services and the Synchronizer's client ask.
#pragma once

#include "plugin/core/text/CHSText.h"
#include "synchronizer/shared/credentials/CredentialStore.h"

struct CredentialQuestion {
  // For whom the question is asked. While somebody types, it would take their keys: then it opens only for those who
  // need it now.
  enum Patience : int32_t { kForWhoWaits, kForWhoHasAsked, kForNobody };

  bool wasRefused = false;  // the server has just refused an answer, whose user name is proposed
  CHSText purpose = {};     // what the log-in is for, when that does not go without saying
  Patience patience = kForWhoWaits;
};

enum class CredentialAnswer { kNone, kGiven, kAskLater };

// Fills in name and password, and puts them into the store if the user wants that, which `save` tells. None when the
// user cancels, or cannot be asked.
CredentialAnswer askForCredential(sec::Credential& credential, bool& save, const CredentialQuestion& question = {});

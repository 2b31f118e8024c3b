// Documents that were uploaded for a browser review: when one opens at its address, its reviewers are invited.
#pragma once

#include <string_view>

#include "plugin/core/text/CHSText.h"

void CollabAddURLToInviteList(std::string_view url);
void RegisterDocForBBRInvite(const CHSText& url);                                        // as a person reads it
void CollabHVDocDidOpen(HVDoc document, int32_t error = 0, void* clientData = nullptr);  // looks at idle time
void BrowserInvitationsTerm();

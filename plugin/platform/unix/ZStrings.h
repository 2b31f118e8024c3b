// Every text that a person reads, in the language of the plug-in. They are written down in resources/strings/.
#pragma once

#include <string>

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

// In UTF-8; empty for a number that no string has.
std::string miGetZString(StrIDS id);
// Into a text of the host, which is empty afterwards when there is no such string.
void miGetZStringEx(StrIDS id, HSText text);
// By key: "IDS_OK", or "/Dialogs/Migrate" for texts of dialogs.
void miGetZStringExFromStrID(const char* key, HSText text);
// The same from the resource context that is set.
void miGetZStringExRaw(const char* key, HSText text);
// For the string dictionaries of scripts. Always true.
bool do_miGetZStringExFromStrID(const char* key, HSText text);

void AcquireZStringSuites();  // the first look-up does that
void ReleaseZStringSuites();

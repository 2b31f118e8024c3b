// Every text that a person reads, in the language of the plug-in. They are written down in resources/strings/.
#pragma once

#include <string>

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

// The text in UTF-8; empty for a number that no string has.
std::string miGetZString(StrIDS id);
// Fills a text of the host, which is empty afterwards when there is no such string.
void miGetZStringEx(StrIDS id, HSText text);
// The same by key: "IDS_OK", or "/Dialogs/Migrate" for texts of dialogs.
void miGetZStringExFromStrID(const char* key, HSText text);
// The same from the resource context that is set.
void miGetZStringExRaw(const char* key, HSText text);
// The string dictionaries of scripts call this. Always true.
bool do_miGetZStringExFromStrID(const char* key, HSText text);

void AcquireZStringSuites();  // the first lookup does that
void ReleaseZStringSuites();

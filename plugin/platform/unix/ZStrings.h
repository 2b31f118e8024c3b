// Every text that a person reads, in the language of the plug-in. They are written down in resources/strings/.
#pragma once

#include <string>

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

// In UTF-8; empty for a number that no string has.
std::string miGetZString(StrIDS id);
// Into a text of the host, which is empty afterwards when there is no such string.
void miGetZStringEx(StrIDS id, HSText text);
// By key: "IDS_OK", or "/ControlsStrings/OK" for texts of dialogs.
void miGetZStringExFromStrID(const char* key, HSText text);

// Short questions with the buttons of this desktop. What belongs to a document asks through miHVAlert.
//
// Nothing in Marqel calls these: it asks with CAlert (ui/comments/CAlert.h).
#pragma once

#include <string>

#include "host/api/HavrView.h"
#include "resources/StrIDS.h"

enum class MDButtons { ok, okCancel, yesNo, yesNoCancel };
// The numbers are not those of HVAnswer.
enum class MDAnswer { ok = 1, cancel = 2, no = 3, yes = 4 };

// The last button is also the answer when the box was closed without one.
MDAnswer mdAlertText(HVAlertIcon icon, MDButtons buttons, const std::string& message);
// The localized message of that number, with the replacement for every "%s" in it.
MDAnswer mdAlert(HVAlertIcon icon, MDButtons buttons, StrIDS message, const std::string& replacement = "");

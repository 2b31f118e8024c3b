// Messages through the viewer's alert box, for the layers below ui/comments/CAlert.h, which others take.
//
//   if (miHVAlertCode({}, kAlertQuestion, kAlertYesNo, IDS_REPLACE, fileName) == HVAnswer::yes) ...
#pragma once

#include "host/api/HavrView.h"
#include "plugin/core/text/CHSText.h"
#include "resources/StrIDS.h"

// The button that was pressed. A question without "Cancel" that is closed is not answered.
enum class HVAnswer { none = 0, ok = 1, cancel = 2, yes = 3, no = 4 };

// A failure while the box is up counts as no answer; nothing is raised. The box belongs to the window
// of the document, or to the front one.
HVAnswer miHVAlert(HVDoc document, HVAlertIcon icon, HVAlertKind kind, const CHSText& message, bool beep = true);

// The same with other words on the buttons; a button without a text keeps its own.
HVAnswer miHVAlertEx(HVDoc document, HVAlertIcon icon, HVAlertKind kind, const CHSText& message, const CHSText& first,
                     const CHSText& second, const CHSText& third, bool beep = true);

// The localized message of that number, with every "%s" in it replaced when there is a replacement.
HVAnswer miHVAlertCode(HVDoc document, HVAlertIcon icon, HVAlertKind kind, StrIDS message,
                       const CHSText& replacement = nullptr, bool beep = true);

// What the stamp dialogs ask of the names that are typed. Each refusal comes with an alert.
#pragma once

#include "plugin/stamps/store/CStamp.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/stamps.h"

inline bool checkForSeparator(const CHSText& name) {
  if (name.find(CStamp::getDisplayNameSeparator()) < 0) return true;
  CAlert::Message({}, IDS_STAMPCREATE_NO_SEPARATOR_CHAR, nullptr, kAlertCaution, true);
  return false;
}

// Tells the person that no own stamp can be in that category. Always false, so that a check can return it.
inline bool refusePredefinedCategory(const CHSText& category) {
  AlertText message(IDS_STAMPCREATE_NO_USE_EXISTING_CATEGORY);
  message.replace("%categoryname%", shortenedName(category));
  CAlert::Message({}, message, nullptr, kAlertCaution, true);
  return false;
}

inline CHSText withoutSpaces(CHSText text) {
  text.stripSpaces();
  text.ensure();
  return text;
}

// The person's choices, by section and key; kept over runs, each change written at once.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "host/core/cabinets/Cabinets.h"

namespace viewer {

// Answers the stored value, else the viewer's own default for it, else null.
const CabinetValue* preference(const char* section, const char* key);
// An empty value removes it.
void setPreference(const char* section, const char* key, std::optional<CabinetValue> value);

template <class Type>
Type preferenceOr(const char* section, const char* key, Type fallback) {
  const Type* value = std::get_if<Type>(preference(section, key));
  return value ? *value : fallback;
}

// The observer is called after every change that a plug-in makes.
using PreferenceObserver = std::function<void(const char* section, const char* key)>;
void observePreferences(PreferenceObserver observer);

// Answers the language of the viewer: "ENU", "DEU", "JPN".
const char* languageCode();

// From now on, what is changed of the person's name and addresses holds for this run alone.
void forgetIdentityAtEnd();

void provideNumberedPreferences();
void provideIdentity();
void provideLanguage();

}  // namespace viewer

#include "plugin/platform/unix/ZStrings.h"

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/LanguageResources.h"
#include "resources/ResourceTable.h"

std::string miGetZString(StrIDS id) {
  CHSText text;
  miGetZStringEx(id, text.ensure());
  return text.utf8();
}

void miGetZStringEx(StrIDS id, HSText text) {
  const char* key = stringKey(id);
  miGetZStringExFromStrID(key ? key : "", text);
}

// What a language library lacks is said in English.
void miGetZStringExFromStrID(const char* key, HSText text) {
  HavrViewUserInterface::textOfKey(mdGetLocaleDependentResourceHandle(), key, text);
  if (HSExtra::isEmptyText(text)) HavrViewUserInterface::textOfKey(gHandle, key, text);
}

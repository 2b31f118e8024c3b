/*
 * Gives scripts the method getString, which looks up a text by dictionary and key. Plug-ins
 * register a function for each dictionary name through the table, and getString finds it in the
 * shared map.
 */
#include "host/script/StringDictionaries.h"

#include "host/api/ScriptMembers.h"
#include "host/core/Texts.h"

namespace viewer {
namespace {

using LookUp = bool(const char* key, HSText text);
std::map<std::string, LookUp*> gDictionaries;

bool getString(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  const char *dictionary = "", *key = "";
  const QSParameter parameters[] = {{"cDictionary", &dictionary}, {"cKey", &key}, {}};
  if (QSParameterError error; !QSHFT::parseArguments(object, name, arguments, parameters, &error))
    return QSHFT::raiseParameterError(object, name, &error);
  HSTextRec text;
  // The result of the look-up is not asked for: the text goes out as the function left it, or as
  // newly made if no dictionary has that name.
  if (const auto found = gDictionaries.find(dictionary); found != gDictionaries.end()) found->second(key, &text);
  QSHFT::setValueText(result, &text);
  return true;
}

}  // namespace

void addStringDictionaries(QSObject application) {
  members::addMember<members::AnyObject>(application,
                                         members::method<&getString, members::Access::anybody>("getString"));
}

void provideStringDictionaries() {
  // Registering a name again replaces its earlier function.
  gQSHFT->provide<QSHFT::registerStrings, [](const char* name, LookUp* lookUp) { gDictionaries[name] = lookUp; }>();
}

}  // namespace viewer

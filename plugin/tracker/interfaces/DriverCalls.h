// Calls of the functions of a feed's driver object, and of the objects with which it describes menus and buttons.
//
// Nothing here fails. A member that is missing gives no result, and so does every member once its script had to be
// stopped. One that throws tells the console and answers undefined. The script may end whoever holds the object.
#pragma once

#include <functional>
#include <optional>
#include <variant>

#include "plugin/script/ScriptHandles.h"
#include "plugin/tracker/interfaces/CRSSFeedUI.h"

// A place arrives as a selection object, a document as its script object, and a null object as undefined. So does the
// document for strangers' scripts.
using DriverArgument = std::variant<CRSSFeedUI::Place, CAgg, QSObject, PDDoc>;
using DriverArguments = std::initializer_list<DriverArgument>;

bool hasJSProc(QSObject object, const char* name);

bool callJSProc(QSObject object, const char* name, DriverArguments arguments, const std::function<void(QSValue)>& take);
std::optional<CAgg> callJSProc(QSObject object, const char* name, DriverArguments arguments = {});
std::optional<CAgg> callJSProcModally(QSObject object, const char* name, DriverArguments arguments);
std::optional<bool> askJSProc(QSObject object, const char* name, DriverArguments arguments = {});
ScriptObject getQSObject(QSObject object, const char* name, DriverArguments arguments = {});  // null for other results

// Members of a description: empty, false and null for what is missing.
CEStr TextMember(QSObject object, const char* name);
bool IsMemberTrue(QSObject object, const char* name);
ScriptObject ObjectMember(QSObject object, const char* name);
// "cName", which the host keeps for ever: a plain one stands in when scripts have made too many.
std::string NameMember(QSObject object);
HVIconBundle IconMember(QSObject object);  // "cIconURL"

std::vector<ScriptObject> ObjectsOfArray(QSObject array, size_t most);

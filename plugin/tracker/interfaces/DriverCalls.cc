/*
 * Reads members of script objects and calls their functions. Reads go through readMember() and
 * calls through the callJSProc() that takes a callback; the other functions mostly choose how the
 * value is converted. Both work inside guarded() and a ScriptBracket for the object's context, and
 * print a host error instead of passing it on.
 */
#include "plugin/tracker/interfaces/DriverCalls.h"

#include "host/api/ScriptReports.h"
#include "host/api/ScriptSandboxes.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/core/ForeignWords.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/interfaces/ModalScope.h"
#include "plugin/tracker/interfaces/ScriptSelection.h"

namespace {

constexpr int32_t kLongestText = 1000;  // of a menu item or a button

void setArgument(QSValue out, const CRSSFeedUI::Place& place) { SetSelectionObject(out, place); }
void setArgument(QSValue out, const CAgg& value) { CAggToQSVal(out, CAgg(value)); }
void setArgument(QSValue out, QSObject object) {
  if (object) QSHFT::setValueObject(out, object);
}
void setArgument(QSValue out, PDDoc document) {
  if (document) setArgument(out, QSHFT::documentObjectFor(QSHFT::contextOfValue(out), document));
}

template <class Read>
auto readMember(QSObject object, const char* name, Read read) {
  // What a skipped or failed read answers: the value-initialised result, so false, 0, an empty
  // text or a null object.
  decltype(read(QSValue())) result{};
  if (object && QSHFT::isAlive(object) && !guarded([&] {
        const ScriptBracket bracket(QSHFT::contextOfObject(object));
        result = read(scriptProperty(object, name));
      }))
    printLastHostError();
  return result;
}

bool isObject(QSValue value) { return QSHFT::valueType(value) == kQSObject; }
ScriptObject objectOf(QSValue value) { return isObject(value) ? ScriptObject(value) : ScriptObject(); }

}  // namespace

bool hasJSProc(QSObject object, const char* name) { return readMember(object, name, &isObject); }

bool callJSProc(QSObject object, const char* name, DriverArguments arguments,
                const std::function<void(QSValue)>& take) {
  // The script may drop the last other reference to its object during the call.
  const ScriptObject held = ScriptObject::hold(object);
  if (!hasJSProc(object, name)) return false;
  const bool hasRun = guarded([&] {
    QSContext context = QSHFT::contextOfObject(object);
    const ScriptBracket bracket(context);
    const ScriptArguments values(context, {});
    for (const DriverArgument& argument : arguments) {
      const ScriptValue value(context);
      std::visit([&](const auto& content) { setArgument(value, content); }, argument);
      QSHFT::addArgument(values, value);
    }
    const ScriptValue result(context);
    // An exception in the script is reported, and `take` still gets the result value, so the
    // function answers true all the same. False means that there is no such function or that a
    // host error came up.
    if (!QSObjectSafeCall(object, name, values, result)) QSHFT::reportException(context);
    // Called within the bracket, because the value is released with this block: `take` has to
    // convert what it wants to keep.
    take(result);
  });
  if (!hasRun) printLastHostError();
  return hasRun;
}

std::optional<CAgg> callJSProc(QSObject object, const char* name, DriverArguments arguments) {
  std::optional<CAgg> result;
  callJSProc(object, name, arguments, [&](QSValue value) {
    CAgg whole;
    // Converted aside first, so that an error half-way leaves no answer rather than half of one.
    QSValToCAgg(whole, value, true);
    result = std::move(whole);
  });
  return result;
}

std::optional<CAgg> callJSProcModally(QSObject object, const char* name, DriverArguments arguments) {
  // Checked before the scope begins, so that a missing function does not block input for nothing.
  if (!hasJSProc(object, name)) return std::nullopt;
  const ModalScope modal;
  return callJSProc(object, name, arguments);
}

std::optional<bool> askJSProc(QSObject object, const char* name, DriverArguments arguments) {
  std::optional<bool> result;
  callJSProc(object, name, arguments, [&](QSValue value) { result = QSHFT::valueToBoolean(value); });
  return result;
}

ScriptObject getQSObject(QSObject object, const char* name, DriverArguments arguments) {
  ScriptObject result;
  callJSProc(object, name, arguments, [&](QSValue value) { result = objectOf(value); });
  return result;
}

CEStr TextMember(QSObject object, const char* name) {
  return readMember(object, name, [](QSValue value) {
    const QSValType type = QSHFT::valueType(value);
    // Converted to text, these two would read "undefined" and "null".
    if (type == kQSUndefined || type == kQSNull) return CEStr("");
    return CEStr(CHSText::adopt(QSHFT::valueToText(value)).get()).substr(0, kLongestText);
  });
}

// Nothing is converted here: 1 or "true" does not count.
bool IsMemberTrue(QSObject object, const char* name) {
  return readMember(object, name, [](QSValue value) {
    return QSHFT::valueType(value) == kQSBoolean && QSHFT::valueToBoolean(value);
  });
}

ScriptObject ObjectMember(QSObject object, const char* name) { return readMember(object, name, &objectOf); }

std::string NameMember(QSObject object) {
  const std::string name = TextMember(object, "cName").utf8();
  // The atom is made here as a trial, and an error counts as no room. An empty name skips the
  // trial and stays empty, by which callers know that it is missing.
  const bool hasRoom =
      name.empty() || guarded([&] { atomOfForeignWord(name.c_str(), QSHFT::contextOfObject(object)); });
  return hasRoom ? name : "JSRSSFeedUI::Unnamed";
}

HVIconBundle IconMember(QSObject object) {
  const CEStr url = TextMember(object, "cIconURL");
  return url.isEmpty() ? nullptr : CResourceManager::sm_instance->getIcon(url);
}

std::vector<ScriptObject> ObjectsOfArray(QSObject array, size_t most) {
  const size_t length = readMember(array, "length", QSHFT::valueToUnsigned);
  std::vector<ScriptObject> objects;
  // The limit is on the places looked at, not on the objects found: with length 5, most 3 and a
  // text at index 1, the answer holds the objects at 0 and 2.
  for (size_t index = 0; index < std::min(length, most); index++)
    if (ScriptObject element = ObjectMember(array, std::to_string(index).c_str()))
      objects.push_back(std::move(element));
  return objects;
}

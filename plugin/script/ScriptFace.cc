/*
 * Calls from native code into the callbacks of a script, and brings values, errors and the current
 * document back. A callback gets the face and perhaps a converted argument; what it throws is
 * printed to the console and cleared, and the caller sees only false.
 */
#include "plugin/script/ScriptFace.h"

#include <charconv>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"

namespace {

void printException(QSContext context) {
  const ScriptValue exception(context);
  // False when no exception is pending, as when the call failed for another reason; then nothing
  // is printed.
  if (!QSHFT::copyException(context, exception)) return;
  QSHFT::printConsoleLine(QSHFT::valueToBytes(exception, kEngineOwns));
  if (QSHFT::valueType(exception) == kQSObject)
    QSHFT::printConsoleLine(QSHFT::valueToBytes(scriptProperty(ScriptObject(exception), "stack"), kEngineOwns));
  // Cleared last, so that later work in this context does not meet an exception already reported.
  QSHFT::clearException(context);
}

}  // namespace

bool runScriptCallback(QSObject definition, const char* name, QSObject face, CAgg* argument) {
  QSContext context = QSHFT::contextOfObject(definition);
  const ScriptBracket bracket(context);
  const ScriptObject held = ScriptObject::hold(definition);  // the callback may end whoever holds it
  const ScriptArguments arguments(context, {ScriptValue(face)});
  // Anything but an object under that name counts as no callback and gives true, so callers go on
  // as if it had agreed.
  if (QSHFT::valueType(scriptProperty(definition, name)) != kQSObject) return true;
  const ScriptValue second(context), result(context);
  if (argument) {
    CAggToQSVal(second, *argument);
    QSHFT::addArgument(arguments, second);
  }
  if (QSObjectSafeCall(definition, name, arguments, result)) return QSHFT::valueToBoolean(result);
  printException(context);
  return false;
}

CAgg wholeScriptValue(QSValue value) {
  CAgg whole;
  if (QSValToCAgg(whole, value, true)) return whole;
  QSHFT::printConsoleLine("The value is nested too deeply, or lies in itself.");
  raiseHostError(kErrorBadParameter);
}

CEStr shownText(const CAgg& value) {
  const double* number = value.getIf<CAgg::kDouble>();
  if (!number) return value.toEStr();
  char digits[32];
  // Fifteen significant digits hide the noise of binary fractions: 0.1 + 0.2 gives 0.3. The
  // longest result, such as -1.23456789012345e-300, has 22 characters and fits.
  return std::string_view(digits, std::to_chars(digits, std::end(digits), *number, std::chars_format::general, 15).ptr);
}

void printLastHostError() {
  char reason[1024] = "";
  HavrSupport::errorText(Core::errorCode(), reason, sizeof reason);
  QSHFT::printConsoleLine(reason);
}

HVDoc documentOfScript() {
  QSObject event = QSHFT::currentEvent();
  const PDDoc document = event ? QSHFT::privateHandle<PDDoc>(event, "PDDoc") : PDDoc();
  return document ? HavrView::documentShowing(document) : HVDoc();
}

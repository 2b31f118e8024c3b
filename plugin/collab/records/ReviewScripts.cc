/*
 * Calls script functions by name and turns their answers into values of the plugin. Both entry
 * points open a bracket on the script context before they touch it, and both end in call(), which
 * reports a script's error to the person.
 */
#include "plugin/collab/records/ReviewScripts.h"

#include "plugin/core/miHVAlert.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace {

CAgg call(QSObject target, PDDoc document, const char* function, QSArguments arguments) {
  const QSContext context = QSHFT::contextOfObject(target);
  const ScriptValue answer(context);
  if (QSObjectSafeCallWithPDDoc(target, document, function, arguments, answer)) return QSValToCAgg(answer);
  // A failure without an error text shows no alert, but the answer is void all the same.
  if (const CHSText error = takeScriptError(context); !error.isEmpty())
    miHVAlert(HavrView::documentShowing(document), kAlertWrong, kAlertOK, error);
  return {};
}

}  // namespace

CAgg CallReviewScript(PDDoc document, const char* function, std::initializer_list<CAgg> more) {
  const QSObject target = document ? QSHFT::documentObject(document) : QSHFT::globalObject(QSHFT::applicationContext());
  const QSContext context = QSHFT::contextOfObject(target);
  // Has to come before the arguments, so that it still stands while they are built, used and
  // destroyed.
  const ScriptBracket bracket(context);
  // The target is also the first argument: the function finds its document there and not just in
  // the object it is called on.
  const ScriptArguments arguments(context, {QSHFT::newObjectValue(target, kEngineOwns)});
  for (CAgg argument : more) {
    const QSValue value = QSHFT::newValue(context, kEngineOwns);
    CAggToQSVal(value, argument);
    QSHFT::addArgument(arguments, value);
  }
  return call(target, document, function, arguments);
}

void CallGlobalReviewScript(const char* function) {
  const ScriptBracket bracket(QSHFT::applicationContext());
  call(QSHFT::globalObject(QSHFT::applicationContext()), {}, function, nullptr);
}

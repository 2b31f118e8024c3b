/*
 * Turns the alert's record into script values, has the application's script function show it, and
 * translates the text that comes back into a number. ScriptValues makes the arguments. The check
 * box travels as a script object that both sides use: it takes the starting state along and is
 * read again after the call. That state is stored under the preference key, where a later call
 * looks before it shows anything.
 */
#include "plugin/ui/comments/MQFancyAlert.h"

#include <memory>

#include "host/api/HavrView.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/viewer/IconBundles.h"

namespace {

// All values belong to the engine, until the bracket ends.
class ScriptValues {
 public:
  explicit ScriptValues(QSContext context) : context_(context) {}

  QSValue undefined() const { return QSHFT::newValue(context_, kEngineOwns); }
  QSValue of(bool boolean) const { return QSHFT::newBooleanValue(context_, kEngineOwns, boolean); }
  QSValue of(QSObject object) const { return object ? QSHFT::newObjectValue(object, kEngineOwns) : undefined(); }
  QSValue of(HVIconBundle icon) const { return of(HVIconToQSObject(context_, icon)); }
  QSValue of(const AlertText& text) const {
    return text.isGiven() ? QSHFT::newTextValue(context_, kEngineOwns, text.get()) : undefined();
  }
  // For places where the script gets an empty text, not undefined, when nothing was given.
  QSValue textOrEmpty(const AlertText& text) const { return of(text.isGiven() ? text : AlertText("")); }
  QSObject newMap() const { return QSHFT::newObject(context_, kEngineOwns, "Object", nullptr); }

  QSValue of(const MQFancyAlertEntryRec& entry) const {
    const QSObject map = newMap();
    if (entry.bullet) setScriptProperty(map, "bullet", of(true));
    // An icon that is given wins over a name; with neither, the map has no "icon" at all.
    if (entry.icon || !entry.iconName.empty())
      setScriptProperty(map, "icon", of(entry.icon ? entry.icon : miGetIconBundle6FromName(entry.iconName)));
    setScriptProperty(map, "header", textOrEmpty(entry.header));
    setScriptProperty(map, "text", textOrEmpty(entry.text));
    return of(map);
  }

  template <class Element>
  QSValue of(const std::vector<Element>& elements) const {
    // An empty list becomes an array of length 0, not undefined.
    std::vector<QSValue> values;
    for (const Element& element : elements) values.push_back(of(element));
    return of(QSHFT::newArray(context_, kEngineOwns, values.data(), int32_t(values.size())));
  }

 private:
  QSContext context_;
};

// "ok" gives -2 and "other" gives -3. Of an answer with four characters the last one counts: '4' -
// '0' is 4. Any other length, the empty answer included, means cancelled.
int32_t resultOf(std::string_view answer) {
  if (answer == "ok") return kFancyAlertOK;
  if (answer == "other") return kFancyAlertOther;
  return answer.size() == 4 ? answer[3] - '0' : kFancyAlertCancelled;
}

}  // namespace

// The function is taken from the application: on a document's object the file's own script could answer for the user.
int32_t MQFancyAlert(MQFancyAlertParamsRec& params) {
  const bool hasCheckBox = params.hasCheckBox || params.checkBoxLabel.isGiven();
  const char* key = params.preferenceKey.c_str();
  // The caller sees what a user would have left behind: a ticked box and OK.
  if (hasCheckBox && *key && HavrView::alertAnswer(key)) {
    params.checkBox = true;
    return kFancyAlertOK;
  }
  const QSContext context = QSHFT::applicationContext();
  // Stands before the values, so that it ends after their last use.
  const ScriptBracket bracket(context);
  const ScriptValues values(context);
  const QSObject checkBox = hasCheckBox ? values.newMap() : nullptr;
  if (checkBox) setScriptProperty(checkBox, "pref", values.of(params.checkBox));
  if (params.checkBoxLabel.isGiven()) setScriptProperty(checkBox, "label", values.of(params.checkBoxLabel));
  const QSValue null = values.undefined(), answer = values.undefined();
  QSHFT::setValueNull(null);
  const ScriptArguments arguments(
      context, {values.textOrEmpty(params.title), values.of(params.entries), values.of(params.text),
                params.listIcons.empty() ? values.of(params.list) : values.of(params.listIcons), values.of(checkBox),
                values.of(params.button1), values.of(params.button2), values.of(params.button3),
                QSHFT::newIntegerValue(context, kEngineOwns, params.number), null});
  // The exception is cleared first, because raiseHostError leaves this function.
  if (!QSHFT::callMethod(QSHFT::applicationObject(), "MQFancyAlertImpl", arguments, answer)) {
    QSHFT::clearException(context);
    raiseHostError(kErrorGeneric);
  }
  if (checkBox) params.checkBox = QSHFT::valueToBoolean(scriptProperty(checkBox, "pref"));
  // Without a check box this stores the state that the caller passed in.
  if (*key) HavrView::storeAlertAnswer(key, params.checkBox);
  return resultOf(QSHFT::valueToBytes(answer, kEngineOwns));
}

void FrontMQFancyAlertDoItProc(void* params) {
  // Takes ownership before anything else happens. Null does nothing, and the alert's answer is
  // dropped.
  const std::unique_ptr<MQFancyAlertParamsRec> owned(static_cast<MQFancyAlertParamsRec*>(params));
  if (owned) MQFancyAlert(*owned);
}

/*
 * Adds execDialog and measureDialog to the application object of scripts, and keeps the pages of
 * the preferences that scripts describe. Both methods parse their arguments and go through
 * withDialog(), which sets up the resources, makes the dialog and hands it to a small piece of
 * work. Host errors end there: they are printed, and the script gets an exception from
 * failToConvert() instead. The pages stay in one list from TDMCreatePrefsPanel() until the viewer
 * quits.
 */
#include "plugin/script/dialogs/CJSTDMModule.h"

#include <list>

#include "host/api/Notifications.h"
#include "host/api/ScriptMembers.h"
#include "host/api/ScriptReports.h"
#include "plugin/core/CModule.h"
#include "plugin/platform/unix/StTDMResourceContext.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/ScriptRights.h"
#include "plugin/script/dialogs/CJSTDMDialog.h"
#include "plugin/script/dialogs/CJSTDMPrefsPanel.h"
#include "plugin/script/dialogs/ElementIds.h"

namespace {

std::list<CJSTDMPrefsPanel>& jsPrefsPanelList() {
  // Made with new and not deleted, so no destructor runs for the list at exit; the pages
  // themselves go when the quit notification clears it. A std::list does not move its elements as
  // it grows, so a page keeps its address.
  static auto& all = *new std::list<CJSTDMPrefsPanel>;
  return all;
}

// The resources of the plug-in that the definition names; null for our own.
void* resourceContextOf(QSObject definition) {
  QSValue name = scriptProperty(definition, "resourceContext");
  if (QSHFT::valueType(name) != kQSString) return nullptr;
  struct Search {
    std::string_view name;
    void* found = nullptr;
  } search{QSHFT::valueToBytes(name, kEngineOwns)};
  guarded([&] {
    // The callback cannot stop the search, so the last extension with a matching name counts. A
    // name that matches none leaves found null. The lambda captures nothing, and reaches the
    // search through the data pointer.
    Core::enumerateExtensions(
        [](HSExtension extension, HSAtom name, void* data) {
          auto& search = *static_cast<Search*>(data);
          if (search.name == Core::atomText(name))
            search.found = HavrViewMallowin::getResourceContextOfExtension(extension);
        },
        &search);
  });
  return search.found;
}

// The work gets the dialog of the definition. False when that makes none; the console is told why.
template <class Work>
bool withDialog(QSValue value, bool warn, Work work) {
  const bool isDone = guarded([&] {
    if (QSHFT::valueType(value) != kQSObject) raiseHostError(kErrorBadParameter);
    const ScriptObject definition(value);
    // Declared before the dialog and so destroyed after it: the resources stay in place for as
    // long as the dialog lives.
    const StTDMResourceContext context(resourceContextOf(definition));
    CJSTDMDialog dialog(definition, warn, documentOfScript());
    work(dialog);
  });
  if (!isDone) printLastHostError();
  return isDone;
}

bool failToConvert(QSObject object, const char* name) {
  return QSHFT::raiseError(object, name, nullptr, kQSFailed, 0, "Couldn't Convert to plyt views");
}

bool execDialog(QSObject object, const char* name, QSArguments arguments, QSValue result, bool warn) {
  QSValue monitor = nullptr, inherited = nullptr, parentDoc = nullptr;
  const QSParameter parameters[] = {{"monitor", &monitor},
                                    {"inheritDialog", &inherited, QSParameter::kOptional},
                                    {"parentDoc", &parentDoc, QSParameter::kOptional},
                                    {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  if (QSHFT::valueType(monitor) != kQSObject)
    return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, "monitor is no object");
  if (QSHFT::refusesDialog()) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, QSHFT::whyNoDialog());
  CJSTDMDialog* running = inherited ? CJSTDMDialog::running(ScriptObject(inherited)) : nullptr;
  const auto show = [&](CJSTDMDialog& dialog) {
    // No result is set here, since the run() that opened the dialog is still waiting and answers
    // the id. The new dialog object is destroyed when this call returns.
    if (running) return dialog.continueIn(*running);
    QSHFT::setValueString(result, getElementName(dialog.run()).c_str());
  };
  // A running dialog keeps its own setting for the warning, whatever the caller passed, so
  // TDMDialogUDExec() cannot switch it off for a dialog that is already open.
  return withDialog(monitor, running ? running->warns() : warn, show) || failToConvert(object, name);
}

bool TDMDialogExec(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return execDialog(object, name, arguments, result, !isScriptOfUser());
}

bool TDMDialogMeasure(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  QSValue definition = nullptr;
  const QSParameter parameters[] = {{"template", &definition}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  const auto measure = [result](CJSTDMDialog& dialog) {
    const HVRect bounds = dialog.measure();
    // The script gets width and height only: bounds of {10, 20, 310, 220} become [300, 200].
    CAggToQSVal(result, CAgg::Vector{double(bounds.right - bounds.left), double(bounds.bottom - bounds.top)});
  };
  return withDialog(definition, !isScriptOfUser(), measure) || failToConvert(object, name);
}

constexpr members::MemberOf<members::AnyObject> kMembers[] = {
    members::method<&TDMDialogExec, members::Access::anybody>("execDialog"),
    members::method<&TDMDialogMeasure, members::Access::anybody>("measureDialog"),
};

class CJSTDMModule : public CModule {
  bool init() override {
    QSHFT::registerObjectProcedure(
        [](void*, QSObject application) {
          members::addMembers(application, kMembers);
          return application;
        },
        "App", nullptr);
    Notifications::applicationWillQuit.listen(
        gExtensionID, [](void*) { jsPrefsPanelList().clear(); }, nullptr);
    return true;
  }
};

CJSTDMModule* gModule = nullptr;

}  // namespace

void JSTDMInit() { gModule = new CJSTDMModule; }
// The pointer is emptied along the way, so a second call deletes null, which does nothing.
void JSTDMTerm() { delete std::exchange(gModule, nullptr); }

bool TDMDialogUDExec(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  return execDialog(object, name, arguments, result, false);
}

bool TDMCreatePrefsPanel(QSObject (*getter)(), const char* name, const char* key) {
  // The getter is only kept here and runs in CJSTDMPrefsPanel::Load(), so the answer says nothing
  // about whether its definition can be converted.
  jsPrefsPanelList().emplace_back(getter, name, Core::atomFromText(key));
  return true;
}

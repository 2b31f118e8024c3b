/*
 * Puts two methods on the application's script object, one that adds a toolbar button and one that
 * takes it away. The buttons live in two toolbars that both methods share, one for scripts of the
 * user and one for those of documents, and each is made on first need. An addition checks the
 * script's rights and arguments, reads the icon, and only then picks the toolbar and tests the
 * name against it. When the module ends, both toolbars go.
 */
#include "plugin/script/buttons/CJSToolButtonModule.h"

#include <optional>

#include "host/api/ScriptMembers.h"
#include "plugin/core/CModule.h"
#include "plugin/core/HostStream.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/script/ScriptRights.h"
#include "plugin/script/buttons/CJSToolBar.h"
#include "resources/strings/scripts.h"

namespace {

constexpr int32_t kLargestIcon = 20;
constexpr std::size_t kMostButtonsOfADocument = 32;

std::optional<CJSToolBar> gRegularToolBar, gWarningToolBar;

bool fail(QSObject object, const char* name, const std::string& text = "") {
  return QSHFT::raiseError(object, name, nullptr, kQSFailed, 0, text.c_str());
}

CHSText textOrEmpty(HSText text) { return text ? CHSText(text) : CHSText(); }

// Answers false after a script error.
bool readIcon(QSObject object, const char* name, QSObject source, CJSIconData& icon) {
  // The size is checked before the pixels are asked for, so an icon over the limit is refused
  // without reading its stream.
  icon.readSize(source);
  if (!icon.hasSizeUpTo(kLargestIcon)) return fail(object, name);
  if (QSHFT::valueType(scriptProperty(source, "read")) != kQSObject)
    return fail(object, name, miGetZString(IDS_BAD_ICON));
  const HostStream stream(QSObjectToRdHSStm(source));
  return icon.readPixels(stream.get()) || fail(object, name);
}

bool JSAddToolButton(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  if (!MarkedScript::allowsChange(object, name)) return false;
  const char* buttonName = "";
  QSObject iconObject = nullptr;
  HSText exec = nullptr, enable = nullptr, marked = nullptr, tooltip = nullptr, label = nullptr;
  double position = -1;
  constexpr auto kOptional = QSParameter::kOptional;
  const QSParameter parameters[] = {{"cName", &buttonName},
                                    {"oIcon", &iconObject, kOptional},
                                    {"cExec", &exec},
                                    {"cEnable", &enable, kOptional},  // never run: the button is always enabled
                                    {"cMarked", &marked, kOptional},
                                    {"cTooltext", &tooltip, kOptional},
                                    {"nPos", &position, kOptional},
                                    {"cLabel", &label, kOptional},
                                    {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // The icon is read first, because its script may add buttons too, or close the document.
  auto icon = std::make_unique<CJSIconData>();
  if (iconObject && !readIcon(object, name, iconObject, *icon)) return false;
  // An empty label counts like a missing one: cLabel "" with no icon and no tooltip is refused,
  // while a tooltip alone is enough.
  if (!iconObject && textOrEmpty(label).isEmpty() && textOrEmpty(tooltip).isEmpty())
    return fail(object, name, "nobody would see it without a label or an icon");

  const bool isOfUser = isScriptOfUser();
  const HVDoc document = documentOfScript();
  // A script that is not the user's needs a document, under which its buttons are named and
  // counted.
  if (!isOfUser && !document) return fail(object, name);
  std::optional<CJSToolBar>& toolbar = isOfUser ? gRegularToolBar : gWarningToolBar;
  if (!toolbar) toolbar.emplace(!isOfUser);
  // The test stands after the icon, so that a button of the same name added by the icon's own
  // script is found too.
  if (toolbar->has(buttonName, document)) return fail(object, name, miGetZString(IDS_BAD_TOOLBUTTON_NAME));
  // With 32 buttons there, the next one is refused. Scripts of the user have no such limit.
  if (!isOfUser && toolbar->countOf(document) >= kMostButtonsOfADocument) return fail(object, name);
  toolbar->add({buttonName, document, isOfUser, textOrEmpty(exec).utf8(), textOrEmpty(marked).utf8(),
                textOrEmpty(tooltip), textOrEmpty(label), std::move(icon)},
               position);
  QSHFT::setValueBoolean(result, true);
  return true;
}

// A document's script reaches only the buttons that such scripts have added.
bool JSRemoveToolButton(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  if (!MarkedScript::allowsChange(object, name)) return false;
  const char* buttonName = "";
  const QSParameter parameters[] = {{"cName", &buttonName}, {}};
  if (!ParseScriptArguments(object, name, arguments, parameters)) return false;
  // A toolbar that was never made counts as not having the button, and is not made for the search.
  const auto removeFrom = [&](std::optional<CJSToolBar>& toolbar, HVDoc document) {
    return toolbar && toolbar->removeToolButton(buttonName, document);
  };
  const HVDoc document = documentOfScript();
  const bool isOurs = QSHFT::currentContext() == QSHFT::applicationContext();
  // Stops at the first place that had the button, so one call removes from one place at most.
  // Scripts in the application's context try the regular toolbar with the current document, then
  // the documents' toolbar, then the regular one without a document. Other scripts get only the
  // middle step.
  if (!(isOurs && removeFrom(gRegularToolBar, document)) && !removeFrom(gWarningToolBar, document) &&
      !(isOurs && removeFrom(gRegularToolBar, {})))
    return fail(object, name, miGetZString(IDS_CANT_FIND_TOOLBUTTON));
  QSHFT::setValueBoolean(result, true);
  return true;
}

constexpr members::MemberOf<members::AnyObject> kMembers[] = {
    members::method<&JSAddToolButton, members::Access::anybody>("addToolButton"),
    members::method<&JSRemoveToolButton, members::Access::anybody>("removeToolButton"),
};

class CJSToolButtonModule : public CModule {
  bool init() override {
    QSHFT::registerObjectProcedure(
        [](void*, QSObject application) {
          members::addMembers(application, kMembers);
          return application;
        },
        "App", nullptr);
    return true;
  }

  bool term() override {
    // Both are statics, and would otherwise last beyond the module, until the program ends.
    gWarningToolBar.reset();
    gRegularToolBar.reset();
    return true;
  }
};

CJSToolButtonModule* gModule = nullptr;

}  // namespace

void JSToolButtonInit() { gModule = new CJSToolButtonModule; }
// gModule is null before the delete runs, and deleting null does nothing, so a second call has no
// effect.
void JSToolButtonTerm() { delete std::exchange(gModule, nullptr); }

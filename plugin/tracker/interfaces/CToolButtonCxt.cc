/*
 * Turns a driver's description into one toolbar button: a separator, a push button with an
 * optional menu, or a text field with a button. make() has to succeed before addTo() has a button
 * to hand over, and remove(), which the destructor also runs, takes everything down. The host gets
 * a bare `this` as client data and calls static functions with it, so remove() must have run
 * before the object goes.
 */
#include "plugin/tracker/interfaces/CToolButtonCxt.h"

#include "host/api/viewer/Toolbars.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/script/ScriptClick.h"
#include "plugin/script/ScriptFace.h"
#include "plugin/tracker/interfaces/DriverCalls.h"
#include "plugin/tracker/interfaces/ScriptMenus.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/ui/framework/views/PickerViews.h"

namespace {

constexpr int32_t kButtonFlags = 3, kFieldWidth = 140;
constexpr int16_t kLabelPriority = 1000;  // it shows beside an icon, too
constexpr size_t kMostEntries = 1000;

CToolButtonCxt& buttonOf(void* clientData) { return *static_cast<CToolButtonCxt*>(clientData); }

}  // namespace

void CToolButtonCxt::remove() {
  guarded([this] {
    // A click that is still waiting holds a bare `this` and would otherwise run after the object
    // is gone.
    HavrViewUserInterface::cancelDeferredCall(&doJSExecuteDoIt, this);
    if (menu_) HavrView::setMenuWillShow(menu_.get(), nullptr, nullptr);
    textViews_.DestroyView();
    if (button_) HavrView::destroyButton(std::exchange(button_, nullptr));
  });
}

bool CToolButtonCxt::make() {
  const CEStr type = TextMember(description_, "cType");
  const std::string name = NameMember(description_);
  displayText_ = TextMember(description_, "cDisplayName").utf8();
  // Tested before the check for name and text, so a separator needs neither: without cName it
  // becomes "RSS:Separator".
  if (type == "separator") {
    button_ = HavrView::newButton(Core::atomFromText(name.empty() ? "RSS:Separator" : name.c_str()), nullptr, 0, true);
  } else if (name.empty() || displayText_.isEmpty()) {
    return false;
  } else if (type == "textbutton") {
    entries_ = callJSProc(description_, "getEntries", {selection()}).value_or(CAgg());
    if (entries_.toVector().size() > kMostEntries) entries_.toVector().resize(kMostEntries);
    button_ = HavrViewUserInterface::newViewButton(Core::atomFromText(name.c_str()), &CreateTextButtonView, this);
  } else {
    makePushButton(Core::atomFromText(name.c_str()));
  }
  return true;
}

void CToolButtonCxt::updateEnabled() {
  if (!button_) return;
  // The answer is stored, and the enabled callback set in makePushButton() reads that without
  // running a script. When onEnabled is missing or could not run, the former state stays.
  isEnabled_ = askJSProc(description_, "onEnabled", {selection()}).value_or(isEnabled_);
  textViews_.Enable(isEnabled_);
}

// --- A button to push, or with a menu ----------------------------------------------------------------

void CToolButtonCxt::makePushButton(HSAtom name) {
  button_ = HavrView::newButton(name, IconMember(description_), 0, false);
  HavrView::setButtonFlags(button_, kButtonFlags);
  HavrView::setButtonLabel(button_, displayText_.get(), kLabelPriority);
  // What follows a bar would become a key that presses the button.
  const CEStr tip = TextMember(description_, "cTip").replace("|", "/");
  if (!tip.isEmpty()) HavrView::setButtonHelpText(button_, tip.utf8().c_str());
  HavrView::setButtonEnabled(
      button_, [](void* button) { return buttonOf(button).isEnabled_; }, this);
  // Deferred, so the script does not run inside the host's handling of the click; remove() can
  // cancel it by the same function and pointer.
  if (hasJSProc(description_, "onExecute"))
    HavrView::setButtonExecute(
        button_, [](void* button) { HavrViewUserInterface::callDeferred(&doJSExecuteDoIt, button); }, this);
  if (!hasJSProc(description_, "getMenu")) return;
  menu_.reset(HavrView::newMenu("RSS:ToolButton", Core::atomText(name), gExtensionID));
  HavrView::setMenuWillShow(menu_.get(), &doWillPopup, this);
  HavrView::setButtonMenu(button_, menu_.get());
}

void CToolButtonCxt::doJSExecuteDoIt(void* button) {
  CToolButtonCxt& self = buttonOf(button);
  // Declared first and so released last: the script may take this button off the toolbar, and the
  // call must not lose the object under it.
  const Alive alive = self.keepAlive();
  const ScriptClick click;
  callJSProcModally(self.description_, "onExecute", {self.selection()});
}

void CToolButtonCxt::doWillPopup(HVMenu menu, void* button) {
  CToolButtonCxt& self = buttonOf(button);
  const Alive alive = self.keepAlive();
  // Each showing starts afresh: old items and their commands go, then getMenu is asked again. It
  // gets the whole selection, while selection() passes on url and item without the group. With a
  // group selected and no item, getMenu therefore sees the type "group" where onExecute sees
  // "feed".
  HVClearMenu(menu);
  self.menuCommands_.clear();
  ScriptMenuFiller(self.ui_, self.menuCommands_, true)
      .fill(menu, getQSObject(self.description_, "getMenu", {self.ui_.selection()}));
}

// --- A field with a button ---------------------------------------------------------------------------

HVView CToolButtonCxt::CreateTextButtonView(HVView parent, void* button) {
  CToolButtonCxt& self = buttonOf(button);
  self.textViews_.DestroyView();
  self.textViews_.SetHVBaseView(HVTableContainerView::create(parent, 0, 0));
  self.textViews_.SetNumColumns(2);
  self.textViews_.SetGutters(2, 0);
  self.textViews_.SetInnerMargins(2, 0, 0, 0);
  self.textViews_.SetHAlign(kAlignFill);
  self.textViews_.Enable(self.isEnabled_);

  self.comboBox_.SetHVBaseView(HVComboBoxView::create(self.textViews_.view()));
  self.comboBox_.SetExecutePolicy(1);
  self.comboBox_.SetExecuteProc([](void* owner, HSText text) { buttonOf(owner).executeText(CHSText(text)); }, button);
  for (const CAgg& entry : self.entries_.toVector()) self.comboBox_.Append(CHSText(shownText(entry).utf8()).get());

  const CHVPropertyButtonView push(HVPropertyButtonView::create(self.textViews_.view(), 0));
  push.SetLabel(self.displayText_.get(), true, 0);
  push.SetExecProc(
      [](HVView, void* owner) {
        const CHSText text;
        buttonOf(owner).comboBox_.GetText(text.get());
        buttonOf(owner).executeText(text);
      },
      button);
  // With two columns, this third child starts a second row under the field, and its minimum width
  // of 140 keeps the field's column at least that wide.
  HVGapView::setMinWidth(HVGapView::create(self.textViews_.view(), 0), kFieldWidth);  // below the field
  return self.textViews_.view();
}

void CToolButtonCxt::executeText(const CHSText& text) {
  const Alive alive = keepAlive();
  const ScriptClick click;
  const CAgg entry = CEStr(text.get());
  callJSProcModally(description_, "onExecute", {selection(), entry});
  // A text not yet listed joins the list after the call, both in entries_ for the next view and in
  // the present field. With "a" and "b" listed, "c" is added and "a" is not; an empty text reaches
  // onExecute but is not listed.
  if (CAgg::Vector& entries = entries_.toVector(); !text.isEmpty() && std::ranges::count(entries, entry) == 0) {
    entries.push_back(entry);
    comboBox_.Append(text.get());
  }
  comboBox_.SetText(CHSText().get());
}

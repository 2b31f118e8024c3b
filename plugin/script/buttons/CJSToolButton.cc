/*
 * Makes a button in the viewer and answers its callbacks with script text. The viewer gets the
 * button's address and calls doExecute for a press, doMarked for the mark and doVisible for its
 * place among the documents. The first two go through JSToolButtonScript, which runs the text in
 * an event of its own. A script may remove its own button, so nothing of the button is touched
 * once the script has run.
 */
#include "plugin/script/buttons/CJSToolButton.h"

#include "host/api/HSExtra.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/script/MethodChecks.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptClick.h"
#include "plugin/script/ScriptFace.h"

namespace {

constexpr int16_t kLabelPriority = 1000;
constexpr int32_t kButtonFlags = 3;
constexpr int32_t kLongestLabel = 40, kLongestTooltip = 400;

// A help text that ends in "|k" would take that key from the viewer.
std::string helpTextOf(const CHSText& tooltip) {
  // Cut first, since the cut itself may leave "|k" at the end. "Open|k" becomes "Open|k ", and
  // texts under two bytes are left alone, as they have no last but one.
  const std::string text = cutAfter(tooltip, kLongestTooltip).utf8();
  return text.size() >= 2 && text[text.size() - 2] == '|' ? text + " " : text;
}

// The buttons of documents get names apart from each other's and from those of the viewer's own.
HSAtom hostNameOf(const CJSToolButton::Parts& parts) {
  // "Go" of the document with index 3 becomes "3:Go"; without a document it stays "Go".
  return atomForScript(((parts.document ? std::to_string(parts.document.index) + ":" : "") + parts.name).c_str());
}

}  // namespace

CJSToolButton::CJSToolButton(Parts parts, std::shared_ptr<CallBackAllowance> allowance)
    : parts_(std::move(parts)), allowance_(std::move(allowance)) {
  const HVIconBundle icon = parts_.icon ? parts_.icon->icon() : nullptr;
  button_ = HavrView::newButton(hostNameOf(parts_), icon, 1, false);
  HavrView::setButtonFlags(button_, kButtonFlags);
  // The viewer keeps this pointer, so the button can be neither copied nor moved.
  HavrView::setButtonExecute(button_, &doExecute, this);
  if (!parts_.markedScript.empty()) HavrView::setButtonMarked(button_, &doMarked, this);
  if (parts_.document) HavrView::setButtonVisible(button_, &doVisible, this);
  HavrView::setButtonHelpText(button_, helpTextOf(parts_.tooltip).c_str());
  // Without icon and label the button would show nothing, so the tooltip takes the place of the
  // label.
  const CHSText& label = parts_.label.isEmpty() && !icon ? parts_.tooltip : parts_.label;
  if (!label.isEmpty()) HavrView::setButtonLabel(button_, cutAfter(label, kLongestLabel).get(), kLabelPriority);
}

CJSToolButton::~CJSToolButton() {
  guarded([this] {
    HavrView::removeButton(button_);
    HavrView::destroyButton(button_);
  });
}

// The script is taken by value, so its text outlives the button if the script removes it. Nothing
// runs, and the answer is false, when the active document has no page view or is not the button's
// own.
bool CJSToolButton::JSToolButtonScript(std::string script) const {
  const HVDoc active = HavrView::activeDocument();
  if ((active && !HavrView::pageViewOf(active)) || (parts_.document && parts_.document != active)) return false;
  const PDDoc document = active ? HavrView::modelDocumentOf(active) : PDDoc();
  QSObject target = QSHFT::documentObject(document);
  QSContext context = QSHFT::contextOfObject(target);
  const ScriptEvent event(context, parts_.document ? "Doc" : "App", target);
  QSHFT::defineValue(event.get(), "targetName", QSHFT::newStringValue(context, kEngineOwns, parts_.name.c_str()),
                     QSHFT::kReadOnly);
  auto* cabinet = static_cast<HSCabinet>(QSHFT::getPrivateData(event.get(), "Event"));
  // Must be set before the script runs, while bRetCode is read after it, from the same cabinet.
  // The event object keeps that alive, not the button. A script that sets no result counts as
  // false.
  HSExtra::putBoolean(cabinet, "bOfApplication", parts_.isOfApplication);
  return QSHFT::runScript(script.c_str(), document, event.get(), QSHFT::newValue(context, kEngineOwns)) &&
         HSExtra::booleanEntry(cabinet, "bRetCode", false);
}

void CJSToolButton::doExecute(void* button) {
  const auto& self = *static_cast<CJSToolButton*>(button);
  // Begun before the script and ended after any error is printed, as it is the first local to be
  // made after self.
  const ScriptClick click;
  if (!self.parts_.execScript.empty() && !guarded([&] { self.JSToolButtonScript(self.parts_.execScript); }))
    printLastHostError();
}

// A script that had to be stopped is not asked again, nor are the slow ones of a document.
bool CJSToolButton::doMarked(void* button) {
  const auto& self = *static_cast<CJSToolButton*>(button);
  const std::shared_ptr<CallBackAllowance> allowance = self.allowance_;  // copies: the button may go meanwhile
  const std::string name = self.parts_.name;
  const bool isOfApplication = self.parts_.isOfApplication;
  if (allowance->isUsedUp() || QSHFT::refusesMarked()) return false;
  bool isMarked = false;
  const MarkedScript underWay;
  const auto ask = [&] {
    // When the script raises, isMarked keeps its false and the allowance is spent at once,
    // whatever was left of it.
    if (!guarded([&] { isMarked = self.JSToolButtonScript(self.parts_.markedScript); })) allowance->useUp();
  };
  // Scripts of the application are not charged for their time, so only raising uses up their
  // allowance.
  isOfApplication ? ask() : allowance->charge(ask);
  // Printed once for an allowance, since later calls return at the check above. For a document
  // this silences the marks of all its buttons, as they share it.
  if (allowance->isUsedUp())
    QSHFT::printConsoleLine((name + ": cMarked takes too long, and is not run again.").c_str());
  return isMarked;
}

// Used only for buttons with a document, so each shows only while its own document is the active
// one.
bool CJSToolButton::doVisible(void* button) {
  return static_cast<CJSToolButton*>(button)->parts_.document == HavrView::activeDocument();
}

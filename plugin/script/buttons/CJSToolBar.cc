/*
 * Keeps a toolbar of the viewer in step with a list of script buttons. Each button in the list
 * owns its counterpart in the viewer, so taking it out of the list also takes it off the toolbar.
 * The toolbar of documents also keeps one allowance for each document, and drops it together with
 * the buttons when the document closes.
 */
#include "plugin/script/buttons/CJSToolBar.h"

#include <algorithm>

#include "host/api/Notifications.h"
#include "host/api/viewer/ToolbarWarning.h"
#include "host/api/viewer/Toolbars.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/scripts.h"

namespace {

constexpr int32_t kRowOfAddOns = 50, kRowOfDocuments = 51;  // below all others

// The test refers to the caller's name without copying it, so it must be used up within the call.
auto isButton(const std::string& name, HVDoc document) {
  return
      [&name, document](const CJSToolButton& button) { return button.document() == document && button.name() == name; };
}

}  // namespace

CJSToolBar::CJSToolBar(bool documentToolbar) : isOfDocuments_(documentToolbar) {
  const char* name = documentToolbar ? "JSDocToolBar" : "JSAppToolBar";
  toolbar_ = HavrView::newToolbar(
      name, miGetZString(documentToolbar ? IDS_JS_DIALOG_WARNING_TITLE : IDS_JSTOOLBAR_NAME).c_str());
  if (documentToolbar)
    HavrView::setToolbarWarning(toolbar_, CHSText(miGetZString(IDS_JS_DIALOG_WARNING)).get(), INT32_MAX);
  const HVToolbarLayout layout{.row = documentToolbar ? kRowOfDocuments : kRowOfAddOns};
  for (const int32_t mode : {kToolbarInViewer, kToolbarInBrowser}) HavrView::setToolbarLayout(name, mode, &layout);
  // The notification keeps this pointer, so the toolbar must stay at its address until the
  // destructor stops listening with the same three values.
  Notifications::documentWillClose.listen(gExtensionID, &DocWillClose, this);
}

CJSToolBar::~CJSToolBar() {
  guarded([this] { Notifications::documentWillClose.stopListening(gExtensionID, &DocWillClose, this); });
}

bool CJSToolBar::has(const std::string& name, HVDoc document) const {
  return std::ranges::any_of(buttons_, isButton(name, document));
}

std::size_t CJSToolBar::countOf(HVDoc document) const {
  return std::size_t(std::ranges::count(buttons_, document, &CJSToolButton::document));
}

// All buttons of one document share an allowance; each button of the person's own has one for itself.
std::shared_ptr<CallBackAllowance> CJSToolBar::allowanceFor(HVDoc document) {
  // For a document that has an allowance already, try_emplace returns that one, with what is spent
  // of it, and the fresh one is dropped.
  auto fresh = std::make_shared<CallBackAllowance>(std::chrono::milliseconds(200));
  return isOfDocuments_ ? allowances_.try_emplace(document, std::move(fresh)).first->second : fresh;
}

void CJSToolBar::add(CJSToolButton::Parts parts, double position) {
  // With three buttons, 1 puts the new one before the second, while -1 and 3 put it at the end.
  // Fractions are cut off, so 1.7 acts as 1, and NaN fails both comparisons and means the end.
  const bool isInside = position > -1 && position < double(buttons_.size());
  const auto next = isInside ? std::next(buttons_.begin(), std::ptrdiff_t(position)) : buttons_.end();
  // Fetched before the parts are moved into the button.
  const std::shared_ptr<CallBackAllowance> allowance = allowanceFor(parts.document);
  // A list never moves its elements, which matters because each button has given its own address
  // to the viewer.
  const CJSToolButton& button = *buttons_.emplace(next, std::move(parts), allowance);
  HavrView::addButton(toolbar_, button.hostButton(), isInside, isInside ? next->hostButton() : nullptr);
  HavrView::showToolbar(toolbar_, button.document(), true);
  HavrView::updateToolbar(toolbar_);
}

bool CJSToolBar::removeToolButton(const std::string& name, HVDoc document) {
  if (buttons_.remove_if(isButton(name, document)) == 0) return false;
  // The toolbar of documents is hidden for a document once its last button is gone.
  if (isOfDocuments_ && countOf(document) == 0) HavrView::showToolbar(toolbar_, document, false);
  HavrView::updateToolbar(toolbar_);
  return true;
}

void CJSToolBar::DocWillClose(HVDoc document, void* toolbar) {
  auto& self = *static_cast<CJSToolBar*>(toolbar);
  self.buttons_.remove_if([document](const CJSToolButton& button) { return button.document() == document; });
  // Otherwise a later document under the same handle would start with an allowance already spent.
  self.allowances_.erase(document);
}

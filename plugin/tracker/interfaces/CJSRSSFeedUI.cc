#include "plugin/tracker/interfaces/CJSRSSFeedUI.h"

#include "host/api/ScriptReports.h"
#include "host/api/ScriptSandboxes.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/tracker/interfaces/CToolButtonCxt.h"
#include "plugin/tracker/interfaces/DriverCalls.h"
#include "plugin/tracker/interfaces/MergeSort.h"
#include "plugin/tracker/interfaces/ScriptContextView.h"
#include "plugin/tracker/interfaces/ScriptMenus.h"
#include "plugin/tracker/interfaces/ScriptSelection.h"
#include "plugin/tracker/pages/FeedRecords.h"
#include "resources/strings/feed-interfaces.h"

namespace {

using Place = CRSSFeedUI::Place;

constexpr size_t kMostButtons = 50, kDeepestGroup = 20;
constexpr int32_t kLongestIdlePeriod = 24 * 60 * 60;  // seconds

ScriptObject runDriverCode(QSContext sandbox, const CEStr& code) {
  const ScriptEvent event(sandbox, "App");
  setScriptProperty(QSHFT::globalObject(sandbox), "event", ScriptValue(event.get()));
  if (QSHFT::evaluate(sandbox, code.utf8().c_str(), ScriptValue(sandbox))) return ObjectMember(event.get(), "result");
  QSHFT::reportException(sandbox);
  return {};
}

// Makes each object once, however often it is compared.
std::vector<ScriptObject> itemObjects(QSObject driver, const CEStr& url) {
  std::vector<ScriptObject> items(CountFeedItems(url));
  guarded([&] {
    for (int32_t index = 0; index < std::ssize(items); index++) {
      const ScriptValue item(QSHFT::contextOfObject(driver));
      SetFeedRecord(item, url, index);
      items[index] = ScriptObject(item);
    }
  });
  return items;
}

}  // namespace

std::shared_ptr<CRSSFeedUI> createJSFeedUI(const CEStr& key, QSObject driver) {
  return std::make_shared<CJSRSSFeedUI>(key, driver, nullptr);
}

void addJSFeedUI(const CEStr& key, const CEStr& code) {
  if (isLocalURL(key.utf8())) return;
  const CJSRSSFeedUI::Sandbox sandbox(QSHFT::newSandbox(),
                                      [](QSContext context) { guarded([&] { QSHFT::endSandbox(context); }); });
  ScriptObject driver;
  if (!guarded([&] { driver = runDriverCode(sandbox.get(), code); })) printLastHostError();
  if (driver) CRSSFeedUIManager::sm_instance->addFeedUI(key, std::make_shared<CJSRSSFeedUI>(key, driver, sandbox));
}

CJSRSSFeedUI::CJSRSSFeedUI(const CEStr& key, QSObject driver, Sandbox sandbox)
    : CRSSFeedUI(key),
      sandbox_(std::move(sandbox)),
      driver_(ScriptObject::hold(driver)),
      canChangeGroups_(askJSProc(driver, "canChangeGroups").value_or(false)),
      hasRendition_(hasJSProc(driver, "getHTMLRendition")) {
  if (const auto seconds = callJSProc(driver, "getIdlePeriod"); seconds && seconds->toHSInt32() >= 0)
    idlePeriod_ = std::clamp(seconds->toHSInt32(), 1, kLongestIdlePeriod) * 60;
}

CJSRSSFeedUI::~CJSRSSFeedUI() {
  guarded([this] { CJSRSSFeedUI::didReleaseViews(); });
}

void CJSRSSFeedUI::didLoad() { callJSProc(driver_, "didLoad"); }
void CJSRSSFeedUI::willUnload() { callJSProc(driver_, "willUnload"); }

// --- Menus -----------------------------------------------------------------------------------------

HVMenu CJSRSSFeedUI::createMenuFromJS(const char* member, StrIDS title, const char* name, bool isContextMenu) {
  const ScriptObject entries = getQSObject(driver_, member, {context()});
  if (!entries) return nullptr;
  if (isContextMenu) menuCommands().clear();
  HVMenuReference menu(HavrView::newMenu(miGetZString(title).c_str(), name, gExtensionID));
  ScriptMenuFiller filler(*this, isContextMenu ? menuCommands() : initiateCommands_, isContextMenu);
  return filler.fill(menu.get(), entries) ? menu.release() : nullptr;
}

HVMenu CJSRSSFeedUI::getFeedMenu() {
  if (!hasJSProc(driver_, "getFeedContextMenu")) return CRSSFeedUI::getFeedMenu();
  return createMenuFromJS("getFeedContextMenu", IDS_JS_RSS_FEED_MENU, "RSSPanel::JSFeedMenu", true);
}

HVMenu CJSRSSFeedUI::getGroupMenu() {
  return createMenuFromJS("getGroupContextMenu", IDS_JS_RSS_FEED_MENU, "RSSPanel::JSGroupMenu", true);
}

HVMenu CJSRSSFeedUI::getItemMenu() {
  if (!hasJSProc(driver_, "getItemContextMenu")) return CRSSFeedUI::getItemMenu();
  return createMenuFromJS("getItemContextMenu", IDS_JS_RSS_ITEM_MENU, "RSSPanel::JSItemMenu", true);
}

// --- Starting reviews ------------------------------------------------------------------------------

HVMenu CJSRSSFeedUI::getInitiateMenu() {
  return createMenuFromJS("getInitiateMenu", IDS_JS_RSS_INIT_MENU, "RSSPanel::JSInitiateMenu", false);
}

CEStr CJSRSSFeedUI::getInitiateName() { return textFrom("getInitiateName", {}).value_or(""); }
CEStr CJSRSSFeedUI::getInitiateDefaultName() { return textFrom("getInitiateDefaultName", {}).value_or(""); }
CEStr CJSRSSFeedUI::getInitiateDescription() { return textFrom("getInitiateDescription", {}).value_or(""); }

bool CJSRSSFeedUI::canInitiateWorkflow(const char* name) {
  return askJSProc(driver_, "canInitiateWorkflow", {CAgg(name)}).value_or(false);
}

bool CJSRSSFeedUI::getWorkflowInitiatorConfig(QSValue out) {
  return valueFrom("getWorkflowInitiatorConfig", nullptr, {}, out);
}

bool CJSRSSFeedUI::getWorkflowInitiatorSource(const char* name, const CAgg& data, QSValue out) {
  return valueFrom("getWorkflowInitiatorSource", name, data, out);
}

bool CJSRSSFeedUI::getWorkspaceCreator(const char* name, const CAgg& data, QSValue out) {
  return valueFrom("getWorkspaceCreator", name, data, out);
}

// No object leaves a sandbox: a copy of its data does.
bool CJSRSSFeedUI::valueFrom(const char* name, const char* workflow, const CAgg& data, QSValue out) {
  const auto take = [&](QSValue result) {
    if (!sandbox_ && QSHFT::valueType(result) == kQSObject) return QSHFT::setValueObject(out, ScriptObject(result));
    CAggToQSVal(out, wholeScriptValue(result));
  };
  return workflow ? callJSProc(driver_, name, {CAgg(workflow), data}, take) : callJSProc(driver_, name, {}, take);
}

// --- Selecting, removing, opening ------------------------------------------------------------------

void CJSRSSFeedUI::willSelect(ResourceID root, const CEStr& url, bool) { noteSelection(root, {url}, true); }

void CJSRSSFeedUI::didSelect(ResourceID root, const CEStr& url, bool isSelected) {
  selectByScript(root, {url}, isSelected, "onSelectFeed");
}

void CJSRSSFeedUI::didSelect(ResourceID root, const CEStr& url, int32_t item, bool isSelected) {
  selectByScript(root, {url, item}, isSelected, "onSelectItem");
}

void CJSRSSFeedUI::didSelect(ResourceID root, const CEStr& url, const CEStr& group, bool isSelected) {
  selectByScript(root, {url, -1, group}, isSelected, "onSelectItem");
}

void CJSRSSFeedUI::selectByScript(ResourceID root, const Place& place, bool isSelected, const char* name) {
  noteSelection(root, place, isSelected);
  if (!isSelected) return;
  const int releases = releases_;
  if (!callJSProcModally(driver_, name, {place})) showPageOf(place);
  if (const auto view = view_) view->selectionChanged();
  setToolBarEnabled();
  if (releases == releases_) setContextView();
}

bool CJSRSSFeedUI::canDelete(ResourceID, const CEStr& url) {
  return askJSProc(driver_, "canDeleteFeed", {Place{url}}).value_or(true);
}

bool CJSRSSFeedUI::canDelete(ResourceID, const CEStr& url, int32_t item) {
  return askJSProc(driver_, "canDeleteItem", {Place{url, item}}).value_or(false);
}

bool CJSRSSFeedUI::canDelete(ResourceID, const CEStr& url, const CEStr& group) {
  return askJSProc(driver_, "canDeleteGroup", {Place{url, -1, group}}).value_or(false);
}

bool CJSRSSFeedUI::didDelete(ResourceID root, const CEStr& url) {
  const auto answer = callJSProcModally(driver_, "onDeleteFeed", {Place{url}});
  return answer ? answer->toHSBool() : CRSSFeedUI::didDelete(root, url);
}

bool CJSRSSFeedUI::didDelete(ResourceID, const CEStr& url, int32_t item) {
  return callJSProcModally(driver_, "onDeleteItem", {Place{url, item}}).value_or(false).toHSBool();
}

bool CJSRSSFeedUI::didDelete(ResourceID, const CEStr& url, const CEStr& group) {
  return callJSProcModally(driver_, "onDeleteGroup", {Place{url, -1, group}}).value_or(false).toHSBool();
}

void CJSRSSFeedUI::didDoubleClick(const CEStr& url) {
  if (!callJSProcModally(driver_, "onActivateFeed", {Place{url}})) CRSSFeedUI::didDoubleClick(url);
}

void CJSRSSFeedUI::didDoubleClick(const CEStr& url, int32_t item) {
  if (!callJSProcModally(driver_, "onActivateItem", {Place{url, item}})) CRSSFeedUI::didDoubleClick(url, item);
}

void CJSRSSFeedUI::didDoubleClick(const CEStr& url, const CEStr& group) {
  callJSProcModally(driver_, "onActivateGroup", {Place{url, -1, group}});
}

// --- Texts -----------------------------------------------------------------------------------------

std::optional<CEStr> CJSRSSFeedUI::textFrom(const char* name, const Place& place) {
  const auto answer = callJSProc(driver_, name, {place});
  return answer ? std::optional(shownText(*answer)) : std::nullopt;
}

CEStr CJSRSSFeedUI::getTitle(const CEStr& url) {
  const auto text = textFrom("getFeedTitle", {url});
  return text ? *text : CRSSFeedUI::getTitle(url);
}

CEStr CJSRSSFeedUI::getTitle(const CEStr& url, int32_t item) {
  const auto text = textFrom("getItemTitle", {url, item});
  return text ? *text : CRSSFeedUI::getTitle(url, item);
}

CEStr CJSRSSFeedUI::getTitle(const CEStr& url, const CEStr& group) {
  const auto text = textFrom("getGroupTitle", {url, -1, group});
  return text ? *text : CRSSFeedUI::getTitle(url, group);
}

CEStr CJSRSSFeedUI::getTip(const CEStr& url) {
  const auto text = textFrom("getFeedTip", {url});
  return text ? *text : CRSSFeedUI::getTip(url);
}

CEStr CJSRSSFeedUI::getTip(const CEStr& url, int32_t item) {
  const auto text = textFrom("getItemTip", {url, item});
  return text ? *text : CRSSFeedUI::getTip(url, item);
}

CEStr CJSRSSFeedUI::getTip(const CEStr& url, const CEStr& group) {
  return textFrom("getGroupTip", {url, -1, group}).value_or(group);
}

CEStr CJSRSSFeedUI::getPDFRendition(const CEStr& url, int32_t item) {
  return hasRendition_ ? textFrom("getHTMLRendition", {url, item}).value_or("") : "";
}

// --- Groups, order, filters ------------------------------------------------------------------------

bool CJSRSSFeedUI::shouldGroupBy(const CEStr& url) {
  const auto answer = askJSProc(driver_, "shouldGroup", {Place{url}});
  return answer ? *answer : CRSSFeedUI::shouldGroupBy(url);
}

std::vector<CEStr> CJSRSSFeedUI::groupBy(const CEStr& url, int32_t item) {
  auto answer = callJSProc(driver_, "groupItem", {Place{url, item}});
  if (!answer) return CRSSFeedUI::groupBy(url, item);
  if (answer->getType() == CAgg::kEStr) return {answer->toEStr()};
  std::vector<CEStr> path;
  for (const CAgg& name : answer->toVector())
    if (path.size() < kDeepestGroup) path.push_back(shownText(name));
  return path;
}

std::vector<int32_t> CJSRSSFeedUI::sortBy(const CEStr& url) {
  if (!askJSProc(driver_, "shouldSort", {Place{url}}).value_or(false)) return PlainOrder(CountFeedItems(url));
  const std::vector<ScriptObject> items = itemObjects(driver_, url);
  ScriptObject feed;
  guarded([&] {
    const ScriptValue value(QSHFT::contextOfObject(driver_));
    SetSelectionObject(value, {url});
    feed = ScriptObject(value);
  });
  return MergeSort(int32_t(items.size()), [&](int32_t a, int32_t b) {
    return askJSProc(driver_, "sortCompare", {QSObject(feed), QSObject(items[a]), QSObject(items[b])}).value_or(false);
  });
}

bool CJSRSSFeedUI::shouldFilter(const CEStr& url, int32_t item) {
  return askJSProc(driver_, "shouldFilterItem", {Place{url, item}}).value_or(false);
}

bool CJSRSSFeedUI::shouldFilter(const CEStr& url) {
  const auto answer = askJSProc(driver_, "shouldFilterFeed", {Place{url}});
  return answer ? *answer : CRSSFeedUI::shouldFilter(url);
}

bool CJSRSSFeedUI::canModifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from,
                                      const CAgg::Vector& to) {
  // The driver is asked during a drag, which a modal state would end.
  return canChangeGroups_ &&
         callJSProc(driver_, "canModifyItemGroup", {Place{url, item}, CAgg(from), CAgg(to)}) == CAgg(true);
}

void CJSRSSFeedUI::modifyItemGroup(const CEStr& url, int32_t item, const CAgg::Vector& from, const CAgg::Vector& to) {
  if (canChangeGroups_) callJSProcModally(driver_, "modifyItemGroup", {Place{url, item}, CAgg(from), CAgg(to)});
}

// --- Toolbar ---------------------------------------------------------------------------------------

bool CJSRSSFeedUI::showToolbarView(HVToolbar toolbar) {
  if (toolbar_) return false;
  const int releases = releases_;
  const ScriptObject descriptions = getQSObject(driver_, "createToolBar");
  if (!descriptions) return false;
  std::vector<std::shared_ptr<CToolButtonCxt>> buttons;
  for (ScriptObject& description : ObjectsOfArray(descriptions, kMostButtons))
    if (auto button = std::make_shared<CToolButtonCxt>(*this, std::move(description)); button->make())
      buttons.push_back(std::move(button));
  if (releases != releases_) return false;
  toolbar_ = toolbar;
  buttons_ = std::move(buttons);
  for (const auto& button : buttons_) button->addTo(toolbar);
  return true;
}

void CJSRSSFeedUI::setToolBarEnabled() {
  if (selection().url.isEmpty()) return;
  for (const auto& button : std::vector(buttons_)) button->updateEnabled();
  if (toolbar_) HavrView::updateToolbar(toolbar_);
}

void CJSRSSFeedUI::cleanupToolButtons() {
  toolbar_ = nullptr;
  for (const auto& button : std::exchange(buttons_, {})) button->remove();
}

// --- Context view ----------------------------------------------------------------------------------

bool CJSRSSFeedUI::showContextView(HVView parent) {
  const int releases = releases_;
  if (!view_ && !usesBuiltInView_) {
    const ScriptObject description = getQSObject(driver_, "createContext");
    if (releases != releases_) return false;
    usesBuiltInView_ = !description;
    if (description) {
      const auto view = std::make_shared<ScriptContextView>(*this, !sandbox_, description, parent);
      if (!view->load(supplements().folder()) || releases != releases_) return false;
      view_ = view;
    }
  }
  if (usesBuiltInView_) return CRSSFeedUI::showContextView(parent);
  setContextView();
  setToolBarEnabled();
  return true;
}

void CJSRSSFeedUI::setContextView() {
  CRSSFeedUI::setContextView();
  if (view_) view_->setVisible(true);
  HavrView::unregisterIdle(&IdleProc, this);
  if (idlePeriod_ != -1) HavrView::registerIdle(&IdleProc, this, idlePeriod_);
}

void CJSRSSFeedUI::hideContextView() {
  CRSSFeedUI::hideContextView();
  if (view_) view_->setVisible(false);
}

void CJSRSSFeedUI::willLoseContextFocus() {
  HavrView::unregisterIdle(&IdleProc, this);
  cleanupToolButtons();
}

void CJSRSSFeedUI::didReleaseViews() {
  releases_++;
  CJSRSSFeedUI::willLoseContextFocus();
  std::exchange(view_, nullptr).reset();
  usesBuiltInView_ = false;
  CRSSFeedUI::didReleaseViews();
}

void CJSRSSFeedUI::IdleProc(void* ui) {
  auto& self = *static_cast<CJSRSSFeedUI*>(ui);
  const auto alive = self.shared_from_this();
  if (callJSProc(self.driver_, "idle")) return;
  self.idlePeriod_ = -1;
  HavrView::unregisterIdle(&IdleProc, ui);
}

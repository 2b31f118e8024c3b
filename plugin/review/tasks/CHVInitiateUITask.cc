#include "plugin/review/tasks/CHVInitiateUITask.h"

#include <map>
#include <memory>

#include "host/api/CurrentDocument.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "host/api/ScriptStartUp.h"
#include "host/api/viewer/Organizer.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/review-tasks.h"

namespace {

namespace Host = HavrViewUserInterface;

// --- The selected document -------------------------------------------------------------------------------------

// Answers null unless exactly one item is selected, and that is a document. The item lasts until the selection changes.
HVOrganizerItem selectedItem(PDDoc* document = nullptr) {
  HVOrganizerHandles handles = nullptr;
  HVOrganizerItem* items = nullptr;
  int32_t count = 0;
  Host::organizerSelection(&handles, &items, &count);
  if (!items) return nullptr;
  HVOrganizerItem item = nullptr;
  guarded([&] {
    if (count != 1 || !Host::organizerItemIsDocument(items[0]) || Host::organizerItemIsExcluded(items[0])) return;
    if (document) *document = Host::organizerItemDocument(items[0]);
    item = items[0];
  });
  Host::releaseOrganizerSelection(handles, items);
  return item;
}

// While it lives, the selected document is the one that menu items and their scripts mean.
class SelectedDocument {
 public:
  SelectedDocument() {
    if (!selectedItem(&document_) || !document_) return;
    PDModel::retainDocument(document_);
    view_ = HavrView::documentShowing(document_);
    if (view_) HavrView::enterDocumentContext(view_);
    QSHFT::beginCurrentDocument(document_);
  }
  ~SelectedDocument() {
    if (!document_) return;
    QSHFT::endCurrentDocument();
    if (view_) HavrView::leaveDocumentContext(view_);
    guarded([this] { PDModel::releaseDocument(document_); });
  }
  SelectedDocument(const SelectedDocument&) = delete;
  SelectedDocument& operator=(const SelectedDocument&) = delete;

  explicit operator bool() const { return bool(document_); }

 private:
  PDDoc document_;
  HVDoc view_;
};

// --- The menu ----------------------------------------------------------------------------------------------------

// The items of feed interfaces that our copies run. The host does not tell when the last copy of one goes.
struct Source {
  HVMenuItemReference item;
  std::shared_ptr<CRSSFeedUI> owner;
};
std::map<HVMenuItem, Source>& sources() {
  static auto& all = *new std::map<HVMenuItem, Source>;
  return all;
}

void OrgExecute(void* source) {
  if (const SelectedDocument selected; selected) HavrView::executeMenuItem(HVMenuItem(source));
}

bool OrgComputeEnabled(void* source) {
  const SelectedDocument selected;
  return selected && HavrView::menuItemIsEnabled(HVMenuItem(source));
}

void appendItemsOf(const std::shared_ptr<CRSSFeedUI>& ui, HVMenu menu) {
  const HVMenuReference offered(ui->getInitiateMenu());
  for (int32_t i = 0; offered && i < HavrView::menuLength(offered.get()); i++) {
    const HVMenuItem source = HavrView::menuItemAt(offered.get(), i);
    sources()[source] = {HVMenuItemReference(source), ui};
    HVMenuItemReference copy(HavrView::copyMenuItem(source));
    HavrView::setMenuItemExecute(copy.get(), &OrgExecute, source);
    HavrView::setMenuItemEnabled(copy.get(), &OrgComputeEnabled, source);
    HFHVMenuAppend(menu, std::move(copy));
  }
}

HVMenuReference orgCreateMenu() {
  QSHFT::prepareEngine();
  HVMenuReference menu(HavrView::newMenu("OrgMenu", "SOAP:OrgMenu", gExtensionID));
  CRSSFeedUIManager* const interfaces = CRSSFeedUIManager::sm_instance;
  for (const CEStr& key : interfaces ? interfaces->getFeedUIs() : std::vector<CEStr>())
    if (key.startsWith("local://") || key.startsWith("urn://")) appendItemsOf(interfaces->getFeedUI(key), menu.get());
  return menu;
}

// --- What the organizer calls --------------------------------------------------------------------------------------

void OrgPopulateToolBar(void*, HVToolbar toolbar) {
  constexpr int16_t kLabelAlways = 1000;
  const HVToolButton button = HavrView::newButton(Core::atomFromText("SOAP:OrgButton"),
                                                  miGetIconBundle6FromName("C_SendforReview_Md_N.png"), 1, false);
  HavrView::setButtonLabel(button, CHSText(miGetZString(IDS_INITIATE_TASK_LABEL)).get(), kLabelAlways);
  HavrView::setButtonHelpText(button, miGetZString(IDS_INITIATE_TASK_HELP_TEXT).c_str());
  const auto isEnabled = [](void*) { return selectedItem() != nullptr; };
  HavrView::setButtonEnabled(button, isEnabled, nullptr);

  const HVMenuReference menu(HavrView::newMenu("dummy", "dummy", gExtensionID));
  HFHVMenuAddMenuItemSuper(menu.get(), HavrView::kMenuEnd, {.name = "dummyItem"});
  const auto refill = [](HVMenu shown, void*) { HVSquashMenu(shown, orgCreateMenu().get()); };
  HavrView::setMenuWillShow(menu.get(), refill, nullptr);
  HavrView::setButtonMenu(button, menu.get());
  HavrView::addButton(toolbar, button, false, nullptr);
}

void OrgPopulateContextMenu(void*, HVMenu menu) {
  HFHVMenuAddMenuItemEx(
      menu, HavrView::kMenuEnd,
      {.name = "SOAP:OrgMenuItem", .title = IDS_INITIATE_TASK_LABEL, .submenu = orgCreateMenu().get()});
}

void DidInit(void*) {
  static const HVOrganizerHandler kHandler{.populateToolbar = &OrgPopulateToolBar,
                                           .populateContextMenu = &OrgPopulateContextMenu};
  Host::registerOrganizerHandler(&kHandler, nullptr);
}

}  // namespace

void CHVInitiateUITaskInit() { Notifications::applicationDidInitialise.listen(gExtensionID, &DidInit, nullptr); }

void CHVInitiateUITaskTerm() {
  Notifications::applicationDidInitialise.stopListening(gExtensionID, &DidInit, nullptr);
  sources().clear();
}

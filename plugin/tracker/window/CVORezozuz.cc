/*
 * Runs the tracker's window: tabs and trees on the left, and on the right the views of the
 * selected row. One shared instance exists while the window is open; it is created empty, then
 * given containers and sources, and activate adds the default container and selects the first one
 * to show. Switching releases the old tree before the new one is acquired. A tree reports its
 * selection to showViews, where the row's driver fills the right side. Drivers can close the
 * window from within such calls, so window_ is null after closing and is tested again after them.
 */
#include "plugin/tracker/window/CVORezozuz.h"

#include "host/api/viewer/HostIcons.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/tracker/tree/CArticleData.h"
#include "plugin/tracker/window/CHVDefaultContainer.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/tracker.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/files/ApplicationPaths.h"

namespace {

constexpr const char *kSection = "VORezozuz", *kSplitterKey = "PositionSplitter";
constexpr uint32_t kWindowFlags = 0xEE000000;
constexpr int32_t kFirstLeft = 100, kFirstTop = 150, kFirstWidth = 900, kFirstHeight = 550;
constexpr int32_t kNarrowestWindow = 200;
// The same list serves to register and to unregister, so the two cannot get out of step.
constexpr HVWindowEvent kWindowEvents[] = {kWindowWillBeDestroyed, kWindowAskedToClose};

// The toolbar outlives the windows.
HVView newToolbarView(HVView parent, const char* name) {
  const HVToolbar made = HavrView::toolbarNamed(name);
  return HVToolBarView::create(parent, made ? made : HavrView::newToolbar(name, ""));
}

// The host remembers where the user left the window; one that never was open has no size yet.
int32_t placeWindow(HVWindow window) {
  HVRect frame;
  HavrView::windowFrame(window, &frame);
  if (frame.right - frame.left < kNarrowestWindow) {
    frame = {kFirstLeft, kFirstTop, kFirstLeft + HavrViewUserInterface::scaledToText(kFirstWidth),
             kFirstTop + HavrViewUserInterface::scaledToText(kFirstHeight)};
    HavrView::setWindowFrame(window, &frame);
  }
  // The constructor derives the first position of the splitter from this width.
  return frame.right - frame.left;
}

void fillWith(const CHVContainerView& view) {
  view.SetExpandAndPadHorizontally(true);
  view.SetExpandAndPadVertically(true);
  view.SetHAlign(kAlignFill);
  view.SetVAlign(kAlignFill);
}

HVView newTable(HVView parent) { return HVTableContainerView::create(parent, 0, 0); }

}  // namespace

// Never destroyed at exit, when the host may be gone.
std::shared_ptr<CVORezozuz>& CVORezozuz::sm_instance = *new std::shared_ptr<CVORezozuz>;

// --- Opening and closing -----------------------------------------------------------------------------------

std::shared_ptr<CVORezozuz> CVORezozuz::CreateInboxPanel() {
  // The resource manager has to be running before containers ask it for their root.
  CResourceManager::sm_instance->startup();
  return sm_instance = std::make_shared<CVORezozuz>();
}

// No container is made here: they need a weak or shared pointer to the tracker, which works only
// once make_shared has finished.
CVORezozuz::CVORezozuz() : folder_(std::in_place) {
  const HVWindowHandler handler{.didClose = &HVWinDidClose};
  window_ = HavrView::newNamedWindow("VORezozuz", kTopLevelLayer, kWindowFlags, &handler, gExtensionID);
  const int32_t width = placeWindow(window_);
  HavrView::setWindowIcon(window_, miGetIconBundle6FromName("A_TrackedPDF_Xl_N.png"));
  for (const HVWindowEvent kind : kWindowEvents) HavrView::registerWindowEvent(window_, kind, &WindowEvent, nullptr);

  const CHVTableContainerView root(HVTableContainerView::getWindowRoot(window_, 0));
  fillWith(root);
  splitter_.SetHVBaseView(HVSplitterView::create(root.view()));
  makeLeftPane();
  makeRightPane();
  // Without a saved position the left side gets 5/16 of the window: 281 of 900.
  splitter_.SetLeftWidth(
      HavrView::integerPreference(kSection, kSplitterKey, width * 5 / 16));  // room for the titles of reviews
}

void CVORezozuz::makeLeftPane() {
  const CHVTableContainerView pane(newTable(splitter_.view()));
  pane.SetNumColumns(2);
  pane.SetGutters(0, 0);
  fillWith(pane);
  tabStrip_.SetHVBaseView(HVTabStripView::create(pane.view(), true));
  const HVRect margins{3, 3, 3, 3};
  tabStrip_.SetMargins(&margins);
  tabStrip_.SetTabGap(3);
  pageArea_.SetHVBaseView(HVFlipContainerView::create(pane.view(), 0));
  fillWith(pageArea_);
  splitter_.SetLeftView(pane.view());
}

void CVORezozuz::makeRightPane() {
  const CHVTableContainerView pane(newTable(splitter_.view()));
  pane.SetGutters(0, 0);
  fillWith(pane);
  containerButtons_.SetHVBaseView(newToolbarView(pane.view(), "INBOX:InboxToolBar"));
  driverButtons_.SetHVBaseView(newToolbarView(pane.view(), "INBOX:DriverToolBar"));

  // The driver's view and the explanation of an empty tree share one place; showViews and
  // explainEmptyTree bring up the one that is needed.
  const CHVFlipContainerView pages(HVFlipContainerView::create(pane.view(), 0));
  fillWith(pages);
  pages.SetBackgroundBrush(kBrushList);
  contextArea_.SetHVBaseView(newTable(pages.view()));
  fillWith(contextArea_);
  explanationArea_.SetHVBaseView(newTable(pages.view()));
  explanationArea_.SetGlobalOffsets({24, 24, 24, 24});
  explanation_.SetHVBaseView(HVStaticTextView::create(explanationArea_.view(), 0));
  explanation_.SetFontFlags(kFontSecondary);

  // Both callbacks look up the enclosure of the selected item on every call, so the row holds no
  // file of its own that could be out of date. They use this object, and close destroys the row.
  enclosureRow_.emplace(
      pane.view(),
      [this]() -> std::optional<EnclosureState> {
        const std::optional<Enclosure> file = selectedEnclosure();
        return file ? std::optional(file->getProgress()) : std::nullopt;
      },
      [this] {
        if (const std::optional<Enclosure> file = selectedEnclosure()) file->open(window_);
      });
  splitter_.SetRightView(pane.view());
}

void CVORezozuz::activate(const char* containerID) {
  // A source's procedure may have closed the window while the sources were being registered.
  if (!window_) return;
  containers_.push_back(std::make_unique<CHVDefaultContainer>(*this, tabStrip_.view(), pageArea_.view()));
  CHVContainer* const wanted = findContainer(containerID);
  // The default container was added last, so it is the fallback only when no other is registered.
  switchTo(wanted ? wanted : containers_.front().get());
  ShowInboxWindow();
  if (current_) current_->tree()->view().SetFocus(kFocusByProgram);
}

void CVORezozuz::ShowInboxWindow() {
  if (!window_) return;
  if (HavrView::windowIsMinimized(window_)) HavrView::restoreWindow(window_);
  HavrView::showWindow(window_);
  HavrView::bringWindowToFront(window_);
}

void CVORezozuz::WindowEvent(int32_t kind, HVWindow, void*) {
  // Clearing the instance first makes a nested close find nothing to do, while the local pointer
  // keeps the tracker alive until close returns. If the host is already destroying the window, it
  // must not be destroyed a second time.
  if (const auto tracker = std::exchange(sm_instance, nullptr)) tracker->close(kind != kWindowWillBeDestroyed);
}

void CVORezozuz::HVWinDidClose(HVWindow) { DestroyInboxPanel(); }
void CVORezozuz::DestroyInboxPanel() { WindowEvent(kWindowAskedToClose, nullptr, nullptr); }

void CVORezozuz::close(bool destroysWindow) {
  // From here on window_ is null, which makes showViews and findContainer return early if the
  // steps below lead back to them.
  const HVWindow window = std::exchange(window_, nullptr);
  for (const HVWindowEvent kind : kWindowEvents) HavrView::unregisterWindowEvent(window, kind, &WindowEvent, nullptr);
  // The width has to be read while the splitter still exists; zero or less is not saved.
  if (const int32_t width = splitter_.GetLeftWidth(); width > 0)
    HavrViewUserInterface::setIntegerPreference(kSection, kSplitterKey, width);
  // The tree and the drivers let go of their views before the splitter, which contains them, is
  // destroyed. The window itself goes last.
  guarded([this] { switchTo(nullptr); });
  guarded([] { CRSSFeedUIManager::sm_instance->releaseViews(); });
  enclosureRow_.reset();
  splitter_.DestroyView();
  folder_.reset();
  if (destroysWindow) HavrView::destroyWindow(window);
}

// --- Containers and sources --------------------------------------------------------------------------------

void CVORezozuz::registerContainer(const RSTrackerContainerParam& param) {
  if (window_) containers_.push_back(std::make_unique<CHVContainer>(*this, tabStrip_.view(), pageArea_.view(), param));
}

void CVORezozuz::registerSource(const RSTrackerSourceParam& param) {
  const CHVContainer* const container = findContainer(param.containerID);
  if (!container || !param.sourceURL) return;
  // The resource is added before the procedure is called, so that a source which publishes in
  // answer to the call finds it in place.
  CResourceManager::sm_instance->addResource(container->tree()->root(), param.sourceURL, CResource::kSuspend, 0);
  if (!param.proc || !param.clientData) return;
  for (const RSSourceNotification notification : {kSourceRegistered, kSourcePublish})
    guarded([&] { param.proc(notification, param.clientData); });
}

CHVContainer* CVORezozuz::findContainer(const char* containerID) const {
  if (!containerID || !window_) return nullptr;
  const auto found = std::ranges::find_if(containers_, [&](const auto& each) { return each->id() == containerID; });
  return found == containers_.end() ? nullptr : found->get();
}

void CVORezozuz::setContainer(const char* containerID) {
  // An unknown or null ID leaves the current container as it is.
  if (CHVContainer* const container = findContainer(containerID)) switchTo(container);
}

void CVORezozuz::switchTo(CHVContainer* container) {
  if (container == current_) return;
  // current_ changes before the old tree is released, because the release can run driver code that
  // comes back here.
  if (CHVContainer* const before = std::exchange(current_, container)) {
    before->hideToolbar();
    before->tree()->release();
  }
  // Null means that the window is closing. If the release led to another switch, that one has done
  // the rest, and going on would show two containers at once.
  if (!container || container != current_) return;
  HavrView::setWindowTitle(window_, container->title().get());
  containerButtons_.Show(container->showToolbar(containerButtons_.GetHVToolBar()));
  // Acquiring comes last: it selects the first row, and showViews then relies on current_ and the
  // toolbar being in place.
  container->didAcquireSelection();
}

// --- The selection -----------------------------------------------------------------------------------------

void CVORezozuz::select(const CEStr& url) {
  if (current_) current_->tree()->select(url);
}

void CVORezozuz::showViews(CTrackerData* data) {
  if (!window_) return;
  const auto ui = data ? data->getFeedUI() : CRSSFeedUIManager::sm_instance->getDefaultFeedUI();
  // A driver answers true when it has put its buttons on the toolbar, and is then remembered as
  // their owner, without being kept alive. If it answers false, the toolbar stays visible only if
  // the buttons there are its own; those of another driver are hidden.
  if (ui->showToolbarView(driverButtons_.GetHVToolBar())) ownerOfButtons_ = ui;
  driverButtons_.Show(ownerOfButtons_.lock() == ui);
  // The driver may have closed the window, and the views below would then be gone.
  if (!window_) return;
  ui->setSupplementFolder(temporaryFolder());
  // The folder and the supplements are set before showContextView, so the driver has them when it
  // builds its view.
  ui->setSupplements(data ? data->getSupplements() : Supplements::Names());
  contextArea_.Show(true);
  ui->showContextView(contextArea_.view());
  // Closing also destroys the enclosure row, which is used below without a test of its own.
  if (!window_) return;
  if (!data) ui->clearContextView();
  if (!data) explainEmptyTree();
  // The Synchronizer leaves the files of a subscription alone until somebody looks at them.
  if (const std::optional<Enclosure> file = selectedEnclosure()) file->downloadNow();
  enclosureRow_->refresh();
  // Whether the buttons are enabled depends on the selection, so they are tested again.
  HavrView::updateToolbar(containerButtons_.GetHVToolBar());
}

void CVORezozuz::explainEmptyTree() {
  CHSText text;
  if (current_->tree()->root() != kNoResource) {
    // With a root but no rows, only the default container explains itself; others keep the
    // driver's cleared view. Without a root, the reason is either an error of the folder or that
    // there is no Synchronizer.
    if (current_->id() != kTrackerRootURN) return;
    text = miGetZString(IDS_RSS_NO_SUBSCRIPTIONS);
  } else if (const std::string reason = CResourceManager::errorOfFolder(); !reason.empty()) {
    text = miGetZString(IDS_TRACKER_FOLDER_CLOSED);
    text.replace("{FOLDER}", ApplicationPaths::CreateUserDirPath());
    text.replace("{REASON}", reason);
  } else {
    text = miGetZString(IDS_TRACKER_NO_SYNCHRONIZER);
  }
  explanation_.SetText(text.get());
  explanationArea_.Show(true);
}

std::optional<Enclosure> CVORezozuz::selectedEnclosure() const {
  const auto article = current_ ? std::dynamic_pointer_cast<CArticleData>(current_->tree()->selection()) : nullptr;
  // Groups and feeds have no enclosure, and neither does an empty selection; the cast gives null
  // for them.
  return article ? article->enclosure() : std::nullopt;
}

/*
 * Holds the registrations for the tracker and opens, fills and closes its window. Containers and
 * sources can be registered at any time: they are kept for later windows and passed on at once to
 * one that is open. The exported functions create the single module when it is first needed, and
 * CVORezozuzTerm deletes it.
 */
#include "plugin/tracker/window/CTrackerModule.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Notifications.h"
#include "host/api/ScriptStartUp.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/tracker/sources/CReviewTrackerContainer.h"
#include "plugin/tracker/window/CVORezozuz.h"

namespace {

class CTrackerModule final : public TrackerPanelServer {
 public:
  CTrackerModule() {
    sm_instance = this;
    Notifications::applicationWillQuit.listen(gExtensionID, &CloseInbox, nullptr);
  }
  ~CTrackerModule() {
    CloseInbox(nullptr);
    // A close that showTracker deferred may still be waiting, and it must not be called once the
    // module is gone.
    guarded([] { HavrViewUserInterface::cancelDeferredCall(&CloseInbox, nullptr); });
    guarded([] { Notifications::applicationWillQuit.stopListening(gExtensionID, &CloseInbox, nullptr); });
    sm_instance = nullptr;
  }

  void registerContainer(const RSTrackerContainerParam& param) {
    // Positive orders stand first, ascending, and the rest follow in order of arrival. With 10, 20
    // and 0 kept, a new 15 goes before 20, another 20 goes between 20 and 0, and another 0 goes
    // last.
    const auto comesLater = [&](const auto& kept) { return kept.order <= 0 || kept.order > param.order; };
    containers_.insert(param.order > 0 ? std::ranges::find_if(containers_, comesLater) : containers_.end(), param);
    if (const auto tracker = CVORezozuz::sm_instance) tracker->registerContainer(param);
  }

  void registerSource(const RSTrackerSourceParam& param) {
    sources_.push_back(param);
    if (const auto tracker = CVORezozuz::sm_instance) tracker->registerSource(param);
  }

  void showTracker(bool show, const char* containerID) override {
    if (!ReviewPanelActive()) return;
    // The window must not be destroyed while GTK draws one of its rows, so the close waits for a
    // deferred call.
    if (!show && TrackerTree::isDescribingRow()) return HavrViewUserInterface::callDeferred(&CloseInbox, nullptr);
    if (!show) return CVORezozuz::DestroyInboxPanel();
    guarded([] { QSHFT::prepareEngine(); });
    if (const auto tracker = CVORezozuz::sm_instance) {
      tracker->setContainer(containerID);
      return tracker->ShowInboxWindow();
    }
    const auto tracker = CVORezozuz::CreateInboxPanel();
    // Containers come first, because a source whose container is not found is dropped.
    for (const RSTrackerContainerParam& container : containers_) tracker->registerContainer(container);
    // The loop runs over a copy: registering calls the source's procedure, which may register more
    // sources and so reallocate the list.
    for (const RSTrackerSourceParam& source : std::vector(sources_)) tracker->registerSource(source);
    tracker->activate(containerID);
  }

  void select(const char* containerID, const char* itemURL, const char* fragment) override {
    const auto tracker = CVORezozuz::sm_instance;
    if (!tracker) return;
    tracker->setContainer(containerID);
    tracker->select(fragment ? CEStr(itemURL) + "#" + fragment : itemURL);
    tracker->ShowInboxWindow();
  }

  void selectReview(const char* docID) override { SelectReviewInTracker(docID); }
  HVWindow window() const override { return CVORezozuz::sm_instance ? CVORezozuz::sm_instance->window() : nullptr; }
  CEStr temporaryFolder() const override {
    return CVORezozuz::sm_instance ? CVORezozuz::sm_instance->temporaryFolder() : "";
  }

 private:
  static void CloseInbox(void*) { guarded(&CVORezozuz::DestroyInboxPanel); }

  std::vector<RSTrackerContainerParam> containers_;
  std::vector<RSTrackerSourceParam> sources_;
};

CTrackerModule* gModule = nullptr;

}  // namespace

void CVORezozuzInit() {
  if (!gModule) gModule = new CTrackerModule;
}

// The pointer is cleared before the module is deleted, so a later registration creates a new one.
void CVORezozuzTerm() { delete std::exchange(gModule, nullptr); }

void HFTRegisterTrackerContainer(const RSTrackerContainerParam* param) {
  // A structure of another size has another layout than the one used here and is ignored.
  if (!param || param->size != sizeof *param) return;
  CVORezozuzInit();
  gModule->registerContainer(*param);
}

void HFTRegisterTrackerSource(const RSTrackerSourceParam* param) {
  if (!param || param->size != sizeof *param) return;
  CVORezozuzInit();
  gModule->registerSource(*param);
}

void HFTPublishTrackerSource(int32_t id, HSCabinet channel) {
  // Contents are passed on only while a window is open; otherwise the call does nothing.
  if (id != kNoResource && channel && CVORezozuz::sm_instance)
    CResourceManager::sm_instance->setContents(id, HSCab2CAgg(channel), CResource::kSupplied);
}

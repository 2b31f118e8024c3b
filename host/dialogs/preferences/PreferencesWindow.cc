#include "host/dialogs/preferences/PreferencesWindow.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <list>

#include "host/api/HavrSupport.h"
#include "host/dialogs/Help.h"
#include "host/dialogs/preferences/IdentityPage.h"
#include "host/dialogs/suites/Suites.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/DialogItems.h"
#include "host/widgets/Theme.h"
#include "host/widgets/controls/Lists.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

constexpr const char* kLayout = R"(
dialog(name: 'Preferences') {
  row(spacing: 18, vertical: align_fill) {
    list_box(item_id: 'pags', name: 'Pages', char_width: 18, vertical: align_fill);
    view(item_id: 'page', align_children: align_offscreen, horizontal: align_fill, vertical: align_top);
  }
  ok_cancel_help(help_name: 'Help');
})";

constexpr char kHelpPage[] = "Preferences";
constexpr int kWidestList = 18;  // characters

std::vector<const HVPreferencePanel*> gPanels;

class PreferencesWindow {
 public:
  static inline PreferencesWindow* open = nullptr;

  PreferencesWindow() : window_(&Widget::make<Window>(nullptr)) {
    fillWindow(*window_, parseLayout(kLayout));
    window_->withId(uint32_t(kTDMHelpItem))->show(hasHelpPage(kHelpPage));
    listPages();
    window_->filterKey = [](const GdkEventKey& key) {
      const bool asksForHelp = key.keyval == GDK_KEY_F1 || key.keyval == GDK_KEY_Help;
      if (asksForHelp) showHelpPage(kHelpPage);
      return asksForHelp;
    };
    window_->on(WidgetEvent::Changed, [this](Widget& source) { changed(source); });
    open = this;
  }

  ~PreferencesWindow() {
    for (Page& page : pages_) call(page, &HVPreferencePanel::dispose);
    if (window_) window_->destroy();
    open = nullptr;
  }

  void run(HSAtom first) {
    const auto named = std::ranges::find(pages_, first, [](const Page& page) { return page.panel->atom; });
    show(named == pages_.end() || first == kNoAtom ? pages_.front() : *named);
    window_->runModal();
  }

  // Empties the page of a panel that its plug-in has withdrawn while the window is open.
  void forget(const HVPreferencePanel* panel) {
    for (Page& page : pages_) {
      if (page.panel != panel) continue;
      page.panel = nullptr;
      if (page.holder) page.holder->destroy();
    }
  }

 private:
  struct Page {
    const HVPreferencePanel* panel;
    std::string name = {};
    bool isPreferred = false;
    Entry* entry = nullptr;
    WidgetPtr<Box> holder = {};
    bool isLoaded = false;
  };

  // Answers false when the procedure failed.
  template <class Procedure>
  static bool call(Page& page, Procedure HVPreferencePanel::*procedure) {
    return !page.panel || !(page.panel->*procedure) ||
           shielded([&] { (page.panel->*procedure)(page.panel->clientData); });
  }

  Widget& part(const char* name) { return *window_->withId(uint32_t(itemId(name))); }

  void listPages() {
    pages_.push_back({&identityPage()});
    for (const HVPreferencePanel* panel : gPanels) pages_.push_back({panel});
    for (Page& page : pages_)
      shielded([&panel = *page.panel, &page] {
        if (const char* name = panel.getUIName ? panel.getUIName(panel.clientData) : nullptr) page.name = name;
        page.isPreferred = panel.isPreferredPanel && panel.isPreferredPanel(panel.clientData);
      });
    pages_.sort([](const Page& a, const Page& b) {
      return a.isPreferred != b.isPreferred
                 ? a.isPreferred
                 : g_utf8_collate(abridged(a.name, 100).c_str(), abridged(b.name, 100).c_str()) < 0;
    });
    // On a small screen the list would be squeezed, and the names cut.
    Widget& list = part("pags");
    for (Page& page : pages_) {
      page.entry = &list.entries()->insert(page.name);
      const int wanted = measureText(page.name).width + 3 * characterWidth();
      list.place().minWidth = std::max(list.place().minWidth, std::min(wanted, kWidestList * characterWidth()));
    }
  }

  void load(Page& page) {
    page.holder = &Widget::make<Box>(&part("page"));
    page.holder->restyle().vertical = Align::Start;
    hearItems(*page.holder, [&page](Widget&, TDMNotifier notifier) {
      if (page.panel && page.panel->notifyEvent) page.panel->notifyEvent(page.panel->clientData, notifier);
    });
    HVRect bounds;
    page.isLoaded =
        shielded([&] { page.panel->load(handleOf<UITItem>(page.holder.get()), &bounds, page.panel->clientData); });
    if (page.isLoaded || !page.holder) return;
    char reason[1024];
    HavrSupport::errorText(lastErrorCode(), reason, sizeof reason);
    for (Widget* half : page.holder->children()) half->show(false);
    Widget::make<Label>(page.holder.get(), std::string("This page cannot be shown: ") + reason).setLines(0);
  }

  // The window grows with its pages but never shrinks, so that list and buttons stay under the pointer.
  void show(Page& page) {
    page.entry->select(true);
    if (shown_ == &page) return;
    if (Page* before = std::exchange(shown_, &page); before && before->holder) {
      Widget& area = part("page");
      area.place().minHeight = area.frame().bottom - area.frame().top;
      if (before->isLoaded) call(*before, &HVPreferencePanel::hide);
      if (before->holder) before->holder->show(false);
    }
    if (page.panel && !page.holder) load(page);
    if (page.isLoaded) call(page, &HVPreferencePanel::show);
    if (page.holder) page.holder->show(true);
  }

  void accept() {
    for (Page& page : pages_) {
      bool isValid = !page.isLoaded || !page.panel || !page.panel->validate;
      if (!isValid) shielded([&] { isValid = page.panel->validate(page.panel->clientData); });
      if (!isValid) return show(page);
    }
    for (Page& page : pages_)
      if (page.isLoaded && !call(page, &HVPreferencePanel::saveData))
        showError({}, lastErrorCode(), "The page \"" + page.name + "\" could not be saved.");
    window_->endModal(kTDMOKItem);
  }

  void changed(Widget& source) {
    if (&source == &part("pags")) {
      const auto chosen = std::ranges::find(pages_, source.entries()->firstSelected(), &Page::entry);
      show(chosen == pages_.end() ? *shown_ : *chosen);
    } else if (source.parent() == part("root").children().back()) {
      if (source.id == uint32_t(kTDMHelpItem)) return showHelpPage(kHelpPage);
      source.id == kTDMOKItem ? accept() : window_->endModal(kTDMCancelItem);
    }
  }

  WidgetPtr<Window> window_;
  std::list<Page> pages_;
  Page* shown_ = nullptr;
};

}  // namespace

void openPreferences(HSAtom page) {
  if (!PreferencesWindow::open) PreferencesWindow().run(page);
}

void providePreferencesWindow() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<HavrViewUserInterface::openPreferences, [](HSAtom page) { openPreferences(page); }>();
  table.provide<HavrViewUserInterface::registerPreferencePanel, [](const HVPreferencePanel* panel) {
    if (!panel || !panel->load) raise(kErrorBadParameter, "a page needs a procedure that loads it");
    if (std::ranges::find(gPanels, panel) == gPanels.end()) gPanels.push_back(panel);
  }>();
  table.provide<HavrViewUserInterface::unregisterPreferencePanel, [](const HVPreferencePanel* panel) {
    std::erase(gPanels, panel);
    if (PreferencesWindow::open) PreferencesWindow::open->forget(panel);
  }>();
}

}  // namespace viewer

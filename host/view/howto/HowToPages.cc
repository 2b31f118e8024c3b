/*
 * Keeps the registered how-to pages and, for each document, which page its panel is turned to and
 * whether it shows. Handlers register and turn pages through the table filled at the end, and
 * changes to a panel are announced with interfaceChanged(). Panels remember a page by name and
 * look it up at each use, so pages may be registered again or be absent without leaving a dangling
 * pointer in a panel.
 */
#include "host/view/howto/HowToPages.h"

#include <algorithm>
#include <filesystem>
#include <unordered_map>

#include "host/api/viewer/HowTo.h"
#include "host/core/HostStart.h"
#include "host/core/InterfaceState.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/pdf/Notifications.h"
#include "host/text/RichMarkup.h"
#include "host/view/ViewStart.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

constexpr const char* kAutoShowSection = "HowToAutoShow";

struct Panel {
  HSAtom page = kNoAtom;
  bool isShown = false;
};
struct State {
  std::vector<HowToPage> pages;  // by their order
  // Entries are made only for documents that findShown() knows, and go when the document closes.
  std::unordered_map<HVDoc, Panel> panels;
};
State& state() {
  static State& instance = *new State;
  return instance;
}

// The pointer leads into the vector and holds only until the next registerPage().
HowToPage* findPage(HSAtom name) {
  const auto found = std::ranges::find(state().pages, name, &HowToPage::name);
  return found == state().pages.end() ? nullptr : &*found;
}

HowToPage& pageNamed(HSAtom name) {
  HowToPage* const page = findPage(name);
  if (!page) raise(kErrorBadParameter, "there is no such how-to page");
  return *page;
}

// The first offered page marked as home, else the first offered one, else kNoAtom.
HSAtom homePage() {
  const std::vector<HowToPage> pages = offeredHowToPages();
  const auto home = std::ranges::find_if(pages, &HowToPage::isHome);
  return home != pages.end() ? home->name : pages.empty() ? kNoAtom : pages.front().name;
}

// This link leads to the running program, so the folder is found whatever the working directory
// is.
std::filesystem::path ownFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "HowTo"; }

void registerPage(HSAtom name, HSText title, const char* fileName, HVIconBundle icon, bool isHome, const char* folder,
                  int32_t order) {
  std::vector<HowToPage>& pages = state().pages;
  // A name is registered once: the new page replaces the old, whose label and condition are lost
  // with it.
  std::erase_if(pages, [name](const HowToPage& page) { return page.name == name; });
  // An absolute file name replaces the folder altogether, as is the rule for paths.
  const std::string path = (folder ? std::filesystem::path(folder) : ownFolder()) / fileName;
  // Keeps the pages sorted, with equal orders in the sequence of their registration: a new 20
  // among 10, 20, 20 and 30 goes just before the 30.
  pages.insert(std::ranges::upper_bound(pages, order, {}, &HowToPage::order),
               {name, utf8Of(title), path, icon, isHome, order});
}

void showPage(HVDoc document, HSAtom name) {
  const HowToPage* const page = findPage(name);
  if (!page) return;
  turnToHowToPage(document, name);
  // A page that does not show by itself is still turned to, and appears once the panel is opened.
  if (page->showsByItself()) showHowToPanel(document, true);
}

}  // namespace

RichText HowToPage::text() const {
  std::optional<RichText> runs;
  // If reading or parsing fails, runs stays without a value and the sentence below takes the place
  // of the page.
  shielded([&] { runs = runsOfMarkup(readWholeFile(path)); });
  return runs.value_or(RichText{{u"This page of the help could not be read.", {}, false}});
}

bool HowToPage::showsByItself() const {
  // Without a label the page never opens the panel, whatever the preference says; with one it does
  // until the user's preference is false.
  return !autoShowLabel.empty() && HavrView::booleanPreference(kAutoShowSection, Core::atomText(name), true);
}

// The choice lives in the preferences under the page's name, not in the page, so copies of a page
// agree on it.
void HowToPage::setShowsByItself(bool shows) const {
  HavrViewUserInterface::setBooleanPreference(kAutoShowSection, Core::atomText(name), shows);
}

std::vector<HowToPage> offeredHowToPages() {
  std::vector<HowToPage> pages = state().pages;
  // Only the copy is thinned out: a page that is not offered now may be at the next call.
  std::erase_if(pages, [](const HowToPage& page) { return !page.isOffered.holds(true); });
  return pages;
}

const HowToPage* shownHowToPage(HVDoc document) {
  const auto panel = state().panels.find(document);
  // Null also when the panel shows but its page is not registered.
  return panel != state().panels.end() && panel->second.isShown ? findPage(panel->second.page) : nullptr;
}

void turnToHowToPage(HVDoc document, HSAtom page) {
  // Whether the panel shows stays as it was.
  if (findShown(document)) state().panels[document].page = page;
  interfaceChanged();
}

void showHowToPanel(HVDoc document, bool show) {
  if (!findShown(document)) return;
  Panel& panel = state().panels[document];
  panel.isShown = show;
  // A panel that was never turned to a page, or whose page is not registered, falls back to the
  // home page.
  if (!findPage(panel.page)) panel.page = homePage();
  interfaceChanged();
}

void provideHowToPages() {
  namespace Interface = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<Interface::registerHowToPage, &registerPage>();
  table.provide<Interface::showHowToPage, &showPage>();
  table.provide<Interface::setHowToAutoShow,
                [](HSAtom page, HSText label) { pageNamed(page).autoShowLabel = utf8Of(label); }>();
  table.provide<Interface::setHowToVisible, [](HSAtom page, HavrView::ConditionProcedure* isOffered, void* data) {
    pageNamed(page).isOffered = {{isOffered, data}};
  }>();
  table.provide<Interface::resetHowToPage, [](HSAtom name) {
    if (const HowToPage* page = findPage(name)) page->setShowsByItself(true);
  }>();
  table.provide<Interface::openGettingStarted, [](const char* subject) {
    // Turned first, so that the panel opens on this page; the subject "Forms" leads to
    // "FormsTask". If there is no such page, showHowToPanel() takes the home page.
    turnToHowToPage(activeDocument(), atom(std::string(subject) + "Task"));
    showHowToPanel(activeDocument(), true);
  }>();
  table.provide<Interface::showHowToPanel, [](HVDoc document) { showHowToPanel(document, true); }>();
  table.provide<Interface::howToPanelIsShown, [](HVDoc document) { return shownHowToPage(document) != nullptr; }>();
  // Otherwise a later document with the same handle would inherit this panel.
  Notifications::documentDidClose.listen(
      nullptr, [](HVDoc document, void*) { state().panels.erase(document); }, nullptr);
}

}  // namespace viewer

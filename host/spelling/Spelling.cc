#include "host/spelling/Spelling.h"

#include <algorithm>

#include "host/core/Texts.h"
#include "host/pdf/annotations/Annotations.h"
#include "host/spelling/SpellDialog.h"
#include "host/spelling/SpellRun.h"
#include "host/text/EditSessions.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/menus/Menus.h"
#include "host/view/notes/OpenNotes.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

std::vector<SpellCheckParam*> gClients;  // those of the selection first

// Items may outlive their client.
bool canCheckWith(void* client) {
  return std::ranges::find(gClients, client) != gClients.end() &&
         canCheck(*static_cast<SpellCheckParam*>(client), activeDocument());
}

// A text that is being typed is checked too, and its comment is the selected one then.
void takeTypedText() {
  const HVDoc document = activeDocument();
  const HVPageView view = HavrView::pageViewOf(document);
  if (PageArea* const area = PageArea::of(view)) area->notes().keepChanges();
  const EditSession* const edit = activeEdit(document);
  const PDAnnot edited = edit ? edit->annotation() : PDAnnot();
  if (view) HavrView::clearFocusAnnotation(view);
  if (isAnnotation(edited)) selectComment(document, edited);
}

void checkWith(void* client) {
  takeTypedText();
  if (canCheckWith(client)) runSpellDialog(*static_cast<SpellCheckParam*>(client), activeDocument());
}

// The key is for all pages. The comment that one wrote last is still selected, and would be the only one checked.
SpellCheckParam* clientOfKey() {
  const auto found = std::find_if(gClients.rbegin(), gClients.rend(), &canCheckWith);
  return found == gClients.rend() ? nullptr : *found;
}

// The key is shown beside the client that it would take.
void listClients(HVMenu menu, void*) {
  while (!menu->items.empty()) HavrView::removeMenuItem(menu->items.back().get());
  for (SpellCheckParam* client : gClients) {
    const std::string title = client->title ? utf8Of(client->title) : client->name;
    const HVMenuItem item = addMenuItem(menu, {title.c_str(), client->name, nullptr, nullptr, nullptr,
                                               client == clientOfKey() ? kSpellingKey : '\0', 0});
    item->execute = {&checkWith, client};
    item->enabled = {{&canCheckWith, client}};
  }
}

}  // namespace

void addSpellingMenu(HVMenu editMenu) {
  const HVMenuItem item =
      addMenuItem(editMenu, {"Chec&k Spelling", "CheckSpelling",
                             [](void*) {
                               takeTypedText();
                               checkWith(clientOfKey());
                             },
                             [](void*) { return clientOfKey() != nullptr; }, nullptr, kSpellingKey, 0});
  item->submenu = newContextMenu("CheckSpelling");
  item->submenu->willShow = {&listClients, nullptr};
}

void provideSpelling() {
  gSpellHFT->provide<Spell::registerClient, [](SpellCheckParam* client) {
    if (!client || !client->start || !client->nextText || std::ranges::find(gClients, client) != gClients.end())
      return false;
    gClients.push_back(client);
    std::ranges::stable_partition(gClients,
                                  [](const SpellCheckParam* each) { return !(each->flags & kSpellsAllPages); });
    return true;
  }>();
  gSpellHFT->provide<Spell::unregisterClient, [](SpellCheckParam* client) { std::erase(gClients, client); }>();
}

}  // namespace viewer

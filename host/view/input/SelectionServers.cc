/*
 * Keeps the ordered list of servers that act on selections and finds one by the type it answers.
 * The host's own three are put in at the start, and a registered server takes the place of any
 * other with its type. The same function that fills the list at the start runs again when
 * extensions are about to end, which leaves only the host's own servers in it.
 */
#include "host/view/input/SelectionServers.h"

#include <algorithm>

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/pdf/Notifications.h"
#include "host/view/ViewStart.h"
#include "host/view/comments/AuthoringServer.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Selections.h"

namespace viewer {
namespace {

HVSelectionServerRec textServer, bitmapServer;

std::vector<HVSelectionServer>& servers() {
  static auto& all = *new std::vector<HVSelectionServer>;
  return all;
}

// Comments copied earlier are forgotten first, so that the text counts as what was copied last.
bool copyText(HVDoc document, void*) {
  forgetCopiedComments();
  copySelectedText(document);
  return true;
}

// Plug-ins neither withdraw their servers nor take their procedures out of the host's.
void startWithOwnServers(void*) {
  textServer = {.getType = [] { return atom("Text"); },
                .afterCut = [](HVDoc document, void*, bool) { clearSelection(document); },
                .canCopy = [](HVDoc document, void*) { return canCopySelectedText(document); },
                .copy = &copyText};
  // It has a type but no procedures, so CommentCommands.cc takes each question put to it as
  // answered with no.
  bitmapServer = {.getType = [] { return atom("Bitmap"); }};
  servers() = {authoringServer(), &textServer, &bitmapServer};
}

}  // namespace

HVSelectionServer serverOf(HSAtom type) {
  const auto found = std::ranges::find(servers(), type, [](HVSelectionServer server) { return server->getType(); });
  return found == servers().end() ? nullptr : *found;
}

const std::vector<HVSelectionServer>& allServers() { return servers(); }

void provideSelectionServers() {
  startWithOwnServers(nullptr);
  gHavrViewHFT->provide<HavrView::selectionServer, &serverOf>();
  gHavrViewHFT->provide<HavrView::registerSelectionServer, [](HVSelectionServer server) {
    if (!server || !server->getType) raise(kErrorBadParameter, "a selection server needs a type");
    // serverOf answers null when the type is new, and then nothing is erased. The newcomer goes to
    // the end: a plug-in's "Text" turns Authoring, Text, Bitmap into Authoring, Bitmap, Text.
    // Registering the same server twice leaves it in the list once.
    std::erase(servers(), serverOf(server->getType()));
    servers().push_back(server);
  }>();
  Notifications::extensionsWillEnd.listen(nullptr, &startWithOwnServers, nullptr);
}

}  // namespace viewer

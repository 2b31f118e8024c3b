// The procedures of the buttons and menu items of the comments list. They act on the list of the active document, and
// hold no pointer: a script may close the document while a menu is open.
//
//   {.execute = doExecute<&CHVAnnotPanelHandler::replyExecute>, .enabled =
//   holds<&CHVAnnotPanelHandler::hasReplyableSelection>}
#pragma once

#include <functional>

#include "plugin/ui/comments/StateMenus.h"
#include "plugin/ui/panel/CHVAnnotPanelHandler.h"

inline CHVAnnotPanelHandler* activePanelHandler() {
  return CHVAnnotPanelHandler::getCHVAnnotPanelHandler(HavrView::activeDocument());
}

template <auto Command, auto... Arguments>
void doExecute(void*) {
  if (CHVAnnotPanelHandler* const handler = activePanelHandler()) std::invoke(Command, *handler, Arguments...);
}

template <auto Condition, auto... Arguments>
bool holds(void*) {
  CHVAnnotPanelHandler* const handler = activePanelHandler();
  return handler && std::invoke(Condition, *handler, Arguments...);
}

// Appends the review states that can be given to the selected comments. The records outlive the items.
void addSetStatusItems(HVMenu menu, CHVStateMenus& records);

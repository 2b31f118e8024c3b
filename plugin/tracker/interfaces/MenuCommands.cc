/*
 * Ties menu items to functions through a number instead of a pointer. Each callback from the host
 * looks its number up in one shared table and needs the owner still alive; otherwise it does
 * nothing or answers false, which greys the item.
 */
#include "plugin/tracker/interfaces/MenuCommands.h"

#include <unordered_map>

namespace {

struct Entry {
  std::weak_ptr<const void> owner;
  MenuCommands::Command command;
};

// All commands, by numbers that are never given twice: those are what the host's items hold.
std::unordered_map<uintptr_t, Entry>& entries() {
  // Not deleted at exit, so that a MenuCommands destroyed late still finds it.
  static auto& all = *new std::unordered_map<uintptr_t, Entry>;
  return all;
}

template <class Result, std::function<Result()> MenuCommands::Command::*Function>
Result run(void* number) {
  const auto found = entries().find(reinterpret_cast<uintptr_t>(number));
  const auto owner = found == entries().end() ? nullptr : found->second.owner.lock();
  // Runs a copy, because the command may call clear() and so erase its own entry meanwhile.
  return owner ? std::function(found->second.command.*Function)() : Result();
}

}  // namespace

void MenuCommands::attach(HVMenuItem item, std::weak_ptr<const void> owner, Command command) {
  static uintptr_t last = 0;
  void* const number = reinterpret_cast<void*>(numbers_.emplace_back(++last));
  HavrView::setMenuItemExecute(item, &run<void, &Command::execute>, number);
  HavrView::setMenuItemEnabled(item, &run<bool, &Command::isEnabled>, number);
  if (command.isMarked) HavrView::setMenuItemMarked(item, &run<bool, &Command::isMarked>, number);
  entries()[last] = {std::move(owner), std::move(command)};
}

void MenuCommands::clear() {
  for (const uintptr_t number : std::exchange(numbers_, {})) entries().erase(number);
}

// What the items of a feed interface's menus do. Menus, and copies of their items, may outlive it: from then on they
// are grey and do nothing.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "host/api/HavrView.h"

class MenuCommands {
 public:
  struct Command {
    std::function<void()> execute;
    std::function<bool()> isEnabled = [] { return true; };
    std::function<bool()> isMarked = nullptr;
  };

  MenuCommands() = default;
  ~MenuCommands() { clear(); }
  MenuCommands(const MenuCommands&) = delete;
  MenuCommands& operator=(const MenuCommands&) = delete;

  // The owner, whom the functions may use, is kept alive while one of them runs.
  void attach(HVMenuItem item, std::weak_ptr<const void> owner, Command command);
  void clear();  // also from inside a command

 private:
  std::vector<uintptr_t> numbers_;
};

#include "plugin/core/CModule.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// The next to start or to end stands last. Static modules join before main() runs.
std::vector<CModule*>& modules() {
  static std::vector<CModule*> list;
  return list;
}

void add(CModule* module) { modules().push_back(module); }
void remove(CModule* module) { std::erase(modules(), module); }

// A step may move modules in the list, so that it works on the order as it was.
bool forAll(bool (CModule::*step)()) {
  const std::vector<CModule*> list = modules();
  return std::all_of(list.rbegin(), list.rend(), [step](CModule* module) { return (module->*step)(); });
}

}  // namespace

CModule::CModule() { add(this); }
CModule::~CModule() { remove(this); }

bool CModule::iInit() {
  if (initialised_) return started_;
  remove(this);
  initialised_ = true;
  started_ = init();
  if (started_) add(this);
  return started_;
}

bool CModule::iTerm() {
  if (!initialised_) return false;
  remove(this);
  initialised_ = false;
  return std::exchange(started_, false) && term();
}

bool CModule::initAll() { return forAll(&CModule::iInit); }
bool CModule::termAll() { return forAll(&CModule::iTerm); }

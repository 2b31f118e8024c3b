#include "plugin/review/tasks/CHVUITask.h"

#include <algorithm>
#include <vector>

#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/platform/unix/ZStrings.h"

namespace {

std::vector<CHVUITask*> sAllTasks;

void putIcon(HSCabinet properties, const char* key, HVIconBundle icon) {
  if (icon) HSExtra::putPointer(properties, key, "HVIcon", icon, nullptr);
}

void putText(HSCabinet properties, const char* key, StrIDS text) {
  if (text >= 0) HSExtra::putText(properties, key, CHSText(miGetZString(text)).release());
}

void putMenu(HSCabinet properties, const char* key, HVMenu menu) {
  if (menu)
    HSExtra::putPointer(properties, key, "HVMenu", menu, [](void* held) { HavrView::releaseMenu(HVMenu(held)); });
}

}  // namespace

// The task is found anew at each call, also after it: it may have been deleted meanwhile.
template <class Call>
void CHVUITask::withTaskOf(HVCommand command, Call call) {
  const HSAtom name = HavrView::commandName(command);
  CHVUITask* const task = FindTask(name);
  if (!task) return;
  const HVCommand outer = std::exchange(task->command_, command);
  const bool isDone = guarded([&] { call(*task); });
  if (FindTask(name) == task) task->command_ = outer;
  if (!isDone) raiseHostError(Core::errorCode());
}

const HVCommandHandler CHVUITask::sCommandHandler = {
    .terminate = [](HSAtom name) { delete FindTask(name); },
    .registerCommands =
        [](HSAtom name) {
          if (!HavrView::globalCommand(name)) HavrView::registerGlobalCommand(HavrView::newCommand(name));
        },
    .getProperties =
        [](HVCommand command, HSCabinet properties) {
          withTaskOf(command, [&](CHVUITask& task) { task.GetProps(properties); });
        },
    .work =
        [](HVCommand command) {
          withTaskOf(command, [](CHVUITask& task) { task.Work(); });
          return kCommandDone;
        },
};

CHVUITask::CHVUITask(HSAtom name) : name_(name) {
  if (FindTask(name)) raiseHostError(kErrorNameInUse);
  HavrView::registerCommandHandler(name, &sCommandHandler);
  sAllTasks.push_back(this);
}

CHVUITask::~CHVUITask() { std::erase(sAllTasks, this); }

CHVUITask* CHVUITask::FindTask(HSAtom name) {
  const auto found = std::ranges::find(sAllTasks, name, &CHVUITask::name_);
  return found == sAllTasks.end() ? nullptr : *found;
}

// An empty cabinet asks for everything, any other for its keys.
void CHVUITask::GetProps(HSCabinet properties) {
  const bool all = HSExtra::isEmptyCabinet(properties);
  const char* key = nullptr;  // what isAsked was last called with
  const auto isAsked = [&](const char* name) {
    key = name;
    return all || HSExtra::hasEntry(properties, name);
  };
  describeTask(properties);
  if (isAsked("ToolButton:Visible")) HSExtra::putBoolean(properties, key, IsVisible());
  if (isAsked("ToolButton:Icon")) putIcon(properties, key, GetButtonIcon());
  if (isAsked("ToolButton:MenuIcon")) putIcon(properties, key, GetButtonMenuIcon());
  if (isAsked("ToolButton:HelpText")) putText(properties, key, GetButtonHelpTextID());
  if (isAsked("ToolButton:Label")) putText(properties, key, GetButtonLabelID());
  if (isAsked("ToolButton:LabelPriority")) HSExtra::putInteger(properties, key, GetButtonLabelPriority());
  if (isAsked("ToolButton:Menu")) {
    const char* const name = GetButtonMenuName();
    putMenu(properties, key, name ? HavrView::menuNamed(HavrView::menuBar(), name) : AcquireButtonMenu());
  }
  if (isAsked("Task:Toolbar"))
    if (const char* const toolbar = GetToolBarName()) HSCabPutString(properties, key, toolbar);
}

// Puts in what is told without being asked for.
void CHVUITask::describeTask(HSCabinet properties) {
  HSExtra::putBoolean(properties, "IsTask", true);
  if (const HSAtom page = GetHowToPanelName(); page != kNoAtom) HSExtra::putAtom(properties, "Task:HowToPanel", page);
  HSExtra::putBoolean(properties, "Task:DoesWork", DoesWork());
  const HSAtom button = GetButtonName();
  if (button == kNoAtom) return;
  HSExtra::putAtom(properties, "ToolButton:Name", button);
  HSExtra::putUnsigned(properties, "Task:ButtonOrder", GetButtonOrder());
  HSExtra::putBoolean(properties, "ToolButton:Internal", AvailableInApp());
  HSExtra::putBoolean(properties, "ToolButton:External", AvailableInBrowser());
  HSExtra::putBoolean(properties, "Task:ButtonDefaultUserVisible", GetButtonDefaultUserVisible());
}

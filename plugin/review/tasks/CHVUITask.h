// The base of a task: a command of the host whose properties describe a button, its menu and its page of help.
//
// Make one with new. It lives until the host ends its commands, unless it is deleted before; its command does nothing
// then.
#pragma once

#include <cstdint>

#include "host/api/viewer/Commands.h"
#include "resources/StrIDS.h"

class CHVUITask {
 public:
  static constexpr int32_t kErrorNameInUse = 0x40000008;
  static constexpr StrIDS kNoText{-1};

  explicit CHVUITask(HSAtom name);  // raises for the name of another task
  virtual ~CHVUITask();
  CHVUITask(const CHVUITask&) = delete;
  CHVUITask& operator=(const CHVUITask&) = delete;

  static CHVUITask* FindTask(HSAtom name);

 protected:
  // The document of the question or the work that is under way; else null.
  HVDoc GetHVDoc() const { return command_ ? HavrView::documentOfCommand(command_) : HVDoc(); }
  PDDoc GetPDDoc() const { return command_ ? HavrView::modelDocumentOfCommand(command_) : PDDoc(); }

  virtual bool AvailableInApp() { return true; }
  virtual bool AvailableInBrowser() { return false; }
  virtual HSAtom GetHowToPanelName() { return name_; }
  virtual HSAtom GetButtonName() { return kNoAtom; }  // none: the task has no button
  virtual StrIDS GetButtonHelpTextID() { return kNoText; }
  virtual StrIDS GetButtonLabelID() { return kNoText; }
  virtual int32_t GetButtonLabelPriority() { return 800; }
  virtual uint32_t GetButtonOrder() { return UINT32_MAX; }
  virtual HVIconBundle GetButtonIcon() { return nullptr; }
  virtual HVIconBundle GetButtonMenuIcon() { return nullptr; }
  virtual bool GetButtonDefaultUserVisible() { return true; }
  virtual const char* GetButtonMenuName() { return nullptr; }  // of a menu in the menu bar
  virtual HVMenu AcquireButtonMenu() { return nullptr; }       // asked only without such a name
  virtual const char* GetToolBarName() { return nullptr; }
  virtual bool IsVisible() { return true; }
  virtual bool DoesWork() { return false; }
  virtual void Work() {}

 private:
  static const HVCommandHandler sCommandHandler;

  template <class Call>
  static void withTaskOf(HVCommand command, Call call);
  void GetProps(HSCabinet properties);
  void describeTask(HSCabinet properties);

  const HSAtom name_;
  HVCommand command_;
};

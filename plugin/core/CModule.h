// Base of the features that start after all others and may need one another.
//
// A module joins the list when it is constructed. CppInit starts the whole list, the newest
// module first; the first one that fails keeps the rest from starting. An init that needs another
// module says so: if (!other->depend()) return false.
#pragma once

class CModule {
 public:
  CModule();
  virtual ~CModule();
  CModule(const CModule&) = delete;
  CModule& operator=(const CModule&) = delete;

  // Runs init unless it ran before; its result. A module that is just starting answers false.
  bool iInit();
  bool depend() { return iInit(); }
  // Runs term once after a successful init. False when there was nothing to end, or term said so.
  bool iTerm();

  // Start and end all modules, up to the first that answers false. They end in the reverse order of their start.
  static bool initAll();
  static bool termAll();

 protected:
  virtual bool init() { return true; }
  virtual bool term() { return true; }

 private:
  bool initialised_ = false;
  bool started_ = false;
};

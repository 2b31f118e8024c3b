// Keeps a document that shows dialogs without end from locking the viewer.
#pragma once

#include "host/core/Waits.h"
#include "host/script/ScriptEngine.h"

namespace viewer {

// Encloses every question to the person, every modal dialog, and all else with which a script can get into the person's
// way. A script that waits for it loses none of its time, and one of a document has it counted.
class DialogForScript : public Wait {
 public:
  DialogForScript();
  ~DialogForScript() override;
  DialogForScript(const DialogForScript&) = delete;
  DialogForScript& operator=(const DialogForScript&) = delete;

  // True when the person has had enough of this document's dialogs: nothing may show, as if it had been closed at once.
  bool isRefused() const override { return isRefused_; }

 private:
  const bool isRefused_;
  const PDDoc document_;
  const ScriptHeap::Waiting waiting_;
};

// Answers for the script that runs. After three dialogs of a document in a row the person is asked whether to allow
// more.
bool refusesDialog();
const char* whyNoDialog();  // when it does

void addAlert(QSObject application);  // app.alert(cMsg)

void provideScriptDialogs();

}  // namespace viewer

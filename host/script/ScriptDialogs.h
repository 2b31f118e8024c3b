// Keeps a document that shows dialogs without end from locking the viewer.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

// Round every modal dialog. A script that waits for it loses none of its time, and one of a document has it counted.
class DialogForScript {
 public:
  DialogForScript();
  ~DialogForScript();
  DialogForScript(const DialogForScript&) = delete;
  DialogForScript& operator=(const DialogForScript&) = delete;

 private:
  const PDDoc document_;
  const ScriptHeap::Waiting waiting_;
};

// For the script that runs. After three dialogs of a document in a row the person is asked whether to allow more.
bool refusesDialog();

void addAlert(QSObject application);  // app.alert(cMsg)

void provideScriptDialogs();

}  // namespace viewer

// The context menu of a pop-up note: what plug-ins offer for its comment, and the commands of its text.
#pragma once

#include "host/view/menus/MenuWidgets.h"
#include "host/widgets/editor/TextEditor.h"

namespace viewer {

// Without an editor the commands of the text are left out. The note may be gone when this returns.
void showNoteMenu(PDAnnot comment, TextEditor* editor, const MenuPlace& place);

void provideNoteMenu();

}  // namespace viewer

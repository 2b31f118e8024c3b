// app.response(question, title, proposal) asks for one line of text, and answers null for Cancel. Only the viewer's,
// the plug-ins' and the user's own scripts have it: nothing marks it as a stranger's question.
#pragma once

#include "host/api/QSHFT.h"

namespace viewer {

void addPrompt(QSObject application);

}  // namespace viewer

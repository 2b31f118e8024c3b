// The dialog "Search and Redact": it lists all places where a phrase stands, and has the plug-in mark the ticked ones.
#pragma once

namespace viewer {

void provideSearchAndRedact();

}  // namespace viewer

// Speaks to the session manager of the desktop, by the protocol that all desktops on X share: whoever logs out is asked
// about unsaved documents first, and can stay.
#pragma once

namespace viewer {

void joinDesktopSession();  // does nothing where there is no session manager
void leaveDesktopSession();

}  // namespace viewer

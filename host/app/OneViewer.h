// Whatever a person opens on a screen becomes a window of one viewer: a start finds the viewer that runs already, hands
// over what it was asked for, and ends.
//
// They find each other on the session bus. Without one each start is a viewer of its own. So are those with another
// configuration folder or another screen.
#pragma once

#include <string>

#include "host/app/CommandLine.h"

namespace viewer {

// Answers true when another viewer has taken over what the command line asks for. Else this viewer is the one that
// later starts find, also when there is another but it has not answered for some seconds.
bool isTakenByRunningViewer(const CommandLine& line);

// Opens what the command line names, and from now on what later starts hand over.
void openForStarts(const CommandLine& line);

// The person has asked another program for what opens next, and the desktop has given that start an id, or none. A
// window may come to the front when the person has done nothing elsewhere since the time that is known of this program.
void noteAskedOutside(const std::string& startupId);

// Opens in a new viewer what came while the last window closed. It is called at the end of the program.
void leaveRestToNextViewer();

}  // namespace viewer

// Asks the commands of plug-ins what they want in the message bar of each document.
#pragma once

namespace viewer {

void provideStatusItems();

}  // namespace viewer

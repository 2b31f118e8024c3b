// Reads content streams and default appearances, token by token.
#pragma once

#include "host/api/PDModel.h"

namespace viewer {

PDToken nextToken(HSStream stream);

void provideTokenizer();

}  // namespace viewer

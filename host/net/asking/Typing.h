// Finds out whether the person is typing: questions that nobody expects must not take their keys.
#pragma once

#include <optional>

namespace viewer {

class Window;

// Runs a question that opens some time after it was asked for, or by itself. Whoever types before they can have seen it
// was writing something else: then it closes, their keys go where they were meant to, and there is no result. A
// question that a person expects is seen sooner, and if it has no text field, they have nothing else to type into.
std::optional<int> runUnlessTyping(Window& window, bool isExpected);

}  // namespace viewer

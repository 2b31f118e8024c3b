// Whether the person is typing: questions that nobody expects must not take their keys.
#pragma once

#include <optional>

namespace viewer {

class Window;

// For a question that opens some time after it was asked for, or by itself. Whoever types before they can have seen it
// was writing something else: it closes, their keys go where they were meant to, and there is no result. What a person
// expects they see sooner, and without a text they have nothing else to type into.
std::optional<int> runUnlessTyping(Window& window, bool isExpected);

}  // namespace viewer

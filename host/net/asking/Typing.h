// Whether the person is typing: questions that nobody expects must not take their keys.
#pragma once

#include <optional>

namespace viewer {

class Window;

// For a question that opens by itself. Whoever types in its first second was writing something else: it closes, their
// keys go where they were meant to, and there is no result.
std::optional<int> runUnlessTyping(Window& window);

}  // namespace viewer

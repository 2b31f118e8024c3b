// The controls that the properties toolbar shows while a text is edited on the page: colour, size and emphasis of what
// is selected there, or of what is typed next.
#pragma once

#include <functional>
#include <optional>

#include "host/api/views/HVView.h"
#include "host/text/RichText.h"
#include "host/widgets/Box.h"

namespace viewer {

class TextStyleControls {
 public:
  explicit TextStyleControls(Widget& bar);
  TextStyleControls(const TextStyleControls&) = delete;
  TextStyleControls& operator=(const TextStyleControls&) = delete;

  // Hides the controls when nothing is edited there. Answers the title of the edit, else nothing.
  std::string show(HVDoc document);

 private:
  static void pressed(HVView button, void* controls);
  static void colored(const PDColorValue* color, void* controls);
  void restyle(const std::function<void(RunStyle&)>& change);

  WidgetPtr<Box> row_;
  HVDoc document_;
  std::optional<RunStyle> shown_;  // nothing while they are hidden
};

}  // namespace viewer

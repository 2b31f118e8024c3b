/*
 * Tells changes that belong to undo steps from others. Notes and steps are only collected as they
 * come, and one idle callback then judges them together, so their order within an event doesn't
 * matter.
 */
#include "host/pdf/documents/UnsavedChanges.h"

#include <utility>

#include "host/core/InterfaceState.h"

namespace viewer {

UnsavedChanges::~UnsavedChanges() {
  if (settling_) g_source_remove(settling_);
}

void UnsavedChanges::note() {
  if (!std::exchange(hasOthers_, true)) settleSoon();
}

void UnsavedChanges::forgetAll() {
  savedStep_ = step_;
  hasOthers_ = hadOthers_ = hasStepped_ = isTyping_ = false;
}

void UnsavedChanges::stepTo(uint64_t step) {
  step_ = step;
  hasStepped_ = true;
  settleSoon();
}

void UnsavedChanges::forgetSince(PDChangesSoFar before) {
  if (!before.exist) return forgetAll();
  if (!exist()) return keepOthers();  // it was saved meanwhile
  hasOthers_ = before.areNoSteps;
}

// Settles the changes before the next event.
void UnsavedChanges::settleSoon() {
  if (settling_) return;
  settling_ = g_idle_add_full(
      G_PRIORITY_HIGH,
      [](gpointer self) -> gboolean {
        static_cast<UnsavedChanges*>(self)->settle();
        return G_SOURCE_REMOVE;
      },
      this, nullptr);
}

void UnsavedChanges::settle() {
  settling_ = 0;
  // A note and a step since the last settling count as one change, and the note is dropped. Others
  // that were there before keep hasOthers_ set.
  const bool belongToStep = std::exchange(hasStepped_, false) && !hadOthers_;
  if (belongToStep && std::exchange(hasOthers_, false)) interfaceChanged();
  hadOthers_ = hasOthers_;
}

}  // namespace viewer

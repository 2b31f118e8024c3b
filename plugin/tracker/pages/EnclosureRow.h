// The row below the tracker's page that shows the file attached to the selected item: its icon, how far the download
// is, and "Open" once it is complete. It follows a running download by itself.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "host/api/views/HVView.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/text/CHSText.h"

struct EnclosureState {
  CEStr filename;
  int32_t downloaded = 0, total = 0;  // bytes
  int32_t status = 200;               // of HTTP

  bool hasFailed() const { return status < 200 || status > 399; }
  bool isComplete() const { return !hasFailed() && total > 0 && downloaded == total; }
  CHSText text() const;  // the status line
  int16_t percent() const;
  bool operator==(const EnclosureState&) const = default;
};

class EnclosureRow {
 public:
  // `state` answers nothing while the selection has no enclosure. `open` is called for a complete one only.
  EnclosureRow(HVView parent, std::function<std::optional<EnclosureState>()> state, std::function<void()> open);
  ~EnclosureRow();

  void refresh();  // after each change of the selection

 private:
  struct Views;
  static void EnclosureUpdate(void* row);
  static void OpenEnclosureProc(HVView view, void* row);
  void show(const EnclosureState& state);

  const std::function<std::optional<EnclosureState>()> state_;
  const std::function<void()> open_;
  const std::unique_ptr<Views> views_;
  std::optional<EnclosureState> shown_;
};

// Two buttons in a toolbar that step a value down and up a list of allowed ones: the size of typewritten text, and the
// spacing of its lines.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "plugin/core/text/CHSText.h"
#include "plugin/ui/framework/views/PickerViews.h"

class CIncrSizeBtns {
 public:
  using ExecuteProc = std::function<void(double size)>;

  // `sizes` ascend, and there is at least one. An initial size that is not among them becomes the first.
  static std::unique_ptr<CIncrSizeBtns> Create(const CHVBaseView& parent, HVIconBundle increaseIcon,
                                               HVIconBundle decreaseIcon, std::vector<double> sizes, double initial);
  ~CIncrSizeBtns();

  void SetExecuteProc(ExecuteProc execute) { execute_ = std::move(execute); }  // hears of every press
  void SetHelpTexts(const CHSText& increase, const CHSText& decrease);
  void Enable(bool enable);  // both buttons, whatever the size
  void EnableDecrease(bool enable) { decrease_.Enable(enable); }
  bool HasViews() const { return bool(increase_.view()); }  // they go with their window

  double GetSize() const { return sizes_[current_]; }
  bool CanSetSize(double size) const;
  // False, and nothing changes, for a size that is not in the list. Each button is enabled if it has a step to go.
  bool SetSize(double size);
  void Hit(bool increase);

 private:
  explicit CIncrSizeBtns(std::vector<double> sizes) : sizes_(std::move(sizes)) {}

  CHVPropertyButtonView increase_, decrease_;
  ExecuteProc execute_;
  std::vector<double> sizes_;
  size_t current_ = 0;
};

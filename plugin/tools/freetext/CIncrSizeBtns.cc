/*
 * Steps a value through an ascending list with two buttons. SetSize moves the index current_ and
 * disables a button that has no step left; a press ends in Hit, which goes through SetSize and
 * then tells the owner the new value. Sizes are found by exact binary search, so an unsorted list
 * or a rounded value would not match.
 */
#include "plugin/tools/freetext/CIncrSizeBtns.h"

#include <algorithm>

std::unique_ptr<CIncrSizeBtns> CIncrSizeBtns::Create(const CHVBaseView& parent, HVIconBundle increaseIcon,
                                                     HVIconBundle decreaseIcon, std::vector<double> sizes,
                                                     double initial) {
  std::unique_ptr<CIncrSizeBtns> buttons(new CIncrSizeBtns(std::move(sizes)));
  buttons->SetSize(initial);
  buttons->decrease_.SetHVBaseView(HVPropertyButtonView::create(parent.view(), 0));
  buttons->increase_.SetHVBaseView(HVPropertyButtonView::create(parent.view(), 0));
  // The button keeps the bare address of this object. Moving the unique_ptr leaves that address
  // valid, but the object must live as long as the button can be pressed.
  buttons->decrease_.SetExecProc([](HVView, void* self) { static_cast<CIncrSizeBtns*>(self)->Hit(false); },
                                 buttons.get());
  buttons->increase_.SetExecProc([](HVView, void* self) { static_cast<CIncrSizeBtns*>(self)->Hit(true); },
                                 buttons.get());
  buttons->decrease_.SetIcon(decreaseIcon);
  buttons->increase_.SetIcon(increaseIcon);
  return buttons;
}

CIncrSizeBtns::~CIncrSizeBtns() {
  increase_.DestroyView();
  decrease_.DestroyView();
}

void CIncrSizeBtns::SetHelpTexts(const CHSText& increase, const CHSText& decrease) {
  increase_.SetHelpText(increase.getString(CHSText::kViewerLanguage).c_str());
  decrease_.SetHelpText(decrease.getString(CHSText::kViewerLanguage).c_str());
}

void CIncrSizeBtns::Enable(bool enable) {
  increase_.Enable(enable);
  decrease_.Enable(enable);
}

bool CIncrSizeBtns::CanSetSize(double size) const { return std::ranges::binary_search(sizes_, size); }

bool CIncrSizeBtns::SetSize(double size) {
  if (!CanSetSize(size)) return false;
  current_ = size_t(std::ranges::lower_bound(sizes_, size) - sizes_.begin());
  increase_.Enable(size != sizes_.back());
  decrease_.Enable(size != sizes_.front());
  return true;
}

void CIncrSizeBtns::Hit(bool increase) {
  if (!execute_) return;
  // Both ends are clamped, and the unsigned index cannot wrap below zero: from 3 a decrease goes
  // to 2, from 0 it stays at 0. The size is set before the call, so the procedure already sees it
  // in GetSize().
  SetSize(sizes_[increase ? std::min(current_ + 1, sizes_.size() - 1) : std::max<size_t>(current_, 1) - 1]);
  execute_(GetSize());
}

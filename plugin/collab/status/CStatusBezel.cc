/*
 * Shows one notification panel at a time over a document's window, with an icon, a text, a close
 * icon and, for errors, a button to change the connection. A call to showAlert replaces the former
 * panel; plain ones then fade by an idle procedure, while offers and errors stay until they are
 * hidden. Clicks and the end of a fade go to the handler, which may put up the next alert from
 * there.
 */
#include "plugin/collab/status/CStatusBezel.h"

#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/framework/views/StaticViews.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/shared-review.h"

namespace {

constexpr PDColorValue kGrey{kColorRGB, {0x1818, 0x1818, 0x1818, 0}}, kRed{kColorRGB, {0x9E9E, 0x0A0A, 0x0B0B, 0}},
    kWhite{kColorRGB, {0x10000, 0x10000, 0x10000, 0}};
constexpr int32_t kStepPeriod = 5, kWaitingSteps = 50, kFadingSteps = 8;

CStatusBezel& of(void* bezel) { return *static_cast<CStatusBezel*>(bezel); }

}  // namespace

CStatusBezel::~CStatusBezel() {
  guarded([this] { hide(); });
}

void CStatusBezel::showAlert(HVDoc document, Mode mode, const CHSText& text, HVIconBundle icon) {
  // Also stops the timers of the former alert, which would otherwise count down or close the new
  // one.
  hide();
  const HVWindow window = HavrView::windowOf(document);
  if (window) notifyView_.SetHVBaseView(HVNotifyView::create(window, mode == Mode::kError ? &kRed : &kGrey, 0));
  // Without a window or a panel nothing is shown, and the mode stays as it was.
  if (!notifyView_.view()) return;
  // Set before buildViews, which reads it to decide on the button and the alignment.
  mode_ = mode;
  buildViews(text, icon);
  notifyView_.Show(true);
  // 50 + 8 = 58 steps of 5 ticks make 290 ticks, the last 40 of them for fading.
  stepsLeft_ = kWaitingSteps + kFadingSteps;
  if (mode == Mode::kPlain) HavrView::registerIdle(&FadeOut, this, kStepPeriod);
}

// Icon and text have no procedures: their clicks go to the panel.
void CStatusBezel::buildViews(const CHSText& text, HVIconBundle icon) {
  const CHVTableContainerView outer(HVTableContainerView::create(notifyView_.view(), 0, 0));
  outer.SetNumColumns(4u);
  outer.SetExpandAndPadHorizontally(true);
  outer.SetRightOffset(10);
  HVStaticIconView::setIcon(HVStaticIconView::create(outer.view(), 0), icon);
  outer.SetRightOffset(0);

  const CHVTableContainerView inner(HVTableContainerView::create(outer.view(), 0, 0));
  inner.SetGutters(0, 10);
  const CHVStaticTextView message(HVStaticTextView::create(inner.view(), 0));
  message.SetFontFlags(kFontHeading);
  message.SetTextColor(&kWhite);
  message.SetText(text.get());
  if (mode_ == Mode::kError) {
    const CHVPropertyButtonView button(HVPropertyButtonView::create(inner.view(), 0));
    button.SetTextAttributes(miGetZString(IDS_SHARED_REVIEW_OFFLINE_WORK_BEZEL).c_str(), true, 1);
    button.SetExecProc(&DoChangeConnectedStateButton, this);
  }

  HVGapView::setMinWidth(HVGapView::create(outer.view(), 0), 20);
  if (mode_ != Mode::kPlain) outer.SetVAlign(kAlignStart);
  const HVView close = HVStaticIconView::create(outer.view(), 0);
  HVStaticIconView::setIcon(close, miGetIconBundle6FromName("A_ProgressStop_15x15_N.png"));
  HVStaticIconView::setClickProc(close, &CancelClick);
  HVStaticIconView::setClickData(close, this);

  notifyView_.SetContainerView(outer.view());
  notifyView_.SetClickProc(&NotifyViewClick, this);
}

void CStatusBezel::hide() {
  notifyView_.DestroyView();
  HavrView::unregisterIdle(&FadeOut, this);
  // A hide still waiting from an earlier click must not close an alert shown since.
  HavrView::unregisterIdle(&HideLaterIdleProc, this);
}

void CStatusBezel::FadeOut(void* data) {
  CStatusBezel& bezel = of(data);
  if (--bezel.stepsLeft_ == 0) {
    bezel.hide();
    // Comes last, after hiding, so that the handler is free to show another alert.
    return bezel.handler_.didFade();
  }
  // Alpha goes from 7/8 down to 1/8; the step that reaches 0 hides the panel instead.
  if (bezel.stepsLeft_ < kFadingSteps) bezel.notifyView_.SetAlpha(float(bezel.stepsLeft_) / kFadingSteps);
}

// --- Clicks ----------------------------------------------------------------------------------------

void CStatusBezel::hideLater() { HavrViewUserInterface::callDeferred(&HideLaterIdleProc, this); }
void CStatusBezel::HideLaterIdleProc(void* bezel) { of(bezel).hide(); }

bool CStatusBezel::NotifyViewClick(HVView, int32_t, uint32_t, void* bezel) {
  // A handler that used the click may have put up a new alert, so the panel is closed only when it
  // did not.
  if (!of(bezel).handler_.didClick()) of(bezel).hideLater();
  return true;
}

// Closing is deferred so that the icon is not destroyed inside its own click procedure.
void CStatusBezel::CancelClick(HVView, void* bezel) { of(bezel).hideLater(); }

void CStatusBezel::DoChangeConnectedStateButton(HVView, void* bezel) {
  of(bezel).handler_.didChangeConnectedState();
  of(bezel).hideLater();
}

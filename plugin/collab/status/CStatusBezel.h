// The small panel over the pages that announces what a check or a publish has come to.
#pragma once

#include "plugin/core/text/CHSText.h"
#include "plugin/ui/framework/views/CHVNotifyView.h"

class CStatusBezel {
 public:
  enum class Mode {
    kPlain,  // fades by itself
    kOffer,  // stays until it is clicked or closed
    kError,  // likewise; red, and with a button to work offline
  };

  class Handler {
   public:
    virtual bool didClick() = 0;  // true when it has shown another message for that
    virtual void didChangeConnectedState() = 0;
    virtual void didFade() = 0;

   protected:
    ~Handler() = default;
  };

  explicit CStatusBezel(Handler& handler) : handler_(handler) {}
  ~CStatusBezel();
  CStatusBezel(const CStatusBezel&) = delete;
  CStatusBezel& operator=(const CStatusBezel&) = delete;

  // The message takes the place of the one that shows. Nothing happens for a document without a window.
  void showAlert(HVDoc document, Mode mode, const CHSText& text, HVIconBundle icon);
  void hide();
  bool shows(Mode mode) const { return notifyView_.view() && mode_ == mode; }

 private:
  void buildViews(const CHSText& text, HVIconBundle icon);
  void hideLater();

  static void FadeOut(void* bezel);
  static void HideLaterIdleProc(void* bezel);
  static bool NotifyViewClick(HVView, int32_t clicks, uint32_t, void* bezel);
  static void CancelClick(HVView, void* bezel);
  static void DoChangeConnectedStateButton(HVView, void* bezel);

  Handler& handler_;
  CHVNotifyView notifyView_;
  Mode mode_ = Mode::kPlain;
  int32_t stepsLeft_ = 0;  // of waiting and fading
};

// A window whose content is a tree of views, modal or not. It owns the window, and turns the accepting view, the
// cancelling view and the window's close button into an ending code. Subclasses supply the content.
#pragma once

#include <cstdint>

#include "host/api/views/ViewWindows.h"

class CHVDialogView {
 public:
  // Ending codes, and at the same time the identifiers of the views that give them.
  static constexpr uint32_t kAccepted = 1, kCancelled = 2;

  explicit CHVDialogView(HVWindow window) : window_(window) {}  // null: it comes later, with SetHVWindow
  virtual ~CHVDialogView();
  CHVDialogView(const CHVDialogView&) = delete;
  CHVDialogView& operator=(const CHVDialogView&) = delete;

  // Answers the code of EndModal; kCancelled when the run ended without one.
  virtual uint32_t Modal();
  virtual void Modeless();
  void EndModal(uint32_t code);
  virtual void EndModeless() { EndModal(kCancelled); }

  virtual HVView GetViewByID(uint32_t id) const;
  void SetHVWindow(HVWindow window);  // destroys the former one
  void SetMainHVView(HVView view) { HavrView::setWindowMainView(window_, view); }
  HVWindow GetHVWindow() const { return window_; }

 protected:
  virtual void InitializeView() = 0;  // before each showing
  virtual void ShutdownView() = 0;
  // Hears the events of all views but the accepting, the cancelling and the help view.
  virtual void NotifyOfEvent(int32_t /*kind*/, HVView) {}
  virtual bool ValidateAndSave();
  virtual bool Validate() { return true; }
  virtual void Save() {}

 private:
  static void HVViewEventCallback(int32_t kind, HVView view, void* dialog);
  static void HVWindowEventCallback(int32_t kind, HVWindow window, void* dialog);
  void WindowWillBeDestroyed();
  void MaybeCleanUpRegistrations();
  void MaybeCleanUpHVWindow();

  HVWindow window_;
  uint32_t result_ = 0;
  bool registered_ = false;
};

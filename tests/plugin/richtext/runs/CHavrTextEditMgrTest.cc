/*
 * Plays the host's side of a text edit and checks that Escape closes the edit and destroys its
 * manager. Replaced host functions record the callbacks that createContext() hands over, and the
 * test then calls these as the host would. A lone Escape runs from keyDown through sendKeyDown and
 * finalizeEditSession to Edit, which deletes itself while keyDown is still running. The
 * replacements have to be in place before createContext(), or control has no callbacks.
 */
#include <gtest/gtest.h>

#include <memory>

#include "host/api/HavrView.h"
#include "plugin/richtext/runs/CHavrTextEditMgr.h"
#include "tests/plugin/richtext/Replace.h"

namespace {

// Stands for the host's edit control and for its page view, which ends the edit at Escape.
struct Control {
  const HavrTextEditCallbacks* callbacks = nullptr;
  void* client = nullptr;
  int ended = 0;
  int32_t key = 0;
} control;

class Edit : public CHavrTextEditMgr {
 public:
  Edit(std::unique_ptr<Edit>& owner, bool& wasDropped)
      : CHavrTextEditMgr({}, {}, {}), owner_(owner), wasDropped_(wasDropped) {}

 private:
  void FinalizeEditSession() override {
    // Read before the reset, which destroys this object; after it no member may be touched.
    wasDropped_ = endedByEscape();
    owner_.reset();
  }
  bool ControlRectDidChange(const HSFixedRect&, HSFixedRect&) override { return false; }
  MoxObj GenerateBackground() override { return {}; }

  std::unique_ptr<Edit>& owner_;
  bool& wasDropped_;
};

ATSEditSession open(PDAnnot, HVPageView, const ATSInteractiveParamsRec*, const HavrTextEditCallbacks* callbacks,
                    void* client) {
  // The members left out here go back to their defaults, so ended and key start from 0 with each
  // session.
  control = {callbacks, client};
  return reinterpret_cast<ATSEditSession>(&control);
}
void end(ATSEditSession) { ++control.ended; }
void typed(HVPageView, int32_t key, int32_t, int32_t) {
  control.key = key;
  control.callbacks->finalizeEditSession(control.client);
}

}  // namespace

TEST(CHavrTextEditMgr, EscapeEndsTheEditAndItsObject) {
  const Replace<HavrTextServices::openEditSession, &open> opening(*gHavrTextServicesHFT);
  const Replace<HavrTextServices::endEditSession, &end> ending(*gHavrTextServicesHFT);
  const Replace<HavrView::sendKeyDown, &typed> typing(*gHavrViewHFT);
  bool wasDropped = false;
  std::unique_ptr<Edit> edit;
  // The manager gets a reference to the very variable that will own it, so its reset() empties the
  // test's pointer.
  edit = std::make_unique<Edit>(edit, wasDropped);
  edit->createContext();

  const uint16_t keys[] = {0x1B, 'a'};
  // Escape counts only when it is the sole key: together with 'a' it returns false and, as key
  // shows below, sends nothing to the page view.
  EXPECT_FALSE(control.callbacks->keyDown(keys, 2, 0, control.client));
  EXPECT_FALSE(control.callbacks->keyDown(keys + 1, 1, 0, control.client));
  HavrTextEditChangeRec change;
  EXPECT_TRUE(control.callbacks->validateChange(&change, control.client));
  EXPECT_EQ(control.key, 0);

  EXPECT_TRUE(control.callbacks->keyDown(keys, 1, 0, control.client));
  EXPECT_EQ(control.key, 0x1B);
  EXPECT_TRUE(wasDropped);
  EXPECT_FALSE(edit);
  // The session is ended once, although the manager was destroyed in the middle of its own
  // callback.
  EXPECT_EQ(control.ended, 1);
}

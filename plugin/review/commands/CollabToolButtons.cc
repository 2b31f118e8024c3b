/*
 * Creates the toolbar buttons for reviews and owns them from CollabToolButtonsInit to
 * CollabToolButtonsTerm. The plain ones are one class driven by constant descriptions, which
 * supply texts, icons, the test for being offered and the action. The button for sending and
 * receiving extends that class with a menu and a changing icon: AnimateSyncButtonIcon starts or
 * stops an idle callback that steps through the frames, and while it is stopped the icon follows
 * whether there is something to send.
 */
#include "plugin/review/commands/CollabToolButtons.h"

#include <memory>
#include <vector>

#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "plugin/review/copies/ReviewCopies.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/review-commands.h"

namespace {

constinit const CLazyAtom EBRMergeOntoMaster_K{"EBRMergeOntoMaster"};
constinit const CLazyAtom GoBackOnline_K{"GoBackOnline"};
constinit const CLazyAtom SendComments_K{"SendComments"};
constinit const CLazyAtom SynchronizeComments_K{"SynchronizeComments"};
constinit const CLazyAtom WorkOffline_K{"WorkOffline"};

// Buttons keep a reference to their description, so instances must outlive them; those below have
// static storage. isOffered decides both enabling and visibility, so a plain button vanishes
// instead of turning grey.
struct ButtonKind {
  const CLazyAtom& type;
  StrIDS help, label;
  const char *icon, *smallIcon;
  int16_t priority;
  bool (*isOffered)();
  void (*execute)();
};

class CHVCollabToolButton : public CHVToolButton {
 public:
  CHVCollabToolButton(const ButtonKind& kind, const char* toolbar) : kind_(kind) {
    init(nullptr, false, CHVAnnotToolButton::getToolBarWithName(toolbar), true);
  }

  HSAtom getType() const override { return kind_.type; }
  StrIDS getHelpID() override { return kind_.help; }
  StrIDS getShowLabelID() override { return kind_.label; }
  int16_t getLabelTextPriority() override { return kind_.priority; }
  const char* getIconName() override { return kind_.icon; }
  const char* getSmallIconName() const override { return kind_.smallIcon; }
  void execute() override { kind_.execute(); }
  bool computeEnabled() override { return kind_.isOffered(); }
  bool computeVisible() override { return kind_.isOffered(); }

 private:
  const ButtonKind& kind_;
};

void sendAndReceive() {
  // A true result ends the turning of the icon; otherwise it goes on as it was.
  if (ExchangeComments(true, true)) AnimateSyncButtonIcon(false);
}

constexpr ButtonKind kSendComments{SendComments_K,
                                   IDS_SEND_COMMENTS,
                                   IDS_SEND_COMMENTS_LABEL,
                                   "A_EmailReview_Lg_N.png",
                                   "A_EmailReview_Sm_N.png",
                                   1100,  // before "Show": the message bar names this button
                                   [] { return EmailSendCommentsEnabled(HavrView::activeDocument()); },
                                   &EmailSendCommentsExecute};
// The menu procedures take a data pointer; these lambdas pass null to fit the argument-free
// function types of ButtonKind.
constexpr ButtonKind kMergeOntoMaster{EBRMergeOntoMaster_K,
                                      IDS_EMAIL_MERGE_COMMENTS_TOOLBUTTON_HELP,
                                      IDS_EMAIL_MERGE_COMMENTS_TOOLBUTTON_LABEL,
                                      nullptr,
                                      nullptr,
                                      1000,
                                      [] { return DoMergeCommentsVisibleProc(nullptr); },
                                      [] { DoMergeCommentsOntoMasterDoc(nullptr); }};
constexpr ButtonKind kGoBackOnline{GoBackOnline_K,
                                   IDS_GO_BACK_ONLINE_HELP,
                                   IDS_GO_BACK_ONLINE_LABEL,
                                   "C_OnlineComments_Lg_N.png",
                                   "A_BrowserBasedReview_Sm_N.png",
                                   800,
                                   [] { return GoBackOnlineVisibleProc(nullptr); },
                                   [] { GoBackOnlineExecute(nullptr); }};
constexpr ButtonKind kWorkOffline{WorkOffline_K,
                                  IDS_WORK_OFFLINE_BUTTON_HELP,
                                  IDS_WORK_OFFLINE_BUTTON_LABEL,
                                  "C_SaveComments_Lg_N.png",
                                  nullptr,
                                  750,
                                  &IsCollabCommandEnabled,
                                  [] { CollabSaveAndWorkOffline(HavrView::activeDocument()); }};
constexpr ButtonKind kSynchronize{
    SynchronizeComments_K,   IDS_SYNC_COMMENTS_HELP, IDS_SYNC_COMMENTS_LABEL, "A_SendReceive_Lg_N.png", nullptr, 900,
    &IsCollabCommandEnabled, &sendAndReceive};

// The button "Send and Receive Comments". Its icon turns while a script asks for attention, and may glow while there is
// something to send.
class CHVSynchronizeCommentsToolButton : public CHVCollabToolButton {
 public:
  explicit CHVSynchronizeCommentsToolButton(HVMenu menu) : CHVCollabToolButton(kSynchronize, "Commenting") {
    HavrView::setButtonMenu(getHVToolButton(), menu);
  }
  // turn receives a bare pointer to this button, so it must not be called after the button is
  // gone.
  ~CHVSynchronizeCommentsToolButton() override { HavrView::unregisterIdle(&turn, this); }

  void animate(bool on) {
    constexpr int32_t kTicksPerFrame = 8;
    // exchange stores the new state and yields the old one. A repeated call with the same value
    // returns here, so the callback is not registered twice.
    if (std::exchange(isTurning_, on) == on) return;
    on ? HavrView::registerIdle(&turn, this, kTicksPerFrame) : HavrView::unregisterIdle(&turn, this);
    // Does nothing while turning, as isTurning_ is already set; after a stop it puts the resting
    // icon back.
    updateIcon();
  }

 private:
  // Frame 0 shows the icon numbered 2, frame 6 number 8, frame 7 number 1, and frame 8 is number 2
  // again. frame_ is not reset, so a later animation goes on where the last one stopped.
  static constexpr const char* sm_iconNames[] = {
      "C_SendReceive2_Lg_N.png", "C_SendReceive3_Lg_N.png", "C_SendReceive4_Lg_N.png", "C_SendReceive5_Lg_N.png",
      "C_SendReceive6_Lg_N.png", "C_SendReceive7_Lg_N.png", "C_SendReceive8_Lg_N.png", "C_SendReceive1_Lg_N.png"};

  static void turn(void* button) {
    auto& self = *static_cast<CHVSynchronizeCommentsToolButton*>(button);
    // While the command is disabled the frame stands still, but the callback stays registered.
    if (IsCollabCommandEnabled()) self.show(sm_iconNames[self.frame_++ % std::size(sm_iconNames)]);
  }

  bool computeVisible() override {
    // The visibility query doubles as the occasion to refresh the resting icon, since nothing else
    // here reacts to changes in the document.
    updateIcon();
    return IsCollabCommandEnabled();
  }

  void updateIcon() {
    if (isTurning_) return;
    const bool glows = IsCollabCommandEnabled() && gCHVCollabMgr->isDirty(HavrView::activeDocument()) &&
                       HavrView::booleanPreference("HVPrivate", "SendRecvGlows", false);
    show(glows ? "C_SendReceiveGo_Lg_N.png" : kSynchronize.icon);
  }

  // Changes the button only when the name differs from the one last shown. shown_ is a view, so
  // callers must pass names with static storage, as the literals here have.
  void show(std::string_view name) {
    if (std::exchange(shown_, name) != name)
      HavrView::setButtonIcon(getHVToolButton(), miGetIconBundle6FromName(std::string(name)));
  }

  std::string_view shown_ = kSynchronize.icon;
  std::size_t frame_ = 0;
  bool isTurning_ = false;
};

std::vector<std::unique_ptr<CHVCollabToolButton>> gButtons;
std::unique_ptr<CHVSynchronizeCommentsToolButton> gSynchronizeButton;

}  // namespace

void CollabToolButtonsInit(HVMenu syncMenu) {
  for (const ButtonKind* kind : {&kSendComments, &kMergeOntoMaster})
    gButtons.push_back(std::make_unique<CHVCollabToolButton>(*kind, "EBRMDCE"));
  // The send button is made a second time from the same description, since it stands on both
  // toolbars.
  for (const ButtonKind* kind : {&kSendComments, &kGoBackOnline, &kWorkOffline})
    gButtons.push_back(std::make_unique<CHVCollabToolButton>(*kind, "Commenting"));
  gSynchronizeButton = std::make_unique<CHVSynchronizeCommentsToolButton>(syncMenu);
}

void CollabToolButtonsTerm() {
  // Its destructor unregisters the idle callback; afterwards AnimateSyncButtonIcon finds null and
  // does nothing.
  gSynchronizeButton.reset();
  gButtons.clear();
}

void AnimateSyncButtonIcon(bool on) {
  if (gSynchronizeButton) gSynchronizeButton->animate(on);
}

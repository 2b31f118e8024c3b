/*
 * Puts one button on the default toolbar whose menu is filled by a CHVFilterMenu. The button owns
 * that object, so the two live and end together, between the Init and Term calls at the end.
 */
#include "plugin/ui/menus/CHVShowMenuToolButton.h"

#include <memory>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/tools/CHVAnnotToolButton.h"
#include "plugin/ui/filter/CHVFilterMenu.h"
#include "resources/strings/review-commands.h"

namespace {

class CHVShowMenuToolButton : public CHVToolButton {
 public:
  CHVShowMenuToolButton() {
    // Comes first, as the steps below work on the button that getHVToolButton returns.
    init(nullptr, false, CHVAnnotToolButton::getDefaultToolBar(), true);
    const HVMenuReference menu(HavrView::newMenu("CommentShowMenu", "Marqel:CommentShowMenu", gExtensionID));
    filterMenu_.AddToMenu(menu.get(), {.commentsList = true, .toolbar = true});
    // No procedure for a press: the button offers its menu only.
    HavrView::setButtonExecute(getHVToolButton(), nullptr, nullptr);
    HavrView::setButtonMenu(getHVToolButton(), menu.get());
  }

  HSAtom getType() const override { return Filter_K; }
  StrIDS getHelpID() override { return IDS_SHOW_MENU_BUTTON_HELP; }
  StrIDS getShowLabelID() override { return IDS_SHOW_MENU_BUTTON_LABEL; }
  int16_t getLabelTextPriority() override { return 1000; }
  const char* getIconName() override { return "A_ShowComments_Lg_N.png"; }
  const char* getSmallIconName() const override { return "A_ShowComments_Sm_N.png"; }

 private:
  CHVFilterMenu filterMenu_;
};

// The only owner. A second Init would build the new button before the old one is destroyed.
std::unique_ptr<CHVShowMenuToolButton> gButton;

}  // namespace

void CHVShowMenuToolButtonInit() { gButton = std::make_unique<CHVShowMenuToolButton>(); }
void CHVShowMenuToolButtonTerm() { gButton.reset(); }

#include "plugin/ui/menus/CHVTasksModule.h"

#include "host/api/Core.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/HowTo.h"
#include "plugin/appearance/viewer/IconBundles.h"
#include "plugin/core/CModule.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/menus/CHVAnnotMenu.h"

namespace {

class CHVTasksModule : public CModule {
  bool init() override {
    Notifications::interfaceIsReady.listen(gExtensionID, &DidInit, nullptr);
    return true;
  }
  bool term() override {
    Notifications::interfaceIsReady.stopListening(gExtensionID, &DidInit, nullptr);
    CHVAnnotMenu::clearCommentMenu();
    return true;
  }

  static void DidInit(void*) {
    RegisterPanel("CommentTask", "Review.html", IDS_TASK_HELPPANEL_TITLE, "A_ReviewAndComment_Lg_N.png");
    RegisterPanel("Review01.html", "Review01.html", IDS_TASK_ADD_COMMENTS);
    RegisterPanel("Review02.html", "Review02.html", IDS_TASK_EDIT_TEXT);
    // TODO(reviews): the task button "Review & Comment", the pages that show by themselves ("Hanko05.html",
    // "Review05.html"), and what happens after the start, when a review opens and when comments were imported.
    CHVAnnotMenu::initCommentMenu();
  }

  // The page with an icon is the one that the panel begins with.
  static void RegisterPanel(const char* page, const char* fileName, StrIDS title, const char* iconName = nullptr) {
    constexpr int32_t kOrder = 600;
    HavrViewUserInterface::registerHowToPage(Core::atomFromText(page), CHSText(miGetZString(title)).get(), fileName,
                                             iconName ? miGetIconBundle6FromName(iconName) : nullptr,
                                             iconName != nullptr, nullptr, kOrder);
  }
};

CHVTasksModule* gModule = nullptr;

}  // namespace

void CHVTasksInit() { gModule = new CHVTasksModule; }
void CHVTasksTerm() { delete std::exchange(gModule, nullptr); }

#include "host/api/CurrentDocument.h"
#include "host/api/viewer/HowTo.h"
#include "host/api/viewer/Organizer.h"
#include "host/commands/Tasks.h"
#include "host/script/ScriptRunner.h"
#include "host/view/menus/Toolbars.h"
#include "plugin/appearance/viewer/HFHVMenu.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/review/tasks/CHVUITask.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/WindowDriver.h"

namespace {

using Texts = std::vector<std::string>;
using CHVUITaskTest = WithPlugin;

TEST_F(CHVUITaskTest, answersWhatIsAskedAndNothingOnceItIsGone) {
  struct Task : CHVUITask {
    using CHVUITask::CHVUITask;
    StrIDS GetButtonLabelID() override { return IDS_YES; }
    void Work() override { delete this; }
  };
  const HSAtom name = Core::atomFromText("OneTask");
  const auto answers = [&](const char* key) {
    const HSCabinetOwner properties(HSExtra::newCabinet());
    if (key) HSExtra::putNull(properties.get(), key);
    HavrView::commandHandler(name)->getProperties(HavrView::globalCommand(name), properties.get());
    return HSCabKeys(properties.get());
  };
  new Task(name);
  EXPECT_FALSE(guarded([&] { Task second(name); }));
  EXPECT_EQ(Core::errorCode(), 0x40000008);
  EXPECT_EQ(answers(nullptr), (Texts{"IsTask", "Task:HowToPanel", "Task:DoesWork", "ToolButton:Visible",
                                     "ToolButton:Label", "ToolButton:LabelPriority"}));
  EXPECT_EQ(answers("ToolButton:Label"), (Texts{"ToolButton:Label", "IsTask", "Task:HowToPanel", "Task:DoesWork"}));

  for (int i = 0; i < 2; i++) EXPECT_EQ(HavrView::executeCommand(HavrView::globalCommand(name)), kCommandDone);
  EXPECT_TRUE(answers(nullptr).empty());
}

// --- The test plays the organizer ------------------------------------------------------------------------------

using OrganizerTest = WithPlugin;
std::vector<HVOrganizerItem> gSelection;  // each points to a PDDoc
std::vector<PDDoc> gReviewed;

void playOrganizer() {
  namespace Host = HavrViewUserInterface;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<Host::organizerSelection, [](HVOrganizerHandles*, HVOrganizerItem** items, int32_t* count) {
    *items = gSelection.data();
    *count = int32_t(gSelection.size());
  }>();
  table.provide<Host::releaseOrganizerSelection, [](HVOrganizerHandles, HVOrganizerItem*) {}>();
  table.provide<Host::organizerItemIsDocument, [](HVOrganizerItem) { return true; }>();
  table.provide<Host::organizerItemIsExcluded, [](HVOrganizerItem) { return false; }>();
  table.provide<Host::organizerItemDocument, [](HVOrganizerItem item) { return *reinterpret_cast<PDDoc*>(item); }>();
}

// Makes its menu anew each time.
struct Offer : CRSSFeedUI {
  explicit Offer(const char* name) : CRSSFeedUI(name), name(name) {}
  HVMenu getInitiateMenu() override {
    const HVMenu menu = HavrView::newMenu("", "", nullptr);
    HFHVMenuAddMenuItemSuper(menu, 0,
                             {.name = name, .execute = [](void*) { gReviewed.push_back(QSHFT::currentDocument()); }});
    return menu;
  }
  const char* name;
};

TEST_F(OrganizerTest, startsAReviewOfTheOneSelectedDocument) {
  playOrganizer();
  const ShownComments first({{}}), inFront({{}});
  PDDoc documents[] = {first, inFront};
  CRSSFeedUIManager::sm_instance->addFeedUI("urn://test", std::make_shared<Offer>("ours"));
  CRSSFeedUIManager::sm_instance->addFeedUI("https://stranger/", std::make_shared<Offer>("theirs"));
  const HVToolbar toolbar = viewer::newToolbar("Organizer", "");
  viewer::populateOrganizerToolbar(toolbar);
  const HVToolButton button = toolbar->buttons.at(0);
  const HVMenuReference context(HavrView::newMenu("", "", nullptr));
  viewer::populateOrganizerMenu(context.get());
  viewer::prepareMenu(button->menu.get());  // a newer menu leaves the older one working

  for (const HVMenu menu : {context.get(), button->menu.get()}) {
    EXPECT_FALSE(viewer::findMenuItem(menu, Core::atomFromText("theirs")));
    const HVMenuItem item = viewer::findMenuItem(menu, Core::atomFromText("ours"));
    ASSERT_TRUE(item);
    gSelection = {HVOrganizerItem(&documents[0]), HVOrganizerItem(&documents[1])};
    EXPECT_FALSE(button->enabled.holds(true) || viewer::isEnabled(*item));
    gSelection.pop_back();
    EXPECT_TRUE(button->enabled.holds(true));
    viewer::chooseMenuItem(item);
  }
  EXPECT_EQ(gReviewed, std::vector(2, documents[0]));
  EXPECT_EQ(QSHFT::currentDocument(), documents[1]);
  HavrView::destroyButton(button);
}

// --- In the window ---------------------------------------------------------------------------------------------

using TaskButtonTest = WindowDriver;

TEST_F(TaskButtonTest, itsMenuIsMadeAnewAndWorks) {
  open({{}});
  click("Review & Comment");
  const Texts items = menuItems();
  takePicture("task-menu");
  choose({"Show Comments List"});
  click("Review & Comment");
  EXPECT_EQ(menuItems().size(), items.size());
  EXPECT_TRUE(shows("Hide Comments List"));
  choose({"Getting Started with Review & Comment"});
  EXPECT_TRUE(waitFor([&] { return HavrViewUserInterface::howToPanelIsShown(document); }));
}

TEST_F(TaskButtonTest, aReceivedEmailReviewOpensWithItsHelpAndTellsOfImports) {
  for (const auto& [initiator, isReceived] : {std::pair("{}", false), {"'ann@example.org'", true}}) {
    openBytes(ShownComments::textOf({{}}).file(1, isReceived ? "/ID [<01> <02>]" : "/ID [<03> <04>]"));
    path = std::string(getenv("HOME")) + (isReceived ? "/received.pdf" : "/sent.pdf");
    viewer::answerNextFileDialog({path});
    ASSERT_TRUE(viewer::saveShownAs(document));
    const std::string script = std::string("Collab.registerReview({doc: this, initiator: ") + initiator + "})";
    ASSERT_EQ(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model, script, "").text, "true");
    reopen();
    EXPECT_EQ(HavrViewUserInterface::howToPanelIsShown(document), isReceived);
  }
  takePicture("email-review-help");

  viewer::takeAlertLog();
  viewer::answerNextAlert(1, true);
  const ShownComments other({{"/Subtype /Square /Rect [1 1 9 9] /NM (a)"}});
  for (int i = 0; i < 2; i++) EXPECT_GE(CollabImportNotes(model, other), 0);
  EXPECT_EQ(viewer::takeAlertLog(), Texts{"Any comments that were in the file have been successfully placed on " +
                                          path.substr(path.rfind('/') + 1) + "."});
}

}  // namespace

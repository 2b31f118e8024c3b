#include <filesystem>

#include "host/api/CurrentDocument.h"
#include "host/api/viewer/HowTo.h"
#include "host/script/ScriptRunner.h"
#include "host/view/menus/Toolbars.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/review/tasks/CHVUITask.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/buttons.h"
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

// --- In the window ---------------------------------------------------------------------------------------------

// Makes its menu anew each time.
struct Offer : CRSSFeedUI {
  explicit Offer(const char* name) : CRSSFeedUI(name), name(name) {}
  HVMenu getInitiateMenu() override {
    const HVMenu menu = HavrView::newMenu("", "", nullptr);
    HFHVMenuAddMenuItemSuper(menu, 0,
                             {.name = name, .execute = [](void*) { reviewed.push_back(QSHFT::currentDocument()); }});
    return menu;
  }
  const char* name;
  static inline std::vector<PDDoc> reviewed;
};

using OrganizerTest = WindowDriver;

TEST_F(OrganizerTest, startsAReviewOfTheOneSelectedDocument) {
  CRSSFeedUIManager::sm_instance->addFeedUI("urn://test", std::make_shared<Offer>("ours"));
  CRSSFeedUIManager::sm_instance->addFeedUI("https://stranger/", std::make_shared<Offer>("theirs"));
  open({{}});
  const PDDoc first = model;
  const std::string firstName = std::filesystem::path(path).filename();
  open({{}});
  const std::string secondName = std::filesystem::path(path).filename();
  choose({"File", "Organizer..."});
  GtkWidget* const organizer = window("Organizer");

  click(at(firstName, organizer));
  takePicture("organizer");
  click(at("Send for Review", organizer));
  EXPECT_FALSE(shows("theirs"));
  choose({"ours"});
  rightClick(at(firstName, organizer));
  choose({"Send for Review", "ours"});
  EXPECT_EQ(Offer::reviewed, std::vector(2, first));
  EXPECT_EQ(QSHFT::currentDocument(), model);

  click(at(secondName, organizer), "ctrl");
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Send for Review", organizer)));
  HavrView::closeDocument(HavrView::documentShowing(first), true);
  ASSERT_TRUE(waitFor([&] { return !shows(firstName, organizer); }));
  closeFromFrame(organizer);
}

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

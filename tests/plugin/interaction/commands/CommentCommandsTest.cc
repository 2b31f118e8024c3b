/*
 * Drives the commands for comments through a window: a test opens a small document, clicks, types
 * and picks menu items, then looks at the selection, the live comments or the entries of the saved
 * file. Comments are found by their /NM entry, and selection() joins the names of those selected,
 * so a whole group reads "abc". In /IRT, A1 and A2 stand for the first and second annotation of
 * the page. Snapshots before and after show that undo restores the document, or that a refused
 * command has left it alone. Undo counts matter, since later steps build on the history.
 */
#include "host/view/page/ShownDocuments.h"
#include "plugin/interaction/drivers/ForwardedInput.h"
#include "plugin/viewer/HFHVMenu.h"
#include "tests/plugin/interaction/handlers/CommentsInWindow.h"
#include "tests/support/QueuedAnswers.h"

class CommentCommandsTest : public CommentsInWindow {
 protected:
  // The menu that the pop-up note of that comment would have, at the middle of the page.
  void openMenuOfPopup(const std::string& name) {
    select(name);
    // The name is copied into the step, so it holds no reference to the caller's string. The menu
    // is released when the step ends, so popMenuUp has to be done with it by then.
    run([this, name] {
      const HVMenuReference menu(HavrView::newMenu("", "Test", nullptr));
      CPDAnnot& annot = *named(name);
      CHVAnnotAnnotHandler::fromSubtype(annot.getSubtype())->addContextMenuItemsForPopup(annot, view, menu.get());
      HavrView::popMenuUp(view, menu.get(), 200, 100);
    });
  }
  bool isEnabled(std::string_view item) { return gtk_widget_is_sensitive(widget(item)); }
};

TEST_F(CommentCommandsTest, theMenuHasItsOrder) {
  open({{square("a", 100, 600), "/Subtype /Text /NM (reply) /IRT A1"}});
  rightClick(at(130, 630));
  takePicture("menu");
  EXPECT_EQ(selection(), "a");
  EXPECT_EQ(menuItems(), (std::vector<std::string>{"Set Status", "Mark with Checkmark", "-", "Open Pop-Up Note",
                                                   "Reset Pop-Up Note Location", "-", "Delete", "-", "Reply", "-",
                                                   "Show Comments List", "-", "Group", "Ungroup", "-",
                                                   "Make Current Properties Default", "Properties..."}));
  // The first menu has to go before the next one opens, or its items could be mistaken for those
  // of the reply.
  press("Escape");
  openMenuOfPopup("reply");
  const std::vector<std::string> items = menuItems();
  ASSERT_EQ(items.size(), 16u);
  // Items 6 to 10 are where the menus differ: a reply can be deleted or answered itself, or its
  // original can, so there are two entries for each.
  EXPECT_EQ(std::vector(items.begin() + 6, items.begin() + 11),
            (std::vector<std::string>{"Delete Original Comment", "Delete this Reply", "-", "Reply to this Reply",
                                      "Reply to Original Comment"}));
  EXPECT_FALSE(isModified());
}

TEST_F(CommentCommandsTest, threeCommentsAreGroupedMovedAcceptedAndPastedElsewhere) {
  open({{square("a", 100, 600), square("b", 200, 600), square("c", 300, 600)}});
  const auto before = snapshot();
  for (const double x : {130, 230, 330}) click(at(x, 630), "shift");
  // The comment under this click becomes the head of the group, here b. The saved entries below
  // depend on it.
  rightClick(at(230, 630));
  choose({"Group"});
  press("Escape");
  EXPECT_EQ(selection(), "");
  // Nothing is selected at this point, so dragging a alone has to pick up the other two.
  drag(at(130, 630), at(130, 530));
  EXPECT_EQ(selection(), "abc");
  for (const char* name : {"a", "b", "c"}) EXPECT_NEAR(rectOf(name).center().v, 530, 2) << name;
  press("ctrl+z");
  for (const char* name : {"a", "b", "c"}) EXPECT_NEAR(rectOf(name).center().v, 630, 0.1) << name;

  // The click is on c, yet the status has to be attached to b, because a group is answered through
  // its head.
  rightClick(at(330, 630));
  choose({"Set Status", "Review", "Accepted"});
  for (QPDFObjectHandle one : saved(0, "/Square")) {
    const bool isMaster = one.getKey("/NM").getUTF8Value() == "b";
    EXPECT_EQ(one.getKey("/RT").isNameAndEquals("/Group"), !isMaster);
    EXPECT_EQ((isMaster ? one.getKey("/Subj") : one.getKey("/IRT").getKey("/NM")).getUTF8Value(),
              isMaster ? "Group" : "b");
  }
  std::vector<QPDFObjectHandle> states = saved(0, "/Text");
  ASSERT_EQ(states.size(), 1u);
  EXPECT_EQ(states[0].getKey("/State").getUTF8Value(), "Accepted");
  EXPECT_EQ(states[0].getKey("/StateModel").getUTF8Value(), "Review");
  EXPECT_EQ(states[0].getKey("/IRT").getKey("/NM").getUTF8Value(), "b");
  EXPECT_TRUE(states[0].getKey("/F").getIntValue() & kAnnotHidden);
  // Takes back just the status, so that the group is there to be dissolved. Ungrouping is undone
  // in turn further down.
  press("ctrl+z");
  rightClick(at(330, 630));
  choose({"Ungroup"});
  click(at(500, 630));
  click(at(130, 630));
  EXPECT_EQ(selection(), "a");
  press("ctrl+z");

  press("Escape");
  press("Tab");
  EXPECT_EQ(selection(), "abc");
  press("Right", 3);
  EXPECT_NEAR(rectOf("c").center().h, 333, 0.01);
  press("ctrl+c");
  // Four steps are left in the history: the grouping and three moves to the right. The drag, the
  // status and the ungrouping have been undone already.
  press("ctrl+z", 4);
  EXPECT_EQ(snapshot(), before);

  open({{}});
  press("ctrl+v");
  std::vector<QPDFObjectHandle> pasted = saved(0, "/Square");
  ASSERT_EQ(pasted.size(), 3u);
  EXPECT_EQ(viewer::selectedComments(document).size(), 3u);
  // c lay 200 to the right of a, at 300 against 100, and keeps that distance in the other
  // document.
  EXPECT_NEAR(pasted[2].getKey("/Rect").getArrayAsRectangle().llx - pasted[0].getKey("/Rect").getArrayAsRectangle().llx,
              200, 0.01);
  // Two of three point to another comment, so the group has survived the clipboard with one head.
  EXPECT_EQ(std::ranges::count_if(pasted, [](QPDFObjectHandle one) { return one.hasKey("/IRT"); }), 2);
  press("ctrl+z");
  EXPECT_TRUE(saved(0).empty());
  press("ctrl+shift+z");
  ASSERT_EQ(saved(0, "/Square").size(), 3u);
  // Redo must put the comments back exactly where the paste had put them, not work out a new
  // place.
  EXPECT_EQ(saved(0, "/Square")[2].getKey("/Rect").unparse(), pasted[2].getKey("/Rect").unparse());
}

TEST_F(CommentCommandsTest, groupsAreMadeAndDraggedOnTurnedPagesAtAnyZoom) {
  for (const auto& [page, zoom] : {std::pair{"page /Rotate 90", 4.0}, std::pair{"page /Rotate 270", 0.5}}) {
    open({{page, square("a", 200, 400), square("b", 270, 400)}});
    setZoom(zoom);
    for (const double x : {230, 300}) click(at(x, 430), "shift");
    rightClick(at(300, 430));
    choose({"Group"});
    press("Escape");
    mouseDown(at(300, 430));
    // The drag goes 10 to the right and 20 down in page coordinates, however the page is turned,
    // so the middle of a goes from (230, 430) to (240, 410). The tolerance of 3 leaves room for
    // whole pixels, of which one covers 2 units at zoom 0.5.
    dragTo(at(310, 410));
    mouseUp();
    EXPECT_TRUE(rectOf("a").center().isNear({240, 410}, 3)) << page;
    EXPECT_TRUE(rectOf("b").center().isNear({310, 410}, 3)) << page;
  }
}

TEST_F(CommentCommandsTest, aReplyIsTypedAndTakenBack) {
  open({{square("a", 100, 600, "/IC [1 0 0] /Subj (Box)")}});
  rightClick(at(130, 630));
  choose({"Reply"});
  type("Agreed");
  takePicture("reply");
  // A click on an empty spot ends the typing, so the text is in the file when it is saved.
  click(at(130, 300));
  std::vector<QPDFObjectHandle> replies = saved(0, "/Text");
  ASSERT_EQ(replies.size(), 1u);
  EXPECT_EQ(replies[0].getKey("/IRT").getKey("/NM").getUTF8Value(), "a");
  EXPECT_EQ(replies[0].getKey("/Subj").getUTF8Value(), "Re: Box");
  EXPECT_EQ(replies[0].getKey("/Contents").getUTF8Value(), "Agreed");
  EXPECT_EQ(replies[0].getKey("/F").getIntValue(), kAnnotPrint | kAnnotNoZoom | kAnnotNoRotate);
  // Making the reply and typing its text are separate steps, so it takes two to remove it and two
  // to bring it back.
  press("ctrl+z", 2);
  EXPECT_TRUE(saved(0, "/Text").empty());
  press("ctrl+shift+z", 2);
  ASSERT_EQ(saved(0, "/Text").size(), 1u);
  EXPECT_EQ(saved(0, "/Text")[0].getKey("/IRT").getKey("/NM").getUTF8Value(), "a");
}

TEST_F(CommentCommandsTest, repliesInTwoCopiesOfAFileHaveNamesOfTheirOwn) {
  std::set<std::string> names;
  for (int copy = 0; copy < 2; copy++) {
    open({{square("a", 100, 600)}});
    rightClick(at(130, 630));
    choose({"Reply"});
    type("Agreed");
    click(at(130, 300));
    for (QPDFObjectHandle reply : saved(0, "/Text")) names.insert(reply.getKey("/NM").getUTF8Value());
  }
  // Both copies get the same reply in the same way, so a name derived from the document or the
  // text would occur twice and leave a single entry here.
  EXPECT_EQ(names.size(), 2u);
}

TEST_F(CommentCommandsTest, whatIsLockedOrForbiddenStaysAsItIs) {
  for (const bool isForbidden : {false, true}) {
    SCOPED_TRACE(isForbidden ? "the file forbids commenting" : "the comment is locked");
    // Flags of 132 are 128 for locked and 4 for print. In the other round the comment is not
    // locked and the permissions alone must hold.
    open({{square("a", 100, 600, std::string("/IC [1 0 0] /Contents (readable)") + (isForbidden ? "" : " /F 132")),
           "/Subtype /Text /NM (reply) /IRT A1", square("free", 300, 600)}});
    click(at(330, 630));
    // Copied while that is still allowed, so that the later paste has something to insert and is
    // really refused.
    press("ctrl+c");
    if (isForbidden)
      PDModel::setPermissionFilter(model, [](PDDoc, int32_t object, int32_t operation) {
        return object == kPermAnnotations && operation <= kPermModify ? kPermDenied : kPermGranted;
      });
    const auto before = snapshot();
    drag(at(130, 630), at(130, 530));
    drag(at(rectOf("a").right, rectOf("a").bottom), at(200, 530));
    click(at(130, 630));
    for (const char* keys : {"shift+Right", "Left", "Delete", "BackSpace", "ctrl+x"}) press(keys);
    // The selection now mixes a protected comment with a free one. The snapshot covers both, so
    // neither the drag nor Delete may change even the free one.
    click(at(330, 630), "shift");
    drag(at(330, 630), at(330, 530));
    press("Delete");
    if (isForbidden) press("ctrl+v");

    mouseDown(at(500, 500));  // a driver's view passes the press on
    int32_t x = 0, y = 0;
    const HSFixedPoint middle = rectOf("a").center().toFixedPoint();
    HavrView::pointToDevice(view, &middle, &x, &y);
    // The click is passed on by hand while the button is down. It has to be accepted, as selecting
    // is allowed, but the drag that follows must not move the comment.
    run([&] { EXPECT_TRUE(CommentDoClick(kNoAtom, named("a")->getAnnot(), view, x, y, 0, 1)); });
    dragTo(at(400, 500));
    mouseUp();

    openMenuOfPopup("reply");
    EXPECT_FALSE(isEnabled("Delete Original Comment"));
    // The lock is on the original alone, so its reply may still be deleted unless the file forbids
    // it.
    EXPECT_EQ(isEnabled("Delete this Reply"), !isForbidden);
    EXPECT_EQ(shows("Set Status"), !isForbidden);
    // Calls the command past its disabled menu item, so it has to refuse by itself.
    CHVAnnotAnnotHandler::fromSubtype(Text_K)->deleteRootExecute();
    press("Escape");
    EXPECT_EQ(snapshot(), before);
    EXPECT_FALSE(isModified());

    // Reading stays possible in both cases: the tooltip and the pop-up note still have to appear.
    moveTo(at(130, 630));
    EXPECT_TRUE(waitFor([&] { return tooltipShows("readable"); }));
    doubleClick(at(130, 630));
    EXPECT_TRUE(HavrViewUserInterface::popupIsOpen(named("a")->getAnnot()));
  }
}

TEST_F(CommentCommandsTest, theOriginalIsDeletedFromAnyOfItsReplies) {
  open({{square("a", 100, 600), "/Subtype /Text /NM (r) /IRT A1", "/Subtype /Text /NM (rr) /IRT A2",
         square("b", 300, 600)}});
  const auto before = snapshot();
  // The chain is rr to r to a, so the command has to climb two levels. It deletes a and leaves rr
  // in place.
  openMenuOfPopup("rr");
  choose({"Delete Original Comment"});
  EXPECT_FALSE(named("a"));
  EXPECT_TRUE(named("rr"));
  press("ctrl+z");
  EXPECT_EQ(snapshot(), before);
}

TEST_F(CommentCommandsTest, groupingWarnsOfWhatItHidesUntilThatIsTurnedOff) {
  open({{square("a", 100, 600), square("b", 200, 600, "/IC [1 0 0] /Contents (text)")}});
  for (const bool warns : {true, false}) {
    click(at(500, 500));
    for (const double x : {130, 230}) click(at(x, 630), "shift");
    rightClick(at(130, 630));
    choose({"Group"});
    // The box is ticked in the first round. In the second nobody answers a warning, so the
    // grouping must go through at once.
    if (warns) {
      click("Do not show this message again");
      click("OK");
    }
    EXPECT_EQ(named("b")->getParam(refType_K).toHSAtom(), HSAtom(Group_K));
    press("ctrl+z");
    EXPECT_FALSE(named("b")->isInReplyTo());
  }
}

TEST_F(CommentCommandsTest, aCheckmarkIsExplainedSetAndRemoved) {
  open({{square("a", 100, 600)}});
  for (const char* item : {"Mark with Checkmark", "Remove Checkmark"}) {
    rightClick(at(130, 630));
    // The answer has to be queued before the item is chosen, because the alert comes up during the
    // command.
    viewer::answerNextAlert(1);
    choose({item});
    EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  }
  ASSERT_EQ(saved(0, "/Text").size(), 1u);
  // Removing the checkmark does not remove its reply: one is left, with the state Unmarked.
  EXPECT_EQ(saved(0, "/Text")[0].getKey("/State").getUTF8Value(), "Unmarked");
}

TEST_F(CommentCommandsTest, aSquigglyLineBecomesTheDefaultUnderline) {
  open(
      {{"/Subtype /Squiggly /NM (s) /C [0 0 1] /Rect [100 600 200 612] /QuadPoints [100 612 200 612 100 600 200 "
        "600]"}});
  // Works on a pushed set of defaults, which is popped at the end so that later tests do not draw
  // squiggly lines.
  gCPDAnnotFactory->pushDefaults();
  rightClick(at(150, 605));
  choose({"Make Current Properties Default"});
  // One command writes to two places: the line style to the defaults under Marqel, the colour to
  // those of Squiggly.
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Core::atomFromText("Marqel"))[UnderlineStyle_K].toHSAtom(),
            HSAtom(Squiggly_K));
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Squiggly_K)[strokeColor_K], named("s")->getParam(strokeColor_K));
  gCPDAnnotFactory->popDefaults();
}

TEST_F(CommentCommandsTest, theCommentOrItsDocumentGoesWhileTheMenuIsOpen) {
  for (const char* item : {"Reply", "Delete", "Open Pop-Up Note", "Reset Pop-Up Note Location", "Properties...",
                           "Make Current Properties Default"}) {
    open({{square("a", 100, 600)}});
    rightClick(at(130, 630));
    // The menu was built for a comment that is now gone. Each item has to notice that and must not
    // create anything, such as a reply to nothing.
    named("a")->destroy(false);
    choose({item});
    EXPECT_TRUE(snapshot().empty()) << item;
  }
  open({{square("a", 100, 600)}});
  rightClick(at(130, 630));
  viewer::closeShown(document);
  // Closing the document may or may not take the menu along. If it is still there, choosing from
  // it has to be harmless.
  if (shows("Delete")) choose({"Delete"});
  EXPECT_FALSE(HavrView::documentIsLive(document));
}

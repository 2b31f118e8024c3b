// Dialogs as the plug-in makes them, through the suites, worked with mouse and keyboard.
#include "host/api/HavrSupport.h"
#include "host/api/dialogs/ResourceSuites.h"
#include "host/api/viewer/HostIcons.h"
#include "host/core/IdleCalls.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/framework/dialogs/CTDMWarningDlg.h"
#include "plugin/ui/framework/dialogs/IconItems.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/email.h"
#include "tests/support/WindowDriver.h"

namespace {

// The tests depend on the order and the labels here: the order gives the expected tab stops, and
// the letter after & gives the alt key, such as alt+w for Width. Item ids have four characters.
constexpr const char* kEverything = R"layout(
dialog(name: 'Everything') {
  cluster(name: 'Fields') {
    grid() {
      static_text(name: '&Name:');     edit_text(item_id: 'name', alignment: align_fill);
      static_text(name: '&Password:'); edit_text(item_id: 'pass', password: true);
      static_text(name: '&Width:');    edit_text(item_id: 'spin', SpinEdit: true, char_width: 6);
      static_text(name: '&Size:');     edit_text(item_id: 'comb', PopupEdit: true, char_width: 6);
      static_text(name: 'St&yle:');    popup(item_id: 'popu');
      static_text(name: '&Opacity:');  slider(item_id: 'slid');
      static_text(name: 'Author:');    static_text(item_id: 'auth');
    }
    edit_text(item_id: 'more', name: 'Remarks', multiline: true, char_height: 3, alignment: align_fill);
  }
  cluster(name: 'Choices') {
    check_box(item_id: 'chck', name: '&Locked');
    row() { radio(item_id: 'rad1', name: 'One'); radio(item_id: 'rad2', name: 'Two'); radio(item_id: 'rad3', name: 'Three'); }
    row() {
      list_box(item_id: 'list', name: 'List', char_width: 16, char_height: 5);
      hier_list_box(item_id: 'tree', name: 'Tree', char_width: 16, char_height: 5);
      multi_column_list(item_id: 'tabl', name: 'Table', char_height: 5);
    }
    row() { picture(item_id: 'pict', width: 32, height: 32); progress_bar(item_id: 'prog'); button(item_id: 'push', name: '&More...'); }
  }
  ok_cancel_help();
})layout";

std::string nameOf(int32_t id) {
  // Small ids stay numbers, as with 1 for OK and 2 for Cancel. Larger ones hold four characters,
  // the first in the highest byte, so 0x6E616D65 gives "name".
  return id < 256 ? std::to_string(id) : std::string{char(id >> 24), char(id >> 16), char(id >> 8), char(id)};
}

// Writes down what the user changes.
class Recorder : public CHavrTDMDialog {
 public:
  // The counter is optional and must outlive the dialog, since the destructor writes to it.
  explicit Recorder(int* deletions = nullptr) : deletions_(deletions) {}
  ~Recorder() override {
    if (deletions_) ++*deletions_;
  }
  void InitSelf() override {}
  void DestroySelf() override {}
  // An empty name keeps OK from closing the dialog. The modal tests use this to provoke a refusal
  // first.
  bool Validate() override { return !getItem("name").getText().isEmpty(); }
  void Notify(ITDMNotifier notifier) override {
    // Changes made by the program are passed on to the base class but not recorded, so the record
    // holds what the user did, in order.
    if (notifier.isUserChange()) changes += nameOf(notifier.getItem().getId()) + " ";
    CHavrTDMDialog::Notify(notifier);
  }
  // Reading also empties the record, so each check sees what has happened since the one before.
  std::string take() { return std::exchange(changes, ""); }
  std::string text(const char* id) const { return getItem(id).getText().utf8(); }

  std::string changes;

 private:
  int* deletions_;
};

class DialogsTest : public WindowDriver {
 protected:
  // An ASSERT can be used only in a function that returns void. The files suite has to be acquired
  // before a layout can be added, and adding under the same name "Test" is what create and Modal
  // rely on.
  static void useLayout(const std::string& text) {
    ASSERT_TRUE(getTDMDialog());
    ASSERT_EQ(MLBasicSuite::acquireSuite("ML Files Suite", 3, &sMLFiles), 0);
    MLFilesSuite::addLayout("Test", text.c_str());
  }

  // The dialog is created but not shown, so a test can fill it first. The caller owns the object
  // and has to delete it, hand it to shown_ or end it in another way.
  static Recorder& create(const std::string& layout, int* deletions = nullptr) {
    useLayout(layout);
    auto* dialog = new Recorder(deletions);
    TDMDialogSuite::create(GetMLPlugin(), "Test", 0, kTDMPanelStyle, &BaseTDMDialog::InitProc, dialog, 0);
    return *dialog;
  }

  Recorder& show(const std::string& layout) {
    // From here shown_ owns the dialog. The reference returned below stays valid when the vector
    // grows, because the vector holds pointers.
    shown_.emplace_back(&create(layout))->Show();
    settle();
    return *shown_.back();
  }

  static void fill(Recorder& dialog) {
    // Solid is the one entry that starts with S, so it begins as the selected one in all three
    // lists.
    for (const char* id : {"comb", "popu", "list"})
      for (const char* text : {"Solid", "Dashed", "Cloudy"})
        TDMUtils::AddStringToItemList(dialog.getItem(id), text, *text == 'S');
    const ITDMListEntry branch =
        TDMUtils::AddStringToItemHierarchyList(dialog.getItem("tree").getHierarchyList(), "Review");
    TDMUtils::AddStringToItemHierarchyList(branch.createChildList(), "Accepted", true);
    branch.expand(true);
    const auto table = UITMultiColumnListViewSuite::fromItem(CUITItem(dialog.getItem("tabl")).item());
    const int32_t row = UITMultiColumnListViewSuite::insertRow(table);
    // The row exists before the columns do. Each pass inserts a column and uses the returned index
    // at once to fill its cell.
    for (const char16_t* title : {u"Who_", u"When"})
      UITMultiColumnListViewSuite::setCell(table, UITMultiColumnListViewSuite::insertColumn(table, 9, title, 90), row,
                                           u"cell");
    dialog.getItem("spin").setUnits(kTDMPointUnits);
    dialog.getItem("spin").setRange(0, 12);
    dialog.getItem("spin").setFloat(1.5);
    dialog.getItem("slid").setInteger(50);
    dialog.getItem("prog").setInteger(30);
    dialog.getItem("rad1").setBoolean(true);
    // The ampersand, the tags and the underscores must appear as they are and not be taken for a
    // shortcut or markup.
    dialog.getItem("auth").setText("Q&A <b>_x_</b>");
    TDMItemSuite::setPictureByName(dialog.getItem("pict"), "C_StateAccepted_Lg_N.png");
  }

  void TearDown() override {
    // The driver is torn down first and the dialog objects are deleted after it, so they are still
    // there while it finishes.
    WindowDriver::TearDown();
    shown_.clear();
  }

  std::vector<std::unique_ptr<Recorder>> shown_;
};

TEST_F(DialogsTest, onlyTheUserSendsNotifiersAndAllWorksByKeyboard) {
  Recorder& dialog = show(kEverything);
  fill(dialog);
  settle();
  takePicture("everything");
  EXPECT_TRUE(shows("Q&A <b>_x_</b>"));
  EXPECT_FALSE(shows("Help"));

  std::string stops;
  // Fifteen stops and fifteen presses bring the focus round to the name again, which the typing
  // below needs. The radio buttons share one stop, at the chosen one, and Cancel (2) comes before
  // OK (1).
  for (int i = 0; i < 15; ++i, press("Tab"))
    stops += nameOf(ITDMItem(TDMDialogSuite::getFocusItem(dialog)).getId()) + " ";
  EXPECT_EQ(stops, "name pass spin comb popu slid more chck rad1 list tree tabl push 2 1 ");
  // Neither filling the dialog nor walking through it with Tab counts as a change by the user.
  EXPECT_EQ(dialog.take(), "");

  type("Łukasz");
  // Text is reported when its field is left, not while it is typed, so "name" turns up first in
  // the record below.
  EXPECT_EQ(dialog.take(), "");
  press("alt+w");
  press("Up");
  press("alt+y");
  press("Down");
  press("alt+o");
  press("Right");
  press("alt+l");
  press("Tab");
  // Tab has reached the radio group at rad1, and the arrow moves the choice to rad2. The record
  // names rad2 alone, although rad1 changes as well.
  press("Right");
  press("Tab");
  press("Down");
  EXPECT_EQ(dialog.take(), "name spin popu slid chck rad2 list ");
  EXPECT_EQ(dialog.text("name"), "Łukasz");
  // Up adds 1 to the 1.5 from fill, and the text carries the unit that was set there.
  EXPECT_EQ(dialog.text("spin"), "2.5 pt");
  EXPECT_EQ(dialog.text("popu"), "Dashed");
  EXPECT_EQ(dialog.getItem("slid").getInteger(), 51);
  EXPECT_FALSE(dialog.getItem("rad1").getBoolean());
  EXPECT_EQ(TDMUtils::GetIndexOfSelectedEntry(dialog.getItem("list")), 1);
  // The field has no name of its own. Its accessible name comes from the label "&Width:" without
  // the ampersand and the colon.
  EXPECT_STREQ(atk_object_get_name(gtk_widget_get_accessible(item("spin"))), "Width");
}

TEST_F(DialogsTest, whatIsHeldChangesOnceOnRelease) {
  Recorder& dialog = show(kEverything);
  fill(dialog);
  mouseDown(at(item("slid")));
  dragTo(at(item("slid")).movedBy(40, 0));
  // While the button is held the slider reports nothing; the release sends a single notice.
  EXPECT_EQ(dialog.take(), "");
  mouseUp();
  EXPECT_EQ(dialog.take(), "slid ");
  EXPECT_GT(dialog.getItem("slid").getInteger(), 70);

  // This point lies near the right end of the field and above its middle, on the arrow that counts
  // up. Holding it repeats the step until the upper limit of 12 is reached.
  mouseDown(at(item("spin")).movedBy(item("spin")->allocation.width / 2 - 8, -6));
  ASSERT_TRUE(waitFor([&] { return dialog.getItem("spin").getFloat() == 12; }));
  EXPECT_EQ(dialog.take(), "");
  mouseUp();
  EXPECT_EQ(dialog.take(), "spin ");
}

TEST_F(DialogsTest, textsFromFilesNeitherWidenAWindowNorAreWrittenBack) {
  // The dialog is not shown yet, so its width can be taken before the long texts go in and
  // compared once it is on the screen.
  Recorder& dialog = create(kEverything);
  shown_.emplace_back(&dialog);
  const int width = dialog.getBounds().right;
  // The text joins an ampersand, a tag, a lone surrogate, which has no valid UTF-8 form, and more
  // than a million wide letters.
  const CHSText huge(std::u16string(u"&_<b>\xD800") + std::u16string(1 << 20, u'W'));
  for (const char* id : {"name", "more", "auth", "comb"}) dialog.getItem(id).setText(huge);
  for (const char* id : {"popu", "list"}) TDMUtils::AddStringToItemList(dialog.getItem(id), huge, true);
  dialog.getItem("spin").setRange(0, 12);
  // A value set by the program may exceed the range. It must still be 1000 at the end, not cut to
  // 12 by a field that merely had the focus.
  dialog.getItem("spin").setFloat(1000);
  dialog.Show();
  settle();
  // One press more than there are tab stops, so each field gains and loses the focus at least once
  // and has the chance to write its text back.
  press("Tab", 16);
  takePicture("huge");
  EXPECT_EQ(window("Everything")->allocation.width, width);
  EXPECT_EQ(dialog.take(), "");
  EXPECT_EQ(dialog.getItem("name").getText().charLen(), huge.charLen());
  EXPECT_EQ(dialog.getItem("spin").getFloat(), 1000);
}

TEST_F(DialogsTest, okEndsAModalRunOnlyWhenItIsValid) {
  open({{}});
  useLayout(kEverything);
  // Return ends with OK (1), while Escape and closing the frame both end with Cancel (2).
  for (const auto& [ending, answer] : {std::pair{"Return", 1}, {"Escape", 2}, {"frame", 2}}) {
    Recorder dialog;
    int result = 0;
    // The result stays 0 while the modal run lasts, which is how the wait below notices its end.
    run([&] { result = dialog.Modal(document, "Test", 0); });
    // The name is still empty, so Validate refuses and the window must stay open.
    press("Return");
    EXPECT_TRUE(showsWindow("Everything"));
    type("x");
    *ending == 'f' ? closeFromFrame(window("Everything")) : press(ending);
    ASSERT_TRUE(waitFor([&] { return result != 0; }));
    EXPECT_EQ(result, answer) << ending;
    // Once the run is over the object no longer has a dialog, and the input grab must be released
    // so that other windows react again.
    EXPECT_FALSE(dialog.get());
    EXPECT_FALSE(gtk_grab_get_current());
  }
}

TEST_F(DialogsTest, aModalDialogOutlivesItsDocument) {
  open({{}});
  useLayout(kEverything);
  Recorder dialog;
  int result = 0;
  run([&] { result = dialog.Modal(document, "Test", 0); });
  // The document closes under the running dialog, which must go on working and end normally with
  // OK.
  HavrView::closeDocument(document, true);
  click(item("name"));
  // The line break acts as the Return key and presses OK; the x before it makes the dialog valid.
  type("x\n");
  ASSERT_TRUE(waitFor([&] { return result != 0; }));
  EXPECT_EQ(result, kTDMOKItem);
  EXPECT_FALSE(gtk_grab_get_current());
}

TEST_F(DialogsTest, aTextThatGrowsOrGoesMovesWhatIsBelow) {
  Recorder& dialog = show(
      "dialog(name: 'T') { static_text(item_id: 'text', name: 'a', width: 100); button(item_id: 'next'); "
      "button(item_id: 'stay'); }");
  const auto top = [&](const char* id) { return dialog.getItem(id).getBounds().top; };
  const int next = top("next"), stay = top("stay"), height = window("T")->allocation.height;
  // The 6 is the gap between two items, so this leaves the height of one line of text.
  const int line = next - top("text") - 6;
  const int32_t ignored[] = {itemId("stay")};
  // A carriage return with a line feed counts as one break and a lone carriage return as another.
  // That makes three lines, so the next button moves down by two, and the ignored one keeps its
  // place.
  TDMUtils::SetTextAndResize(dialog.getItem("text"), "a\r\nb\rc", ignored);
  EXPECT_NEAR(top("next"), next + 2 * line, 2);
  EXPECT_EQ(top("stay"), stay);
  EXPECT_TRUE(waitFor([&] { return window("T")->allocation.height == height + top("next") - next; }));
  const int grown = top("next");
  // With false the text is emptied but nothing below it moves.
  TDMUtils::SetTextAndResize(dialog.getItem("text"), "", {}, false);
  EXPECT_EQ(top("next"), grown);
  // An empty text gives up its line and its gap too, so the button ends where the text began: next
  // - line - 6.
  TDMUtils::SetTextAndResize(dialog.getItem("text"), "");
  EXPECT_EQ(top("next"), next - line - 6);
}

TEST_F(DialogsTest, listsSortAndSelect) {
  Recorder& dialog = show(kEverything);
  const ITDMItem list = dialog.getItem("list"), combo = dialog.getItem("comb");
  int32_t id = 0;
  // Each text is inserted in sorted order and selected. The second b goes behind the first, which
  // gives a, b, b, c with the ids 2, 1, 4, 3.
  for (const char* text : {"b", "a", "c", "b"}) TDMUtils::InsertStringToItemList(list, text, true, ++id);
  std::string order;
  for (int i = 0; i < 4; ++i) order += std::to_string(list.getList().getEntry(i).getId());
  EXPECT_EQ(order, "2143");
  // Every insertion asked to be selected, yet the list keeps one selection, the latest: id 4 at
  // index 2.
  EXPECT_EQ(TDMListSuite::getSelectedCount(list.getList()), 1);
  const ITDMEntry removed = TDMUtils::GetSelectedEntry(list);
  // This removes the selected entry. The selection does not pass to a neighbour, and the handle
  // taken before must fail when it is used.
  list.getList().removeEntry(2);
  EXPECT_EQ(TDMUtils::GetIndexOfSelectedEntry(list), -1);
  EXPECT_FALSE(guarded([&] { removed.getId(); }));

  TDMUtils::AddStringToItemList(combo, "Solid", true);
  EXPECT_EQ(dialog.text("comb"), "Solid");
  press("alt+s");
  type("Own");
  // Typed text that matches no entry leaves nothing selected, but it can still be read as the text
  // of the field.
  EXPECT_FALSE(TDMUtils::GetSelectedEntry(combo));
  EXPECT_EQ(TDMUtils::GetTextOfSelectedEntry(combo).utf8(), "Own");
}

TEST_F(DialogsTest, itemsMoveBetweenLiveDialogs) {
  Recorder& from = show(
      "dialog(name: 'From') { row(item_id: 'movr') { edit_text(item_id: 'name'); check_box(item_id: 'chck', name: "
      "'Box'); } }");
  type("kept");
  Recorder& to = show("dialog(name: 'To') { ok(); }");
  // The row moves with its children, so the first dialog can no longer find the field inside it.
  UITItemSuite::setParent(CUITItem(from.getItem("movr")).item(), CUITItem(to.getItem("root")).item());
  EXPECT_FALSE(from.getItem("name"));
  // Deleting the first dialog must leave the moved items alone. They keep their content and report
  // to the new dialog from now on.
  shown_.front().reset();
  settle();
  click(at("Box", window("To")));
  EXPECT_EQ(to.take(), "chck ");
  EXPECT_EQ(textOf(item("name", window("To"))), "kept");
}

TEST_F(DialogsTest, objectAndDialogMayEachGoFirst) {
  // It counts into the same variable as the dialog, so each ending has to produce exactly two
  // deletions, neither fewer nor more.
  struct CountedItem : BaseTDMItem {
    CountedItem(ITDMItem item, int& deletions) : BaseTDMItem(item), deletions(deletions) {}
    ~CountedItem() override { ++deletions; }
    int& deletions;
  };
  // The dialog ends through its object, through its handle, by deferred destruction, by both of
  // the last two, or after one of its items has already gone.
  const std::function<void(Recorder&)> endings[] = {
      [](Recorder& dialog) { delete &dialog; },
      [](Recorder& dialog) { TDMDialogSuite::destroyDialog(dialog); },
      [](Recorder& dialog) { dialog.RegisterForDestruction(); },
      [](Recorder& dialog) {
        dialog.RegisterForDestruction();
        TDMDialogSuite::destroyDialog(dialog);
      },
      [](Recorder& dialog) {
        TDMItemSuite::destroyItem(dialog.getItem(kTDMOKItem));
        delete &dialog;
      },
  };
  for (const auto& end : endings) {
    int deletions = 0;
    Recorder& dialog = create(kEverything, &deletions);
    // The handle is a copy taken in advance, because the reference to the dialog must not be used
    // once it has ended.
    const ITDMDialog handle = dialog;
    new CountedItem(dialog.getItem("name"), deletions);
    // The drawer is a local object, so it is destroyed after the dialog and the item it was made
    // for.
    const CTDMIconDrawer outlivesItsItem(dialog.getItem("pict"));
    dialog.Show();
    settle();
    end(dialog);
    // Deferred destruction takes place in idle work, so the count is right only after this call.
    viewer::runIdleWork();
    EXPECT_EQ(deletions, 2);
    EXPECT_FALSE(guarded([&] { handle.getBounds(); }));
  }
}

TEST_F(DialogsTest, thePluginDrawsPicturesEntriesAndItems) {
  Recorder& dialog = show(kEverything);
  static constexpr UITEventProcedure* paint = [](UITEvent event) {
    const CUITEventInfo info(event);
    const HVRect area = info.rect();
    // An event without an entry id paints red, one with an id paints blue. The colours tell the
    // picture, drawn as a whole, from the entry of the pop-up list.
    const PDColorValue color{kColorRGB, {info.entryId() ? 0 : kFixedOne, 0, info.entryId() ? kFixedOne : 0, 0}};
    const HVCanvas canvas = HavrViewUserInterface::acquirePortCanvas(info.port(), &area);
    HavrViewUserInterface::setCanvasColors(canvas, &color);
    HavrViewUserInterface::clearCanvasRect(canvas, &area);
    HavrViewUserInterface::releasePortCanvas(canvas);
  };
  const CUITItem popup(dialog.getItem("popu"));
  UITPopupListSuite::setDrawnEntries(UITPopupListSuite::fromItem(popup.item()), 64, 16);
  // The text is empty and the id is 100, so what appears in the list comes from the drawing
  // procedure, in blue.
  TDMUtils::AddStringToItemList(dialog.getItem("popu"), "", true, 100);
  for (const char* id : {"pict", "popu"})
    UITItemSuite::registerEvent(CUITItem(dialog.getItem(id)).item(), kUITDraw, paint, nullptr);

  struct Lettered : BaseTDMImageItem {
    using BaseTDMImageItem::BaseTDMImageItem;
    void Draw(ITDMDrawer drawer) override {
      const HVRect bounds = drawer.getBounds();
      TDMDrawerSuite::setTextColor(drawer, kTDMLinkColor);
      // Full blocks cover the area completely, so a single pixel is enough to check the text
      // colour.
      TDMDrawerSuite::drawText(drawer, u"████████", &bounds);
    }
  };
  auto* own = new Lettered({}, nullptr, 0);
  own->Create(dialog, {330, 60, 390, 80}, "TDM User Type", itemId("mine"));
  settle();
  takePicture("drawn");
  EXPECT_EQ(colorAt(at(item("pict"))), kRed);
  EXPECT_EQ(colorAt(at(item("popu")).movedBy(-20, 0)), kBlue);
  EXPECT_EQ(colorAt(at(item("mine")).movedBy(-15, 0)), 0x1A5FB4u);
}

TEST_F(DialogsTest, aDialogLargerThanTheScreenScrolls) {
  std::string boxes;
  for (int i = 0; i < 200; ++i) boxes += "check_box(name: 'Box " + std::to_string(i) + "');";
  show("dialog(name: 'Tall', width: 100000, margin_height: -5) {" + boxes + "ok(); }");
  EXPECT_LT(window("Tall")->allocation.width, gdk_screen_width());
  EXPECT_LT(window("Tall")->allocation.height, gdk_screen_height());
  // Going backwards from the first item reaches the end of the dialog, far below the window. It
  // has to scroll there, or the focused item would lie off the screen.
  press("shift+Tab");
  EXPECT_LT(at(focused()).y, gdk_screen_height());
}

TEST_F(DialogsTest, viewsAreBuiltFromTheSameLanguage) {
  ASSERT_TRUE(getTDMDialog());
  // The suite is refused in version 2 and granted in version 1; a result of 0 means success.
  EXPECT_NE(MLBasicSuite::acquireSuite("HV-PlYt Suite", 2, &sHVPlYt), 0);
  ASSERT_EQ(MLBasicSuite::acquireSuite("HV-PlYt Suite", 1, &sHVPlYt), 0);
  // The first layout lacks its closing brace and must be reported as an error instead of giving
  // half a window.
  HVPlYtMessage broken{"dialog() {"},
      message{"dialog() { list_view(item_id: 'list'); combo_box(item_id: 'comb'); ok(); }"};
  EXPECT_NE(HVPlYtSuite::build(&broken), 0);
  ASSERT_EQ(HVPlYtSuite::build(&message), 0);
  for (const auto& [id, kind] :
       {std::pair{itemId("list"), "HVListView"}, {itemId("comb"), "HVComboBox"}, {1, "HVPlatformPushButton"}})
    EXPECT_STREQ(Core::atomText(HVBaseView::getViewType(HavrView::viewInWindow(message.window, uint32_t(id)))), kind);
  // No dialog object owns this window, so the test has to destroy it.
  HavrView::destroyWindow(message.window);
}

TEST_F(DialogsTest, aWarningIsTurnedOffOnlyByOK) {
  open({{}});
  // The rounds build on each other. The box is ticked both times, but after Cancel the warning
  // comes again. After OK it stays away, and the third round returns the 7 passed to the
  // constructor without any click.
  for (const auto& [button, answer] : {std::pair{"Cancel", 2}, {"OK", 1}, {"", 7}}) {
    int result = 0;
    run([&] {
      result = CTDMWarningDlg(document, IDS_WILL_EMAIL_WARNING_EBR, IDS_WILL_EMAIL_WARNING_TITLE_EBR, 7).DoModal();
    });
    if (*button) {
      takePicture("warning");
      press("alt+d");
      click(button);
    }
    ASSERT_TRUE(waitFor([&] { return result != 0; }));
    EXPECT_EQ(result, answer);
  }
}

}  // namespace

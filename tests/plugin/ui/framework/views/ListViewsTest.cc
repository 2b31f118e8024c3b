// Trees, list boxes, lists of fonts, and views that a plug-in draws.
#include "host/api/views/CustomViews.h"
#include "host/core/Texts.h"
#include "host/widgets/controls/Lists.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/ui/framework/dialogs/CTDMFontNameWidget.h"
#include "plugin/ui/framework/views/CHVFontNameWidget.h"
#include "plugin/ui/framework/views/CHVTreeViewClass.h"
#include "tests/plugin/ui/framework/views/WindowOfViews.h"

namespace {

class ListViewsTest : public WindowOfViews {
 protected:
  // Gets the wrapper as its data, because add gives the tree its own address with SetData. The
  // name is the pointer stored with the node.
  static const char* nameOf(HVTreeNode node, void* tree) {
    return static_cast<const char*>(static_cast<CHVTreeViewClass*>(tree)->GetItemData(node));
  }

  // Makes the tree on the first call, so tests that need none have none in their window. Only the
  // pointer to the name is stored, so names must outlive the tree, as literals do.
  HVTreeNode add(const char* name, HVTreeNode parent = nullptr) {
    if (!tree.view()) {
      tree.SetHVBaseView(HVTreeViewClass::create(root.view()));
      tree.SetData(&tree);
      tree.SetGetItemTextProc(&nameOf);
    }
    const HVTreeNode node = tree.InsertItem(kLastChild, parent);
    tree.SetItemData(node, const_cast<char*>(name));
    return node;
  }

  CHVTreeViewClass tree;
};

TEST_F(ListViewsTest, aTreeTellsWhatIsSelectedOpenedAndFreed) {
  const HVTreeNode feed = add("feed"), article = add("article", feed);
  add("locked");
  tree.SetCanSelectItemProc([](HVTreeNode node, void* own) { return nameOf(node, own) != std::string("locked"); });
  tree.SetSelectItemProc([](HVTreeNode node, void* own) {
    // Asks the tree during the call, so the sign tells the state that the node already has by
    // then.
    told +=
        (static_cast<CHVTreeViewClass*>(own)->IsItemSelected(node) ? "+" : "-") + std::string(nameOf(node, own)) + " ";
  });
  tree.SetOpenItemProc([](HVTreeNode, void*) { told += "opened "; });
  tree.SetFreeItemProc([](HVTreeNode node, void* own) { told += "~" + std::string(nameOf(node, own)) + " "; });
  tree.ClickItem(feed, false, false);
  EXPECT_EQ(takeTold(), "+feed ");
  show();
  EXPECT_FALSE(shows("article"));
  // Opens feed, which the click selected. Until then article is not on screen and could not be
  // clicked.
  press("Right");
  click("article");
  // Refused by the procedure above, so it neither selects this node nor takes the selection from
  // article.
  click("locked");
  EXPECT_EQ(takeTold(), "opened -feed +article ");
  EXPECT_TRUE(tree.IsItemSelected(article));

  // The child goes with its parent. It is first deselected, then freed, and feed is freed last, so
  // a procedure can still read the name of the node it is told about.
  tree.RemoveItem(feed);
  EXPECT_EQ(takeTold(), "-article ~article ~feed ");
  EXPECT_FALSE(guarded([&] { tree.GetItemData(article); }));
}

TEST_F(ListViewsTest, aNodeIsDraggedWithItsChildrenToWhereItMayGo) {
  const HVTreeNode first = add("first");
  add("child", first);
  add("second");
  add("third");
  tree.SetItemOpen(first, true);
  tree.SetCanDrop(true);
  // Allows a place beside "second" but none inside it, so the drop below has just one kind of
  // valid target.
  tree.SetCanMoveSelectionProc([](HVDoc, int32_t, HVTreeItemType place, HVTreeNode node, void* own) {
    return place != kLastChild && nameOf(node, own) == std::string("second");
  });
  // Moves nothing itself. Answering true leaves the move to the tree, whose new order is checked
  // below.
  tree.SetMoveSelectionProc([](HVDoc, int32_t, HVTreeItemType, HVTreeNode, bool, void*) { return true; });
  show();
  // Five below the middle of "second" means after it, not before it. The open child follows its
  // parent: second, first, child, third.
  drag(at("first"), at("second").movedBy(0, 5));
  ASSERT_TRUE(waitFor([&] { return texts() == std::vector<std::string>{"second", "first", "child", "third"}; }));
  EXPECT_TRUE(tree.IsItemSelected(first));
}

TEST_F(ListViewsTest, aListBoxAsksForItsCellsAndSortsByTheHeadingThatIsClicked) {
  const CHVListBoxView list(
      viewer::handleOf<HVView>(&viewer::Widget::make<viewer::ListBox>(&viewer::widgetOf(root.view()))));
  list.AddColumnAfter(list.CreateLabelColumn(CHSText("Name").get(), nullptr), 0, CHSText("Size").get(), nullptr);
  // Rows are asked for by the number they were added under, whatever the sort order. Column 1
  // holds the sizes, so sorting by it gives b, c, a.
  list.SetGetTextProc(
      [](HVView, uint32_t row, uint32_t column, HSText text, void*) {
        constexpr const char* kCells[][2] = {{"a", "3"}, {"b", "1"}, {"c", "2"}};
        viewer::setText(text, kCells[row][column]);
      },
      nullptr);
  list.SetSelectionChangedProc(
      [](HVView, uint32_t row, bool on, void*) { told += (on ? "+" : "-") + std::to_string(row); }, nullptr);
  for (int i = 0; i < 3; ++i) list.AddRow();
  list.SelectRow(0);
  show();
  click("Size");
  ASSERT_TRUE(waitFor([&] { return at("b").y < at("c").y && at("c").y < at("a").y; }));
  click("c");
  list.RemoveRow(2);
  // Selecting row 0 tells "+0" and sorting tells nothing. The click on "c" tells "-0+2", by its
  // number and not its new place, and removing the selected row tells "-2".
  EXPECT_EQ(takeTold(), "+0-0+2-2");
  EXPECT_TRUE(waitFor([&] { return !shows("c"); }));
}

TEST_F(ListViewsTest, bothListsOfFontsShowAndSelectTheBuiltInOnes) {
  constexpr uint32_t kFlags = CFontNameWidget::kBuiltInFonts | CFontNameWidget::kVariesEntry;
  const HVView view = HVPopupButtonView::create(root.view(), viewId("font")),
               item = HVPopupButtonView::create(root.view(), 0);
  // Finds its popup button by the id under root, so the button has to be made first. The other
  // widget gets its button as a dialog item instead.
  CHVFontNameWidget ofView(
      root.view(), kFlags, {}, [](void*, int16_t index) { told += std::to_string(index); }, nullptr, viewId("font"));
  ofView.loadFonts();
  ASSERT_TRUE(TDMUtils::IsTDMAvailable());
  CTDMFontNameWidget ofItem(TDMItem{item.index, item.generation}, kFlags, {});
  // Both are used through their common base, so the two kinds must agree on indexes, on -1 for no
  // selection and on kNoAtom for an index beyond the list.
  for (const auto& [fonts, shown] : {std::pair<CFontNameWidget*, HVView>(&ofView, view), {&ofItem, item}}) {
    const HSAtom name = Core::atomFromText("Times-Bold");
    fonts->selectWithName(name);
    EXPECT_EQ(fonts->getFontNameFromSelection(HVPopupButtonView::getSelection(shown)), name);
    fonts->addAndSelectVariesEntry();
    EXPECT_TRUE(fonts->selectionIsVariesEntry(HVPopupButtonView::getSelection(shown)));
    fonts->selectNone();
    EXPECT_EQ(HVPopupButtonView::getSelection(shown), -1);
    EXPECT_EQ(fonts->getFontNameFromSelection(1000), kNoAtom);
  }
  // Selections made by code must not call the procedure. Only the user's choice of Courier does,
  // with its index 0.
  EXPECT_EQ(takeTold(), "");
  show();
  // The local variable item hides the function of that name, hence the "this".
  click(this->item("font"));
  choose({"Courier"});
  EXPECT_EQ(takeTold(), "0");
}

TEST_F(ListViewsTest, aCustomViewIsDrawnAndWorkedByItsProcedures) {
  // The procedures append to told and answer true for what they handled. With a size of 40 by 30,
  // a click in the middle arrives as 20,15.
  const HVCustomViewProcedures procedures{
      .draw =
          [](HVCanvas canvas, const HVRect* all, uint16_t, void*) {
            const PDColorValue red{kColorRGB, {kFixedOne, 0, 0, 0}};
            HavrViewUserInterface::setCanvasColors(canvas, &red);
            HavrViewUserInterface::clearCanvasRect(canvas, all);
          },
      .desiredSize = [](int32_t* width, int32_t* height, void*) { *width = 40, *height = 30; },
      .click = [](int32_t x, int32_t y, int32_t, uint32_t,
                  void*) { return told += std::to_string(x) + "," + std::to_string(y), true; },
      .canGetFocus = [](void*) { return true; },
      .keyDown = [](uint16_t key, uint32_t, void*) { return told += char(key), true; }};
  // Moves the view away from the window's edge, so the click only gives 20,15 if its position is
  // counted from the view's own corner.
  root.SetLeftOffset(50);
  const CHVBaseView custom(HVCustomDrawView::create(root.view(), 0, &procedures, nullptr));
  show();
  EXPECT_EQ(colorAt(at(gtkOf(custom))), kRed);
  click(gtkOf(custom));
  // The key reaches the view because the click gave it the keyboard, which canGetFocus allows.
  type("k");
  EXPECT_EQ(takeTold(), "20,15k");
}

}  // namespace

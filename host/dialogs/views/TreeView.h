// A tree whose nodes a plug-in is asked about when they are drawn. The nodes hold what is open and selected, so that it
// works without a screen; GTK's tree follows them.
#pragma once

#include <list>
#include <memory>
#include <unordered_set>

#include "host/api/views/HVTreeView.h"
#include "host/widgets/Views.h"

struct HVTreeNodeRec {
  HVTreeNode parent = nullptr;
  std::list<HVTreeNodeRec> children;
  std::list<HVTreeNodeRec>::iterator place;  // among its parent's
  GtkTreeIter row = {};
  bool hasRow = false;  // one that is made while the tree is suspended gets it afterwards
  void* data = nullptr;
  bool isOpen = false;
  bool isFreed = false;
};

namespace viewer {

class TreeView : public Widget, public OwnViewClass {
 public:
  struct Procedures {
    HVTreeViewClass::TextProcedure* text = nullptr;
    HVTreeViewClass::IconProcedure* icon = nullptr;
    HVTreeViewClass::StyleProcedure* style = nullptr;
    HVTreeViewClass::ToolTipProcedure* toolTip = nullptr;
    HVTreeViewClass::NodeTest* canSelect = nullptr;
    HVTreeViewClass::NodeProcedure *select = nullptr, *open = nullptr, *doubleClick = nullptr, *free = nullptr;
    HVTreeViewClass::KeyProcedure* keyDown = nullptr;
    HVTreeViewClass::MenuProcedure* contextMenu = nullptr;
    HVTreeViewClass::SelectionTest* canDelete = nullptr;
    HVTreeViewClass::DeleteProcedure* deleteSelection = nullptr;
    HVTreeViewClass::MoveTest* canMove = nullptr;
    HVTreeViewClass::MoveProcedure* move = nullptr;
  } procedures;
  void* data = nullptr;

  struct Options {
    bool selectsMany = false, takesDrops = false;
  };

  TreeView();
  ~TreeView() override;
  const char* viewType() const override { return "HVTreeViewClass"; }
  bool takesFocus() const override { return true; }
  GtkWidget* focusTarget() override { return view_; }
  void setOption(bool Options::*option, bool on);

  // Null stands for the root. Raises for a node that is not in this tree.
  HVTreeNodeRec& nodeOf(HVTreeNode node);
  bool has(HVTreeNode node) const { return nodes_.contains(node); }
  HVTreeNode insert(HVTreeItemType place, HVTreeNodeRec& relative);
  void remove(HVTreeNodeRec& node);  // for the root: all below it
  HVTreeNode related(HVTreeItemType place, HVTreeNodeRec& node);
  HVTreeNode following(HVTreeNodeRec& node, const HVTreeNodeRec& within);  // visits the children of closed nodes, too
  std::vector<HVTreeNode> below(HVTreeNodeRec& node);

  void open(HVTreeNodeRec& node, bool on);
  const std::vector<HVTreeNode>& selection() const { return selection_; }
  void select(HVTreeNodeRec& node, bool on, bool keepsOthers);
  void changeSelection(std::vector<HVTreeNode> wanted);
  void scrollTo(HVTreeNodeRec& node);
  void askAbout(HVTreeNodeRec& node);  // once more; for the root: about all
  void suspend(bool on);               // nests

 protected:
  GtkWidget* build() override;
  void update() override;
  void dispose() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  using Path = std::unique_ptr<GtkTreePath, decltype(&gtk_tree_path_free)>;
  struct Drop {
    HVTreeNode target = nullptr;
    HVTreeItemType place = kLastChild;
  };

  // Answers zero for a procedure that is missing or fails.
  template <class Result, class... Parameters, class... Arguments>
  auto ask(Result (*procedure)(Parameters...), Arguments... arguments);

  GtkTreeView* treeView() const { return GTK_TREE_VIEW(view_); }
  Path pathOf(HVTreeNodeRec& node) const;
  HVTreeNode nodeAt(GtkTreeIter* row) const;
  HVTreeNode nodeAt(GtkTreePath* path) const;
  void addRow(HVTreeNodeRec& node);
  void addRowsBelow(HVTreeNodeRec& parent);
  void addMissingRows();
  void showOpenNodes(HVTreeNodeRec& node);
  void showSelection();
  void fillCell(GtkCellRenderer* cell, HVTreeNode node);
  void showMenu(int x, int y);
  Drop dropAt(int x, int y);
  void move(HVTreeNodeRec& node, const Drop& drop);

  gboolean eventBegins(GdkEvent* event);
  void eventEnded(GdkEvent* event);
  void afterEvent(std::function<void()> work);
  void selectionChanged();
  void takeSelection();
  void expanded(GtkTreeIter* row, GtkTreePath* path);
  void collapsed(GtkTreeIter* row, GtkTreePath* path);
  void activated(GtkTreePath* path, GtkTreeViewColumn* column);
  void moveCursorToSelection();
  gboolean keyPressed(GdkEventKey* event);
  gboolean buttonPressed(GdkEventButton* event);
  gboolean menuKeyPressed();
  gboolean toolTipAsked(int x, int y, gboolean byKeyboard, GtkTooltip* tip);
  gboolean draggedOver(GdkDragContext* context, int x, int y, guint time);
  gboolean dropped(GdkDragContext* context, int x, int y, guint time);

  HVTreeNodeRec root_;
  std::unordered_set<HVTreeNode> nodes_;
  std::unordered_set<HVTreeNode> lackingRows_;  // parents
  std::vector<HVTreeNode> selection_;
  GtkTreeStore* store_;
  GtkWidget* view_ = nullptr;
  Options options_;
  int suspensions_ = 0;
  bool isInEvent_ = false;
  std::vector<std::function<void()>> afterEvent_;
};

}  // namespace viewer

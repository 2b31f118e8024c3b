/*
 * Shows a tree of nodes whose texts, icons and styles come from the plug-in's procedures at the
 * moment of drawing. The nodes live in lists below root_, nodes_ tells which handles are still
 * valid, and the GTK store has one row for a node, holding only a pointer to it. Changes go to the
 * nodes first and then to the rows; what the user does in GTK comes back through the signal
 * handlers and ends in the same methods. A procedure may remove nodes or the whole tree, so code
 * that runs after one checks has() or isDying() again.
 */
#include "host/dialogs/views/TreeView.h"

#include <algorithm>

#include "host/view/input/Input.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Icons.h"

namespace viewer {
namespace {

constexpr int kNarrowest = 8, kNatural = 28;  // characters
constexpr int kNaturalLines = 12;
constexpr int kIconCell = 22;  // pixels
// Longer texts are cut before they reach a cell or a tooltip.
constexpr size_t kLongestText = 400;

bool isAmong(const std::vector<HVTreeNode>& nodes, HVTreeNode node) { return std::ranges::count(nodes, node) > 0; }

// A node lies in itself too. Since the climb ends at the root, each node of the tree lies in
// root_, which is how remove(root_) empties the selection.
bool liesIn(HVTreeNode node, HVTreeNode subtree) {
  for (; node; node = node->parent)
    if (node == subtree) return true;
  return false;
}

// The list that a node goes into, and the one before which it goes.
std::pair<HVTreeNode, std::list<HVTreeNodeRec>::iterator> slotAt(HVTreeItemType place, HVTreeNodeRec& relative) {
  // Children may be put into any node, the root included, but siblings need a parent.
  // kPreviousSibling gives the place of the relative itself, kNextSibling the one after it: with A
  // and C in the list, the next sibling of A goes before C.
  if (place == kFirstChild) return {&relative, relative.children.begin()};
  if (place == kLastChild) return {&relative, relative.children.end()};
  if (!relative.parent || (place != kPreviousSibling && place != kNextSibling))
    raise(kErrorBadParameter, "no node can stand there");
  return {relative.parent, std::next(relative.place, place == kNextSibling)};
}

}  // namespace

// Calls a procedure with the tree's data as the last argument. One that is not set answers false,
// null or 0, so a tree without canMove or move takes no drops. changeSelection treats a missing
// canSelect differently: everything may be selected.
template <class Result, class... Parameters, class... Arguments>
auto TreeView::ask(Result (*procedure)(Parameters...), Arguments... arguments) {
  if constexpr (std::is_void_v<Result>) {
    if (procedure) shielded([&] { procedure(arguments..., data); });
  } else {
    Result answer{};
    if (procedure) shielded([&] { answer = procedure(arguments..., data); });
    return answer;
  }
}

// The store is made here and not in build, so nodes can have rows before there is a widget.
TreeView::TreeView() : store_(gtk_tree_store_new(1, G_TYPE_POINTER)) {
  place().horizontal = place().vertical = Align::Fill;
}
TreeView::~TreeView() { g_object_unref(store_); }

// The select procedure is dropped first, so it hears nothing of the selection that vanishes, while
// free is still asked for the nodes. It cannot wait for the destructor, because remove calls
// shared_from_this.
void TreeView::dispose() {
  procedures.select = nullptr;
  remove(root_);
}

void TreeView::setOption(bool Options::*option, bool on) {
  options_.*option = on;
  refresh(false);
}

// --- Nodes

HVTreeNodeRec& TreeView::nodeOf(HVTreeNode node) {
  if (node && !has(node)) raise(kErrorBadParameter, "this node is not in the tree");
  return node ? *node : root_;
}

// A list keeps its nodes at their addresses, so handles given out stay good and place can be used
// later to take the node out. While the tree is suspended, only the parent is noted, once for
// however many children.
HVTreeNode TreeView::insert(HVTreeItemType place, HVTreeNodeRec& relative) {
  const auto [parent, before] = slotAt(place, relative);
  const auto made = parent->children.emplace(before);
  made->parent = parent;
  made->place = made;
  nodes_.insert(&*made);
  if (suspensions_) {
    lackingRows_.insert(parent);
  } else {
    addRow(*made);
    // GTK cannot expand a row that has no children, so a parent opened while empty is expanded
    // when its first child arrives.
    if (view_ && parent->isOpen) gtk_tree_view_expand_row(treeView(), pathOf(*parent).get(), FALSE);
  }
  return &*made;
}

// Adds the row before that of the next sibling, which has one already.
void TreeView::addRow(HVTreeNodeRec& node) {
  const Quiet quiet(*this);
  // Null after the last node: GTK then appends the row.
  const HVTreeNode next = related(kNextSibling, node);
  gtk_tree_store_insert_before(store_, &node.row, node.parent == &root_ ? nullptr : &node.parent->row,
                               next ? &next->row : nullptr);
  gtk_tree_store_set(store_, &node.row, 0, &node, -1);
  node.hasRow = true;
  // A node may have children already, after a move or a suspension.
  addRowsBelow(node);
}

// Rows are added from the last to the first: GTK counts the rows before each new one.
void TreeView::addRowsBelow(HVTreeNodeRec& parent) {
  // Going backwards also gives addRow the row of the next sibling that it needs. If A has a row
  // and B and C have none, C is appended first and B then goes before C.
  for (HVTreeNodeRec& child : parent.children | std::views::reverse)
    if (!child.hasRow) addRow(child);
}

void TreeView::addMissingRows() {
  const Quiet quiet(*this);
  for (HVTreeNode parent : std::exchange(lackingRows_, {})) {
    // has() comes first, as the parent may have been removed in the meantime. One that has no row
    // itself can be passed over: its own parent is noted too, and addRow adds what lies below.
    if (parent != &root_ && !(has(parent) && parent->hasRow)) continue;
    addRowsBelow(*parent);
    if (view_) showOpenNodes(*parent);
  }
  showSelection();
}

// Children before their parents; the procedures may remove more.
void TreeView::remove(HVTreeNodeRec& node) {
  // Keeps the tree alive while the procedures run, even if one of them destroys it.
  const auto alive = shared_from_this();
  std::vector<HVTreeNode> going = below(node), staying = selection_;
  if (&node != &root_) going.insert(going.begin(), &node);
  std::erase_if(staying, [&](HVTreeNode one) { return liesIn(one, &node); });
  // Before anything is freed, so the select procedure is told about nodes that still exist.
  changeSelection(staying);
  // isFreed is set before the call, so a procedure that removes the same node again does not have
  // it freed twice.
  for (HVTreeNode one : going | std::views::reverse)
    if (has(one) && !std::exchange(one->isFreed, true)) ask(procedures.free, one);
  // Parents come first here: erasing one deletes its whole subtree, and has() then passes over the
  // rest. What lies below is collected again because a procedure may have added nodes. The node
  // leaves nodes_ and the selection before its memory goes with the last line.
  for (HVTreeNode one : going) {
    if (!has(one)) continue;
    const Quiet quiet(*this);
    for (HVTreeNode inside : below(*one)) nodes_.erase(inside);
    nodes_.erase(one);
    std::erase_if(selection_, [this](HVTreeNode selected) { return !has(selected); });
    if (one->hasRow) gtk_tree_store_remove(store_, &one->row);
    one->parent->children.erase(one->place);
  }
}

// A node at the top has no parent as far as callers can see: they get null, not the hidden root.
// An item type not tested for is answered with the parent.
HVTreeNode TreeView::related(HVTreeItemType place, HVTreeNodeRec& node) {
  if (place == kFirstChild || place == kLastChild)
    return node.children.empty() ? nullptr : place == kFirstChild ? &node.children.front() : &node.children.back();
  if (!node.parent) return nullptr;
  if (place == kPreviousSibling) return node.place == node.parent->children.begin() ? nullptr : &*std::prev(node.place);
  if (place == kNextSibling) return &node == &node.parent->children.back() ? nullptr : &*std::next(node.place);
  return node.parent == &root_ ? nullptr : node.parent;
}

// The next node from top to bottom without leaving the subtree. If A holds B and C, and C holds D,
// then within A the order is B, C, D and null: from D the search climbs over C and stops at A, so
// a sibling of A is not reached.
HVTreeNode TreeView::following(HVTreeNodeRec& node, const HVTreeNodeRec& within) {
  if (!node.children.empty()) return &node.children.front();
  for (HVTreeNode above = &node; above != &within; above = above->parent)
    if (const HVTreeNode next = related(kNextSibling, *above)) return next;
  return nullptr;
}

std::vector<HVTreeNode> TreeView::below(HVTreeNodeRec& node) {
  std::vector<HVTreeNode> all;
  for (HVTreeNode one = following(node, node); one; one = following(*one, node)) all.push_back(one);
  return all;
}

// --- Open and selected

void TreeView::open(HVTreeNodeRec& node, bool on) {
  // isOpen changes before GTK is told. When GTK reports the same row, open finds nothing new and
  // returns, so the procedure is asked once for a change.
  if (&node == &root_ || std::exchange(node.isOpen, on) == on) return;
  if (view_ && node.hasRow) {
    const Quiet quiet(*this);
    on ? showOpenNodes(node) : void(gtk_tree_view_collapse_row(treeView(), pathOf(node).get()));
    showSelection();
  }
  ask(procedures.open, &node);
}

// GTK forgets what is open and selected below a row that closes.
void TreeView::showOpenNodes(HVTreeNodeRec& node) {
  if (&node != &root_) {
    // Nodes below a closed one may be marked open all the same; they are expanded when it opens.
    if (!node.isOpen || !node.hasRow || node.children.empty()) return;
    gtk_tree_view_expand_row(treeView(), pathOf(node).get(), FALSE);
  }
  for (HVTreeNodeRec& child : node.children) showOpenNodes(child);
}

// With A and B selected, adding C gives A, B, C, or C alone if the tree takes one selection or the
// others are not kept. The node is erased before it is added, so it is not there twice and comes
// last, where the keys and the menu key look for it.
void TreeView::select(HVTreeNodeRec& node, bool on, bool keepsOthers) {
  if (&node == &root_) raise(kErrorBadParameter, "the root cannot be selected");
  std::vector<HVTreeNode> wanted =
      !on || (keepsOthers && options_.selectsMany) ? selection_ : std::vector<HVTreeNode>();
  std::erase(wanted, &node);
  if (on) wanted.push_back(&node);
  changeSelection(wanted);
}

// All or nothing: if canSelect refuses one new node, the old selection stays. Nodes selected
// before are not asked about. The lists compared are copies, so a procedure that changes the
// selection does not upset the loops.
void TreeView::changeSelection(std::vector<HVTreeNode> wanted) {
  const auto alive = shared_from_this();
  const std::vector<HVTreeNode> before = selection_;
  const bool isAllowed = std::ranges::all_of(wanted, [&](HVTreeNode node) {
    return has(node) && (isAmong(before, node) || !procedures.canSelect || ask(procedures.canSelect, node));
  });
  std::erase_if(wanted, [this](HVTreeNode node) { return !has(node); });
  if (isAllowed) selection_ = wanted;
  // Needed after a refusal too, since GTK may already show what the user tried to select.
  showSelection();
  if (!isAllowed) return;
  for (HVTreeNode node : before)
    if (has(node) && !isAmong(wanted, node)) ask(procedures.select, node);
  for (HVTreeNode node : wanted)
    if (has(node) && !isAmong(before, node)) ask(procedures.select, node);
}

void TreeView::showSelection() {
  if (!view_ || isDying()) return;
  const Quiet quiet(*this);
  GtkTreeSelection* const shown = gtk_tree_view_get_selection(treeView());
  gtk_tree_selection_unselect_all(shown);
  for (HVTreeNode node : selection_)
    if (node->hasRow) gtk_tree_selection_select_iter(shown, &node->row);
}

// Rows are added even during a suspension, because GTK can scroll only to a row that exists.
void TreeView::scrollTo(HVTreeNodeRec& node) {
  addMissingRows();
  if (view_ && &node != &root_) gtk_tree_view_scroll_to_cell(treeView(), pathOf(node).get(), nullptr, FALSE, 0, 0);
}

// GTK asks again about a single row if there is one; for the root, or a node whose row is still to
// come, the whole view is drawn.
void TreeView::askAbout(HVTreeNodeRec& node) {
  if (node.hasRow) return gtk_tree_model_row_changed(GTK_TREE_MODEL(store_), pathOf(node).get(), &node.row);
  if (view_) gtk_widget_queue_draw(view_);
}

// Suspensions nest: after two of them, one resumption leaves the count at 1 and no row is added. A
// resumption too many leaves it at 0.
void TreeView::suspend(bool on) {
  suspensions_ = std::max(0, suspensions_ + (on ? 1 : -1));
  if (suspensions_) return;
  addMissingRows();
  // Cells drawn meanwhile were left empty, so everything is drawn again.
  askAbout(root_);
}

// --- On the screen

TreeView::Path TreeView::pathOf(HVTreeNodeRec& node) const {
  return {gtk_tree_model_get_path(GTK_TREE_MODEL(store_), &node.row), &gtk_tree_path_free};
}

HVTreeNode TreeView::nodeAt(GtkTreeIter* row) const {
  HVTreeNode node = nullptr;
  gtk_tree_model_get(GTK_TREE_MODEL(store_), row, 0, &node, -1);
  return node;
}

HVTreeNode TreeView::nodeAt(GtkTreePath* path) const {
  GtkTreeIter row;
  return path && gtk_tree_model_get_iter(GTK_TREE_MODEL(store_), &row, path) ? nodeAt(&row) : nullptr;
}

GtkWidget* TreeView::build() {
  view_ = gtk_tree_view_new_with_model(GTK_TREE_MODEL(store_));
  gtk_tree_view_set_headers_visible(treeView(), FALSE);
  gtk_tree_view_set_enable_search(treeView(), FALSE);
  gtk_widget_set_has_tooltip(view_, TRUE);
  GtkTreeViewColumn* const column = gtk_tree_view_column_new();
  // The cells hold a WidgetPtr, which is tested at each use, so drawing after the end of the tree
  // does nothing. GTK deletes it together with the column's function. Only the text takes the room
  // that is left over.
  for (GtkCellRenderer* cell : {gtk_cell_renderer_pixbuf_new(), gtk_cell_renderer_text_new()}) {
    gtk_tree_view_column_pack_start(column, cell, GTK_IS_CELL_RENDERER_TEXT(cell));
    gtk_tree_view_column_set_cell_data_func(
        column, cell,
        [](GtkTreeViewColumn*, GtkCellRenderer* filled, GtkTreeModel*, GtkTreeIter* row, gpointer owner) {
          if (const WidgetPtr<TreeView>& tree = *static_cast<WidgetPtr<TreeView>*>(owner))
            tree->fillCell(filled, tree->nodeAt(row));
        },
        new WidgetPtr<TreeView>(this), [](gpointer owner) { delete static_cast<WidgetPtr<TreeView>*>(owner); });
  }
  // When all rows have one height, GTK asks only about those that it draws.
  gtk_tree_view_column_set_sizing(column, GTK_TREE_VIEW_COLUMN_FIXED);
  gtk_tree_view_append_column(treeView(), column);
  // GTK accepts this only when the columns already have the fixed sizing.
  gtk_tree_view_set_fixed_height_mode(treeView(), TRUE);
  listen<&TreeView::selectionChanged>(gtk_tree_view_get_selection(treeView()), "changed");
  // GTK sends "event" before the signal for the particular event and "event-after" behind it;
  // between the two, afterEvent collects work.
  listen<&TreeView::eventBegins>(view_, "event");
  listen<&TreeView::eventEnded>(view_, "event-after");
  listen<&TreeView::expanded>(view_, "row-expanded");
  listen<&TreeView::collapsed>(view_, "row-collapsed");
  listen<&TreeView::activated>(view_, "row-activated");
  listen<&TreeView::keyPressed>(view_, "key-press-event");
  listen<&TreeView::buttonPressed>(view_, "button-press-event");
  listen<&TreeView::menuKeyPressed>(view_, "popup-menu");
  listen<&TreeView::toolTipAsked>(view_, "query-tooltip");
  listen<&TreeView::draggedOver>(view_, "drag-motion");
  listen<&TreeView::dropped>(view_, "drag-drop");
  GtkWidget* const scroller = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(scroller), GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  gtk_container_add(GTK_CONTAINER(scroller), view_);
  gtk_widget_show(view_);
  // Nodes may have been opened before there was a view to show it.
  showOpenNodes(root_);
  return scroller;
}

void TreeView::update() {
  gtk_tree_selection_set_mode(gtk_tree_view_get_selection(treeView()),
                              options_.selectsMany ? GTK_SELECTION_MULTIPLE : GTK_SELECTION_SINGLE);
  // A change to single selection can make GTK drop rows, so the tree's own selection is shown
  // again.
  showSelection();
  if (!options_.takesDrops) return gtk_tree_view_unset_rows_drag_source(treeView());
  static const GtkTargetEntry kNodes{const_cast<char*>("MARQEL_TREE_NODES"), GTK_TARGET_SAME_WIDGET, 0};
  gtk_tree_view_enable_model_drag_source(treeView(), GDK_BUTTON1_MASK, &kNodes, 1, GDK_ACTION_MOVE);
  gtk_tree_view_enable_model_drag_dest(treeView(), &kNodes, 1, GDK_ACTION_MOVE);
}

// While suspended or dying, the cell is filled with nothing and no procedure is called.
void TreeView::fillCell(GtkCellRenderer* cell, HVTreeNode node) {
  const bool mayAsk = node && !suspensions_ && !isDying();
  if (GTK_IS_CELL_RENDERER_TEXT(cell)) {
    int32_t style = 0;
    if (mayAsk && !ask(procedures.style, node, &style)) style = 0;
    const char* const text = mayAsk ? ask(procedures.text, node) : nullptr;
    g_object_set(cell, "text", abridged(text ? text : "", kLongestText).c_str(), "ellipsize", PANGO_ELLIPSIZE_END,
                 "weight", style & kTreeItemEmphasised ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL,
                 "single-paragraph-mode", TRUE, nullptr);
    return;
  }
  const HVIconBundle icon = mayAsk ? ask(procedures.icon, node) : nullptr;
  GdkPixbuf* const picture = icon ? newIconPicture(icon, kIconNormal) : nullptr;
  // The cell is visible as soon as there is an icon procedure, even for a node without an icon, so
  // the texts stay in line. The fixed size keeps the rows equally high.
  g_object_set(cell, "pixbuf", picture, "visible", procedures.icon != nullptr, nullptr);
  gtk_cell_renderer_set_fixed_size(cell, scaled(kIconCell), scaled(kIconCell));
  if (picture) g_object_unref(picture);
}

Widths TreeView::measureWidths() { return {kNarrowest * characterWidth(), kNatural * characterWidth()}; }
int TreeView::measureHeight(int) { return kNaturalLines * lineHeight(); }

// --- What the user does

// GTK goes on with its rows after it has told of a change, and the plug-in may remove them, or the whole tree.
void TreeView::afterEvent(std::function<void()> work) { isInEvent_ ? afterEvent_.push_back(std::move(work)) : work(); }

gboolean TreeView::eventBegins(GdkEvent*) {
  isInEvent_ = true;
  return FALSE;
}

void TreeView::eventEnded(GdkEvent*) {
  isInEvent_ = false;
  // The list is emptied before the work runs, and a piece of work that destroys the tree keeps the
  // rest from running.
  for (const std::function<void()>& work : std::exchange(afterEvent_, {}))
    if (!isDying()) work();
}

void TreeView::selectionChanged() {
  afterEvent([this] { takeSelection(); });
}

// Reads what GTK shows now, not at the time of the signal, and puts it to the plug-in like any
// other selection.
void TreeView::takeSelection() {
  std::vector<HVTreeNode> wanted;
  GList* const paths = gtk_tree_selection_get_selected_rows(gtk_tree_view_get_selection(treeView()), nullptr);
  for (GList* link = paths; link; link = link->next) wanted.push_back(nodeAt(static_cast<GtkTreePath*>(link->data)));
  g_list_free_full(paths, GDestroyNotify(&gtk_tree_path_free));
  changeSelection(wanted);
}

void TreeView::expanded(GtkTreeIter* row, GtkTreePath*) { open(*nodeAt(row), true); }
void TreeView::collapsed(GtkTreeIter* row, GtkTreePath*) { open(*nodeAt(row), false); }

void TreeView::activated(GtkTreePath* path, GtkTreeViewColumn*) {
  // The node is kept, not the path, which may point to another row by then.
  afterEvent([this, node = nodeAt(path)] {
    if (has(node)) ask(procedures.doubleClick, node);
    if (!isDying()) send(WidgetEvent::Changed);
  });
}

// GTK's keys go on from a row of its own, which is another one when the plug-in has moved the selection since.
void TreeView::moveCursorToSelection() {
  if (options_.selectsMany || selection_.empty() || !selection_.front()->hasRow) return;
  GtkTreePath* cursor = nullptr;
  gtk_tree_view_get_cursor(treeView(), &cursor, nullptr);
  // A cursor that is already there is left alone. Setting it also changes GTK's selection, hence
  // the Quiet below.
  if (nodeAt(Path(cursor, &gtk_tree_path_free).get()) == selection_.front()) return;
  const Quiet quiet(*this);
  gtk_tree_view_set_cursor(treeView(), pathOf(*selection_.front()).get(), nullptr, FALSE);
}

gboolean TreeView::keyPressed(GdkEventKey* event) {
  if (!event->is_modifier) moveCursorToSelection();
  const uint16_t key = keyCodeOf(*event);
  if (selection_.empty() || !key) return FALSE;
  // The plug-in sees the key first and may keep it, change the selection or destroy the tree.
  if (ask(procedures.keyDown, activeDocument(), 0, key, int16_t(modifiersOf(event->state))) || isDying()) return TRUE;
  if (key == kDeleteKey && ask(procedures.canDelete, activeDocument(), 0))
    ask(procedures.deleteSelection, activeDocument(), 0, false);
  // The last selected node is closed by Left and opened by Right. The selection is tested again,
  // as the calls above may have emptied it. These keys and Delete do not reach GTK, even if
  // nothing came of them.
  if ((key == kLeftKey || key == kRightKey) && !selection_.empty()) open(*selection_.back(), key == kRightKey);
  return key == kDeleteKey || key == kLeftKey || key == kRightKey;
}

void TreeView::showMenu(int x, int y) {
  const HVMenu menu = ask(procedures.contextMenu);
  if (menu) runMenu(menu, {x, y});
  // The procedure hands over a reference with the menu, given up once the menu has run.
  Reference<HVMenuRec>::release(menu);
}

gboolean TreeView::buttonPressed(GdkEventButton* event) {
  if (event->button != 3 || event->type != GDK_BUTTON_PRESS) return FALSE;
  GtkTreePath* found = nullptr;
  gtk_tree_view_get_path_at_pos(treeView(), int(event->x), int(event->y), &found, nullptr, nullptr, nullptr);
  const HVTreeNode node = nodeAt(Path(found, &gtk_tree_path_free).get());
  // With A and B selected, a click on B keeps both for the menu, while one on C selects C alone. A
  // click beside the rows leaves the selection as it is.
  if (node && !isAmong(selection_, node)) select(*node, true, false);
  if (!isDying()) showMenu(int(event->x_root), int(event->y_root));
  return TRUE;
}

gboolean TreeView::menuKeyPressed() {
  // Stays at zero when nothing is selected, which puts the menu at the upper left corner of the
  // rows.
  GdkRectangle cell{};
  if (!selection_.empty() && selection_.back()->hasRow)
    gtk_tree_view_get_cell_area(treeView(), pathOf(*selection_.back()).get(), gtk_tree_view_get_column(treeView(), 0),
                                &cell);
  int left = 0, top = 0;
  gdk_window_get_origin(gtk_tree_view_get_bin_window(treeView()), &left, &top);
  showMenu(left + cell.x, top + cell.y + cell.height);
  return TRUE;
}

gboolean TreeView::toolTipAsked(int x, int y, gboolean byKeyboard, GtkTooltip* tip) {
  GtkTreeIter row;
  if (suspensions_ || !gtk_tree_view_get_tooltip_context(treeView(), &x, &y, byKeyboard, nullptr, nullptr, &row))
    return FALSE;
  const std::string text = utf8Of(ask(procedures.toolTip, nodeAt(&row)));
  gtk_tooltip_set_text(tip, abridged(text, kLongestText).c_str());
  return !text.empty();
}

// Answers no target where the selection may not go.
TreeView::Drop TreeView::dropAt(int x, int y) {
  GtkTreePath* found = nullptr;
  GtkTreeViewDropPosition position = GTK_TREE_VIEW_DROP_BEFORE;
  gtk_tree_view_get_dest_row_at_pos(treeView(), x, y, &found, &position);
  const HVTreeNode target = nodeAt(Path(found, &gtk_tree_path_free).get());
  // Nodes cannot be dropped on themselves or on anything below them.
  if (!target || selection_.empty() ||
      std::ranges::any_of(selection_, [&](HVTreeNode one) { return liesIn(target, one); }))
    return {};
  const bool isOnRow = position == GTK_TREE_VIEW_DROP_INTO_OR_BEFORE || position == GTK_TREE_VIEW_DROP_INTO_OR_AFTER;
  const bool isAbove = position == GTK_TREE_VIEW_DROP_BEFORE || position == GTK_TREE_VIEW_DROP_INTO_OR_BEFORE;
  // In the middle of a row the nodes are first offered as its last children, then as siblings
  // above or below; near its edge only as siblings. The first place that canMove accepts wins.
  for (HVTreeItemType place : {kLastChild, isAbove ? kPreviousSibling : kNextSibling})
    if ((isOnRow || place != kLastChild) && ask(procedures.canMove, activeDocument(), 0, place, target) && has(target))
      return {target, place};
  return {};
}

gboolean TreeView::draggedOver(GdkDragContext* context, int x, int y, guint time) {
  const Drop drop = gtk_drag_get_source_widget(context) == view_ ? dropAt(x, y) : Drop();
  gtk_tree_view_set_drag_dest_row(treeView(), drop.target ? pathOf(*drop.target).get() : nullptr,
                                  drop.place == kLastChild     ? GTK_TREE_VIEW_DROP_INTO_OR_AFTER
                                  : drop.place == kNextSibling ? GTK_TREE_VIEW_DROP_AFTER
                                                               : GTK_TREE_VIEW_DROP_BEFORE);
  gdk_drag_status(context, drop.target ? GDK_ACTION_MOVE : GdkDragAction(0), time);
  return TRUE;
}

// The place is worked out again, as it may no longer be allowed. TRUE keeps GTK's own handler from
// moving rows without their nodes, and the FALSE for gtk_drag_finish tells it to delete nothing.
gboolean TreeView::dropped(GdkDragContext* context, int x, int y, guint time) {
  Drop drop = dropAt(x, y);
  gtk_drag_finish(context, drop.target != nullptr, FALSE, time);
  if (!drop.target || !ask(procedures.move, activeDocument(), 0, drop.place, drop.target, false) || isDying())
    return TRUE;
  // Each node goes behind the one moved before it, which keeps their order: A and B dropped above
  // X give A, B, X.
  for (HVTreeNode node : selection_)
    if (has(drop.target) && !liesIn(drop.target, node)) {
      move(*node, drop);
      drop = {node, kNextSibling};
    }
  showSelection();
  return TRUE;
}

// The splice moves the node without copying it, so its handle and place stay valid, and does
// nothing if it already stands there. The slot is found first, while the target is where the user
// saw it.
void TreeView::move(HVTreeNodeRec& node, const Drop& drop) {
  const Quiet quiet(*this);
  const auto [parent, before] = slotAt(drop.place, *drop.target);
  gtk_tree_store_remove(store_, &node.row);
  parent->children.splice(before, node.parent->children, node.place);
  node.parent = parent;
  // GTK removed the rows below along with the node's own, so they are marked as missing and addRow
  // makes them all anew at the new place.
  for (HVTreeNode inside : below(node)) inside->hasRow = false;
  addRow(node);
  // New rows start out closed.
  showOpenNodes(*parent);
}

}  // namespace viewer

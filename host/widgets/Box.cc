/*
 * Lays out the children of a box as a table, and paints the background and border below them. Each
 * measurement and each arrangement builds a new Table from the present children and style, so no
 * layout result is kept here between calls. Building it measures the columns; heightAt then deals
 * out the width and asks the children for their heights, which fills the rows; arrange does both
 * again before it deals out the height and sets the frames. The insets are taken off before the
 * table sees a size and added to what it answers.
 */
#include "host/widgets/Box.h"

#include <algorithm>
#include <numeric>

#include "host/widgets/Pane.h"

namespace viewer {
namespace {

// Sums of any number of children stay far from overflowing, and no screen is larger.
constexpr int kLargest = 1 << 24;

// Pointers to the members of a placement, so that one set of rules serves both directions.
// Whatever is added to the rules for columns holds for rows too.
struct Axis {
  Align Placement::*alignment;
  bool Placement::*expands;
};
constexpr Axis kAcross{&Placement::horizontal, &Placement::expandsH}, kDown{&Placement::vertical, &Placement::expandsV};

// Hidden and ignored children get no cell content, no track and no gap, and do not make their box
// expand.
bool takesRoom(const Widget* widget) { return widget->isSetVisible() && !widget->placement().isIgnored; }

// A box that says nothing itself expands when something in it does.
bool expands(const Widget& widget, Axis axis) {
  const Align own = widget.placement().*axis.alignment;
  if (own == Align::Fill || widget.placement().*axis.expands) return true;
  // The search goes down through nested boxes, but stops at one with a definite alignment such as
  // Center: that box has said something itself.
  return (own == Align::Inherit || own == Align::Stretch) && dynamic_cast<const Box*>(&widget) &&
         std::ranges::any_of(widget.children(),
                             [axis](const Widget* child) { return takesRoom(child) && expands(*child, axis); });
}

// The child's own wish comes first, then Fill if it expands, and the default of the box last.
Align alignmentOf(const Widget& widget, Axis axis, Align inherited) {
  if (const Align own = widget.placement().*axis.alignment; own != Align::Inherit) return own;
  return expands(widget, axis) ? Align::Fill : inherited;
}

// Both take the whole cell, but Stretch alone does not make the track grow.
bool coversCell(Align alignment) { return alignment == Align::Fill || alignment == Align::Stretch; }

// With 10 to spare, End answers 10, Center 5 and the others 0. Without spare room the answer is 0,
// so that a child too large for its cell still begins at the near edge.
int offsetFor(Align alignment, int spare) {
  return spare <= 0 ? 0 : alignment == Align::End ? spare : alignment == Align::Center ? spare / 2 : 0;
}

// A column or a row of the table.
struct Track {
  // Both sizes include the margins of the children. A track that is not used has no size and no
  // gap.
  int least = 0, natural = 0;
  bool isUsed = false, stretches = false, hangsAtEnd = false;
  // Set by distribute; the start counts from the edge of the table, without the insets.
  int start = 0, size = 0;
};

// Starting at minus one gap leaves gaps only between tracks: three of 10 with a gap of 6 make -6 +
// 16 + 16 + 16 = 42.
int total(const std::vector<Track>& tracks, int Track::*measure, int gap) {
  int sum = -gap;
  for (const Track& track : tracks)
    if (track.isUsed) sum = std::min(sum + track.*measure + gap, kLargest);
  // With no track in use the sum would still be minus one gap.
  return std::ranges::any_of(tracks, &Track::isUsed) ? sum : 0;
}

// Spare room goes to the tracks that stretch, else to a single one, else to the first that hangs at the end. Missing
// room is taken from all in proportion to what they can give.
void distribute(std::vector<Track>& tracks, int room, int gap, Align alignment) {
  int spare = room - total(tracks, &Track::natural, gap);
  // The gaps are in both totals and cancel out, which leaves what all tracks together can shrink.
  int64_t yielding = total(tracks, &Track::natural, gap) - total(tracks, &Track::least, gap);
  auto takers = std::ranges::count_if(tracks, &Track::stretches);
  if (takers == 0) {
    const bool isSingle = std::ranges::count_if(tracks, &Track::isUsed) == 1;
    const auto taker = std::ranges::find_if(tracks, isSingle ? &Track::isUsed : &Track::hangsAtEnd);
    // The chosen track is marked as stretching, so that the loop below treats it like the others,
    // and the count becomes 1.
    if (taker != tracks.end()) takers = taker->stretches = true;
  }
  // When no track takes the spare room, the tracks move together as one block.
  int position = takers ? 0 : offsetFor(alignment, spare);
  for (Track& track : tracks) {
    if (!track.isUsed) continue;
    int change = 0;
    // Spare and yielding shrink along the way, so rounding leaves no rest. If 30 are missing and
    // two tracks can give 20 and 40, the first gives 30 * 20 / 60 = 10, the second 20 * 40 / 40 =
    // 20. The product needs 64 bits.
    if (const int own = track.natural - track.least; spare < 0 && yielding > 0) {
      change = -int(std::min<int64_t>(own, int64_t(-spare) * own / yielding));
      yielding -= own;
    } else if (spare > 0 && track.stretches) {
      // Dividing what is left by the takers left spends all of it: 10 among three become 3, 3 and
      // 4.
      change = spare / int(takers--);
    }
    spare -= change;
    track.start = position;
    track.size = track.natural + change;
    position = std::min(position + track.size + gap, kLargest);
  }
}

// One pass over the children of a box. The constructor fills the cells and columns, heightAt the
// rows and the sizes of the cells. Frames need both, so arrange calls heightAt itself.
class Table {
 public:
  explicit Table(const Box& box) : style_(box.style()) {
    const size_t places =
        style_.keepsCells ? box.children().size() : size_t(std::ranges::count_if(box.children(), &takesRoom));
    // More columns than places would leave empty ones: two children in a table of three columns
    // get two. Without children this is 0, but then no child reaches the division below.
    const size_t perRow = style_.columns > 0 ? std::min(size_t(style_.columns), places) : places;
    columns_.resize(perRow);
    size_t place = 0;
    for (Widget* child : box.children()) {
      // With three to a row, place 4 is column 1 of row 1. Equal numbers mean that there is a
      // single row.
      if (takesRoom(child)) add(*child, place % perRow, place / perRow, perRow == places);
      // In a stack the place stays 0, so that the one cell grows to the largest child.
      if (!style_.isStack && (takesRoom(child) || style_.keepsCells)) ++place;
    }
  }

  Widths widths() const {
    return {total(columns_, &Track::least, style_.columnGap), total(columns_, &Track::natural, style_.columnGap)};
  }

  int heightAt(int width) {
    distribute(columns_, width, style_.columnGap, style_.horizontal);
    // Cells are in reading order, so the last one has the highest row. Starting afresh lets
    // heightAt run again at another width.
    rows_.assign(cells_.empty() ? 0 : cells_.back().row + 1, {});
    for (Cell& cell : cells_) {
      const Placement& wishes = cell.widget->placement();
      // A least width above the greatest one wins. A child that does not cover its cell asks for
      // its natural width.
      const int wanted = coversCell(cell.horizontal) ? std::max(wishes.maxWidth, wishes.minWidth) : cell.naturalWidth;
      cell.width =
          std::max(0, std::min(wanted, columns_[cell.column].size - wishes.margins.left - wishes.margins.right));
      cell.height = cell.widget->heightAt(cell.width);
      cell.vertical = alignmentOf(*cell.widget, kDown, style_.vertical);
      const int margins = wishes.margins.top + wishes.margins.bottom;
      Track& row = rows_[cell.row];
      // A filling child may shrink to its least height when room is short; any other needs its
      // full height. With margins of 4, a height of 200 and a least height of 50, filling gives 54
      // and otherwise 204.
      row.least = std::max(row.least, margins + (cell.vertical == Align::Fill ? wishes.minHeight : cell.height));
      row.natural = std::max(row.natural, margins + cell.height);
      row.isUsed = true;
      row.stretches |= cell.vertical == Align::Fill || expands(*cell.widget, kDown);
      // Hanging at the end pushes a whole row down, so it counts only where no neighbour shares
      // the row.
      row.hangsAtEnd |= columns_.size() == 1 && wishes.vertical == Align::End;
    }
    return total(rows_, &Track::natural, style_.rowGap);
  }

  void arrange(int left, int top, int width, int height) {
    // The heights depend on the width, and this table has not seen it yet.
    heightAt(width);
    distribute(rows_, height, style_.rowGap, Align::Start);
    const bool isMirrored = gtk_widget_get_default_direction() == GTK_TEXT_DIR_RTL;
    for (const Cell& cell : cells_) {
      // The cell's shared pointer keeps the child in memory, so it can still be asked here.
      if (cell.widget->isDying()) continue;
      const Track &column = columns_[cell.column], &row = rows_[cell.row];
      const Placement& wishes = cell.widget->placement();
      const Edges& margins = wishes.margins;
      const Size room{column.size - margins.left - margins.right, row.size - margins.top - margins.bottom};
      // A child that covers its cell grows with the row up to its greatest height; any other keeps
      // the height measured above.
      const int ownHeight =
          coversCell(cell.vertical) ? std::min(room.height, std::max(wishes.maxHeight, wishes.minHeight)) : cell.height;
      const int across = column.start + margins.left + offsetFor(cell.horizontal, room.width - cell.width);
      // From right to left the distance counts from the other side: at a width of 100, a child 30
      // wide at 10 lands on 60.
      const int x = left + (isMirrored ? width - across - cell.width : across);
      const int y = top + row.start + margins.top + offsetFor(cell.vertical, room.height - ownHeight);
      cell.widget->setFrame({x, y, x + cell.width, y + ownHeight});
    }
  }

 private:
  // Holds its widget by shared pointer, so that the child outlives calls into widgets while the
  // table is in use.
  struct Cell {
    std::shared_ptr<Widget> widget;
    size_t column, row;
    int naturalWidth;
    Align horizontal, vertical = Align::Start;
    int width = 0, height = 0;
  };

  void add(Widget& child, size_t columnNumber, size_t rowNumber, bool isOnlyRow) {
    const Widths widths = child.widths();
    const Align horizontal = alignmentOf(child, kAcross, style_.horizontal);
    cells_.push_back({child.shared_from_this(), columnNumber, rowNumber, std::max(0, widths.natural), horizontal});
    const int margins = child.placement().margins.left + child.placement().margins.right;
    Track& column = columns_[columnNumber];
    column.least = std::max(column.least, widths.least + margins);
    column.natural = std::max(column.natural, widths.natural + margins);
    column.isUsed = true;
    column.stretches |= horizontal == Align::Fill || expands(child, kAcross);
    column.hangsAtEnd |= isOnlyRow && child.placement().horizontal == Align::End;
  }

  const BoxStyle style_;
  std::vector<Cell> cells_;
  std::vector<Track> columns_, rows_;
};

// GDK gives each part of a colour as 0 to 65535, cairo wants 0 to 1.
void addStop(cairo_pattern_t* gradient, double offset, const Color& color) {
  const GdkColor rgb = resolved(color);
  cairo_pattern_add_color_stop_rgb(gradient, offset, rgb.red / 65535.0, rgb.green / 65535.0, rgb.blue / 65535.0);
}

}  // namespace

// The layout is invalidated before the caller changes anything, so the reference is for use at
// once. A change through one kept for later would not invalidate it again.
BoxStyle& Box::restyle() {
  invalidateLayout();
  return style_;
}

Edges Box::insets() const {
  const auto sum = [this](int Edges::*side) {
    return style_.margins.*side + style_.border.*side + style_.padding.*side;
  };
  return {sum(&Edges::left), sum(&Edges::top), sum(&Edges::right), sum(&Edges::bottom)};
}

Widths Box::measureWidths() {
  const Widths inner = Table(*this).widths();
  const int sides = insets().left + insets().right;
  return {inner.least + sides, inner.natural + sides};
}

int Box::measureHeight(int width) {
  const Edges around = insets();
  return Table(*this).heightAt(width - around.left - around.right) + around.top + around.bottom;
}

void Box::arrange(int width, int height) {
  const Edges around = insets();
  Table(*this).arrange(around.left, around.top, width - around.left - around.right,
                       height - around.top - around.bottom);
}

GtkWidget* Box::build() { return Pane::create(*this); }

void Box::update() {
  for (Widget* child : children()) holdIfShown(*child);
}

// Before the GTK widget is made there is nothing to put the child into; update does it for all
// children. The parent is compared because the child may have left this box.
void Box::childChanged(Widget& child) {
  if (gtkIfMade() && child.parent() == this) holdIfShown(child);
}

// A child is put in when it is first shown, and at 0, 0 until arrange gives it a frame. The check
// for a GTK parent makes repeated calls harmless.
void Box::holdIfShown(Widget& child) {
  if (child.isSetVisible() && !gtk_widget_get_parent(child.gtk())) gtk_fixed_put(GTK_FIXED(gtk()), child.gtk(), 0, 0);
}

void Box::paint(cairo_t* cairo, int width, int height) {
  const Edges &margins = style_.margins, &border = style_.border;
  const int left = margins.left, top = margins.top;
  width -= left + margins.right;
  height -= top + margins.bottom;
  if (style_.background.index()) {
    cairo_pattern_t* gradient = style_.gradientRunsDown ? cairo_pattern_create_linear(0, top, 0, top + height)
                                                        : cairo_pattern_create_linear(left, 0, left + width, 0);
    // A gradient with a single stop paints one plain colour, so a background without an end colour
    // needs no case of its own.
    addStop(gradient, 0, style_.background);
    if (style_.gradientEnd.index()) addStop(gradient, 1, style_.gradientEnd);
    cairo_set_source(cairo, gradient);
    // The context holds a reference of its own to the pattern.
    cairo_pattern_destroy(gradient);
    cairo_rectangle(cairo, left, top, width, height);
    cairo_fill(cairo);
  }
  if (border.left || border.top || border.right || border.bottom) {
    const GdkColor color = resolved(style_.borderColor);
    gdk_cairo_set_source_color(cairo, &color);
    // With this rule the inner rectangle cuts a hole into the outer one, and the fill paints only
    // the border between them.
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_rectangle(cairo, left, top, width, height);
    cairo_rectangle(cairo, left + border.left, top + border.top, width - border.left - border.right,
                    height - border.top - border.bottom);
    cairo_fill(cairo);
  }
}

Gap::Gap(int width, int height) {
  place().minWidth = width;
  place().minHeight = height;
}

}  // namespace viewer

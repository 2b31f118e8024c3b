/*
 * Shows a row for each status item of a document, with its icon, text and the buttons it asks for.
 * gSource, set by showStatusItemsOf(), supplies the items and is told when a person hides one.
 * refresh() compares the rows with the present items and rebuilds them only if something differs,
 * then refreshes the toolbars inside them. A click on the close button removes no row directly:
 * that happens when refresh() finds the item gone.
 */
#include "host/view/window/MessageBar.h"

#include <algorithm>

#include "host/api/viewer/HowTo.h"
#include "host/core/HostStart.h"
#include "host/view/menus/ToolbarWidgets.h"
#include "host/view/window/FocusRound.h"
#include "host/view/window/StatusItems.h"
#include "host/widgets/Box.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Icons.h"
#include "host/widgets/Labels.h"
#include "host/widgets/Signals.h"
#include "host/widgets/controls/Label.h"
#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

constexpr int kMostLines = 6, kLeastTextWidth = 280;
constexpr GdkColor kAccent{0, 0x3535, 0x8484, 0xe4e4};

StatusItemSource gSource;

GtkWidget* newTextButton(const char* label) {
  GtkWidget* const button = gtk_button_new_with_label(label);
  frameFocus(button);
  return button;
}

// Null stands for "no such toolbar", and the row then leaves out the toolbar or its button.
HVToolbar toolbarNamed(HSAtom name) { return name == kNoAtom ? nullptr : findToolbar(atomText(name)); }

}  // namespace

// Holds its own copy of the item, because the vector that refresh() got it from is gone by the
// time a button is clicked, and because shows() compares against it later.
class MessageBar::Row {
 public:
  Row(HVDoc document, StatusItem item);
  ~Row() {
    // The toolbar and the message go first, since their widgets lie inside the frame and
    // destroying that would take these widgets from under their owners.
    toolbar_.reset();
    if (message_) message_->destroy();
    gtk_widget_destroy(frame_);
  }
  Row(const Row&) = delete;
  Row& operator=(const Row&) = delete;

  GtkWidget* widget() const { return frame_; }
  bool shows(HVDoc document, const StatusItem& item) const { return document == document_ && item == item_; }
  void refresh() {
    if (toolbar_) toolbar_->refresh();
  }

 private:
  GtkWidget* newMessage();
  void fitMessage(GtkAllocation* place);
  GtkWidget* add(GtkWidget* control);
  gboolean paint(GdkEventExpose* event);
  void showToolbar() { HavrView::showToolbar(toolbarNamed(item_.floatingToolbar), document_, true); }
  void showHelp() { HavrViewUserInterface::showHowToPage(document_, item_.helpPage); }
  void close() { gSource.close(document_, item_.name); }

  const HVDoc document_;
  const StatusItem item_;
  GtkWidget *frame_, *line_;
  WidgetPtr<Box> message_;
  std::unique_ptr<ToolbarWidget> toolbar_;
};

MessageBar::Row::Row(HVDoc document, StatusItem item)
    : document_(document),
      item_(std::move(item)),
      frame_(gtk_alignment_new(0, 0, 1, 1)),
      line_(gtk_hbox_new(FALSE, scaled(4))) {
  // The extra pixel at the bottom makes room for the edge that paint() draws there.
  gtk_alignment_set_padding(GTK_ALIGNMENT(frame_), scaled(6), scaled(6) + 1, scaled(12), scaled(4));
  gtk_container_add(GTK_CONTAINER(frame_), line_);
  gtk_box_pack_start(GTK_BOX(line_), newMessage(), TRUE, TRUE, 0);
  if (const HVToolbar toolbar = toolbarNamed(item_.toolbar)) {
    toolbar_ = std::make_unique<ToolbarWidget>(toolbar, ToolbarWidget::OwnWidgets());
    toolbar_->standInRow();
    add(toolbar_->widget());
  }
  // Unlike the toolbar above, which is built into the row, this one only gets a button that shows
  // it.
  if (const HVToolbar toolbar = toolbarNamed(item_.floatingToolbar)) {
    const std::string label = "Show " + withoutMnemonic(toolbar->title) + " Toolbar";
    connect<&Row::showToolbar>(add(newTextButton(label.c_str())), "clicked", this);
  }
  if (item_.helpPage != kNoAtom) connect<&Row::showHelp>(add(newTextButton("How To")), "clicked", this);

  connect<&Row::close>(add(newCloseButton("Hide This Message")), "clicked", this);

  // The edge lies at the bottom, so a new height moves it. Without a full redraw the old line
  // could remain in the middle of the row.
  gtk_widget_set_redraw_on_allocate(frame_, TRUE);
  connect<&Row::paint>(frame_, "expose-event", this);
  gtk_widget_show(line_);
  gtk_widget_show(frame_);
}

GtkWidget* MessageBar::Row::newMessage() {
  message_ = &Widget::make<Box>(nullptr, Box::kRow);
  message_->restyle().columnGap = scaled(12);
  message_->restyle().padding.right = scaled(8);
  if (GdkPixbuf* const picture = item_.icon ? newIconPicture(item_.icon, kIconNormal) : nullptr) {
    Widget::make<PictureArea>(message_.get()).setImage(picture);
    g_object_unref(picture);
  }
  Label& text = Widget::make<Label>(message_.get(), item_.description);
  text.setLines(kMostLines);
  text.setFont({.scale = 0.9});
  message_->setToolTip(item_.instructions.empty() ? item_.description : item_.instructions);
  text.place().horizontal = Align::Fill;
  // Takes the full width but only the height it needs, centered. The size is watched on this
  // widget because it keeps its share of the row even while the text is hidden.
  GtkWidget* const middle = gtk_alignment_new(0, 0.5, 1, 0);
  gtk_container_add(GTK_CONTAINER(middle), message_->gtk());
  connect<&Row::fitMessage>(middle, "size-allocate", this);
  gtk_widget_show(middle);
  return middle;
}

// In a narrow window the buttons matter more than the message, which is left out.
void MessageBar::Row::fitMessage(GtkAllocation* place) {
  // The last child is the text, as the picture, if there is one, was made before it; so the icon
  // stays. The width is that of the whole message: if scaled(280) gives 560, the text is hidden at
  // 559 and shown at 560.
  if (message_) message_->children().back()->show(place->width >= scaled(kLeastTextWidth));
}

GtkWidget* MessageBar::Row::add(GtkWidget* control) {
  // A click leaves the keyboard where it was, for example in the pages, while Tab can still reach
  // the button.
  if (GTK_IS_BUTTON(control)) gtk_button_set_focus_on_click(GTK_BUTTON(control), FALSE);
  // Scales of 0 keep the control at its natural size, centered, instead of stretching it to the
  // height of a message of several lines.
  GtkWidget* const middle = gtk_alignment_new(0, 0.5, 0, 0);
  gtk_container_add(GTK_CONTAINER(middle), control);
  gtk_box_pack_start(GTK_BOX(line_), middle, FALSE, FALSE, 0);
  gtk_widget_show(control);
  gtk_widget_show(middle);
  return control;
}

gboolean MessageBar::Row::paint(GdkEventExpose* event) {
  paintWidget(frame_, event, [](cairo_t* cairo, int width, int height) {
    const GdkColor paper = blended(resolved(ThemeColor::Base), kAccent, 0.12), edge = blended(paper, kAccent, 0.35);
    gdk_cairo_set_source_color(cairo, &paper);
    cairo_paint(cairo);
    gdk_cairo_set_source_color(cairo, &edge);
    cairo_rectangle(cairo, 0, height - 1, width, 1);
    cairo_fill(cairo);
  });
  // Lets GTK go on and draw the children over the background.
  return FALSE;
}

// --- The bar ---------------------------------------------------------------------------------------

MessageBar::MessageBar() : column_(gtk_vbox_new(FALSE, 0)) { joinFocusRound(column_); }

// Stands here because destroying the rows needs the complete Row, which the header only declares.
MessageBar::~MessageBar() = default;

void showStatusItemsOf(const StatusItemSource& source) { gSource = source; }

void MessageBar::refresh(HVDoc document) {
  const std::vector<StatusItem> items = gSource.itemsOf(document);
  // Hiding the empty column also takes it out of the focus round, which skips what isn't mapped.
  gtk_widget_set_visible(column_, !items.empty());
  if (items.empty()) return rows_.clear();
  const auto shows = [document](const auto& row, const StatusItem& item) { return row->shows(document, item); };
  // Compares number and order too, so an item that is added, gone, changed or moved rebuilds all
  // rows, as does another document. If nothing differs the widgets stay, and with them the
  // keyboard focus on a button.
  if (!std::ranges::equal(rows_, items, shows)) {
    rows_.clear();
    for (const StatusItem& item : items)
      gtk_box_pack_start(GTK_BOX(column_), rows_.emplace_back(std::make_unique<Row>(document, item))->widget(), FALSE,
                         FALSE, 0);
  }
  for (const auto& row : rows_) row->refresh();
}

}  // namespace viewer

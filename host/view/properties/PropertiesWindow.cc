/*
 * Runs the properties window: a notebook of panels from the property handler, above a foot with
 * the lock, the default box and the Close button. The constructor builds all of this and then
 * calls initGroup, in which the handler can add its panels through the functions provided at the
 * end. On each update the handler chooses the panels and fills them; afterwards the window works
 * out from the result whether it is empty and how the lock stands. Typed text is committed before
 * the window follows another selection, closes normally or passes a shortcut on.
 */
#include "host/view/properties/PropertiesWindow.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>

#include "host/api/PDModel.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/menus/MenuWidgets.h"
#include "host/view/page/PageArea.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/properties/Properties.h"
#include "host/widgets/DialogItems.h"
#include "host/widgets/Keys.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

constexpr char kSection[] = "HVPrivate", kLeftKey[] = "PropertiesLeft", kTopKey[] = "PropertiesTop";
constexpr char kPlainTitle[] = "Properties";
constexpr int kLeastWidth = 420, kLeastHeight = 170;

// Expects the group pointer that the handler was given by a PropertiesWindow; null raises an
// error.
PropertiesWindow& windowOf(HVPropertyGroup group) {
  if (!group) raise(kErrorBadParameter);
  return *static_cast<PropertiesWindow*>(group);
}

}  // namespace

PropertiesWindow::PropertiesWindow(HVDoc document, std::function<void()> askToClose) : document_(document) {
  Window& window = Widget::make<Window>(nullptr);
  window_ = &window;
  window.setText(kPlainTitle);
  const int margin = scaled(kDialogMargin);
  window.restyle().padding = {margin, margin, margin, margin};
  window.restyle().rowGap = margin;
  window.restyle().horizontal = Align::Fill;
  window.setDefaultButton(0);  // Return in a field shows its effect, and the window stays

  tabs_ = &Widget::make<Notebook>(&window);
  nothingSelected_ = &Widget::make<Label>(&window, "Select a comment to see its properties.");
  nothingSelected_->setTextAlignment(Align::Center);
  nothingSelected_->setColor(ThemeColor::DimText);
  for (Widget* body : {static_cast<Widget*>(tabs_.get()), static_cast<Widget*>(nothingSelected_.get())}) {
    body->place().minWidth = scaled(kLeastWidth);
    body->place().minHeight = scaled(kLeastHeight);
  }

  Box& foot = Widget::make<Box>(&window, Box::kRow);
  foot.restyle().columnGap = margin;
  locked_ = &Widget::make<CheckBox>(&foot, "Loc&ked");
  makeDefault_ = &Widget::make<CheckBox>(&foot, "&Use as Default");
  makeDefault_->setToolTip("From the next one on, new comments of this kind will look like this one.");
  Widget::make<Gap>(&foot).place().horizontal = Align::Fill;
  Button& closeButton = Widget::make<Button>(&foot, "&Close");
  closeButton.id = kTDMCancelItem;

  // Text that has been typed counts, unless the window is left with Escape.
  window.whenAskedToClose = [this, askToClose] {
    window_->commitTyping();
    askToClose();
  };
  // Escape goes straight to askToClose and so skips the commit above.
  window.filterKey = [askToClose](const GdkEventKey& key) {
    if (key.keyval == GDK_KEY_Escape) askToClose();
    return key.keyval == GDK_KEY_Escape;
  };
  // Connected to run after the window's own key handling, so that a field keeps the keys it uses.
  if (GtkWindow* const shown = window.gtkWindow())
    connectAfter<&PropertiesWindow::keyWasNotUsed>(shown, "key-press-event", this);
  // The button gets a copy of whenAskedToClose, which therefore has to be set before this line.
  closeButton.on(WidgetEvent::Changed, [finish = window.whenAskedToClose](Widget&) { finish(); });
  makeDefault_->on(WidgetEvent::Changed, [this](Widget&) { wantsDefault_ = makeDefault_->isOn(); });
  locked_->on(WidgetEvent::Changed, [this](Widget&) { lockPressed(); });
  window.whenMoved = [this] {
    const HVRect bounds = window_->bounds();
    place_ = GdkPoint{bounds.left, bounds.top};
  };
  // Comes last because the handler may call back at once to add panels, and these need the
  // notebook.
  tellPropertyHandler(&HVPropertyHandler::initGroup, document, this);
}

PropertiesWindow::~PropertiesWindow() {
  window_->destroy();  // first: its items may call their panels until they are gone
  for (const Panel& panel : panels_) shielded([&] { panel.record->destroy(panel.record); });
  // Unset when the window has never reported a move; the stored place then stays as it was.
  if (!place_) return;
  setPreference(kSection, kLeftKey, int32_t(place_->x));
  setPreference(kSection, kTopKey, int32_t(place_->y));
}

// The shortcuts of the document that it is about; but the one that closes is about this window.
gboolean PropertiesWindow::keyWasNotUsed(GdkEventKey* event) {
  // While the window is modal, no menu command may run behind it, so the key is passed on.
  const HVMenuItem item = isModal() ? nullptr : shortcutFor(*event);
  if (!item) return FALSE;
  window_->commitTyping();
  // Closing may destroy this object, so nothing after this line may touch a member.
  isControlKey(*event, 'w') ? window_->whenAskedToClose() : chooseMenuItem(item);
  return TRUE;
}

// --- On the screen -------------------------------------------------------------------------------

// Goes into the right corner of the pages that is further from the selected comment, so that changes can be watched.
void PropertiesWindow::moveAside() {
  PageView& view = shownOf(document_).view();
  const PageArea* const area = PageArea::of(view.handle());
  const std::vector<PDAnnot> comments = selectedComments(document_);
  if (!area || !area->window() || comments.empty()) return;
  HVRect comment;
  HavrView::annotationToDevice(view.handle(), comments.front(), &comment);
  // Compares twice the comment's middle with the height. From 500 to 600 in a view 800 high, 1100
  // > 800 counts as low, and the window goes to the top.
  const bool isLow = comment.top + comment.bottom > view.height();
  GdkPoint origin;
  gdk_window_get_origin(area->window(), &origin.x, &origin.y);
  const HVRect own = window_->bounds();
  const int margin = scaled(2 * kDialogMargin);
  // In a view of 1000 by 800, a window of 450 by 300 with a margin of 20 lands 530 to the right of
  // the view's origin, and either 20 or 460 below it.
  window_->moveTo(origin.x + view.width() - (own.right - own.left) - margin,
                  origin.y + (isLow ? margin : view.height() - (own.bottom - own.top) - 2 * margin));
}

void PropertiesWindow::takePlace() {
  // A window that is already open stays where the person has put it.
  if (window_->isOpen()) return;
  // Both coordinates must be stored; one alone is ignored.
  if (preference(kSection, kLeftKey) && preference(kSection, kTopKey)) {
    window_->moveTo(preferenceOr<int32_t>(kSection, kLeftKey, 0), preferenceOr<int32_t>(kSection, kTopKey, 0));
  } else {
    moveAside();
  }
  // A stored place may lie outside the present screen, and the corner beside the comment may do so
  // as well.
  window_->moveOntoScreen();
  if (const Panel* panel = currentPanel()) panel->page->focus();
}

void PropertiesWindow::open() {
  takePlace();
  window_->open();
}

void PropertiesWindow::runModal() {
  takePlace();
  window_->runModal();
}

void PropertiesWindow::close() {
  // Ends the modal loop first, so that runModal returns to showProperties, which then finishes
  // there.
  if (isModal()) window_->endModal(kTDMCancelItem);
  window_->close();
}

// --- Following the selection ---------------------------------------------------------------------

void PropertiesWindow::follow(HVDoc document) {
  // Has to come before the update, in which the handler may fill the fields with other values.
  window_->commitTyping();
  update(document);
  // The wish for a default holds for one selection only, so the box and the flag are cleared
  // together.
  makeDefault_->setOn(wantsDefault_ = false);
}

void PropertiesWindow::update(HVDoc document) {
  // Set before the handler is called, since the lock and the placing read the selection of this
  // document.
  document_ = document;
  tellPropertyHandler(&HVPropertyHandler::update, document, this, nullptr);
  // Can only be asked after the handler's update, which decides on the panels that show. Title and
  // default box are reset here just for the empty case; otherwise they are the handler's.
  const bool isEmpty = !currentPanel();
  tabs_->show(!isEmpty);
  nothingSelected_->show(isEmpty);
  if (isEmpty) {
    window_->setText(kPlainTitle);
    makeDefault_->enable(false);
  }
  showLock();
}

void PropertiesWindow::showLock() {
  const std::vector<PDAnnot> comments = selectedComments(document_);
  const auto count = size_t(std::ranges::count_if(
      comments, [](PDAnnot comment) { return PDModel::annotationFlags(comment) & kAnnotLocked; }));
  // One locked comment of three gives the mixed state, three of three give a tick, and none, or no
  // comments at all, an empty box.
  count > 0 && count < comments.size() ? locked_->setMixed() : locked_->setOn(count > 0);
  locked_->show(shownOf(document_).selectionType != atom("CHVAnnotToolSel"));
}

void PropertiesWindow::lockPressed() {
  // Read before the typing is committed, as that may cause changes which set the box anew.
  const bool isLocked = locked_->isOn();
  window_->commitTyping();
  tellPropertyHandler(&HVPropertyHandler::lockChanged, document_, this, nullptr, isLocked);
  // The handler does the locking. The update that follows shows the flags the comments really
  // have, even if it has refused.
  propertiesChanged();
}

// --- Panels --------------------------------------------------------------------------------------

void PropertiesWindow::addPanel(HVPropertyPanel* record, int32_t position) {
  // Starts hidden; the handler shows it with includePropertyPanel.
  Box& page = Widget::make<Box>(nullptr);
  page.show(false);
  const int margin = scaled(kDialogMargin);
  page.restyle().padding = {margin, margin, margin, margin};
  // Keeps panels_ sorted by position, with equal ones in order of arrival: 20 added to 10, 20, 30
  // goes before 30. The new page and those behind it are then moved into the notebook in turn, so
  // that the tabs follow the same order.
  const auto next = std::ranges::upper_bound(panels_, position, {}, &Panel::position);
  for (auto panel = panels_.insert(next, {record, record->getID(record), position, &page}); panel != panels_.end();
       ++panel)
    panel->page->moveTo(tabs_.get());

  page.setText(utf8Of(OwnedText(record->getTitle(record)).get()));
  // A panel whose create gives no dialog stays in the notebook as an empty page.
  if (const TDMDialog dialog = record->create(record)) moveContents(dialog, page);
  hearItems(page, [record](Widget& item, TDMNotifier notifier) {
    record->itemChanged(record, handleOf<TDMItem>(&item), notifier, int32_t(item.id));
  });
}

// The pointer leads into panels_, so it must not be kept across addPanel.
const PropertiesWindow::Panel* PropertiesWindow::panelOf(HSAtom id) const {
  const auto found = std::ranges::find(panels_, id, &Panel::id);
  return found != panels_.end() ? &*found : nullptr;
}

const PropertiesWindow::Panel* PropertiesWindow::currentPanel() const {
  const auto found = std::ranges::find(panels_, tabs_->current(), [](const Panel& panel) { return panel.page.get(); });
  return found != panels_.end() ? &*found : nullptr;
}

void providePropertiesWindow() {
  using namespace HavrViewUserInterface;
  using Group = HVPropertyGroup;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table.provide<addPropertyPanel, [](Group group, HVPropertyPanel* panel, int32_t position) {
    windowOf(group).addPanel(panel, position);
  }>();
  table.provide<includePropertyPanel, [](Group group, HSAtom id, bool include) {
    // An unknown id is passed over without an error, here and in selectPropertyPanel.
    if (const auto* panel = windowOf(group).panelOf(id)) panel->page->show(include);
  }>();
  table.provide<itemOfPropertyPanel, [](Group group, HSAtom id, int32_t itemId, TDMItem* item) {
    // The item is written in either case; for an unknown panel it becomes the handle of null.
    const auto* panel = windowOf(group).panelOf(id);
    *item = handleOf<TDMItem>(panel ? panel->page->withId(uint32_t(itemId)) : nullptr);
  }>();
  table.provide<propertyPanelOfId, [](Group group, HSAtom id) {
    const auto* panel = windowOf(group).panelOf(id);
    return panel ? panel->record : nullptr;
  }>();
  table.provide<currentPropertyPanel, [](Group group) {
    const auto* panel = windowOf(group).currentPanel();
    return panel ? panel->record : nullptr;
  }>();
  table.provide<selectPropertyPanel, [](Group group, HSAtom id) {
    if (const auto* panel = windowOf(group).panelOf(id)) windowOf(group).tabs_->select(*panel->page);
  }>();
  table.provide<setPropertyGroupFlags, [](Group group, uint32_t flags) {
    // Only disables the box; showLock still sets its tick and decides whether it is seen.
    windowOf(group).locked_->enable(!(flags & kPropertyLockIsFixed));
  }>();
  table.provide<setPropertyGroupTitle, [](Group group, HSText title) {
    const OwnedText owned(title);
    windowOf(group).window_->setText(utf8Of(title));
  }>();
  table.provide<showMakeDefault, [](Group group, bool on) { windowOf(group).makeDefault_->show(on); }>();
  table.provide<enableMakeDefault, [](Group group, bool on) { windowOf(group).makeDefault_->enable(on); }>();
  // Answers from the flag, which changes when the person presses the box and when follow clears
  // it.
  table.provide<makeDefaultIsTicked, [](Group group) { return windowOf(group).wantsDefault_; }>();
}

}  // namespace viewer

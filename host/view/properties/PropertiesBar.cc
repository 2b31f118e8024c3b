/*
 * Builds one toolbar for each document window and keeps it in step with the selection through the
 * property handler. Every bar enters a common list, through which updateAll, followText and
 * emptyAll reach it. The handler's controls are made when the bar first has to show and destroyed
 * when it hides or changes its document, so initToolbar and destroyToolbar come in pairs. The GTK
 * frame is made separately, on the first call of widget, and the rest of the code copes with its
 * absence. A viewport inside it scrolls whatever does not fit.
 */
#include "host/view/properties/PropertiesBar.h"

#include <vector>

#include "host/core/Texts.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/properties/Properties.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Drawings.h"
#include "host/widgets/Signals.h"

namespace viewer {
namespace {

constexpr char kSection[] = "HVPrivate", kShownKey[] = "ShowPropertiesToolbar";
constexpr int kIconSize = 24, kRoomRoundControls = 16, kSideMargin = 8, kArrowRoom = 8;

std::vector<PropertiesBar*>& all() {
  static auto& instance = *new std::vector<PropertiesBar*>;
  return instance;
}

// The cast holds only for a toolbar pointer that the handler got from a PropertiesBar; null raises
// an error.
PropertiesBar& barOf(HVPropertyToolbar toolbar) {
  if (!toolbar) raise(kErrorBadParameter);
  return *static_cast<PropertiesBar*>(toolbar);
}

}  // namespace

PropertiesBar::PropertiesBar() {
  row_ = &Widget::make<Box>(nullptr, Box::kRow);
  row_->setAccessibleName("Properties");
  row_->restyle().padding = {scaled(kSideMargin), 0, scaled(kSideMargin), 0};
  row_->restyle().columnGap = scaled(kSideMargin);
  title_ = &Widget::make<Label>(row_.get(), "Properties");
  title_->setColor(ThemeColor::DimText);
  all().push_back(this);
}

PropertiesBar::~PropertiesBar() {
  // The handler must let go of its controls while the row still exists. The adjustment's signals
  // are cut before the row is destroyed, so that its shrinking does not call followRoom on a bar
  // that is going.
  setDocument({});
  std::erase(all(), this);
  if (across_) g_signal_handlers_disconnect_by_data(across_, this);
  row_->destroy();
  g_weak_ref_clear(&focusBefore_);
  if (!frame_) return;
  gtk_widget_destroy(frame_);
  g_object_unref(frame_);
}

GtkWidget* PropertiesBar::widget() {
  if (frame_) return frame_;
  // The bar holds a reference of its own, so the frame outlives its removal from a window; the
  // destructor gives it up.
  frame_ = GTK_WIDGET(g_object_ref_sink(gtk_vbox_new(FALSE, 0)));
  GtkWidget* const middle = gtk_alignment_new(0, 0.5, 1, 0);
  gtk_container_add(GTK_CONTAINER(middle), row_->gtk());
  // However many controls there are, they do not widen the window. An arrow brings those that do not fit, and so does
  // the keyboard.
  GtkWidget* const room = gtk_viewport_new(nullptr, nullptr);
  gtk_viewport_set_shadow_type(GTK_VIEWPORT(room), GTK_SHADOW_NONE);
  gtk_widget_set_size_request(room, 1, std::max(scaled(kIconSize), lineHeight()) + scaled(kRoomRoundControls));
  gtk_container_add(GTK_CONTAINER(room), middle);
  across_ = gtk_viewport_get_hadjustment(GTK_VIEWPORT(room));
  gtk_container_set_focus_hadjustment(GTK_CONTAINER(row_->gtk()), across_);
  connect<&PropertiesBar::followRoom>(across_, "changed", this);
  more_ = gtk_button_new();
  gtk_button_set_relief(GTK_BUTTON(more_), GTK_RELIEF_NONE);
  gtk_button_set_focus_on_click(GTK_BUTTON(more_), FALSE);
  gtk_container_add(GTK_CONTAINER(more_),
                    newDrawing(scaled(kArrowRoom), 1, [this](cairo_t* cairo, int width, int height, const GdkColor&) {
                      cairo_translate(cairo, width / 2.0, height / 2);
                      if (showsLast()) cairo_scale(cairo, -1, 1);
                      paintArrow(cairo, 0, 0, true);
                    }));
  gtk_widget_set_can_focus(more_, FALSE);
  connect<&PropertiesBar::scrollOn>(more_, "clicked", this);
  connect<&PropertiesBar::scrolled>(across_, "value-changed", this);
  scrolled();
  GtkWidget *const line = gtk_hbox_new(FALSE, 0), *const edge = gtk_hseparator_new();
  gtk_box_pack_start(GTK_BOX(line), room, TRUE, TRUE, 0);
  gtk_box_pack_start(GTK_BOX(line), more_, FALSE, FALSE, 0);
  for (GtkWidget* part : {line, edge}) gtk_box_pack_start(GTK_BOX(frame_), part, FALSE, FALSE, 0);
  // The arrow button and the frame are left out: followRoom decides on the first, update on the
  // second.
  for (GtkWidget* part : {middle, room, gtk_bin_get_child(GTK_BIN(more_)), line, edge}) gtk_widget_show(part);
  connect<&PropertiesBar::focusMoves>(frame_, "focus", this);
  connect<&PropertiesBar::resized>(frame_, "size-allocate", this);
  return frame_;
}

// In a narrow window the title gives way to the controls.
bool PropertiesBar::hasRoomForTitle() const {
  // Before the first layout the width means nothing yet, so the title is taken to fit. After it, a
  // title of 80 and controls of 300 need 80 + 300 + 3 * 8 = 404 unscaled: padding on both sides
  // and the gap between.
  if (!frame_ || !controls_ || frame_->allocation.width <= 1) return true;
  return title_->widths().natural + controls_->widths().natural + 3 * scaled(kSideMargin) <= frame_->allocation.width;
}

void PropertiesBar::resized(GtkAllocation*) {
  // Asks for a deferred update instead of showing or hiding the title in the middle of GTK's
  // layout.
  if (controls_ && hasRoomForTitle() != title_->isSetVisible()) propertiesChanged();
}

// The arrow takes up room, too. It goes only when all fits without it.
void PropertiesBar::followRoom() {
  // Compares with the whole frame, not with the room beside the arrow. With contents of 490 in a
  // frame of 500 the arrow goes, even if it has left only 470; otherwise it would keep itself
  // there.
  gtk_widget_set_visible(more_, gtk_adjustment_get_upper(across_) > frame_->allocation.width);
  scrolled();
}

// The slack of 1 absorbs fractions in the scroll position. It is also true when everything fits.
bool PropertiesBar::showsLast() const {
  return gtk_adjustment_get_value(across_) >=
         gtk_adjustment_get_upper(across_) - gtk_adjustment_get_page_size(across_) - 1;
}

void PropertiesBar::scrolled() {
  gtk_widget_set_tooltip_text(more_, showsLast() ? "Back to the first properties" : "More properties");
  gtk_widget_queue_draw(more_);
}

// Scrolls to the next part of the bar, and from the last part to the first.
void PropertiesBar::scrollOn() {
  // Steps by 80 percent, so that some controls stay in sight. With a part of 400 and contents of
  // 1000 the positions are 0, 320, 600 (640 is cut to the last) and 0 again.
  const double part = gtk_adjustment_get_page_size(across_), last = gtk_adjustment_get_upper(across_) - part;
  gtk_adjustment_set_value(across_, showsLast() ? 0 : std::min(last, gtk_adjustment_get_value(across_) + part * 0.8));
}

// Runs before GTK moves the keyboard into the bar, or on within it.
gboolean PropertiesBar::focusMoves(GtkDirectionType) {
  // Moves within the bar must not overwrite the remembered widget. The reference is weak, since
  // that widget may be destroyed in the meantime.
  if (!row_->hasFocus())
    g_weak_ref_set(&focusBefore_, gtk_window_get_focus(GTK_WINDOW(gtk_widget_get_toplevel(frame_))));
  return FALSE;
}

void PropertiesBar::focusAsBefore() {
  GtkWidget* const before = static_cast<GtkWidget*>(g_weak_ref_get(&focusBefore_));
  if (!before) return;
  if (gtk_widget_get_mapped(before)) gtk_widget_grab_focus(before);
  g_object_unref(before);
}

bool PropertiesBar::giveKeyboardBack() {
  if (!row_->hasFocus()) return false;
  focusAsBefore();
  // Also false when the earlier widget is gone or hidden, as the keyboard then remains in the bar.
  return !row_->hasFocus();
}

void PropertiesBar::setDocument(HVDoc document) {
  if (controls_) {
    // Comes before the controls, clientData and document_ are changed, because the handler may
    // still need them to clean up.
    tellPropertyHandler(&HVPropertyHandler::destroyToolbar, this);
    controls_->destroy();
  }
  clientData = nullptr;
  document_ = document;
  update();
}

void PropertiesBar::update() {
  if (doPropertiesWait(document_)) return;
  const ShownDocument* const shown = findShown(document_);
  const uint32_t components = shown && shown->isLive() && !isFullScreen(document_) ? propertyComponents(document_) : 0;
  // A handler that needs the toolbar gets it even if the person has turned it off.
  const bool isShown = components & kPropertiesShowInToolbar && (isWanted() || components & kPropertiesNeedToolbar);
  if (frame_) gtk_widget_set_visible(frame_, isShown);
  if (!isShown) {
    // This calls update once more. The recursion ends there because controls_ is null after the
    // destruction.
    if (controls_) setDocument(document_);  // so that nothing in it goes on working
    return;
  }
  if (!controls_) {
    // Must exist before initToolbar, as propertyToolbarView hands this box to the handler. The
    // text controls are made at the same point, so they exist whenever controls_ does.
    controls_ = &Widget::make<Box>(row_.get());
    if (!textStyle_) textStyle_ = std::make_unique<TextStyleControls>(*row_);
    tellPropertyHandler(&HVPropertyHandler::initToolbar, document_, this);
  }
  const bool hadKeyboard = row_->hasFocus();
  tellPropertyHandler(&HVPropertyHandler::update, document_, nullptr, this);
  // Comes after the handler's update, so that a title for text being edited wins over the one the
  // handler has set.
  const std::string textTitle = textStyle_->show(document_);
  controls_->show(textTitle.empty());
  if (!textTitle.empty()) title_->setText(textTitle);
  title_->show(hasRoomForTitle());
  if (hadKeyboard && !row_->hasFocus()) focusAsBefore();  // its control has gone with the row
}

bool PropertiesBar::isWanted() { return preferenceOr(kSection, kShownKey, true); }

void PropertiesBar::setWanted(bool on) {
  setPreference(kSection, kShownKey, on);
  updateAll();
}

bool PropertiesBar::any() { return !all().empty(); }

void PropertiesBar::updateAll() {
  // Counts by index because a handler called from update might add or remove a bar, which would
  // break iterators.
  for (size_t i = 0; i < all().size(); ++i) all()[i]->update();
}

void PropertiesBar::followText() {
  for (PropertiesBar* bar : all())
    if (bar->controls_) bar->textStyle_->show(bar->document_);
}

void PropertiesBar::emptyAll() {
  for (PropertiesBar* bar : all()) bar->setDocument({});
}

void providePropertiesBar() {
  using namespace HavrViewUserInterface;
  using Toolbar = HVPropertyToolbar;
  HostTable& table = *gHavrViewUserInterfaceHFT;
  table
      .provide<propertyToolbarView, [](Toolbar toolbar) { return handleOf<HVView>(barOf(toolbar).controls_.get()); }>();
  table.provide<propertyToolbarClientData, [](Toolbar toolbar) { return barOf(toolbar).clientData; }>();
  table.provide<setPropertyToolbarClientData, [](Toolbar toolbar, void* data) { barOf(toolbar).clientData = data; }>();
  table.provide<setPropertyToolbarTitle, [](Toolbar toolbar, HSText title) {
    const OwnedText owned(title);
    barOf(toolbar).title_->setText(utf8Of(title));
  }>();
}

}  // namespace viewer

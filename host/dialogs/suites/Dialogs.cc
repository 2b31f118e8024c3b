#include <gdk/gdkkeysyms.h>

#include "host/api/dialogs/DialogPages.h"
#include "host/dialogs/Help.h"
#include "host/dialogs/suites/Drawers.h"
#include "host/dialogs/suites/Items.h"
#include "host/dialogs/suites/PluginResources.h"
#include "host/dialogs/suites/Suites.h"
#include "host/widgets/DialogItems.h"
#include "host/widgets/HandleTable.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

using DialogProcedures = Procedures<TDMDialog>;

struct DialogState {
  TDMDialogStyle style = kTDMModalStyle;
};

Window& windowOf(TDMDialog dialog) { return widgetOf<Window>(dialog); }

void defaultNotify(TDMDialog dialog, TDMNotifier notifier) {
  Window* window = findWidget<Window>(dialog);
  const Widget* item = notifier ? findWidget(notifier->item) : nullptr;
  if (!window || !item || notifier->type != std::string_view(kTDMUserChangedNotifier)) return;
  if (item->id < kTDMOKItem || item->id > kTDMOtherItem) return;
  window->isModal() ? window->endModal(int(item->id)) : window->close();
}

void notifyDialog(Window& window, TDMNotifier notifier) {
  const auto procedure = DialogProcedures::of(window).notify;
  (procedure ? procedure : &defaultNotify)(handleOf<TDMDialog>(&window), notifier);
}

bool defaultTrack(TDMDialog dialog, TDMTracker tracker) {
  Widget* item = windowOf(dialog).focused();
  const auto procedure = item ? Procedures<TDMItem>::of(*item).track : nullptr;
  return procedure && procedure(handleOf<TDMItem>(item), tracker);
}

bool track(Window& window, const GdkEventKey& key) {
  const TDMTrackerRec tracker{.virtualKey = key.keyval == GDK_KEY_F1 || key.keyval == GDK_KEY_Help ? kTDMHelpKey : 0,
                              .keyCode = key.keyval == GDK_KEY_Return     ? 13
                                         : key.keyval == GDK_KEY_KP_Enter ? 3
                                                                          : int32_t(gdk_keyval_to_unicode(key.keyval))};
  const auto procedure = DialogProcedures::of(window).track;
  return (procedure ? procedure : &defaultTrack)(handleOf<TDMDialog>(&window), &tracker);
}

void connect(Window& window) {
  const auto sender = [&window](const char* type) {
    return [&window, type] {
      const TDMNotifierRec notifier{type, {}};
      notifyDialog(window, &notifier);
    };
  };
  window.whenMoved = sender(kTDMWindowMovedNotifier);
  window.whenResized = sender(kTDMBoundsChangedNotifier);
  window.whenDeactivated = sender(kTDMDeactivateWindowNotifier);
  window.filterKey = [&window](const GdkEventKey& key) { return track(window, key); };
  hearItems(window, [&window](Widget&, TDMNotifier notifier) { notifyDialog(window, notifier); });
}

TDMDialog create(MLPlugin* plugin, const char* name, int32_t number, TDMDialogStyle style, TDMDialogInitProcedure* init,
                 void* userData, int32_t, GtkWidget* parent) {
  const LayoutElement layout = loadLayout(plugin, name, number);
  const bool floats = (style >= 2 && style <= 5) || style == 7;
  Window& window = Widget::make<Window>(nullptr, floats ? Window::Kind::Palette : Window::Kind::Dialog);
  OwnedWindow owned(&window);
  window.attached<DialogState>().style = style;
  window.setOwner(parent ? GTK_WINDOW(parent) : nullptr);
  DialogProcedures::of(window).userData = userData;
  fillWindow(window, layout);
  connect(window);
  if (init && init(handleOf<TDMDialog>(&window)) != 0) return {};
  return handleOf<TDMDialog>(owned.release());
}

int32_t runModal(MLPlugin* plugin, const char* name, int32_t number, TDMDialogStyle style, TDMDialogInitProcedure* init,
                 void* userData, int32_t options, GtkWidget* parent) {
  const OwnedWindow window(findWidget<Window>(create(plugin, name, number, style, init, userData, options, parent)));
  return window.get() ? window.get()->runModal() : kTDMCancelItem;
}

TDMItem getItem(TDMDialog dialog, int32_t id) {
  Window& window = windowOf(dialog);
  return handleOf<TDMItem>(id == kTDMFirstItem ? nextItem(window) : id ? window.withId(uint32_t(id)) : nullptr);
}

void setHelpIdentifier(TDMDialog dialog, const char* identifier) {
  if (Widget* help = windowOf(dialog).withId(kTDMHelpItem)) help->show(hasHelpPage(identifier));
}

void provideDialogSuite() {
  using namespace TDMDialogSuite;
  HostTable& table = suite("TDM Dialog Suite");
  table.provide<TDMDialogSuite::create, [](MLPlugin* plugin, const char* name, int32_t number, TDMDialogStyle style,
                                           TDMDialogInitProcedure* init, void* userData, int32_t options) {
    return viewer::create(plugin, name, number, style, init, userData, options, nullptr);
  }>();
  table.provide<runDialog, [](TDMDialog dialog) { return windowOf(dialog).runModal(); }>();
  table.provide<endModal, [](TDMDialog dialog, int32_t result, bool) { windowOf(dialog).endModal(result); }>();
  table.provide<destroyDialog, [](TDMDialog dialog) { windowOf(dialog).destroy(); }>();

  table.provide<exchangeContents,
                [](TDMDialog dialog, TDMDialog other) { windowOf(dialog).exchangeContents(windowOf(other)); }>();

  table.provide<setDrawProc, &setDrawProcedure<TDMDialog>>();
  table.provide<defaultDraw, [](TDMDialog, TDMDrawer) { drawAsUsual(); }>();
  table.provide<setTrackProc,
                [](TDMDialog dialog, auto procedure) { DialogProcedures::of(dialog).track = procedure; }>();
  table.provide<TDMDialogSuite::defaultTrack, &viewer::defaultTrack>();
  table.provide<setNotifyProc,
                [](TDMDialog dialog, auto procedure) { DialogProcedures::of(dialog).notify = procedure; }>();
  table.provide<TDMDialogSuite::defaultNotify, &viewer::defaultNotify>();
  table.provide<setDestroyProc, &DialogProcedures::setDestroy>();
  table.provide<setUserData, [](TDMDialog dialog, void* data) { DialogProcedures::of(dialog).userData = data; }>();
  table.provide<getUserData, [](TDMDialog dialog) { return DialogProcedures::of(dialog).userData; }>();

  table.provide<TDMDialogSuite::getItem, &viewer::getItem>();
  table.provide<getStyle, [](TDMDialog dialog) { return windowOf(dialog).attached<DialogState>().style; }>();
  table.provide<getPlatformWindow, [](TDMDialog dialog) { return handleOf<TDMWindow>(&windowOf(dialog)); }>();
  table.provide<showDialog,
                [](TDMDialog dialog, bool on) { on ? windowOf(dialog).open() : windowOf(dialog).close(); }>();
  table.provide<getBounds, [](TDMDialog dialog, HVRect* bounds) { *bounds = windowOf(dialog).bounds(); }>();
  table.provide<setBounds, [](TDMDialog dialog, const HVRect* bounds) { windowOf(dialog).setBounds(*bounds); }>();
  table.provide<moveTo, [](TDMDialog dialog, int32_t left, int32_t top) { windowOf(dialog).moveTo(left, top); }>();
  table.provide<setTitle, [](TDMDialog dialog, const char16_t* text) { windowOf(dialog).setText(fromUnits(text)); }>();
  table.provide<getTitleLength, [](TDMDialog dialog) { return countUnits(windowOf(dialog).text()); }>();
  table.provide<getTitle, [](TDMDialog dialog, char16_t* buffer, int32_t room) {
    copyUnits(windowOf(dialog).text(), buffer, room);
  }>();
  table
      .provide<setDefaultItem, [](TDMDialog dialog, int32_t id) { windowOf(dialog).setDefaultButton(uint32_t(id)); }>();
  table.provide<getDefaultItem, [](TDMDialog dialog) { return int32_t(windowOf(dialog).defaultButton()); }>();
  table.provide<setCancelItem, [](TDMDialog dialog, int32_t id) { windowOf(dialog).cancelButton = uint32_t(id); }>();
  table.provide<getCancelItem, [](TDMDialog dialog) { return int32_t(windowOf(dialog).cancelButton); }>();
  table.provide<setFocusItem, [](TDMDialog, TDMItem item) { widgetOf(item).focus(); }>();
  table.provide<getFocusItem, [](TDMDialog dialog) { return handleOf<TDMItem>(windowOf(dialog).focused()); }>();
  table.provide<TDMDialogSuite::setHelpIdentifier, &viewer::setHelpIdentifier>();
}

}  // namespace

void provideDialogSuites() {
  provideDialogSuite();

  HostTable& conversion = suite("TDM UIT Conversion Suite");
  conversion.provide<TDMUITConversionSuite::createDialog, &create>();
  conversion.provide<TDMUITConversionSuite::runModal, &runModal>();
  conversion.provide<TDMUITConversionSuite::getUitItem, [](TDMItem item) { return handleCast<UITItem>(item); }>();
  conversion.provide<TDMUITConversionSuite::getDialogItem,
                     [](UITItem item) { return isItem(widgetOf(item)) ? handleCast<TDMItem>(item) : TDMItem{}; }>();
  conversion.provide<TDMUITConversionSuite::findPanelItem, [](UITItem root, int32_t id) {
    return handleOf<TDMItem>(id ? widgetOf(root).withId(uint32_t(id)) : nullptr);
  }>();

  suite("TDM Host Suite").provide<TDMHostSuite::beforeValidate, [] {
    if (Window* window = Window::frontModal()) window->commitTyping();
  }>();

  HostTable& notifiers = suite("TDM Notifier Suite");
  notifiers.provide<TDMNotifierSuite::isType, [](TDMNotifier notifier, const char* type) {
    return notifier && std::string_view(notifier->type) == type;
  }>();
  notifiers
      .provide<TDMNotifierSuite::getItem, [](TDMNotifier notifier) { return notifier ? notifier->item : TDMItem{}; }>();

  HostTable& trackers = suite("TDM Tracker Suite");
  trackers.provide<TDMTrackerSuite::getAction, [](TDMTracker) { return kTDMKeystrokeAction; }>();
  trackers.provide<TDMTrackerSuite::getVirtualKey, [](TDMTracker tracker) { return tracker->virtualKey; }>();
  trackers.provide<TDMTrackerSuite::getKeyCode, [](TDMTracker tracker) { return tracker->keyCode; }>();
}

}  // namespace viewer

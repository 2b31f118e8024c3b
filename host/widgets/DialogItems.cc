/*
 * Reports the user's changes of dialog items to the nearest widget above them that listens, and
 * moves a dialog's items into another window.
 */
#include "host/widgets/DialogItems.h"

#include "host/api/dialogs/DialogPages.h"

namespace viewer {
namespace {

struct Holder {
  ItemListener listener;
};

Widget* holderOf(Widget& item) {
  Widget* widget = item.parent();
  while (widget && !widget->attached<Holder>().listener) widget = widget->parent();
  return widget;
}

}  // namespace

void hearItems(Widget& holder, ItemListener listener) {
  // A later listener replaces the earlier one, and the handlers below are connected only the first
  // time, so no change is told twice.
  if (std::exchange(holder.attached<Holder>().listener, std::move(listener))) return;
  for (const auto& [event, type] : {std::pair{WidgetEvent::Changed, kTDMUserChangedNotifier},
                                    std::pair{WidgetEvent::Editing, kTDMIntermediateChangeNotifier}})
    holder.on(event, [&holder, type = type](Widget& item) {
      // With holders inside each other, only the nearest one acts.
      if (holderOf(item) != &holder) return;
      const TDMNotifierRec notifier{type, handleOf<TDMItem>(&item)};
      const auto procedure = Procedures<TDMItem>::of(item).notify;
      procedure ? procedure(notifier.item, &notifier) : passToHolder(item, &notifier);
    });
}

void passToHolder(Widget& item, TDMNotifier notifier) {
  Widget* holder = holderOf(item);
  if (!holder) return;
  // The listener may drop the holder or replace itself, so the holder and a copy of the listener
  // are kept for the call.
  const auto alive = holder->shared_from_this();
  ItemListener(holder->attached<Holder>().listener)(item, notifier);
}

Widget& moveContents(TDMDialog dialog, Widget& holder) {
  Window& window = widgetOf<Window>(dialog);
  Widget& root = widgetOf(handleOf<TDMItem>(window.withId(uint32_t(kTDMRootItem))));
  // The root must leave before the window is destroyed with its contents.
  root.moveTo(&holder);
  window.destroy();
  return root;
}

}  // namespace viewer

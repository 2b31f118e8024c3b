#include "host/print/Printers.h"

#include <gtk/gtkunixprint.h>

#include <algorithm>
#include <memory>

#include "host/script/ScriptHeap.h"
#include "host/view/input/Input.h"

namespace viewer {
namespace {

constexpr guint kLongestWait = 5'000;  // milliseconds. Without a print server GTK would wait for ever

// GTK holds on to it for as long as it searches.
struct Search {
  std::vector<Printer> found;
  bool isOver = false;
};

gboolean add(GtkPrinter* printer, gpointer search) {
  if (!gtk_printer_is_virtual(printer))
    (*static_cast<std::shared_ptr<Search>*>(search))
        ->found.push_back({gtk_printer_get_name(printer), bool(gtk_printer_is_default(printer))});
  return FALSE;
}

void finish(gpointer search) {
  const std::unique_ptr<std::shared_ptr<Search>> held(static_cast<std::shared_ptr<Search>*>(search));
  (*held)->isOver = true;
}

}  // namespace

std::vector<Printer> printers() {
  const InputPause pause;
  const ScriptHeap::Waiting waiting;
  const auto search = std::make_shared<Search>();
  gtk_enumerate_printers(&add, new std::shared_ptr<Search>(search), &finish, FALSE);
  const auto giveUp = [](gpointer isLate) -> gboolean {
    *static_cast<bool*>(isLate) = true;
    return TRUE;
  };
  bool isLate = false;
  const guint timer = g_timeout_add(kLongestWait, giveUp, &isLate);
  while (!search->isOver && !isLate) g_main_context_iteration(nullptr, TRUE);
  g_source_remove(timer);
  std::ranges::sort(search->found, {}, &Printer::name);
  return search->found;
}

}  // namespace viewer

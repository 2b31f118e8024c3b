#include "host/print/Printers.h"

#include <gtk/gtkunixprint.h>

#include <algorithm>

#include "host/script/ScriptHeap.h"
#include "host/view/input/Input.h"

namespace viewer {

std::vector<Printer> printers() {
  const InputPause pause;
  const ScriptHeap::Waiting waiting;
  std::vector<Printer> all;
  gtk_enumerate_printers(
      [](GtkPrinter* printer, gpointer found) -> gboolean {
        if (!gtk_printer_is_virtual(printer))
          static_cast<std::vector<Printer>*>(found)->push_back(
              {gtk_printer_get_name(printer), bool(gtk_printer_is_default(printer))});
        return FALSE;
      },
      &all, nullptr, TRUE);
  std::ranges::sort(all, {}, &Printer::name);
  return all;
}

}  // namespace viewer

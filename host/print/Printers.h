// The printers of this machine, the dialog that chooses one, and jobs on their way there. All of it waits for the print
// server, and runs the main loop meanwhile.
#pragma once

#include <gtk/gtk.h>

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "host/pdf/pages/OpenPageFile.h"
#include "host/print/Sheets.h"

typedef struct _GtkPrinter GtkPrinter;

namespace viewer {

struct Printer {
  std::string name;
  bool isDefault = false;
  Owned<GtkPrinter, &g_object_unref> handle;
};

// Answers the printers as they are now; "Print to File" is none.
std::vector<Printer> printers();

struct PrintChoice {
  Owned<GtkPrinter, &g_object_unref> printer;
  Owned<GtkPrintSettings, &g_object_unref> settings;
  Owned<GtkPageSetup, &g_object_unref> paper;  // null: as is usual in this country
  bool isPreview = false;

  // Answers what was chosen for the order of pages and their places. A printer that makes copies itself is left to do
  // so.
  PaperAndOrder arrangement() const;
  std::vector<int32_t> pages(int32_t count, int32_t present) const;
  std::filesystem::path file() const;  // of "Print to File"; empty for a printer
};

// Begins with a choice of an earlier time, and replaces it. Answers false when the person cancels.
bool askForPrinter(GtkWindow* parent, int32_t presentPage, PrintChoice& choice);

// Writes a job with `write(path, arrangement, isFile)`, which answers false when it is given up, and sends it. Answers
// false, too, when the person does not wait until the printer has taken it: it may print all the same.
using JobWriter = std::function<bool(const std::string& path, const PaperAndOrder& how, bool isForReader)>;
bool sendToPrinter(const std::string& title, const PrintChoice& choice, const JobWriter& write);

}  // namespace viewer

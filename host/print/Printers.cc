/*
 * Finds the machine's printers, asks for one with GTK's dialog, and hands it a job written as a
 * PDF. GTK answers through callbacks on the main loop, so the waiting functions run that loop
 * until a flag is set or patience ends. The flags lie in shared state of which GTK holds a share
 * of its own, because an answer can come after the waiting function has returned. A PrintChoice
 * carries the dialog's answers to the code that needs an arrangement, a list of pages or a target
 * file. Sending puts the arrangement into the PDF itself and gives GTK neutral settings, so that
 * nothing is applied twice.
 */
#include "host/print/Printers.h"

#include <gtk/gtkunixprint.h>

#include <algorithm>
#include <memory>
#include <optional>

#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/files/Files.h"
#include "host/net/requests/WaitWindow.h"
#include "host/script/ScriptHeap.h"
#include "host/view/input/Input.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

using Settings = Owned<GtkPrintSettings, &g_object_unref>;

// The time is in milliseconds.
constexpr guint kLongestSearch = 5'000;  // without a print server GTK would search for ever
constexpr guint kSendingUnseen = 1'000;  // then a window shows that the printer has not taken the job yet

// GTK holds on to it for as long as it searches.
struct Search {
  // Grows by one printer at a time, so after a search that was cut short it holds those that had
  // answered by then.
  std::vector<Printer> found;
  bool isOver = false;
};

// GTK only lends the printer for this call, so the entry takes a reference of its own, which the
// handle gives back. FALSE lets the search go on; TRUE would end it at this printer.
gboolean add(GtkPrinter* printer, gpointer search) {
  if (!gtk_printer_is_virtual(printer))
    (*static_cast<std::shared_ptr<Search>*>(search))
        ->found.push_back({gtk_printer_get_name(printer), bool(gtk_printer_is_default(printer)),
                           decltype(Printer::handle)(GTK_PRINTER(g_object_ref(printer)))});
  return FALSE;
}

// GTK calls this when it drops the search. It takes back the share that printers() made with new,
// and frees it on return, after the flag is set.
void finish(gpointer search) {
  const std::unique_ptr<std::shared_ptr<Search>> held(static_cast<std::shared_ptr<Search>*>(search));
  (*held)->isOver = true;
}

// Runs the main loop until `isOver`, with mouse and keyboard paused. False when that takes too long.
bool comesIn(guint milliseconds, const bool& isOver) {
  const InputPause pause;
  bool isLate = false;
  const auto giveUp = [](gpointer isLate) -> gboolean {
    *static_cast<bool*>(isLate) = true;
    // The timer goes on firing, so that it still exists when g_source_remove is called; a source
    // that had ended itself would make that call complain.
    return G_SOURCE_CONTINUE;
  };
  // The iteration below blocks until something happens, so the timer is also what wakes it when no
  // answer comes.
  const guint timer = g_timeout_add(milliseconds, giveUp, &isLate);
  while (!isOver && !isLate) g_main_context_iteration(nullptr, TRUE);
  g_source_remove(timer);
  return isOver;
}

// A job under way. GTK holds on to it until the printer has taken it, which may be never.
struct Sending {
  bool isOver = false;
  std::string failure;
};

// Answers false when the person does not want to wait any longer.
bool waitForPrinter(const Sending& sending) {
  // A quick printer is done within this first second, and no window flashes up.
  if (comesIn(kSendingUnseen, sending.isOver)) return true;
  const IdleHold hold;
  std::optional<WaitWindow> window;
  // Without a screen there is no window to cancel in, and only the end of the job stops the loop.
  if (hasScreen()) window.emplace("the printer");
  while (!sending.isOver && !(window && window->isCancelled())) g_main_context_iteration(nullptr, TRUE);
  return sending.isOver;
}

// The printer is not asked to do once more what the viewer does itself.
Settings settingsForPrinter(GtkPrintSettings* chosen) {
  // Works on a copy, as the choice must keep its values for arrangement() and for the next dialog.
  // With 50 % chosen, the pages in the file are already at 0.5; left in the settings, it would
  // bring them down to 0.25. Copies and collating stay as chosen.
  Settings settings(gtk_print_settings_copy(chosen));
  gtk_print_settings_set_print_pages(settings.get(), GTK_PRINT_PAGES_ALL);
  gtk_print_settings_set_page_set(settings.get(), GTK_PAGE_SET_ALL);
  gtk_print_settings_set_reverse(settings.get(), FALSE);
  gtk_print_settings_set_scale(settings.get(), 100);
  gtk_print_settings_set_number_up(settings.get(), 1);
  gtk_print_settings_set_orientation(settings.get(), GTK_PAGE_ORIENTATION_PORTRAIT);
  return settings;
}

// GTK's dialog previews the paper that it is given, but its menu goes on saying "Portrait". The entries stand in the
// order of GtkPageOrientation.
void showOrientation(GtkWidget* widget, gpointer orientation) {
  // Walks through the dialog's widgets and knows the orientation menu by its first entry, which is
  // GTK's own translation of "Portrait". The column must be checked first, because a column of
  // another type would write something else than a string into `text`.
  GtkTreeModel* const entries = GTK_IS_COMBO_BOX(widget) ? gtk_combo_box_get_model(GTK_COMBO_BOX(widget)) : nullptr;
  GtkTreeIter first;
  if (entries && gtk_tree_model_get_column_type(entries, 0) == G_TYPE_STRING &&
      gtk_tree_model_get_iter_first(entries, &first)) {
    gchar* text = nullptr;
    gtk_tree_model_get(entries, &first, 0, &text, -1);
    const Owned<gchar, &g_free> owned(text);
    if (g_strcmp0(text, g_dgettext("gtk20", "Portrait")) == 0)
      gtk_combo_box_set_active(GTK_COMBO_BOX(widget), GPOINTER_TO_INT(orientation));
  }
  // Unlike gtk_container_foreach, this also visits the children that a container counts as
  // internal.
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), &showOrientation, orientation);
}

// A new setup has the default paper size of the locale and stands upright. The caller owns it.
GtkPageSetup* usualPaper() { return gtk_page_setup_new(); }

}  // namespace

// The enumeration returns at once, and its results arrive while comesIn runs the loop. After the
// time limit the list holds what has come so far, perhaps nothing. A late add() still finds a
// living Search then, through the share that was made for GTK.
std::vector<Printer> printers() {
  const ScriptHeap::Waiting waiting;
  const auto search = std::make_shared<Search>();
  gtk_enumerate_printers(&add, new std::shared_ptr<Search>(search), &finish, FALSE);
  comesIn(kLongestSearch, search->isOver);
  std::ranges::sort(search->found, {}, &Printer::name);
  return std::move(search->found);
}

PaperAndOrder PrintChoice::arrangement() const {
  // GTK gives the paper's size upright and the orientation apart from it, just as PaperAndOrder
  // keeps them: A4 in landscape stays about 595 by 842 points, with isLandscape set.
  const Owned<GtkPageSetup, &g_object_unref> sheet(paper ? gtk_page_setup_copy(paper.get()) : usualPaper());
  GtkPaperSize* const size = gtk_page_setup_get_paper_size(sheet.get());
  const GtkPageOrientation orientation = gtk_page_setup_get_orientation(sheet.get());
  PaperAndOrder how;
  how.width = gtk_paper_size_get_width(size, GTK_UNIT_POINTS);
  how.height = gtk_paper_size_get_height(size, GTK_UNIT_POINTS);
  how.isLandscape =
      orientation == GTK_PAGE_ORIENTATION_LANDSCAPE || orientation == GTK_PAGE_ORIENTATION_REVERSE_LANDSCAPE;
  // One margin serves all sides, so the widest counts: 12, 12, 18 and 12 points give 18. It stays
  // 0 for a virtual printer and for one that reports no margins.
  double top = 0, bottom = 0, left = 0, right = 0;
  if (printer && !gtk_printer_is_virtual(printer.get()) &&
      gtk_printer_get_hard_margins(printer.get(), &top, &bottom, &left, &right))
    how.margin = std::max({top, bottom, left, right});
  // Without settings the defaults of PaperAndOrder hold. Copies stay at 1 in either case;
  // sendToPrinter fills them in from the job.
  if (!settings) return how;
  how.scale = gtk_print_settings_get_scale(settings.get()) / 100;
  how.pagesPerSheet = gtk_print_settings_get_number_up(settings.get());
  how.order = gtk_print_settings_get_number_up_layout(settings.get());
  how.isReversed = gtk_print_settings_get_reverse(settings.get());
  const GtkPageSet sheets = gtk_print_settings_get_page_set(settings.get());
  if (sheets != GTK_PAGE_SET_ALL) how.sheets = sheets == GTK_PAGE_SET_ODD ? PaperAndOrder::kOdd : PaperAndOrder::kEven;
  return how;
}

std::vector<int32_t> PrintChoice::pages(int32_t count, int32_t present) const {
  const GtkPrintPages choice = settings ? gtk_print_settings_get_print_pages(settings.get()) : GTK_PRINT_PAGES_ALL;
  // Pages count from 0, and both ends belong to a range. With 10 pages, {2, 4} gives 2, 3, 4, and
  // {8, -1} gives 8, 9, as an end below 0 means the last page. What lies beyond the document is
  // cut off, while the order of the ranges and repeated pages are kept. A document without pages
  // gives an empty list.
  std::vector<GtkPageRange> ranges{{0, count - 1}};
  if (choice == GTK_PRINT_PAGES_CURRENT) ranges = {{present, present}};
  if (choice == GTK_PRINT_PAGES_RANGES) {
    int length = 0;
    const Owned<GtkPageRange, &g_free> chosen(gtk_print_settings_get_page_ranges(settings.get(), &length));
    ranges.assign(chosen.get(), chosen.get() + length);
  }
  std::vector<int32_t> pages;
  for (const GtkPageRange& range : ranges)
    for (int32_t page = std::max(range.start, 0); page < count && (range.end < 0 || page <= range.end); ++page)
      pages.push_back(page);
  return pages;
}

std::filesystem::path PrintChoice::file() const {
  // The settings can hold a file name even when a real printer is chosen, so the kind of printer
  // decides. A URL that names no local file gives an empty path as well.
  const char* const url = settings ? gtk_print_settings_get(settings.get(), GTK_PRINT_SETTINGS_OUTPUT_URI) : nullptr;
  if (!url || !printer || !gtk_printer_is_virtual(printer.get())) return {};
  const Owned<char, &g_free> path(g_filename_from_uri(url, nullptr, nullptr));
  return path ? path.get() : "";
}

bool askForPrinter(GtkWindow* parent, int32_t presentPage, PrintChoice& choice) {
  const ModalLoop modal;
  const ScriptHeap::Waiting waiting;
  GtkWidget* const widget = gtk_print_unix_dialog_new("Print", parent);
  const Owned<GtkWidget, &gtk_widget_destroy> remover(widget);
  GtkPrintUnixDialog* const dialog = GTK_PRINT_UNIX_DIALOG(widget);
  // Tells GTK what the viewer does by itself, so that the dialog can offer it for printers that
  // lack it.
  gtk_print_unix_dialog_set_manual_capabilities(
      dialog,
      GtkPrintCapabilities(GTK_PRINT_CAPABILITY_PAGE_SET | GTK_PRINT_CAPABILITY_COPIES | GTK_PRINT_CAPABILITY_COLLATE |
                           GTK_PRINT_CAPABILITY_REVERSE | GTK_PRINT_CAPABILITY_SCALE |
                           GTK_PRINT_CAPABILITY_GENERATE_PDF | GTK_PRINT_CAPABILITY_PREVIEW |
                           GTK_PRINT_CAPABILITY_NUMBER_UP | GTK_PRINT_CAPABILITY_NUMBER_UP_LAYOUT));
  gtk_print_unix_dialog_set_embed_page_setup(dialog, TRUE);
  if (choice.settings) gtk_print_unix_dialog_set_settings(dialog, choice.settings.get());
  if (choice.paper) {
    gtk_print_unix_dialog_set_page_setup(dialog, choice.paper.get());
    showOrientation(widget, GINT_TO_POINTER(gtk_page_setup_get_orientation(choice.paper.get())));
  }
  gtk_print_unix_dialog_set_current_page(dialog, presentPage);
  const int answer = gtk_dialog_run(GTK_DIALOG(dialog));
  // Up to here `choice` is untouched, so a cancelled dialog leaves the earlier one whole. APPLY is
  // the answer of the Preview button.
  if (answer != GTK_RESPONSE_OK && answer != GTK_RESPONSE_APPLY) return false;
  choice.isPreview = answer == GTK_RESPONSE_APPLY;
  GtkPrinter* const printer = gtk_print_unix_dialog_get_selected_printer(dialog);
  // The printer and the page setup belong to the dialog, which is destroyed on return, hence the
  // extra reference and the copy. The settings come as a new object and are taken over as they
  // are.
  choice.printer.reset(printer ? GTK_PRINTER(g_object_ref(printer)) : nullptr);
  choice.settings.reset(gtk_print_unix_dialog_get_settings(dialog));
  choice.paper.reset(gtk_page_setup_copy(gtk_print_unix_dialog_get_page_setup(dialog)));
  // A preview can do without a printer, a job cannot.
  return choice.printer || choice.isPreview;
}

bool sendToPrinter(const std::string& title, const PrintChoice& choice, const JobWriter& write) {
  const Settings settings = settingsForPrinter(choice.settings.get());
  const Owned<GtkPageSetup, &g_object_unref> paper(choice.paper ? gtk_page_setup_copy(choice.paper.get())
                                                                : usualPaper());
  gtk_page_setup_set_orientation(paper.get(), GTK_PAGE_ORIENTATION_PORTRAIT);
  // The job must exist before the file is written, because its num_copies and collate say how
  // often the file itself has to repeat the sheets.
  const Owned<GtkPrintJob, &g_object_unref> job(
      gtk_print_job_new(title.c_str(), choice.printer.get(), settings.get(), paper.get()));
  PaperAndOrder how = choice.arrangement();
  how.copies = job->num_copies;
  how.isCollated = job->collate;
  const std::string file = temporaryPlatformPath("pdf");
  // Declared after `file`, so it is destroyed first and unlinks while the string still holds the
  // name.
  const Owned<const char, &unlink> remover(file.c_str());
  if (!write(file, how, gtk_printer_is_virtual(choice.printer.get()))) return false;

  const ScriptHeap::Waiting waiting;
  GError* reported = nullptr;
  if (!gtk_print_job_set_source_file(job.get(), file.c_str(), &reported)) {
    const Owned<GError, &g_error_free> error(reported);
    raise(kErrorGeneric, error->message);
  }
  using Held = std::shared_ptr<Sending>;
  const Held sending = std::make_shared<Sending>();
  // The share made with new goes to GTK and is deleted by the last function. So the answer has
  // somewhere to go even when the person has stopped waiting and this function has returned.
  gtk_print_job_send(
      job.get(),
      [](GtkPrintJob*, gpointer held, GError* error) {
        Sending& sending = **static_cast<Held*>(held);
        sending.isOver = true;
        // GTK's error is only lent for the call, so its text is copied.
        if (error) sending.failure = error->message;
      },
      new Held(sending), [](gpointer held) { delete static_cast<Held*>(held); });
  if (!waitForPrinter(*sending)) return false;
  if (!sending->failure.empty()) raise(kErrorGeneric, sending->failure.c_str());
  return true;
}

}  // namespace viewer

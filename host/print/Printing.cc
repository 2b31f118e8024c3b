#include "host/print/Printing.h"

#include <cairo-pdf.h>
#include <gtk/gtk.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <optional>

#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/print/PrintedPage.h"
#include "host/print/Printers.h"
#include "host/script/NativeMembers.h"
#include "host/script/ScriptDialogs.h"
#include "host/view/input/Input.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/LongWork.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

using Settings = Owned<GtkPrintSettings, &g_object_unref>;

// What a person chose last: the printer and the paper come again, the pages and the copies do not.
struct Remembered {
  Settings settings{gtk_print_settings_new()};
  Owned<GtkPageSetup, &g_object_unref> paper;
};
Remembered& remembered() {
  static Remembered& last = *new Remembered;
  return last;
}

// GTK would take an unknown name for any other printer.
std::string checkedPrinter(const char* name) {
  const std::vector<Printer> all = printers();
  const auto found =
      std::ranges::find_if(all, [name](const Printer& each) { return name ? each.name == name : each.isDefault; });
  if (found != all.end()) return found->name;
  if (!name && all.size() == 1) return all.front().name;
  raise(kErrorBadParameter,
        name ? ("There is no printer \"" + std::string(name) + "\".").c_str() : "There is no default printer.");
}

// One job, from the dialog to the last page.
class PrintRun {
 public:
  explicit PrintRun(HVDoc shown) : shown_(shown), operation_(gtk_print_operation_new()) {
    if (!mayPrint(shown)) raise(kErrorBadState, "The document does not permit printing.");
    if (pageCount() == 0) raise(kErrorBadState, "The document has no pages.");
    HavrView::clearFocusAnnotation(HavrView::pageViewOf(shown));  // what is being typed prints too
    gtk_print_operation_set_job_name(operation(), shownOf(shown).title().c_str());
    gtk_print_operation_set_n_pages(operation(), pageCount());
    gtk_print_operation_set_unit(operation(), GTK_UNIT_POINTS);
    gtk_print_operation_set_use_full_page(operation(), TRUE);
    g_signal_connect(operation(), "draw-page",
                     G_CALLBACK(+[](GtkPrintOperation*, GtkPrintContext* context, int page, gpointer self) {
                       static_cast<PrintRun*>(self)->pageIsDue(context, page);
                     }),
                     this);
    g_signal_connect(operation(), "preview",
                     G_CALLBACK(+[](GtkPrintOperation*, GtkPrintOperationPreview*, GtkPrintContext* context, GtkWindow*,
                                    gpointer self) -> gboolean {
                       static_cast<PrintRun*>(self)->beginPreview(context);
                       return TRUE;
                     }),
                     this);
  }
  ~PrintRun() { g_signal_handlers_disconnect_by_data(operation(), this); }

  // All three answer false when a person has cancelled.
  bool withDialog(const char* printer) {
    if (!hasScreen()) raise(kErrorBadState, "There is no display for the print dialog.");
    Remembered& last = remembered();
    const Settings settings(gtk_print_settings_copy(last.settings.get()));
    if (printer) gtk_print_settings_set_printer(settings.get(), printer);
    gtk_print_settings_set_print_pages(settings.get(), GTK_PRINT_PAGES_ALL);
    gtk_print_settings_set_n_copies(settings.get(), 1);
    gtk_print_operation_set_print_settings(operation(), settings.get());
    gtk_print_operation_set_default_page_setup(operation(), last.paper.get());
    gtk_print_operation_set_embed_page_setup(operation(), TRUE);
    gtk_print_operation_set_current_page(operation(), std::max(shownOf(shown_).view().currentPage(), 0));
    {
      const ModalLoop modal;
      if (!run(GTK_PRINT_OPERATION_ACTION_PRINT_DIALOG)) return false;
    }
    last.settings.reset(gtk_print_settings_copy(gtk_print_operation_get_print_settings(operation())));
    if (GtkPageSetup* paper = gtk_print_operation_get_default_page_setup(operation()))
      last.paper.reset(gtk_page_setup_copy(paper));
    if (!previewed_.empty()) showPreview();
    return true;
  }

  bool onPrinter(const char* name, std::optional<GtkPageRange> range = {}) {
    if (range && (range->start < 0 || range->start > range->end || range->end >= pageCount()))
      raise(kErrorBadParameter, "The document has no such pages.");
    const Settings settings(gtk_print_settings_new());
    gtk_print_settings_set_printer(settings.get(), checkedPrinter(name).c_str());
    if (range) {
      gtk_print_settings_set_print_pages(settings.get(), GTK_PRINT_PAGES_RANGES);
      gtk_print_settings_set_page_ranges(settings.get(), &*range, 1);
    }
    gtk_print_operation_set_print_settings(operation(), settings.get());
    const InputPause pause;
    return run(GTK_PRINT_OPERATION_ACTION_PRINT);
  }

  // The file is replaced only by a whole job.
  bool intoFile(HSFileSystem fileSystem, HSPath path) {
    const std::string draft = temporaryPlatformPath("pdf");
    const Owned<const char, &unlink> remover(draft.c_str());
    gtk_print_operation_set_export_filename(operation(), draft.c_str());
    const InputPause pause;
    if (!run(GTK_PRINT_OPERATION_ACTION_EXPORT)) return false;
    writeWholeFile(fileSystem, path, readWholeFile(draft));
    return true;
  }

 private:
  GtkPrintOperation* operation() const { return operation_.get(); }
  Document& document() const { return documentOf(shownOf(shown_).document()); }  // raises once it is closed
  int32_t pageCount() const { return PDModel::countPages(shownOf(shown_).document()); }

  bool run(GtkPrintOperationAction action) {
    GError* reported = nullptr;
    GtkPrintOperationResult result;
    {
      const DialogForScript forScript;
      if (forScript.isRefused()) return false;
      result =
          gtk_print_operation_run(operation(), action, hasScreen() ? parentOfQuestion(shown_) : nullptr, &reported);
    }
    drawing_.reset();
    const Owned<GError, &g_error_free> error(reported);
    if (!failure_.empty()) raise(kErrorGeneric, failure_.c_str());
    if (result == GTK_PRINT_OPERATION_RESULT_ERROR)
      raise(kErrorGeneric, error ? error->message : "The printer failed.");
    return result == GTK_PRINT_OPERATION_RESULT_APPLY && !isStopped_;
  }

  // From the first page that was chosen to the last: plug-ins prepare no others.
  GtkPageRange chosenPages(int present) const {
    GtkPrintSettings* const settings = gtk_print_operation_get_print_settings(operation());
    const GtkPrintPages choice = settings ? gtk_print_settings_get_print_pages(settings) : GTK_PRINT_PAGES_ALL;
    if (choice == GTK_PRINT_PAGES_CURRENT) return {present, present};
    if (choice != GTK_PRINT_PAGES_RANGES) return {0, pageCount() - 1};
    int count = 0;
    const Owned<GtkPageRange, &g_free> ranges(gtk_print_settings_get_page_ranges(settings, &count));
    GtkPageRange all{present, present};
    for (const GtkPageRange& range : std::span(ranges.get(), size_t(count)))
      all = {std::min(all.start, range.start), std::max(all.end, range.end < 0 ? INT_MAX : range.end)};
    return {std::max(all.start, 0), std::min(all.end, pageCount() - 1)};
  }

  // --- The preview is the job as a document of its own: GTK would start a viewer that few people have.

  void beginPreview(GtkPrintContext* context) {
    previewed_ = temporaryPlatformPath("pdf");
    const Owned<cairo_surface_t, &cairo_surface_destroy> file(cairo_pdf_surface_create(
        previewed_.c_str(), gtk_print_context_get_width(context), gtk_print_context_get_height(context)));
    const Owned<cairo_t, &cairo_destroy> drawing(cairo_create(file.get()));
    gtk_print_context_set_cairo_context(context, drawing.get(), 72, 72);
    g_signal_connect(
        operation(), "got-page-size",
        G_CALLBACK(+[](GtkPrintOperationPreview*, GtkPrintContext* context, GtkPageSetup* sheet, gpointer) {
          cairo_pdf_surface_set_size(cairo_get_target(gtk_print_context_get_cairo_context(context)),
                                     gtk_page_setup_get_paper_width(sheet, GTK_UNIT_POINTS),
                                     gtk_page_setup_get_paper_height(sheet, GTK_UNIT_POINTS));
        }),
        this);
    g_signal_connect(operation(), "ready",
                     G_CALLBACK(+[](GtkPrintOperationPreview* preview, GtkPrintContext* context, gpointer self) {
                       static_cast<PrintRun*>(self)->drawPreview(preview, context);
                     }),
                     this);
  }

  void drawPreview(GtkPrintOperationPreview* preview, GtkPrintContext* context) {
    for (int page = 0; page < pageCount() && !isStopped_; ++page)
      if (gtk_print_operation_preview_is_selected(preview, page))
        gtk_print_operation_preview_render_page(preview, page);
    cairo_surface_finish(cairo_get_target(gtk_print_context_get_cairo_context(context)));
    gtk_print_operation_preview_end_preview(preview);
  }

  void showPreview() const {
    const OwnedPath path(newLocalPath(previewed_), localFileSystem());
    const OwnedText title(newText("Preview of " + shownOf(shown_).title()));
    const HVDoc preview = HavrView::openFile(path.fileSystem(), path.get(), title.get());
    if (preview) PDModel::setDocumentFlags(shownOf(preview).document(), kDocTemporary);
  }

  void pageIsDue(GtkPrintContext* context, int number) {
    if (!isStopped_ && !shielded([&] { drawPage(context, number); })) {
      failure_ = textOfError(lastErrorCode());
      isStopped_ = true;
    }
    if (isStopped_) gtk_print_operation_cancel(operation());
  }

  void drawPage(GtkPrintContext* context, int number) {
    if (!drawing_) drawing_.emplace(document(), shown_, chosenPages(number));
    const PrintedPage page(document(), drawing_->job, number);
    const auto goesOn = [&] { return drawing_->work.goesOn(drawing_->sheets); };
    const bool canBeDrawn = page.canBeDrawn(goesOn);
    ++drawing_->sheets;
    isStopped_ = !goesOn();
    if (isStopped_) return;
    if (!canBeDrawn)
      raise(kErrorGeneric, ("Page " + std::to_string(number + 1) + " is too complicated to be printed.").c_str());
    page.draw(gtk_print_context_get_cairo_context(context), printableArea(context),
              !HavrView::documentPermits(shown_, kPermDocument, kPermHighQualityPrint));
  }

  // The same on all sides, so that the page stays in the middle however the sheet is turned.
  static cairo_rectangle_t printableArea(GtkPrintContext* context) {
    double top = 0, bottom = 0, left = 0, right = 0;
    gtk_print_context_get_hard_margins(context, &top, &bottom, &left, &right);
    const double margin = std::max({top, bottom, left, right});
    return {margin, margin, gtk_print_context_get_width(context) - 2 * margin,
            gtk_print_context_get_height(context) - 2 * margin};
  }

  struct Drawing {
    Drawing(Document& document, HVDoc shown, GtkPageRange pages)
        : job(document, shown, pages.start, pages.end), work(shown, "Printing", pages.end - pages.start + 1) {}
    PrintJob job;
    LongWork work;
    int32_t sheets = 0;
  };

  const HVDoc shown_;
  const Owned<GtkPrintOperation, &g_object_unref> operation_;
  std::optional<Drawing> drawing_;  // from the first page on
  bool isStopped_ = false;
  std::string failure_;
  std::string previewed_;  // the file of the preview that was asked for
};

void printWithParameters(HVDoc document, HVPrintParameters* parameters) {
  const char* const printer = parameters->printer ? parameters->printer->name : nullptr;
  PrintRun run(document);
  parameters->wasCancelled = !(parameters->showsDialog ? run.withDialog(printer)
                               : parameters->path      ? run.intoFile(parameters->fileSystem, parameters->path)
                                                       : run.onPrinter(printer));
}

bool getPrinterNames(QSObject, const char*, QSValue value) {
  std::vector<QSValue> names;
  for (const Printer& printer : printers())
    names.push_back(QSHFT::newStringValue(value->context, kEngineOwns, printer.name.c_str()));
  QSHFT::setValueObject(value, QSHFT::newArray(value->context, kEngineOwns, names.data(), int32_t(names.size())));
  return true;
}

}  // namespace

bool mayPrint(HVDoc document) {
  return HavrView::documentPermits(document, kPermDocument, kPermLowQualityPrint) ||
         HavrView::documentPermits(document, kPermDocument, kPermHighQualityPrint);
}

void printFromMenu(HVDoc document) {
  if (!shielded([&] { HavrView::printWithDialog(document); }))
    showError(document, lastErrorCode(), "The document was not printed.");
}

void providePrinting() {
  // Where no D-Bus runs, GTK's search for printers complains of that each time, and names no library that does.
  g_log_set_handler(
      nullptr, G_LOG_LEVEL_WARNING,
      [](const gchar* domain, GLogLevelFlags level, const gchar* message, gpointer) {
        if (!std::strstr(message, "D-Bus")) g_log_default_handler(domain, level, message, nullptr);
      },
      nullptr);
  HostTable& view = *gHavrViewHFT;
  view.provide<HavrView::printWithDialog, [](HVDoc document) { PrintRun(document).withDialog(nullptr); }>();
  view.provide<HavrView::printPages, [](HVDoc document, int32_t first, int32_t last) {
    PrintRun(document).onPrinter(nullptr, GtkPageRange{first, last});
  }>();
  view.provide<HavrView::printWithParameters, &printWithParameters>();
  QSHFT::registerObjectProcedure(
      [](void*, QSObject application) {
        addProperty(application, "printerNames", &getPrinterNames, nullptr);
        return application;
      },
      "App", nullptr);
}

}  // namespace viewer

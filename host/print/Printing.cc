/*
 * Prints a document on a printer, into a file or as a preview, and tells scripts the names of the
 * printers. Each request makes one PrintRun, which holds the right to print until it is destroyed.
 * Its ways in differ in where the choices come from and where the PDF goes, but all end in
 * write(), which plans the sheets, adds each page once and then the sheets that show it. A
 * cancelled job travels back as false, a failure through raise(). The main loop can run in
 * between, so a run keeps only the document's handle and looks up the rest anew.
 */
#include "host/print/Printing.h"

#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <map>
#include <numeric>
#include <optional>

#include "host/api/ScriptMembers.h"
#include "host/api/viewer/LongWork.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/print/PrintFile.h"
#include "host/print/PrintedPage.h"
#include "host/print/Printers.h"
#include "host/script/ScriptDialogs.h"
#include "host/view/input/Input.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/FileDialogs.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

// The person's last choice: the printer and the paper come again, the pages and the copies do not.
PrintChoice& remembered() {
  // Is never destroyed, so no GTK object is released while the program ends. Callers get the
  // object itself, and what the dialog puts there is remembered without a further step.
  static PrintChoice& last = *new PrintChoice;
  return last;
}

// A name must match exactly, and raises when it does not. Without a name the default printer is
// taken, or the only one there is when none is marked as default. The entry is moved out of the
// list together with its handle.
Printer checkedPrinter(const char* name) {
  std::vector<Printer> all = printers();
  const auto found =
      std::ranges::find_if(all, [name](const Printer& each) { return name ? each.name == name : each.isDefault; });
  if (found != all.end()) return std::move(*found);
  if (!name && all.size() == 1) return std::move(all.front());
  raise(kErrorBadParameter,
        name ? ("There is no printer \"" + std::string(name) + "\".").c_str() : "There is no default printer.");
}

// "Page 3", "Pages 3 and 5", "Pages 3, 5 and 9".
std::string namesOf(const std::vector<int32_t>& pages) {
  // Pages count from 0 inside and from 1 in the text. For {2, 4, 8} the second number follows ", "
  // as 2 < 3, and the last follows " and " as 3 < 3 fails: "Pages 3, 5 and 9".
  std::string text = pages.size() > 1 ? "Pages " : "Page ";
  for (size_t i = 0; i < pages.size(); ++i)
    text += (i == 0 ? "" : i + 1 < pages.size() ? ", " : " and ") + std::to_string(pages[i] + 1);
  return text;
}

// Plug-ins prepare the pages of one job at a time, and the choices of the last dialog belong to it.
class OnlyJob {
 public:
  // The flag is tested before it is set. An object whose constructor does not finish is never
  // destroyed, so a refused job cannot clear the flag of the one under way.
  OnlyJob() {
    if (isUnderWay_)
      raise(kErrorBadState, "Another document is being printed. Wait until that is done, or stop it with Escape.");
    isUnderWay_ = true;
  }
  ~OnlyJob() { isUnderWay_ = false; }
  // The destructor of a copy would clear the flag while the first object still prints.
  OnlyJob(const OnlyJob&) = delete;
  OnlyJob& operator=(const OnlyJob&) = delete;

 private:
  static inline bool isUnderWay_ = false;
};

// One job, from the dialog to the last page.
class PrintRun {
 public:
  explicit PrintRun(HVDoc shown) : shown_(shown) {
    if (!mayPrint(shown)) raise(kErrorBadState, "The document does not permit printing.");
    if (pageCount() == 0) raise(kErrorBadState, "The document has no pages.");
    HavrView::clearFocusAnnotation(HavrView::pageViewOf(shown));  // what is being typed prints too
  }

  // All three answer false when a person has cancelled.
  bool withDialog(const char* printer) {
    // Changes the remembered choice in place, lets the dialog replace it, and then previews or
    // sends it. A printer's name only preselects; with null, the printer of the last time comes up
    // again.
    if (!hasScreen()) raise(kErrorBadState, "There is no display for the print dialog.");
    PrintChoice& last = remembered();
    if (!last.settings) last.settings.reset(gtk_print_settings_new());
    if (printer) gtk_print_settings_set_printer(last.settings.get(), printer);
    gtk_print_settings_set_print_pages(last.settings.get(), GTK_PRINT_PAGES_ALL);
    gtk_print_settings_set_n_copies(last.settings.get(), 1);
    // Set anew each time, since the name left from an earlier job belongs to another document or
    // would be written over.
    gtk_print_settings_set(last.settings.get(), GTK_PRINT_SETTINGS_OUTPUT_URI, proposedFile().c_str());
    // Without a current page the view can answer a negative number, and then the first page stands
    // for it.
    const int32_t present = std::max(shownOf(shown_).view().currentPage(), 0);
    {
      const DialogForScript forScript;
      if (forScript.isRefused() || !askForPrinter(parentOfQuestion(shown_), present, last)) return false;
    }
    // The person may have changed the proposed name, so the file can be checked only after the
    // dialog, but still before any page is written.
    if (const std::filesystem::path file = last.file(); !file.empty())
      refuseOpenFile(localFileSystem(), OwnedPath(newLocalPath(file.string())).get());
    const std::vector<int32_t> pages = last.pages(pageCount(), present);
    if (last.isPreview) return preview(last, pages);
    if (!send(last, pages)) return false;
    // When some pages came out incomplete, write() has shown a message already, and this one would
    // take its place.
    if (const std::filesystem::path file = last.file(); !file.empty() && !hasMessage_)
      showInWindow(seen(), "The pages were printed to \"" + file.filename().string() + "\" in the folder \"" +
                               file.parent_path().string() + "\".");
    return true;
  }

  // The range counts from 0 and includes both ends: of 5 pages, 0 to 4 is the whole document, and
  // 3 to 5 raises. It is checked before the printers are searched for, which can take seconds.
  bool onPrinter(const char* name, std::optional<std::pair<int32_t, int32_t>> range = {}) {
    const auto [first, last] = range.value_or(std::pair(0, pageCount() - 1));
    if (first < 0 || first > last || last >= pageCount()) raise(kErrorBadParameter, "The document has no such pages.");
    PrintChoice choice;
    choice.printer = checkedPrinter(name).handle;
    // Fresh settings, so nothing from the last dialog gets into a job that was started without
    // one.
    choice.settings.reset(gtk_print_settings_new());
    return send(choice, pagesBetween(first, last));
  }

  // The file is replaced only by a whole job.
  bool intoFile(HSFileSystem fileSystem, HSPath path) {
    refuseOpenFile(fileSystem, path);
    const std::string draft = temporaryPlatformPath("pdf");
    const Owned<const char, &unlink> remover(draft.c_str());
    // An empty choice means the usual paper, one page on a sheet, full size and no margin. A
    // cancelled job returns here, before the target is touched.
    if (!write(draft, PrintChoice().arrangement(), pagesBetween(0, pageCount() - 1), true)) return false;
    writeWholeFile(fileSystem, path, readWholeFile(draft));
    return true;
  }

 private:
  Document& document() const { return documentOf(shownOf(shown_).document()); }  // raises once it is closed
  int32_t pageCount() const { return PDModel::countPages(shownOf(shown_).document()); }

  // A summary is printed without a window. It belongs to the document in front.
  HVDoc seen() const { return windowOf(shown_) || !activeDocument() ? shown_ : activeDocument(); }

  // Proposes a name for "Print to File": beside the document, and never in its place.
  std::string proposedFile() const {
    // "/docs/Plan.pdf" gives "/docs/Plan (print).pdf". A document without a folder takes that of
    // the document in front, and failing that the home folder. The answer is a URL, as GTK's
    // setting expects one.
    const std::filesystem::path copy = shownOf(shown_).proposedPath();
    const std::filesystem::path source = shownOf(seen()).proposedPath();
    const std::filesystem::path folder = copy.has_parent_path()     ? copy.parent_path()
                                         : source.has_parent_path() ? source.parent_path()
                                                                    : g_get_home_dir();
    const OwnedPath proposed(newLocalPath((folder / (copy.stem().string() + " (print).pdf")).string()));
    return pathURL(localFileSystem(), proposed.get());
  }

  // Includes both ends: 2 to 5 gives four entries, 2, 3, 4 and 5.
  static std::vector<int32_t> pagesBetween(int32_t first, int32_t last) {
    std::vector<int32_t> pages(size_t(last - first + 1));
    std::iota(pages.begin(), pages.end(), first);
    return pages;
  }

  bool send(const PrintChoice& choice, const std::vector<int32_t>& pages) {
    // sendToPrinter answers false both when the writing was cancelled and when the person stopped
    // waiting for the printer. This flag tells them apart: only a job that was written in full can
    // still come out on paper and needs the message.
    bool isWritten = false;
    const bool isSent = sendToPrinter(shownOf(shown_).title(), choice,
                                      [&](const std::string& path, const PaperAndOrder& how, bool isForReader) {
                                        return isWritten = write(path, how, pages, isForReader);
                                      });
    if (isWritten && !isSent) showInWindow(seen(), "The printer has not answered. It may still print the pages.", true);
    return isSent;
  }

  // The preview is the job as a document of its own: GTK would start a viewer that few people have.
  bool preview(const PrintChoice& choice, const std::vector<int32_t>& pages) {
    // The file is not unlinked here, because the preview is opened from it. The arrangement leaves
    // copies at 1, so the preview shows each sheet once, whatever number was chosen.
    const std::string file = temporaryPlatformPath("pdf");
    if (!write(file, choice.arrangement(), pages, true)) return false;
    const OwnedPath path(newLocalPath(file), localFileSystem());
    const OwnedText title(newText("Preview of " + shownOf(shown_).title()));
    const HVDoc preview = HavrView::openFile(path.fileSystem(), path.get(), title.get());
    if (preview) PDModel::setDocumentFlags(shownOf(preview).document(), kDocTemporary);
    return true;
  }

  bool write(const std::string& path, const PaperAndOrder& how, const std::vector<int32_t>& pages, bool isForReader) {
    if (pages.empty()) raise(kErrorBadParameter, "The document has no such pages.");
    // The pages may stand in any order, as in {4, 0, 2}, so the ends come from the smallest and
    // the largest: 0 and 4.
    const auto [first, last] = std::ranges::minmax(pages);
    PrintJob job(document(), shown_, first, last);  // plug-ins prepare no others
    std::vector<PrintablePage> printable;
    for (const int32_t number : pages) {
      const PageShape shape = shapeOf(document().part<PageList>().at(number));
      printable.push_back({number, shape.width(), shape.height()});
    }
    const std::vector<Sheet> sheets = sheetsFor(printable, how);
    // Copies and repeated pages share one entry, so each page is added to the file once. It can
    // lie on sheets with different grids; at 0.5 and 0.7, the larger decides, so that a picture of
    // it is sharp enough for both. Pages on sheets that are left out do not appear here.
    std::map<int32_t, double> scales;
    for (const Sheet& sheet : sheets)
      for (const Sheet::Place& place : sheet.pages) scales[place.page] = std::max(scales[place.page], place.scale);

    HavrViewUserInterface::LongWork work(shown_, "Printing");
    PrintFile file(document(), path);
    std::vector<int32_t> incomplete;
    int32_t done = 0;
    for (const auto& [number, scale] : scales) {
      // Reads `done` at each call, so it reports progress while a page is drawn as well as between
      // pages.
      const auto goesOn = [&] { return work.goesOn(done, int32_t(scales.size())); };
      // A page that was stopped halfway also lands in this list, but the check below then ends the
      // job before any message is shown.
      if (!addPage(file, job, number, scale, goesOn)) incomplete.push_back(number);
      ++done;
      if (!goesOn()) return false;
    }
    // The sheets come after the pages that they place, and finish() after both; a cancelled job
    // reaches neither.
    for (const Sheet& sheet : sheets) file.addSheet(sheet, how.width, how.height, isForReader);
    file.finish();
    hasMessage_ = !incomplete.empty();
    if (hasMessage_)
      showInWindow(
          seen(),
          namesOf(incomplete) + (incomplete.size() > 1 ? " are" : " is") + " too complicated to be printed in full.",
          true);
    return true;
  }

  // Answers false when it takes so long to draw the page that the printer would stand still. Then it is printed as a
  // picture of what comes out in time, as the screen shows it.
  bool addPage(PrintFile& file, PrintJob& job, int32_t number, double scale, const std::function<bool()>& goesOn) {
    constexpr double kTrial = 0.25, kCoarse = 150.0 / 72, kFine = 300.0 / 72;  // pixels for a point
    // First draws a small trial: at 0.25, a page of 612 by 792 points takes 153 by 198 pixels. If
    // that is completed, the page itself goes into the file. Otherwise, or when only low quality
    // is permitted, a picture does.
    const std::vector<PrintedAnnotation> annotations = job.annotationsOf(number);
    const PrintedPage page(document(), number, annotations);
    const bool isCoarse = !HavrView::documentPermits(shown_, kPermDocument, kPermHighQualityPrint);
    // Resolution is meant for the paper, hence the scale: a page printed at half size needs 300 /
    // 72 * 0.5, about 2.08 pixels for each of its points, to have 300 to the inch there.
    Picture picture = page.picture(isCoarse ? kCoarse * scale : kTrial, goesOn);
    // Kept apart, as `picture` may be replaced below while the answer still tells about this first
    // drawing.
    const bool isComplete = picture.isComplete;
    if (isComplete && !isCoarse) {
      file.addPage(number, annotations);
      return true;
    }
    if (!isCoarse) picture = page.picture(kFine * scale, goesOn);
    // After a stop the picture may be only partly drawn, and the caller gives up the whole file
    // anyway.
    if (goesOn()) file.addPicture(number, picture.whole, page.shape().width(), page.shape().height());
    return isComplete;
  }

  const OnlyJob only_;
  const HVDoc shown_;
  bool hasMessage_ = false;
};

void printWithParameters(HVDoc document, HVPrintParameters* parameters) {
  // The dialog goes before a path, and a path before a printer. The name preselects a printer in
  // the dialog and is ignored for a file; null means the default printer.
  const char* const printer = parameters->printer ? parameters->printer->name : nullptr;
  PrintRun run(document);
  parameters->wasCancelled = !(parameters->showsDialog ? run.withDialog(printer)
                               : parameters->path      ? run.intoFile(parameters->fileSystem, parameters->path)
                                                       : run.onPrinter(printer));
}

bool getPrinterNames(QSObject, const char*, QSValue value) {
  std::vector<QSValue> names;
  // Each reading searches anew, so a script may wait as long as the search takes. The names come
  // sorted.
  for (const Printer& printer : printers())
    names.push_back(QSHFT::newStringValue(value->context, kEngineOwns, printer.name.c_str()));
  QSHFT::setValueObject(value, QSHFT::newArray(value->context, kEngineOwns, names.data(), int32_t(names.size())));
  return true;
}

}  // namespace

bool mayPrint(HVDoc document) {
  // Either permission is enough to print; addPage makes the difference in quality.
  return HavrView::documentPermits(document, kPermDocument, kPermLowQualityPrint) ||
         HavrView::documentPermits(document, kPermDocument, kPermHighQualityPrint);
}

void printFromMenu(HVDoc document) {
  startedByPerson([&] { HavrView::printWithDialog(document); }, document, "The document was not printed.");
}

void providePrinting() {
  // If no D-Bus runs, GTK's search for printers complains of that each time, and names no library that does.
  g_log_set_handler(
      nullptr, G_LOG_LEVEL_WARNING,
      [](const gchar* domain, GLogLevelFlags level, const gchar* message, gpointer) {
        // This handler takes the place of the default one for warnings without a domain, so all
        // others have to be passed on.
        if (!std::strstr(message, "D-Bus")) g_log_default_handler(domain, level, message, nullptr);
      },
      nullptr);
  HostTable& view = *gHavrViewHFT;
  // These two drop the answer of the run; a caller who must know of a cancelled job finds it in
  // wasCancelled of printWithParameters.
  view.provide<HavrView::printWithDialog, [](HVDoc document) { PrintRun(document).withDialog(nullptr); }>();
  view.provide<HavrView::printPages, [](HVDoc document, int32_t first, int32_t last) {
    PrintRun(document).onPrinter(nullptr, std::pair(first, last));
  }>();
  view.provide<HavrView::printWithParameters, &printWithParameters>();
  QSHFT::registerObjectProcedure(
      [](void*, QSObject application) {
        const auto names = members::readOnly<&getPrinterNames, members::Access::noDocument>("printerNames");
        members::addMember<members::AnyObject>(application, names);
        return application;
      },
      "App", nullptr);
}

}  // namespace viewer

/*
 * Puts off one print job until the host is idle. PDFPrinterPrint checks the active document, looks
 * for a printer and puts the job into a single slot; the job registers itself for idle calls, and
 * the first call that finds no other work going on takes it out of the slot, prints and destroys
 * it. PDFPrinterTerm empties the slot early.
 */
#include "plugin/reports/printing/CPDFPrinter.h"

#include <memory>
#include <optional>

#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/LongWork.h"
#include "host/api/viewer/Printing.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/script/CQSProxy.h"

namespace {

constexpr int32_t kIdlePeriod = 10;

std::optional<std::string> findPDFPrinter() {
  std::optional<std::string> found;
  guarded([&] {
    const CQS::Val names = CQS::Context(QSHFT::applicationContext()).globalObject()["app"]["printerNames"];
    // The match is case-sensitive: "Print to PDF" is found, "pdf writer" is not.
    for (int32_t i = 0; !found && i < int32_t(names.len()); ++i)
      if (std::string name = names[i].get().text().utf8(); name.find("PDF") != name.npos) found = std::move(name);
  });
  return found;
}

// One job that waits.
class CPDFPrinter {
 public:
  CPDFPrinter(CPDDoc document, CHSPathName path, std::string printer)
      : document_(document), path_(std::move(path)), printer_(std::move(printer)) {
    document_.acquire();
    // The host gets the bare address of this object, so it must neither move nor be copied while
    // registered; the destructor unregisters it.
    HavrView::registerIdle(&IdlePrintProc, this, kIdlePeriod);
  }
  ~CPDFPrinter() {
    HavrView::unregisterIdle(&IdlePrintProc, this);
    guarded([this] { document_.release(); });
  }
  CPDFPrinter(const CPDFPrinter&) = delete;
  CPDFPrinter& operator=(const CPDFPrinter&) = delete;

  static std::unique_ptr<CPDFPrinter> pending;

 private:
  static void IdlePrintProc(void*) {
    // The job stays in its slot and is tried again at a later idle call.
    if (HavrViewUserInterface::isAtWork({})) return;  // perhaps at another job
    // From here the local owner destroys the job on return, whether or not anything was printed.
    const std::unique_ptr<CPDFPrinter> job = std::move(pending);
    guarded([&] { job->DoPrintToPDF(); });
  }

  void DoPrintToPDF() const {
    const HVPrinter printer{.name = printer_.c_str()};
    HVPrintParameters parameters{.printer = &printer, .path = path_.get(), .fileSystem = path_.getFileSystem()};
    if (const HVDoc shown = document_.getHVDoc()) HavrView::printWithParameters(shown, &parameters);
  }

  const CPDDoc document_;
  const CHSPathName path_;
  const std::string printer_;
};

std::unique_ptr<CPDFPrinter> CPDFPrinter::pending;

}  // namespace

PDFPrinterResult PDFPrinterPrint(PDDoc document, const CHSPathName& path) {
  const HVDoc active = HavrView::activeDocument();
  if (!active || !HavrViewUserInterface::permitsQuietly(active, kPermAnnotations, kPermCreate))
    return PDFPrinterResult::refused;
  const std::optional<std::string> printer = findPDFPrinter();
  if (!printer || CPDFPrinter::pending) return PDFPrinterResult::refused;
  CPDFPrinter::pending = std::make_unique<CPDFPrinter>(document, path, *printer);
  return PDFPrinterResult::scheduled;
}

void PDFPrinterTerm() { CPDFPrinter::pending.reset(); }

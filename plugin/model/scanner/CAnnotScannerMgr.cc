/*
 * Keeps a scanner for each open document and gives them the idle time of the viewer. Notifications
 * drive it: opening adds a scanner, closing takes it away, and changed pages or removed
 * annotations correct its position. idleProc runs one slice of the scan that nextScanner picks,
 * and updateIdle keeps the idle procedure registered as long as some scan is unfinished. The
 * functions at the end pass their calls to the single manager, which lives from CAnnotScannerInit
 * to CAnnotScannerTerm.
 */
#include "plugin/model/scanner/CAnnotScannerMgr.h"

#include <algorithm>
#include <map>
#include <memory>

#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/scanner/CAnnotScanner.h"

namespace {

using State = CAnnotScanner::State;

constexpr int32_t kIdlePeriod = 1;

void (*pagesChangedProc)(HVDoc) = nullptr;

// True for 4 to 7, 9 and 10: these cause neither a new scan nor a call of pagesChangedProc.
bool leavesAnnotationsAlone(int32_t operation) { return operation >= 4 && operation <= 10 && operation != 8; }

class CAnnotScannerMgr {
 public:
  CAnnotScannerMgr() { listen(true); }
  ~CAnnotScannerMgr() {
    listen(false);
    HavrView::unregisterIdle(&IdleProc, this);
  }
  // The host holds `this` with every handler, so the object must stay where it is.
  CAnnotScannerMgr(const CAnnotScannerMgr&) = delete;
  CAnnotScannerMgr& operator=(const CAnnotScannerMgr&) = delete;

  void scanPDDoc(PDDoc document) {
    if (!document || scanners_.contains(document)) return;
    scanners_[document] = std::make_shared<CAnnotScanner>(document);
    updateIdle();
  }

  // With goesOn, background slices run first, and a refusal after one of them ends the work.
  // Without it, or once a slice gets no further, the foreground scan repeats until it makes no
  // progress.
  void syncScanPDDoc(PDDoc document, const std::function<bool()>& goesOn) {
    scanPDDoc(document);
    // This copy keeps the scanner alive if the document closes during the work; willClose sets it
    // to kFinished, and process then answers false.
    const Scanner scanner = find(document);
    bool isStopped = !scanner;
    if (goesOn) HavrView::unregisterIdle(&IdleProc, this);  // the time in between belongs to others
    while (goesOn && !isStopped && scanner->process(true)) isStopped = !goesOn();
    while (!isStopped && scanner->process(false)) continue;
    // A scan that goesOn broke off continues in idle time from here.
    updateIdle();
  }

  // Starts no scan for a document that has none. A scan that is already past the last page just
  // finishes again.
  void userScanPDDoc(PDDoc document) {
    const Scanner scanner = find(document);
    if (!scanner || !PDModel::documentFile(document)) return;
    scanner->setReadingAheadPages(true);
    scanner->setState(State::kScanning);
    updateIdle();
  }

  bool isInState(PDDoc document, State state) const {
    const Scanner scanner = find(document);
    return scanner && scanner->getState() == state;
  }

 private:
  using Scanner = std::shared_ptr<CAnnotScanner>;  // its document may close while it works

  static CAnnotScannerMgr& self(void* manager) { return *static_cast<CAnnotScannerMgr*>(manager); }
  static void IdleProc(void* manager) { self(manager).idleProc(); }

  Scanner find(PDDoc document) const {
    const auto found = scanners_.find(document);
    return found != scanners_.end() ? found->second : nullptr;
  }

  // The document in front comes first.
  Scanner nextScanner() const {
    // A null document never has a scanner, since scanPDDoc refuses it, so this test fails and the
    // others get their turn.
    if (const PDDoc active = HavrView::modelDocumentOf(HavrView::activeDocument()); isInState(active, State::kScanning))
      return find(active);
    for (const auto& [document, scanner] : scanners_)
      if (scanner->getState() == State::kScanning) return scanner;
    return nullptr;
  }

  void idleProc() {
    if (const Scanner scanner = nextScanner()) scanner->process(true);
    updateIdle();
  }

  // Must follow whatever may start or end a scan. Otherwise a waiting scan would never run, or the
  // idle procedure would be called for nothing.
  void updateIdle() {
    if (nextScanner()) {
      HavrView::registerIdle(&IdleProc, this, kIdlePeriod);
    } else {
      HavrView::unregisterIdle(&IdleProc, this);
    }
  }

  void willClose(PDDoc document) {
    // Out of the map first, so that nobody finds it any more; the state then stops whoever still
    // holds it. With its last holder the scanner goes too, and its destructor leaves the page it
    // was on.
    const auto entry = scanners_.extract(document);
    if (!entry) return;
    entry.mapped()->setState(State::kFinished);
    updateIdle();
  }

  void didChangePages(PDDoc document, int32_t operation, int32_t first, int32_t last) {
    const Scanner scanner = find(document);
    if (!scanner || leavesAnnotationsAlone(operation)) return;
    first = std::max(first, 0);
    const int32_t lastPage = PDModel::countPages(document) - 1;
    // A negative last page stands for the end. In a document of ten pages, -1 to -1 becomes 0 to
    // 9, and 3 to 40 becomes 3 to 9.
    last = last < 0 ? lastPage : std::min(last, lastPage);
    // A scan that has come to the first changed page goes back there and reads on in its own time.
    // If it has not, the changed pages are interned at once, each guarded so that an error in one
    // does not hold up the rest.
    if (!scanner->maybeBackupScanning(first))
      for (int32_t page = first; page <= last; page++) guarded([&] { gCPDAnnotFactory->internPage(document, page); });
    updateIdle();
    if (const HVDoc shown = HavrView::documentShowing(document); shown && pagesChangedProc) pagesChangedProc(shown);
  }

  void listen(bool start) {
    // Start and stop run through the same list, so each handler is taken off with exactly the
    // pointer and the manager it was entered with.
    const auto hear = [&](const auto& notification, auto* handler) {
      start ? notification.listen(gExtensionID, handler, this)
            : notification.stopListening(gExtensionID, handler, this);
    };
    const auto closes = +[](PDDoc document, void* manager) { self(manager).willClose(document); };
    hear(
        Notifications::documentDidOpen,
        +[](HVDoc document, int32_t, void* manager) { self(manager).scanPDDoc(HavrView::modelDocumentOf(document)); });
    hear(Notifications::modelDocumentWillClose, closes);
    hear(Notifications::modelDocumentCloses, closes);  // others who heard of the end may have asked for a scan
    hear(
        Notifications::pagesDidChange,
        +[](PDDoc document, int32_t operation, int32_t first, int32_t last, int32_t, void* manager) {
          self(manager).didChangePages(document, operation, first, last);
        });
    // Heard before the annotation goes, while its index still counts from the old order.
    hear(
        Notifications::annotationWillBeRemoved, +[](PDPage page, int32_t index, void* manager) {
          if (const Scanner scanner = self(manager).find(PDModel::pageDocument(page)))
            scanner->annotWillBeRemoved(PDModel::pageNumber(page), index);
        });
  }

  std::map<PDDoc, Scanner> scanners_;
};

// The functions below use it unchecked, apart from the setter of pagesChangedProc: call them only
// between Init and Term.
std::unique_ptr<CAnnotScannerMgr> manager;

}  // namespace

void CAnnotScannerInit() { manager = std::make_unique<CAnnotScannerMgr>(); }
void CAnnotScannerTerm() { manager.reset(); }

void CAnnotScannerSyncScanPDDoc(PDDoc document, const std::function<bool()>& goesOn) {
  manager->syncScanPDDoc(document, goesOn);
}
void CAnnotScannerUserScanPDDoc(PDDoc document) { manager->userScanPDDoc(document); }
bool CAnnotScannerScanningPDDoc(PDDoc document) { return manager->isInState(document, State::kScanning); }
bool CAnnotScannerFinishedPDDoc(PDDoc document) { return manager->isInState(document, State::kFinished); }

void CAnnotScannerSetPagesChangedProc(void (*procedure)(HVDoc)) { pagesChangedProc = procedure; }

/*
 * Puts a handler for "Popup" annotations in front of the host's, so that notes can be printed.
 * willPrint() decides whether a note prints; getPrintAppearance() moves its rectangle onto the
 * page and gives its picture. Six further procedures are passed on to the host's handler, with its
 * own record, where it has them. The pictures are kept in appearances_ for one print job and
 * dropped when a job begins and when it ends.
 */
#include "plugin/reports/printing/PrintablePopups.h"

#include <map>
#include <memory>

#include "host/api/HavrSupport.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CModule.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/reports/printing/PopupAppearance.h"

namespace {

// A comment that the filter hides does not print either: its note would tell what the page leaves out.
bool commentPrints(PDAnnot comment) {
  static constinit const CLazyAtom Extension_K("Extension");
  const MoxObj extension = Mox::entryValue(PDModel::annotationObject(comment), Extension_K);
  if (Mox::objectType(extension) == kMoxName && Mox::nameValue(extension) == Group_K) return false;
  // Print must be set and Hidden clear: masking both flags and comparing with Print alone tests
  // that at once.
  return (PDModel::annotationFlags(comment) & (kAnnotPrint | kAnnotHidden)) == kAnnotPrint &&
         gCPDAnnotFilter->should(CPDFilterCategory::kFilterPrint, comment);
}

// Keeps the note half an inch from the edges, where printers reach.
void moveOntoPage(PDAnnot popup, HSFixedRect& rect) {
  constexpr HSFixed kMargin = 36 * kFixedOne;
  const CSmartPDPage page(CPDDoc(popup), PDModel::annotationPageNumber(popup));
  HSFixedRect area;
  PDModel::pageCropBox(page, &area);
  HSFixedMatrix toShown, toPage;
  if (PDModel::annotationFlags(popup) & kAnnotNoRotate) {  // it hangs upright from its top left corner
    PDModel::pageDefaultMatrix(page, &toShown);
    PDModel::pageShownBox(page, &area);
    HavrSupport::invertMatrix(&toPage, &toShown);
  }
  // Shifts rect, without resizing it, so that its top left corner lands where the matrix maps it.
  // It is used with toShown before the rectangle is fitted into the area and with toPage after
  // that, so the inverse brings the corner back to page space.
  const auto hangFrom = [&rect](const HSFixedMatrix& matrix) {
    const HSFixedPoint corner = HFFixedMatrixTransformPoint(matrix, {rect.left, rect.top});
    HFFixedRectOffset(rect, HFFixedDifference(corner.h, rect.left), HFFixedDifference(corner.v, rect.top));
  };
  // A crop box of 0 to 612 by 0 to 792 leaves 36 to 576 by 36 to 756.
  HFFixedRectInset(area, kMargin, kMargin);
  hangFrom(toShown);
  HFFixedRectContain(rect, area);
  hangFrom(toPage);
}

class CPrintablePopupsModule : public CModule {
  static CPrintablePopupsModule& self(void* module) { return *static_cast<CPrintablePopupsModule*>(module); }

  // The host's procedure, with the host's record; null when it has none.
  template <auto Procedure>
  void forward() {
    // Fills the member only where the host has the procedure, so callers still see null for what
    // it lacks. The lambda captures nothing, as it must to become a plain function pointer; it
    // finds the host's handler through owner.
    if (hosts_ && hosts_->*Procedure)
      handler_.*Procedure = [](PDAnnotHandler* own, auto... arguments) {
        PDAnnotHandler* const hosts = self(own->owner).hosts_;
        return (hosts->*Procedure)(hosts, arguments...);
      };
  }

  bool init() override {
    // Must be fetched before our handler is registered, or this would find ours.
    hosts_ = PDModel::annotationHandler(Popup_K);
    handler_ = {.owner = this,
                .getType = [](PDAnnotHandler*) -> HSAtom { return Popup_K; },
                .willPrint = [](PDAnnotHandler* own, PDAnnot popup) { return self(own->owner).willPrint(popup); },
                .getPrintAppearance = [](PDAnnotHandler* own, PDAnnot popup, HSFixedRect* rect,
                                         bool) { return self(own->owner).getPrintAppearance(popup, rect); }};
    // These follow the assignment to handler_, which would otherwise clear them again.
    forward<&PDAnnotHandler::getInfo>();
    forward<&PDAnnotHandler::deleteInfo>();
    forward<&PDAnnotHandler::willExport>();
    forward<&PDAnnotHandler::willImport>();
    forward<&PDAnnotHandler::getInfoFlags>();
    forward<&PDAnnotHandler::getHeelPoint>();
    PDModel::registerAnnotationHandler(&handler_);
    Notifications::modelDocumentWillPrintInMode.listen(gExtensionID, &jobBegins, this);
    Notifications::documentDidPrint.listen(gExtensionID, &jobEnds, this);
    return true;
  }

  bool term() override {
    if (hosts_) PDModel::registerAnnotationHandler(hosts_);
    Notifications::modelDocumentWillPrintInMode.stopListening(gExtensionID, &jobBegins, this);
    Notifications::documentDidPrint.stopListening(gExtensionID, &jobEnds, this);
    return true;
  }

  static void jobBegins(PDDoc, void* module) { self(module).appearances_.clear(); }
  static void jobEnds(HVDoc, void* module) { self(module).appearances_.clear(); }

  // The host's own handler prints none, so it is not asked. Nothing prints after a failure.
  static bool willPrint(PDAnnot popup) {
    bool prints = false;
    // prints is set by the last statement alone, so an error on the way leaves it false. A note
    // without a parent comment is judged by the preference and by whether it is open.
    guarded([&] {
      const PDAnnot comment = ParentOfPopup(popup);
      prints = gCHVPrefMgr->getPref("printCommentPopups").toHSBool() &&
               (HavrViewUserInterface::popupIsOpen(popup) || PDModel::isPopupOpen(popup)) &&
               (!comment || commentPrints(comment));
    });
    return prints;
  }

  MoxObj getPrintAppearance(PDAnnot popup, HSFixedRect* rect) {
    if (rect) guarded([&] { moveOntoPage(popup, *rect); });
    // A note that brings a normal appearance of its own gets no generated one.
    if (Mox::entryValue(Mox::entryValue(PDModel::annotationObject(popup), AP_K), N_K)) return {};
    MoxObj& appearance = appearances_[popup];
    if (!appearance) appearance = MakePopupAppearance(popup);
    return appearance;
  }

  PDAnnotHandler* hosts_ = nullptr;
  PDAnnotHandler handler_;
  std::map<PDAnnot, MoxObj> appearances_;  // of one job, which may print a page many times
};

std::unique_ptr<CPrintablePopupsModule> gModule;

}  // namespace

void PrintablePopupsInit() { gModule = std::make_unique<CPrintablePopupsModule>(); }
void PrintablePopupsTerm() { gModule.reset(); }

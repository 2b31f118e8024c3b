/*
 * Switches a page view to another page for one scope and restores the former page on destruction.
 */
#include "plugin/viewer/CHVPageViewPageSwitch.h"

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

namespace {

void show(HVPageView pageView, int32_t page) {
  if (HavrView::pageNumberOfPageView(pageView) != page) HavrView::setConversionPage(pageView, page);
}

}  // namespace

// If this raises, the destructor does not run, so both checks come before the view is touched.
CHVPageViewPageSwitch::CHVPageViewPageSwitch(HVPageView pageView, int32_t page) : pageView_(pageView) {
  if (!pageView || page < 0) raiseHostError(kErrorBadParameter);
  saved_ = HavrView::pageNumberOfPageView(pageView);
  if (saved_ < 0) raiseHostError(kErrorBadParameter);
  show(pageView, page);
}

CHVPageViewPageSwitch::~CHVPageViewPageSwitch() {
  guarded([this] { show(pageView_, saved_); });  // the work may have closed the document
}

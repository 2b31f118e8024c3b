/*
 * Shows the host's text for an error code, in the document or, without one, in the application.
 * Codes whose top four bits are 3 show nothing.
 */
#include "plugin/appearance/viewer/HVAlertError.h"

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

void HVAlertError(HVDoc document, int32_t code) {
  constexpr uint32_t kSilent = 3;
  if (uint32_t(code) >> 28 == kSilent) return;
  guarded([&] {
    char message[1024];
    HavrSupport::errorText(code, message, sizeof message);
    if (document)
      HavrView::showDocumentAlert(document, message);
    else
      HavrView::showApplicationAlert(message);
  });
}

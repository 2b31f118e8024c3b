/*
 * Fetches the host's text for an error code and shows it as an alert, for the document or for the
 * application.
 */
#include "plugin/viewer/HVAlertError.h"

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

std::string HVErrorText(int32_t code) {
  char text[1024];
  HavrSupport::errorText(code, text, sizeof text);
  return text;
}

void HVAlertError(HVDoc document, int32_t code) {
  constexpr uint32_t kSilent = 3;
  // The severity is in the top four bits; the unsigned shift keeps a sign bit from spreading.
  if (uint32_t(code) >> 28 == kSilent) return;
  guarded([&] {
    const std::string message = HVErrorText(code);
    if (document)
      HavrView::showDocumentAlert(document, message.c_str());
    else
      HavrView::showApplicationAlert(message.c_str());
  });
}

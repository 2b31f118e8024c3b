// A row in the message bar that says what the person could do with a document, and has one button for it.
//
//   constexpr OfferRow kJoin{.name = "ReviewingDeclinedStatus", ...};
//   ShowOfferRow(kJoin, document);
#pragma once

#include "host/api/HostTypes.h"
#include "resources/StrIDS.h"

struct OfferRow {
  const char *name, *icon;
  StrIDS text;
  const char* button;  // its name
  StrIDS label, help;
  bool (*isActive)(HVDoc document);
  void (*accept)(HVDoc document);
};

// Looks anew whether it is active there, and brings it back when the person has closed it. The row lasts for ever.
void ShowOfferRow(const OfferRow& row, HVDoc document);

/*
 * Chooses by the viewer's language.
 */
#include "plugin/appearance/objects/HFGetDefaultFontSize.h"

#include <string_view>

#include "host/api/HavrView.h"

bool HFHVLanguageIsJPN() { return std::string_view(HavrView::languageCode()) == "JPN"; }

// Multiplying first keeps the half; 21 / 2 alone would be 10.
HSFixed HFGetDefaultFontSize() { return HFHVLanguageIsJPN() ? kFixedOne * 21 / 2 : kFixedOne * 12; }

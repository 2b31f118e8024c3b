#include "plugin/appearance/HFGetDefaultFontSize.h"

#include "host/api/HavrView.h"
#include "plugin/core/miText.h"

bool HFHVLanguageIsJPN() { return miStrEq(HavrView::languageCode(), "JPN"); }

HSFixed HFGetDefaultFontSize() { return HFHVLanguageIsJPN() ? kFixedOne * 21 / 2 : kFixedOne * 12; }

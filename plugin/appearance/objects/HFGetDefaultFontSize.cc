#include "plugin/appearance/objects/HFGetDefaultFontSize.h"

#include "host/api/HavrView.h"
#include "plugin/core/text/miText.h"

bool HFHVLanguageIsJPN() { return miStrEq(HavrView::languageCode(), "JPN"); }

HSFixed HFGetDefaultFontSize() { return HFHVLanguageIsJPN() ? kFixedOne * 21 / 2 : kFixedOne * 12; }

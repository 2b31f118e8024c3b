#include "plugin/appearance/CLRichText.h"

#include "plugin/appearance/CLayout.h"
#include "plugin/core/HSCab.h"
#include "plugin/core/HostExceptions.h"

CLRichText::CLRichText(CLayout& layout, const CAgg& rich, const ATSTextAttributesRec& attributes) {
  guarded([&] {
    layout.ensureLayoutContext();
    const HSCabinetOwner runs = CAgg2HSCab(rich);
    richText_.reset(HavrTextServices::newRichText(layout.getComplexLayout(), runs.get(), &attributes));
  });
}

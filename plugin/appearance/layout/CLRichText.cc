/*
 * Turns rich contents into a host text bound to the layout's open context.
 */
#include "plugin/appearance/layout/CLRichText.h"

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HSCab.h"

CLRichText::CLRichText(CLayout& layout, const CAgg& rich, const ATSTextAttributesRec& attributes) {
  guarded([&] {
    // Raises without an open context; guarded then leaves richText_ empty.
    layout.ensureLayoutContext();
    // Holds the runs only until the host has made its text.
    const HSCabinetOwner runs = CAgg2HSCab(rich);
    richText_.reset(HavrTextServices::newRichText(layout.getComplexLayout(), runs.get(), &attributes));
  });
}

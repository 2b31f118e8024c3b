/*
 * Registers the factory for underline marks and removes it; drawing and hit testing are inherited.
 */
#include "plugin/model/types/marks/CPDUnderline.h"

#include "plugin/model/CPDAnnotFactory.h"

void PDUnderlineInit() {
  gCPDAnnotFactory->addImplFactory(Underline_K, std::make_unique<CPDTextMarkFactoryOf<CPDUnderline>>());
}

void PDUnderlineTerm() { gCPDAnnotFactory->removeImplFactory(Underline_K); }

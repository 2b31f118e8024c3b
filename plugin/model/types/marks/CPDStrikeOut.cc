/*
 * Registers the factory for strike-out marks and removes it; drawing and hit testing are
 * inherited.
 */
#include "plugin/model/types/marks/CPDStrikeOut.h"

#include "plugin/model/CPDAnnotFactory.h"

void PDStrikeOutInit() {
  gCPDAnnotFactory->addImplFactory(StrikeOut_K, std::make_unique<CPDTextMarkFactoryOf<CPDStrikeOut>>());
}

void PDStrikeOutTerm() { gCPDAnnotFactory->removeImplFactory(StrikeOut_K); }

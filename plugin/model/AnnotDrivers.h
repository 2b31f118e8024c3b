// Other plug-ins may keep data of their own in a comment (/ExData), and want a hand in it when a comment is copied,
// exported or imported. Whoever registers such drivers fills these; `driver` is the /Subtype of the data.
#pragma once

#include "host/api/HostTypes.h"

struct CPDAnnotDrivers {
  void (*updateExDataForExport)(HSAtom driver, MoxObj source, MoxObj copy) = nullptr;
  void (*updateExDataForImport)(HSAtom driver, PDPage page, MoxObj exData) = nullptr;
  void (*willExportAnnot)(HSAtom driver, PDAnnot source, PDAnnot copy) = nullptr;
  void (*willImportAnnot)(HSAtom driver, PDDoc document, PDPage page, PDAnnot annot) = nullptr;
  MoxObj (*get3DAppearance)(PDAnnot annot) = nullptr;  // the view that the comment was made in; null without a driver
  void (*convertExDataToStream)(HSAtom driver, HSStream stream, MoxObj exData) = nullptr;
  MoxObj (*convertStreamToExData)(HSAtom driver, MoxDoc document, HSStream stream) = nullptr;
};

inline CPDAnnotDrivers gCPDAnnotDrivers;

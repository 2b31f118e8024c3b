// Exports comments of a document as FDF, and imports them from FDF or from another document.
//
// Nothing here raises. A count that is negative is the code of the error, negated.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "host/api/ProgressMonitor.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/feeds/comments/CAnnotRef.h"
#include "plugin/review/exchange/FDFDocument.h"

class CPDAnnot;

struct ExchangeOptions {
  bool ownOnly = false;  // the comments of who reviews the document here, or of `reviewer`
  CEStr reviewer = {};
  bool preserveNames = true;      // of an export; without names the copies answer nobody
  bool ignoreFiltration = false;  // an export takes those too that the person has hidden
  const HSProgressMonitor* monitor = nullptr;
  void* monitorData = nullptr;
  bool waitsForWriter = true;  // an import sleeps, for minutes if need be, while somebody is still writing its file
  std::function<bool(MoxObj comment)> accepts = {};  // an import takes only those
  bool bringsDeletedBack = false;                    // for an import that the person asks for: see CPDAllAnnotHandler.h
};

struct ExportedNotes {
  FDFDocument fdf{};  // null after a failure, and for an empty choice
  int32_t count = -1;
};

// --- Out. "Collab" takes the comments that go to a review, "Marqel" all. -----------------------------
ExportedNotes CollabExportNotes(PDDoc document, const ExchangeOptions& options = {});
ExportedNotes MarqelExportNotes(PDDoc document, const ExchangeOptions& options = {});
// Exports exactly these comments, which lie in one document.
ExportedNotes MarqelExportNotes(std::vector<CPDAnnot*> annots, const ExchangeOptions& options = {});
// Answers the count. A local file that is there stays as it is when that fails.
int32_t ExportNotesTo(const ExportedNotes& notes, const CHSPathName& path);

// --- In ------------------------------------------------------------------------------------------
CAnnotRef RefOfIncoming(MoxObj comment);  // in an FDF file
int32_t CollabImportMoxDocNotes(PDDoc document, MoxDoc fdf, const ExchangeOptions& options = {});
int32_t CollabImportNotes(PDDoc document, PDDoc source, const ExchangeOptions& options = {});
int32_t CollabImportFDFNotes(PDDoc document, const CHSPathName& path, const ExchangeOptions& options = {});

// Deletes the comments of a review that are by this author; all of them for no text.
void CollabRemoveNotes(PDDoc document, const CEStr& author);
// The file's comments take the place of the author's, and keep their states. All stay as they are when it cannot be
// read.
int32_t CollabRefreshFDFNotes(PDDoc document, const CEStr& author, const CHSPathName& path,
                              const ExchangeOptions& options = {});

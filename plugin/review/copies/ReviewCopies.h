// Copies of a document under review: to work offline, for the archive, and on a server. The open document stays as it
// is, with its identifiers.
#pragma once

#include "host/api/ProgressMonitor.h"
#include "plugin/core/files/CHSPathName.h"

// "Save and Work Offline": asks where to. A failure is shown.
void CollabSaveAndWorkOffline(HVDoc document);

// "Save as Archive Copy": asks where to. The copy belongs to no review. A failure raises and leaves no copy.
void HVDocSharedReviewDoSaveAnArchiveCopy(HVDoc document);
void CollabSaveAnArchiveCopy(HVDoc document);  // the same, but a failure is shown
void RemoveSharedReviewData(PDDoc document);   // the scripts that make it join its review; never raises

// A linearised copy. Raises on failure.
void CollabPublish(PDDoc document, const CHSPathName& path, const HSProgressMonitor* monitor = nullptr,
                   void* monitorData = nullptr);

CHSText DefaultSaveNameFromURL(HVDoc document);  // the last part of its address; empty when it has no file

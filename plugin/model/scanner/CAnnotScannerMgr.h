// Reads the comments of every shown document in idle time, so that lists, filters and counts know them all before a
// person has visited each page. Whoever needs all comments now finishes the scan first:
//
//   CAnnotScannerSyncScanPDDoc(document);
//   for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) ...
#pragma once

#include <functional>

#include "host/api/HostTypes.h"

void CAnnotScannerInit();
void CAnnotScannerTerm();

// Returns when the scan is finished, has stopped at an error, or gets no further for lack of data. Long work is asked
// every few milliseconds whether it goes on.
void CAnnotScannerSyncScanPDDoc(PDDoc document, const std::function<bool()>& goesOn = nullptr);
// Lets a scan that has stopped go on, and fetch the data that it lacks.
void CAnnotScannerUserScanPDDoc(PDDoc document);
bool CAnnotScannerScanningPDDoc(PDDoc document);
bool CAnnotScannerFinishedPDDoc(PDDoc document);  // all its comments have their handles

// Called after pages of a shown document came, went or were changed: lists by page are out of order then. Null: nobody.
void CAnnotScannerSetPagesChangedProc(void (*procedure)(HVDoc document));

// Import and export for the person: the viewer asks for the file, and calls back here to have the comments moved.
#pragma once

#include <cstdint>
#include <vector>

#include "host/api/HostTypes.h"

class CPDAnnot;

void FormsGlueInit();
void FormsGlueTerm();

// Procedures of menu items, for the active document.
void DoImportAnnots(void*);
bool DoImportAnnotsEnabledProc(void*);
void DoExportToFileGeneral(void*);
bool DoExportToFileGeneralEnabledProc(void*);

// Asks for a file and writes these comments of the document into it.
void ExportSelectedNotes(HVDoc document, const std::vector<CPDAnnot*>& annots);

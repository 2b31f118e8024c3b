// Comments in files of their own (FDF). The viewer has the dialogs and finds the document; a plug-in moves the
// comments.
#pragma once

#include "host/api/Forms.h"
#include "host/api/HavrView.h"

enum FDFExportFlags : uint32_t {
  kFDFWithComments = 0x80,
  kFDFOwnCommentsOnly = 0x400,
  kFDFWithoutFileName = 0x800,
  kFDFKeepsNames = 0x4000,
};

struct FDFHookRecord {
  PDDoc document = {};
  MoxDoc fdf = {};       // stays the viewer's, also one that the export hook puts in place of null
  bool handled = false;  // out: at least one comment came in
  // Out, when the file is opened: an answer has the words of the version that gives way, so that none are lost. In,
  // when its comments are imported.
  bool keepsWords = false;
  int32_t pageCount = 0;  // likewise: what the document had when the file was made; 0 when nobody knows
  uint32_t flags = 0;     // FDFExportFlags
};
using FDFHook = void(FDFHookRecord* record);  // may raise

namespace Forms {

// These set the hooks; null takes one away. The first hook is called when a file of comments is opened. The record has
// no document, and the hook may name the one that they go to, which has a window; else the viewer looks for it. A hook
// that clears `handled` has told the person why nothing is opened.
HOST_OPERATION(gHavrFormHFT, 1010, setFDFOpenedHook, void(FDFHook* hook));
HOST_OPERATION(gHavrFormHFT, 1011, setFDFImportHook, void(FDFHook* hook));
HOST_OPERATION(gHavrFormHFT, 1012, setFDFExportHook, void(FDFHook* hook));

}  // namespace Forms

namespace HavrView {

// Both ask for the file, and tell the person of a failure. Comments come from FDF and from PDF files.
HOST_OPERATION(gHavrViewHFT, 1029, exportComments, void(HVDoc document));
HOST_OPERATION(gHavrViewHFT, 1030, importComments, void(HVDoc document));

}  // namespace HavrView

// A server cuts, copies, pastes and deletes for one type of selection. The Edit menu asks the server of the present
// type.
//
// The host keeps the address of the record and reads it at every call, so that a plug-in may write procedures of its
// own into a record of the host. Any procedure but getType may be null. `data` is that of the selection.
#pragma once

#include "host/api/HavrView.h"

struct HVSelectionServerRec {
  uint32_t size = sizeof(HVSelectionServerRec);
  HSAtom (*getType)() = nullptr;
  void (*afterCut)(HVDoc document, void* data, bool highlight) = nullptr;
  bool (*canDelete)(HVDoc document, void* data) = nullptr;
  void (*deleteSelection)(HVDoc document, void* data) = nullptr;
  bool (*canCopy)(HVDoc document, void* data) = nullptr;
  bool (*copy)(HVDoc document, void* data) = nullptr;
  bool (*canCut)(HVDoc document, void* data) = nullptr;
  void (*cut)(HVDoc document, void* data) = nullptr;
  bool (*canPaste)(HVDoc document) = nullptr;
  void (*paste)(HVDoc document) = nullptr;
  // The host asks this of every server when that of the present selection cannot paste, or nothing is selected.
  bool (*canPasteUnselected)(HVDoc document) = nullptr;
  void (*pasteUnselected)(HVDoc document) = nullptr;
};

namespace HavrView {

// Answers the record itself, not a copy; null for a type without one. "Authoring", "Text" and "Bitmap" are the host's.
HOST_OPERATION(gHavrViewHFT, 404, selectionServer, HVSelectionServer(HSAtom type));
HOST_OPERATION(gHavrViewHFT, 1280, registerSelectionServer, void(HVSelectionServer server));

}  // namespace HavrView

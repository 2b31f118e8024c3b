// Table "Spell": the spelling service checks the texts of its clients, with a dialog of its own. Optional.
//
// It sets document and page and calls start. Then, for each text: nextText, change for each word that a person lets
// it correct, textDone. A client of all texts is asked on the next page when it has no more on this one.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gSpellHFT = nullptr;
inline constexpr uint32_t kSpellVersion = 0x00010003;

enum SpellFlags : uint16_t {
  kSpellsAllPages = 1,
  kSpellStartOver = 2,  // set by the service when a run begins, cleared by the client with its first text
};

struct SpellCheckParam {
  using Procedure = bool(SpellCheckParam* client);

  // --- The client's
  int16_t version = 3;
  uint16_t flags = 0;
  char name[48] = "";
  HSText title = nullptr;         // of its menu item
  Procedure* start = nullptr;     // may checking begin? Also asked for the menu
  Procedure* nextText = nullptr;  // false: there is none
  Procedure* textDone = nullptr;  // releases it
  Procedure* change = nullptr;    // false: it failed
  HSText text = nullptr;          // to be checked
  void* clientData = nullptr;

  // --- The service's
  HVDoc document = {};
  int32_t page = -1;
  int32_t requestState = 0;  // not 0 once a client of the selection has given its text
  HSText word = nullptr;
  HSText replacement = nullptr;
  int32_t wordStart = 0, wordEnd = 0;  // UTF-16 units into the text as the changes so far have left it
};

namespace Spell {

// The record stays the client's, and lives until it is unregistered. Answers false when the service refuses it.
HOST_OPERATION(gSpellHFT, 1000, registerClient, bool(SpellCheckParam* client));
HOST_OPERATION(gSpellHFT, 1001, unregisterClient, void(SpellCheckParam* client));

}  // namespace Spell

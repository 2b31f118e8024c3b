// How a long operation tells a person how far it is. Every procedure may be null.
#pragma once

#include "host/api/HostTypes.h"

struct HSProgressMonitor {
  uint32_t size = sizeof(HSProgressMonitor);
  void (*begin)(void* clientData) = nullptr;
  void (*end)(void* clientData) = nullptr;
  void (*setDuration)(int32_t duration, void* clientData) = nullptr;
  void (*setValue)(int32_t value, void* clientData) = nullptr;  // may pass the duration
  int32_t (*getDuration)(void* clientData) = nullptr;
  int32_t (*getValue)(void* clientData) = nullptr;
  void (*setText)(HSText text, void* clientData) = nullptr;  // the text stays the caller's
};

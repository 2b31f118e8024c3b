// For as long as it lives, the dialog manager reads layouts and strings from a module of our choice.
#pragma once

#include "host/api/HavrViewMallowin.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/LanguageResources.h"

inline MLPlugin* GetMLPlugin() { return HavrViewMallowin::getPluginReference(gExtensionID); }

class StTDMResourceContext {
 public:
  // Null: the library of the user's language, else the plug-in itself.
  explicit StTDMResourceContext(void* resource = nullptr)
      : saved_(HavrViewMallowin::getResourceContext(GetMLPlugin())) {
    if (!resource) resource = mdGetLocaleDependentResourceHandle();
    HavrViewMallowin::setResourceContext(GetMLPlugin(), resource ? resource : gHandle);
  }
  ~StTDMResourceContext() { HavrViewMallowin::setResourceContext(GetMLPlugin(), saved_); }
  StTDMResourceContext(const StTDMResourceContext&) = delete;
  StTDMResourceContext& operator=(const StTDMResourceContext&) = delete;

 private:
  void* saved_;
};

/*
 * Finds built-in pictures by turning a file name into a resource number and its extension into a
 * resource kind. The library of the user's language is asked first, then the plug-in itself, so a
 * translated picture wins over the common one. The stream functions wrap the bytes found and give
 * null when there are none.
 */
#include "plugin/platform/unix/NamedResources.h"

#include <strings.h>

#include <string>

#include "host/api/HavrSupport.h"
#include "host/api/libFendrix.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/LanguageResources.h"

namespace {

const char* kindOfName(std::string_view name) {
  // A name without a dot yields an empty extension here, as min turns npos into the length; substr
  // would throw on npos.
  const std::string extension(name.substr(std::min(name.rfind('.'), name.size())));
  if (strcasecmp(extension.c_str(), ".png") == 0) return "PNGI";
  if (strcasecmp(extension.c_str(), ".bundle") == 0) return "BNDL";
  return nullptr;
}

std::string_view resourceIn(void* module, uint32_t id, const char* kind) {
  HSResource resource = libFendrix::findResource(module, id, kind, nullptr);
  if (!resource) return {};
  return {static_cast<const char*>(libFendrix::loadResource(module, resource)),
          libFendrix::resourceSize(module, resource)};
}

std::string_view namedResource(std::string_view name, const char* kind) {
  const uint32_t id = resourceIdOfName(name);
  const std::string_view localized = resourceIn(mdGetLocaleDependentResourceHandle(), id, kind);
  return localized.empty() ? resourceIn(gHandle, id, kind) : localized;
}

HSStream newStreamOver(std::string_view data) {
  return data.empty() ? nullptr : HavrSupport::openMemoryReadStream(data.data(), int64_t(data.size()));
}

}  // namespace

std::string_view mdGetDataFromName(std::string_view name) {
  const char* kind = kindOfName(name);
  return kind ? namedResource(name, kind) : std::string_view();
}

HSStream mdGetIconDataFromName(std::string_view name) { return newStreamOver(mdGetDataFromName(name)); }

// Asks for the SVG kind directly, so the extension of the name isn't checked, but the number still
// comes from the whole name.
HSStream mdGetIconDrawingFromName(std::string_view name) { return newStreamOver(namedResource(name, "SVGI")); }

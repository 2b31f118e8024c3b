/*
 * Finds layouts, localized texts and pictures in the modules of plug-ins. pluginReference records
 * a plug-in for its extension, and modulesOf turns such a record, or null for all known plug-ins,
 * into the modules to search in order. Layouts can also be added by name at run time, and pictures
 * fall back to the viewer's own icons.
 */
#include "host/dialogs/suites/PluginResources.h"

#include <map>
#include <string>

#include "host/api/viewer/HostIcons.h"
#include "host/core/Encodings.h"
#include "host/plugins/PluginLoader.h"
#include "host/plugins/Resources.h"
#include "host/plugins/StringDictionary.h"
#include "host/widgets/Icons.h"

namespace viewer {
namespace {

// Never destroyed, so it stays usable during exit. Map nodes do not move, which keeps the pointers
// from pluginReference valid as more are added.
std::map<HSExtension, MLPlugin>& plugins() {
  static auto& all = *new std::map<HSExtension, MLPlugin>;
  return all;
}

std::map<std::string, std::string>& addedLayouts() {
  static auto& all = *new std::map<std::string, std::string>;
  return all;
}

// Without a plug-in, only those whose extension still has a module are included.
std::vector<void*> modulesOf(const MLPlugin* plugin) {
  std::vector<void*> modules;
  if (plugin) modules = {plugin->context, plugin->module};
  for (const auto& [extension, each] : plugins())
    if (!plugin && moduleOf(extension)) modules.insert(modules.end(), {each.context, each.module});
  std::erase(modules, nullptr);
  return modules;
}

}  // namespace

// Renews the record in place if the extension now has another module.
MLPlugin* pluginReference(HSExtension extension) {
  void* module = moduleOf(extension);
  MLPlugin& plugin = plugins()[extension];
  if (plugin.module != module) plugin = {module, module};
  return &plugin;
}

LayoutElement readLayout(std::string_view text, const MLPlugin* plugin) {
  try {
    return parseLayout(text, [modules = modulesOf(plugin)](std::string_view key) -> std::optional<std::string> {
      for (void* module : modules)
        if (const std::string_view bytes = localizedText(module, key); !bytes.empty()) {
          std::u16string units;
          // The high byte comes first: 0x00 0x41 gives "A". An odd last byte is ignored.
          for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            units += char16_t(guchar(bytes[i]) << 8 | guchar(bytes[i + 1]));
          return toUTF8(units);
        }
      return std::nullopt;
    });
  } catch (const LayoutError& error) {
    raise(kErrorBadParameter, (std::string("the layout is broken in ") + error.what()).c_str());
  }
}

// Number 0 looks among the added layouts by name; any other number looks only in resources.
LayoutElement loadLayout(const MLPlugin* plugin, const char* name, int32_t number) {
  if (number == 0) {
    if (const auto added = addedLayouts().find(name ? name : ""); added != addedLayouts().end())
      return readLayout(added->second, plugin);
  } else {
    for (void* module : modulesOf(plugin))
      if (const std::string_view text = resourceBytes(module, uint32_t(number), "Plyt"); !text.empty())
        return readLayout(text, plugin);
  }
  raise(kErrorBadParameter, ("there is no layout " + (number ? std::to_string(number) : name ? name : "")).c_str());
}

void addLayout(const char* name, const char* layout) { addedLayouts()[name] = layout; }

// The first module with a PNG wins. The caller owns the reference and may get null.
GdkPixbuf* newNamedPicture(const char* name, uint32_t id) {
  for (void* module : modulesOf(nullptr)) {
    const uint32_t number = name ? resourceIdOfName(name) : id;
    const std::string_view png = resourceBytes(module, number, "PNGI");
    if (!png.empty()) return newIconPictureOfFile(png, resourceBytes(module, number, "SVGI"));
  }
  const HVIconBundle own = name ? HavrViewUserInterface::iconNamed(name) : nullptr;
  return own ? newIconPicture(own, kIconNormal) : nullptr;
}

}  // namespace viewer

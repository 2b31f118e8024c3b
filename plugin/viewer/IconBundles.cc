/*
 * Makes icon bundles from named pictures and keeps them in maps, so that a name gives the same
 * bundle each time. An icon with an overlay is a bundle of its own: the procedures in kLayeredIcon
 * ask the base for size and flags, and openLayers joins the two pictures into one stream. The maps
 * own their bundles, so callers of miGetIconBundle6FromName and layerOnIcon release nothing.
 */
#include "plugin/viewer/IconBundles.h"

#include <array>
#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/api/viewer/HostIcons.h"
#include "plugin/core/HostStream.h"
#include "plugin/platform/unix/NamedResources.h"

namespace {

constexpr int32_t kPictures = 0, kBundleFile = 1;  // flavours of newIconBundle

// The name for each state; only the first one when the name does not tell a state.
std::array<std::string, 3> namesOfStates(const std::string& name) {
  const std::size_t dot = name.rfind('.');
  const bool tellsState = dot != name.npos && dot > 0 && std::string_view("NDH").find(name[dot - 1]) != name.npos;
  // "Save_D.png" gives "Save_N.png", "Save_D.png" and "Save_H.png"; "Save.png" is used alone.
  if (!tellsState) return {name, "", ""};
  const std::string base = name.substr(0, dot - 1), extension = name.substr(dot);
  return {base + 'N' + extension, base + 'D' + extension, base + 'H' + extension};
}

struct ReleaseIcon {
  void operator()(HVIconBundle icon) const { icon->procedures->release(icon); }
};

// The record's clientData points back to the whole, which is how layers finds it. The two icons
// are borrowed: releaseLayers does not release them, so they must last as long as this one is
// used.
struct LayeredIcon {
  HVIconBundleRec record;
  HVIconBundle base;
  HVIconBundle overlay;
};

LayeredIcon& layers(HVIconBundle icon) { return *static_cast<LayeredIcon*>(icon->clientData); }

// One picture behind the other: the host draws the second on top of the first.
struct StreamOfLayers {
  HostStream base;
  HostStream overlay;
  bool baseIsRead = false;
};

int32_t readLayers(void* buffer, int32_t count, void* clientData) {
  auto& stream = *static_cast<StreamOfLayers*>(clientData);
  // An answer of 0 ends the stream for the host. The 0 of the base is therefore held back, and the
  // same call goes on with the overlay.
  if (!stream.baseIsRead) {
    if (int32_t read = HavrSupport::readStream(buffer, 1, count, stream.base.get()); read != 0) return read;
    stream.baseIsRead = true;
  }
  return stream.overlay ? HavrSupport::readStream(buffer, 1, count, stream.overlay.get()) : 0;
}

void closeLayers(void* clientData) { delete static_cast<StreamOfLayers*>(clientData); }

HSStream openLayers(HVIconBundle icon, int16_t state) {
  static constexpr HSStreamProcedures kProcedures{.read = &readLayers, .close = &closeLayers};
  const auto& [record, base, overlay] = layers(icon);
  HostStream baseStream(base->procedures->openStream(base, state));
  // Without a picture of the base there is no stream; without one of the overlay, the base is read
  // alone.
  if (!baseStream) return nullptr;
  HostStream overlayStream(overlay->procedures->openStream(overlay, state));
  auto stream = std::make_unique<StreamOfLayers>(std::move(baseStream), std::move(overlayStream));
  // The stream owns the layers from here on, and closeLayers deletes them.
  return HavrSupport::openRecordReadStream(&kProcedures, stream.release());
}

void measureLayers(HVIconBundle icon, int32_t* width, int32_t* height) {
  HVIconBundle base = layers(icon).base;
  base->procedures->measure(base, width, height);
}

int32_t flagsOfLayers(HVIconBundle icon) {
  HVIconBundle base = layers(icon).base;
  return base->procedures->flags(base);
}

void releaseLayers(HVIconBundle icon) { delete &layers(icon); }

constexpr HVIconProcedures kLayeredIcon{
    .measure = &measureLayers, .openStream = &openLayers, .flags = &flagsOfLayers, .release = &releaseLayers};

}  // namespace

HVIconBundle miGetIconBundle6FromName(const std::string& name) {
  // Menus and buttons show them until the library goes.
  static std::map<std::string, std::unique_ptr<HVIconBundleRec, ReleaseIcon>> icons;
  // The name is entered even when no picture is found, so later calls answer null without another
  // search.
  const auto [entry, isNew] = icons.try_emplace(name);
  if (isNew) {
    const auto names = namesOfStates(name);
    entry->second.reset(mdCreateIconBundle6FromName(names[0], names[1], names[2]));
  }
  return entry->second.get();
}

HVIconBundle mdCreateIconBundle6FromName(std::string_view normal, std::string_view disabled, std::string_view hot) {
  const std::pair<std::string_view, HVIconState> wanted[] = {
      {normal, kIconNormal}, {disabled, kIconDisabled}, {hot, kIconHot}};
  std::vector<HVIconImage> images;
  for (const auto& [name, state] : wanted) {
    HSStream data = mdGetIconDataFromName(name);
    if (!data) continue;
    images.push_back({data, state});
    if (HSStream drawing = mdGetIconDrawingFromName(name)) images.push_back({drawing, int16_t(state + kIconDrawing)});
    // A bundle file ends the search: the states after it are not looked up.
    if (name.ends_with(".bundle")) return HavrView::newIconBundle(kBundleFile, images.data(), int32_t(images.size()));
  }
  return images.empty() ? nullptr : HavrView::newIconBundle(kPictures, images.data(), int32_t(images.size()));
}

HVIconBundle IconLayer(HVIconBundle base, HVIconBundle overlay) {
  auto* icon = new LayeredIcon{{.procedures = &kLayeredIcon}, base, overlay};
  icon->record.clientData = icon;
  return &icon->record;
}

HVIconBundle layerOnIcon(HVIconBundle base, const std::string& overlayName) {
  static std::map<std::pair<HVIconBundle, HVIconBundle>, std::unique_ptr<HVIconBundleRec, ReleaseIcon>> icons;
  const HVIconBundle overlay = miGetIconBundle6FromName(overlayName);
  if (!base || !overlay) return base;
  // The key is the pair of addresses, so the same overlay on the same base is layered once. The
  // base must stay alive, since the kept icon goes on pointing to it.
  auto& icon = icons[{base, overlay}];
  if (!icon) icon.reset(IconLayer(base, overlay));
  return icon.get();
}

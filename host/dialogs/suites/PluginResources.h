// Finds the layouts, strings and pictures of a plug-in for the dialog manager.
#pragma once

#include <gtk/gtk.h>

#include "host/api/dialogs/TDMTypes.h"
#include "host/widgets/layout/LayoutParser.h"

struct MLPluginRec {
  void* module = nullptr;
  void* context = nullptr;  // is asked first
};

namespace viewer {

MLPlugin* pluginReference(HSExtension extension);

// Finds a layout by its number in the resources, or for 0 by name among those that were added. Raises when it is
// missing or broken.
LayoutElement loadLayout(const MLPlugin* plugin, const char* name, int32_t number);
// Reads a layout from a text. Without a plug-in, keys are looked up in all of them.
LayoutElement readLayout(std::string_view text, const MLPlugin* plugin = nullptr);
void addLayout(const char* name, const char* layout);

// Answers a picture of any plug-in, else the viewer's icon of that name, in the colours of the theme. Without a name it
// is found by id. Null when there is none.
GdkPixbuf* newNamedPicture(const char* name, uint32_t id = 0);

}  // namespace viewer

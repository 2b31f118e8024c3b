// Moved: the font store has grown into several files of plugin/richtext.
#pragma once

#include "plugin/richtext/BuiltInFonts.h"
#include "plugin/richtext/FontStore.h"

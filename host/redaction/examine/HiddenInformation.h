// Finds what a file holds besides its pages, and removes it for good.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/pdf/documents/Documents.h"

namespace viewer {

enum class HiddenKind { kMetadata, kBookmarks, kComments, kAttachments, kFormValues, kScripts };

// Answers, for each kind that is there, a few words about each thing of it: "Author: Ann Lee".
std::map<HiddenKind, std::vector<std::string>> findHiddenInformation(Document& document);

// Does the work of PDModel::removeUnusedAppearances.
void removeUnusedAppearances(Document& document);

// This cannot be undone, and the next save writes the file anew.
void removeHiddenInformation(Document& document, const std::set<HiddenKind>& kinds);

}  // namespace viewer

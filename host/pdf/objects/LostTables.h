// The objects of files that have lost their table of cross-references: cut on their way, or changed as if they were
// text. Each begins with its number, so they can be found.
//
// qpdf looks for them itself, but not in files that have packed objects, and not when an older table is left.
#pragma once

#include <map>
#include <memory>
#include <qpdf/QPDF.hh>
#include <string_view>
#include <vector>

#include "host/pdf/objects/FileSyntax.h"

namespace viewer {

struct FoundObjects {
  struct Place {
    size_t offset;
    int generation;
  };
  std::map<int, Place> places;  // where the newest of each number lies
  std::vector<int> packs;       // those that hold others, the newest last
  std::vector<int> catalogs;    // those that may be one, the newest last
  bool areProtected = false;
  DictionaryEntries trailer;    // the newest that is left; maybe nothing
  std::shared_ptr<QPDF> owner;  // of the references in it
};

FoundObjects findObjects(std::string_view file);

// Answers a table that is put behind a file of that size. With it qpdf opens the file as an empty document, and reads
// each object.
std::string provisionalTable(const FoundObjects& found, size_t fileSize);

bool hasObjects(std::string_view text);

// True when there are objects behind the last table: a newer version of the document, which has lost its own table.
bool hasLostItsTable(std::string_view file);

}  // namespace viewer

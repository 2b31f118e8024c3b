// The name trees of a document: pages, cached appearances, embedded files and scripts by name.
//
// Keys are compared byte for byte. Trees from files are searched as they are, however they are built;
// the first key put into one makes it a plain sorted list.
#pragma once

#include <functional>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>

#include "host/pdf/documents/Documents.h"

namespace viewer {

// Answers null when there is no such tree and create is false.
MoxObj nameTreeOf(Document& document, const std::string& name, bool create);

// Visits the entries in the order of the tree, while the visitor answers true.
void forEachName(MoxObj tree, const std::function<bool(MoxObj key, MoxObj value)>& visit);

// Removes the entries whose values pass the test, if the document has that tree.
void removeNames(Document& document, const std::string& tree, const std::function<bool(const QPDFObjectHandle&)>& test);

void provideNameTrees();

}  // namespace viewer

// The scripts that a file brings along: those of the document, in the order of their names, and the one that its first
// action holds. They run when the document comes on screen, without any rights and not for long.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

// Call this to have such scripts run from now on. Without a window the viewer leaves the scripts of files alone.
void runScriptsOfOpenedDocuments();
// Under the same rules, as the document's own: a string, a stream, or an array of them. The person is asked first when
// the document has comments that the file did not bring.
void runScriptsOfCommentFile(PDDoc document, const std::string& path, QPDFObjectHandle texts, bool hasOtherComments);
// Answers the names of the files whose scripts have run in that way, one for each time. From then on nobody can tell
// these scripts from the document's own.
const std::vector<std::string>& commentFilesWithScripts(PDDoc document);

}  // namespace viewer

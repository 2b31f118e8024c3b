// The viewer's own scripts: the files of library/, which plug-ins call by name. See library/README.md.
//
// They are built into the program, compiled once, and live in a context of their own in the application's
// realm. Global and document objects have a permanent member for each function, which scripts without rights cannot
// call.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "host/api/ScriptMembers.h"
#include "host/script/ScriptEngine.h"

namespace viewer {

struct LibraryFile {
  std::string_view name, source;
};
std::span<const LibraryFile> builtInLibraryFiles();  // written by the build

// Files are added at the start of the viewer, or by a test before it first calls the library.
void addLibraryFile(const LibraryFile& file);
// Members of `viewer`.
using LibraryHelper = members::MemberOf<members::AnyObject>;
void addLibraryHelpers(std::span<const LibraryHelper> helpers);

void addLibraryMembers(QSObject object);
void addDefaultInvite(QSObject document);  // to the "Collab" that a plug-in has given it
void addViewerObject(QSObject global);     // undefined for scripts without rights

// QSHFT::callMethod asks whether the method is one of those members, and then calls it here. The function runs with
// rights, also when a guest's script made the plug-in call it: so of a guest's objects only its document can be an
// argument.
bool isLibraryCall(QSObject object, std::string_view name);
bool callLibrary(QSObject object, const std::string& name, QSArguments arguments, QSValue result);

}  // namespace viewer

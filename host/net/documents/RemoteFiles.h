// Documents on web servers. The plug-in's file system "CHTTP" moves their bytes; this adds what opening and saving
// need beyond that: noticing that somebody else has saved, and reasons that a person can understand.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/core/files/FileReplacement.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/requests/RequestFiles.h"

namespace viewer {

bool isRemote(HSFileSystem fileSystem);
// Makes a path of what a person wrote: an http or https address, else a path of this machine. A log-in in an address is
// kept for its site, and is no part of the path. Raises for an address that is no use.
OwnedPath pathOfName(const std::string& name);
// Answers the name as a person reads it: without escapes and query.
std::string readableName(const std::string& lastPartOfURL);

// Stands in a FileVersion for a date or length that the server does not tell.
inline constexpr int64_t kNotTold = -1;
// Answers date and length, as far as the server tells them. Nothing when there is no such file; raises when that is not
// known.
std::optional<FileVersion> versionOfRemoteFile(HSPath path);

// True for a folder that WebDAV knows. Raises when that cannot be told.
bool isRemoteFolder(HSPath path);

// Compares the versions by what both of them know.
bool isSameRemoteVersion(const FileVersion& a, const FileVersion& b);

// Opens the file for reading, with the version of the very bytes that came.
HSFile openRemoteFile(HSFileSystem fileSystem, HSPath path, std::optional<FileVersion>& version);

// Raises for a page of a website that came in place of a document.
void refuseWebPage(std::string_view bytes);

HSFileSystem remoteFileSystem();

// Raises with a reason that a person can understand, or with none for what he has cancelled.
[[noreturn]] void raiseFor(const RequestOutcome& outcome, int32_t code);

// Any other refusal may only mean that the server knows no WebDAV.
bool concernsAllMethods(const RequestOutcome& outcome);

}  // namespace viewer

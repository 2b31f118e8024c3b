// Files and paths of any file system, for the host's own code. A null HSFileSystem is the local one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "host/api/FileSystemRecord.h"

namespace viewer {

HSFileSystem localFileSystem();

// Makes a path of the local file system; relative text starts at the working directory. Null for "".
HSPath newLocalPath(std::string_view text);
// Answers the platform path, "/home/ann/plan.pdf"; empty for paths without one (on a remote file system).
std::string platformPath(HSFileSystem fileSystem, HSPath path);
HSPath copyPath(HSFileSystem fileSystem, HSPath path);
void releasePath(HSFileSystem fileSystem, HSPath path);
bool isSamePath(HSFileSystem fileSystem, HSPath a, HSPath b);
// Answers "file:///home/ann/my%20plan.pdf"; empty when the path has no URL. A path has one URL, always spelled the
// same.
std::string pathURL(HSFileSystem fileSystem, HSPath path);
std::string fileURL(HSFile file);
// Answers the last component of the path.
std::string fileName(HSFileSystem fileSystem, HSPath path);

// Modes are those of FileSystemRecord.h. Answers 0 and the file, or an error code and a null file.
int32_t openFile(HSFileSystem fileSystem, HSPath path, int16_t mode, HSFile* file);
int32_t closeFile(HSFile file);
int32_t readFile(HSFile file, void* buffer, int32_t count);
int32_t writeFile(HSFile file, const void* bytes, int32_t count);
bool writeAll(HSFile file, std::string_view bytes);
int32_t setFilePosition(HSFile file, int64_t position);
int64_t filePosition(HSFile file);
int32_t setFileEnd(HSFile file, int64_t size);
int64_t fileEnd(HSFile file);
HSFileSystem fileSystemOf(HSFile file);
HSClientFile clientFileOf(HSFile file);  // as its file system knows it
HSPath pathOf(HSFile file);              // a new reference, released by the caller

// Reads the whole file. Raises when it cannot be opened or read.
std::string readWholeFile(HSFileSystem fileSystem, HSPath path);
std::string readWholeFile(HSFile file);
std::string readWholeFile(const std::string& platformPath);
// Replaces the whole file, or raises and leaves the old one: a local file is written beside and renamed.
void writeWholeFile(HSFileSystem fileSystem, HSPath path, std::string_view bytes);
// Waiting for the disk costs some milliseconds; without, a power cut may leave an empty file.
void writeWholeFile(const std::string& platformPath, std::string_view bytes, bool waitForDisk = true);

// Answers a name that no file has, in a folder that only the user can enter. All in it goes when the process ends.
std::string temporaryPlatformPath(std::string_view extension = "");
const std::string& temporaryFolder();
bool isInTemporaryFolder(const std::string& platformPath);
// Call this once the file is gone: it removes the folder in there that was made for the file alone.
void removeFolderOfTemporaryFile(const std::string& file);

}  // namespace viewer

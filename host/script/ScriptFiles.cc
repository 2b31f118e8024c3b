/*
 * Reads a whole script into memory and lets it pass only as UTF-8.
 */
#include "host/script/ScriptFiles.h"

#include <glib.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <memory>

#include "host/core/Errors.h"
#include "host/core/files/LocalFileSystem.h"

namespace viewer {

std::string readScriptFile(const std::string& path) {
  const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "re"), &std::fclose);
  if (!file) raiseErrno(errno);
  std::string source;
  char block[65536];
  while (const size_t count = std::fread(block, 1, sizeof block, file.get())) source.append(block, count);
  if (std::ferror(file.get())) raiseErrno(errno);
  if (const char* end = nullptr; !g_utf8_validate(source.data(), gssize(source.size()), &end)) {
    const auto line = std::count(std::as_const(source).data(), end, '\n') + 1;
    raise(kErrorBadParameter, ("Line " + std::to_string(line) + " is not UTF-8.").c_str());
  }
  return source;
}

}  // namespace viewer

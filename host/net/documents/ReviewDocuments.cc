#include "host/net/documents/ReviewDocuments.h"

#include <type_traits>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/net/documents/RemoteFiles.h"

namespace viewer {
namespace {

HSFileSystemRec gRecord;

// Answers null while no plug-in offers it.
HSFileSystem webFileSystem() {
  HSFileSystem found = nullptr;
  shielded([&] { found = HavrSupport::fileSystemOfName(atom("CHTTP")); });
  return found;
}

// Paths and open files are those of "CHTTP", so its procedures serve as they are.
template <auto Procedure>
void passOn() {
  gRecord.*Procedure = [](auto... arguments) {
    using Result = decltype((gRecord.*Procedure)(arguments...));
    if (const HSFileSystem web = webFileSystem()) return (web->*Procedure)(arguments...);
    if constexpr (std::is_same_v<Result, int32_t>)
      return Result(-1);
    else
      return Result();
  };
}

template <auto... Procedures>
void passAllOn() {
  (passOn<Procedures>(), ...);
}

}  // namespace

HVDoc openForReview(const std::string& address) {
  const OwnedPath path = pathOfName(address);
  if (!isRemote(path.fileSystem())) raise(kErrorBadParameter, "A review needs an http or https address.");
  return HavrView::openFile(&gRecord, path.get(), nullptr);
}

bool isUnderReview(HSFile file) { return file && fileSystemOf(file) == &gRecord; }

void provideReviewFileSystem() {
  using Record = HSFileSystemRec;
  passAllOn<&Record::close, &Record::setPos, &Record::getPos, &Record::getEof, &Record::read, &Record::isSameFile,
            &Record::getName, &Record::copyPathName, &Record::diPathFromPath, &Record::pathFromDIPath,
            &Record::disposePathName, &Record::getFileFlags, &Record::getStatus, &Record::createPathName,
            &Record::getItemProps, &Record::urlFromPath, &Record::getParent>();
  gRecord.getFileSysName = [] { return atom("QRMFileSys"); };
  gRecord.open = [](HSPath path, int16_t mode, HSClientFile* file) {
    const HSFileSystem web = webFileSystem();
    return web && mode == kFileRead ? web->open(path, mode, file) : kErrorFileAccess;
  };
  HavrSupport::registerFileSystem(nullptr, &gRecord);
}

}  // namespace viewer

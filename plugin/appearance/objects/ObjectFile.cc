/*
 * Writes an object by copying it into a fresh document, under one fixed key of the catalog, and
 * saving that document. Reading opens the file and looks under the same key.
 */
#include "plugin/appearance/objects/ObjectFile.h"

#include "host/api/Mox.h"
#include "plugin/core/HostExceptions.h"

namespace {

HSAtom entryKey() { return Core::atomFromText("-"); }

MoxDoc open(const CHSPathName& path) {
  MoxOpenRecord record;
  record.fileSystem = path.getFileSystem();
  record.path = path.get();
  record.header = "%CSO-";  // later forms are read, too
  return Mox::openObjectDocument(&record);
}

}  // namespace

void ObjectFile::write(MoxObj object, CHSFile& file) {
  // Owning the new document through ObjectFile closes it even when copying or saving raises.
  const ObjectFile made(Mox::newObjectDocument());
  Mox::putEntry(Mox::documentCatalog(made.document_), entryKey(), Mox::copyObject(object, made.document_, true));
  MoxSaveRecord record;
  record.header = "%CSO-1.0";
  constexpr int32_t kWhole = 11;
  Mox::saveObjectDocument(made.document_, file.get(), kWhole, &record);
}

ObjectFile::ObjectFile(const CHSPathName& path) : ObjectFile(open(path)) {}

ObjectFile::~ObjectFile() {
  // An exception must not leave a destructor, so a failure to close ends here.
  guarded([this] { Mox::closeObjectDocument(document_); });
}

MoxObj ObjectFile::object() const { return Mox::entryValue(Mox::documentCatalog(document_), entryKey()); }

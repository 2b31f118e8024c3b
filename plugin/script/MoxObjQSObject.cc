/*
 * Carries a PDF object to and from scripts by way of a scratch file in the form of ObjectFile.
 * Each stream object made here owns its CScratchFile as private data under kFile, next to the
 * stream that HSStmToQSObject keeps. On getMoxObj or at finalization the stream is closed first
 * and the file taken afterwards. StreamQSObjectToMoxObj accepts other stream objects as well,
 * since it copies whatever they give into a file of its own.
 */
#include "plugin/script/MoxObjQSObject.h"

#include <memory>
#include <string_view>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/ScriptMembers.h"
#include "plugin/appearance/objects/ObjectFile.h"
#include "plugin/core/files/CScratchFile.h"
#include "plugin/core/values/CMoxObjShadow.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/ScriptHandles.h"

namespace {

constexpr char kFile[] = "HSFile";  // private data of those that we have made

CScratchFile* fileBehind(QSObject object) { return static_cast<CScratchFile*>(QSHFT::getPrivateData(object, kFile)); }

// The last bytes go into the file here: false when they did not.
bool closeStream(QSObject object) {
  HSStream stream = QSObjectGetHSStm(object);
  // The object lets go before the stream is closed, so a later call finds none and answers true.
  QSObjectHSStmGotClosed(object);
  return !stream || guarded([stream] { HavrSupport::closeStream(stream); });
}

std::unique_ptr<CScratchFile> takeFile(QSObject object) {
  std::unique_ptr<CScratchFile> file(fileBehind(object));
  QSHFT::setPrivateData(object, kFile, nullptr);
  return file;
}

QSObject newStreamObject(QSContext context, QSKeep keep, std::unique_ptr<CScratchFile> file, HSStream stream) {
  // false, because closeStream must close the stream while the file still exists.
  QSObject object = HSStmToQSObject(context, keep, stream, false);
  QSHFT::setPrivateData(object, kFile, file.release());
  QSHFT::setFinalizer(object, [](QSObject object) {
    closeStream(object);
    takeFile(object);
    return true;
  });
  return object;
}

bool getMoxObj(QSObject object, const char* name, QSArguments arguments, QSValue result) {
  // Closing writes out the last bytes, so it comes before the file is read. The file is taken even
  // if that fails, which is why a second call has none.
  const bool isWritten = closeStream(object);
  const std::unique_ptr<CScratchFile> file = takeFile(object);
  if (!isWritten) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, "the stream takes no more bytes");
  guarded([&] {
    file->close();
    const ObjectFile document(file->path());
    CAggToQSVal(result, CAgg(CMoxObjShadow(document.object())));
  });
  return true;
}

// Other streams close by themselves: they have no such object, and give undefined.
constexpr members::MemberOf<members::ObjectWith<kFile, members::kNoError>> kOfWritable[] = {
    members::method<&getMoxObj, members::Access::anybody>("getMoxObj")};

}  // namespace

QSObject MoxObjToStreamQSObject(QSContext context, QSKeep keep, MoxObj object) {
  auto file = std::make_unique<CScratchFile>();
  ObjectFile::write(object, *file);
  file->flush();
  file->setPos(0);
  HSStream stream = file->streamReadOpen();
  return newStreamObject(context, keep, std::move(file), stream);
}

QSObject WrStreamToMoxObjQSObjectCreate(QSContext context, QSKeep keep) {
  auto file = std::make_unique<CScratchFile>();
  HSStream stream = HavrSupport::openFileWriteStream(file->get(), 0);
  QSObject object = newStreamObject(context, keep, std::move(file), stream);
  members::addMembers(object, kOfWritable);
  return object;
}

MoxObj StreamQSObjectToMoxObj(QSObject object, MoxDoc target) {
  CScratchFile file;
  QSObjectCopyToFile(object, file);
  file.close();
  const ObjectFile document(file.path());
  const MoxObj held = document.object();
  // The object found belongs to the temporary document, which goes at the end of this function, so
  // it is copied into target before.
  return held ? Mox::copyObject(held, target, true) : MoxObj();
}

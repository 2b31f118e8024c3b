// Documents and PDF objects as streams and back, the forms of a path, and the pieces of a document's ID.
#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/collab/records/DocIdentity.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/script/MemberArguments.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/miTempFile.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/script/HSStmQSObject.h"
#include "plugin/script/MoxObjQSObject.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/script/ScriptHandles.h"

namespace collabscript {
namespace {

QSObject parseObject(const MemberCall& call, const char* name) {
  QSObject object = nullptr;
  call.parse({{name, &object}});
  return object;
}

// --- PDF objects ---------------------------------------------------------------------------------

class TemporaryObjects {
 public:
  TemporaryObjects() : document_(CMoxObjShadow::acquireTempMoxDoc()) {}
  ~TemporaryObjects() { CMoxObjShadow::releaseTempMoxDoc(); }
  TemporaryObjects(const TemporaryObjects&) = delete;
  TemporaryObjects& operator=(const TemporaryObjects&) = delete;
  MoxDoc get() const { return document_; }

 private:
  const MoxDoc document_;
};

void newWrStreamToMoxObj(const MemberCall& call) {
  call.answer(WrStreamToMoxObjQSObjectCreate(call.context(), kEngineOwns));
}

void stream2MoxObj(const MemberCall& call) {
  QSObject stream = parseObject(call, "stream");
  const TemporaryObjects temporary;
  call.answer(CAgg(CMoxObjShadow(StreamQSObjectToMoxObj(stream, temporary.get()))));
}

// What holds no PDF object gives the null object.
void moxObj2Stream(const MemberCall& call) {
  QSObject object = parseObject(call, "obj");
  const std::string_view kind = QSHFT::className(object);
  CAgg held = kind == "MoxObjShadow" || kind == "MoxObj" ? QSValToCAgg(ScriptValue(object)) : CAgg();
  call.answer(MoxObjToStreamQSObject(call.context(), kEngineOwns, held.toMoxObj()));
}

// --- Documents -----------------------------------------------------------------------------------

// Gives the script a copy of the document as a stream. It lies in a temporary file, which has lost its name by the time
// that the script reads it.
void documentToStream(const MemberCall& call) {
  CPDDoc document = DocumentOfScriptObject(parseObject(call, "document"));
  if (!document.isValid()) call.refuse(kQSBadArguments, "document is no open document");
  const CTemporaryFile copy("Document.pdf");
  {
    const CKeepFileIdentifiers identifiers(document);  // by which its review knows it
    document.save(copy.path, kSaveFull | kSaveCopy | kSaveCollectGarbage);
  }
  const auto file = std::make_shared<CHSFile>(copy.path, kFileRead);
  HSStream stream = NewReadStream([file](char* buffer, int32_t size) {
    int32_t count = -1;
    guarded([&] { count = file->read(buffer, size); });
    return count;
  });
  call.answer(HSStmToQSObject(call.context(), kEngineOwns, stream, true));
}

void streamToDocument(const MemberCall& call) {
  QSObject stream = parseObject(call, "stream");
  const CHSPathName path = GetTempPathNameForPDForFDF('p');
  HVDoc view;
  const bool isWhole = guarded([&] {
    CHSFile file(path, kFileWrite | kFileCreate);
    QSObjectCopyToFile(stream, file);
    file.close();
  });
  if (isWhole)
    guarded([&] { view = HavrView::openFileWithParameters(path.get(), path.getFileSystem(), nullptr, nullptr); });
  if (!view) {
    path.rmFile();
    call.refuse(kQSFailed, isWhole ? "the stream holds no document" : "the stream could not be copied");
  }
  const PDDoc document = HavrView::modelDocumentOf(view);
  PDModel::setDocumentFlags(document, kDocTemporary);
  call.answer(QSHFT::documentObject(document));
}

// --- Paths and IDs -------------------------------------------------------------------------------

std::string parseText(const MemberCall& call, const char* name) {
  HSText text = nullptr;
  call.parse({{name, &text}});
  return CHSText(text).utf8();
}

void URL2PathFragment(const MemberCall& call) {
  const std::string url = parseText(call, "cURL");
  if (const std::string fragment = MayLookUp(url) ? CollabURL2PathFragment(url) : ""; !fragment.empty())
    call.answer(fragment);
}

void hashString(const MemberCall& call) { call.answer(CollabHashString(parseText(call, "cStr"))); }

void convertDIPathToPlatformPath(const MemberCall& call) {
  if (const CHSPathName path = CHSPathName::fromDIPath(parseText(call, "cDIPath"))) call.answer(path.platformPath());
}

void convertPlatformPathToDIPath(const MemberCall& call) {
  const std::string text = parseText(call, "cPlatformPath");
  if (const CHSPathName path = CHSPathName::fromPlatformPath(text, HavrSupport::platformFileSystem()))
    call.answer(path.diPath());
}

constexpr Member kMembers[] = {
    method<newWrStreamToMoxObj, Access::anybody>("newWrStreamToMoxObj"),
    method<stream2MoxObj, Access::anybody>("stream2MoxObj"),
    method<moxObj2Stream, Access::anybody>("moxObj2Stream"),
    method<documentToStream, Access::ownDocument>("documentToStream"),
    method<streamToDocument, Access::privileged>("streamToDocument"),
    method<URL2PathFragment, Access::ownDocument>("URL2PathFragment"),
    method<hashString, Access::anybody>("hashString"),
    method<convertDIPathToPlatformPath, Access::privileged>("convertDIPathToPlatformPath"),
    method<convertPlatformPathToDIPath, Access::privileged>("convertPlatformPathToDIPath"),
};

}  // namespace

Members ConversionMembers() { return kMembers; }

}  // namespace collabscript

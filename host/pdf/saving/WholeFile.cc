#include "host/pdf/saving/WholeFile.h"

#include <pthread.h>

#include <algorithm>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <qpdf/Pl_String.hh>
#include <qpdf/QPDFWriter.hh>
#include <qpdf/QUtil.hh>

#include "host/core/Errors.h"
#include "host/pdf/objects/ObjectFiles.h"
#include "host/pdf/saving/LeftOut.h"
#include "host/pdf/saving/WritableObjects.h"

namespace viewer {
namespace {

class ProgressOfLibrary : public QPDFWriter::ProgressReporter {
 public:
  explicit ProgressOfLibrary(SaveProgress& progress) : progress_(progress) {}
  void reportProgress(int percent) override { progress_.reaches(percent); }

 private:
  SaveProgress& progress_;
};

DocumentIdentifiers identifiersIn(const std::string& bytes) {
  const size_t start = bytes.rfind("/ID [<");
  const size_t end = start == bytes.npos ? start : bytes.find(']', start);
  if (end == bytes.npos) return {};
  QPDFObjectHandle pair = QPDFObjectHandle::parse(bytes.substr(start + 4, end - start - 3));
  return {pair.getArrayItem(0).getStringValue(), pair.getArrayItem(1).getStringValue()};
}

// The library makes them from the second of the day and the title: two files may get the same. Where a file had none,
// both are one. The key of a protected file hangs on the permanent one, which has to stay.
void replaceIdentifiers(std::string& bytes, bool isProtected) {
  const auto [permanent, instance] = identifiersIn(bytes);
  const std::string own = newIdentifier();
  if (instance.size() != own.size() || (isProtected && permanent == instance)) return;
  const std::string old = '<' + QUtil::hex_encode(instance), written = '<' + QUtil::hex_encode(own);
  for (size_t at = 0; (at = bytes.find(old, at)) != bytes.npos; at += old.size())
    bytes.replace(at, old.size(), written);
}

// The text of a file that grows beyond the expected size lies in memory twice for a while.
std::shared_ptr<const std::string> write(QPDFWriter& writer, bool isProtected, size_t expectedSize) {
  const auto bytes = std::make_shared<std::string>();
  bytes->reserve(expectedSize);
  Pl_String output("file", nullptr, *bytes);
  writer.setOutputPipeline(&output);
  writer.setStreamDataMode(qpdf_s_preserve);
  writer.write();
  replaceIdentifiers(*bytes, isProtected);
  return bytes;
}

// Runs the work with room on the stack to call itself for each of so many objects.
template <class Work>
void runWithDeepStack(size_t objects, Work work) {
  constexpr size_t kUsualStack = size_t(8) << 20, kForEach = 2048;
  std::exception_ptr failure;
  auto guardedWork = [&] {
    try {
      work();
    } catch (...) {
      failure = std::current_exception();
    }
  };
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, kUsualStack + objects * kForEach);
  pthread_t thread;
  const int error = pthread_create(
      &thread, &attributes,
      [](void* data) -> void* {
        (*static_cast<decltype(guardedWork)*>(data))();
        return nullptr;
      },
      &guardedWork);
  pthread_attr_destroy(&attributes);
  if (error) raise(kErrorNoMemory);
  pthread_join(thread, nullptr);
  if (failure) std::rethrow_exception(failure);
}

// Answers the size of the file as it was, with room for what is new.
size_t expectedSizeOf(Document& document) {
  constexpr size_t kForAnObject = 512;
  return document.baseFile().size() + document.store().changedObjects().size() * kForAnObject;
}

int firstFreeNumberOf(QPDFWriter& writer) { return writer.getWrittenXRefTable().rbegin()->first.getObj() + 1; }

// Pairs the numbers in memory with those in the file; `numberOf` answers the latter, or 0.
template <class NumberOf>
BaseFile::Numbers numbersInFile(QPDF& pdf, NumberOf numberOf) {
  BaseFile::Numbers numbers;
  for (const QPDFObjectHandle& object : pdf.getAllObjects())
    if (const int number = numberOf(object)) numbers.emplace_back(object.getObjectID(), number);
  return numbers;
}

bool isForLibrary(QPDF& pdf) {
  return pdf.isEncrypted() ||
         std::ranges::any_of(pdf.getXRefTable(), [](const auto& place) { return place.first.getGen() != 0; });
}

std::string headOf(QPDF& pdf, bool hasPacks) {
  PDFVersion version = pdf.getVersionAsPDFVersion();
  if (hasPacks) version.updateIfGreater(PDFVersion(1, 5));
  std::string text;
  int extension = 0;
  version.getVersion(text, extension);
  return "%PDF-" + text + "\n%\xE2\xE3\xCF\xD3\n";
}

// Takes a fraction of the time of the library.
NewFile writeOurselves(Document& document, Destination& destination, SaveProgress& progress) {
  QPDF& pdf = document.pdf();
  std::optional<WritableObjects> writable;
  if (mayHaveToLeaveOut(document, progress))
    writable.emplace(pdf, WritableObjects::Names::kAsTheyAre, std::bind_front(&isLeftOut, std::ref(document)),
                     &progress);
  destination.begin(expectedSizeOf(document));
  const bool hasPacks = document.unpackedObjects();  // a file that had object streams gets them again
  const std::string head = headOf(pdf, hasPacks);
  destination.write(head);
  FileText file(head.size(), [&](std::string_view text) { destination.write(text); });
  FileObjects objects;
  const DocumentIdentifiers identifiers = newIdentifiers(document);
  const std::string trailer = trailerEntries(document, identifiers, objects.references());
  if (hasPacks) {
    objects.writePackedTo(file);
    const int table = objects.reserve();
    file.finishWithStream(table, trailer + "/Size " + std::to_string(table + 1));
  } else {
    objects.writeTo(file);
    file.finish(trailer + "/Size " + std::to_string(objects.lastNumber() + 1));
  }

  BaseFile::Numbers numbers = numbersInFile(pdf, [&](const QPDFObjectHandle& object) { return objects.find(object); });
  return {identifiers, destination.baseFile(objects.lastNumber() + 1, std::move(numbers)),
          writable ? writable->unlinked() : std::vector<QPDFObjectHandle>()};
}

NewFile writeWithLibrary(Document& document, bool isLinearized, Destination& destination, SaveProgress& progress) {
  QPDF& pdf = document.pdf();
  const WritableObjects objects(pdf, WritableObjects::Names::kForLibrary,
                                std::bind_front(&isLeftOut, std::ref(document)), &progress);
  QPDFWriter writer(pdf);
  writer.registerProgressReporter(std::make_shared<ProgressOfLibrary>(progress));
  writer.setPreserveEncryption(!isLinearized);
  if (document.unpackedObjects()) writer.setObjectStreamMode(qpdf_o_generate);
  auto bytes = write(writer, pdf.isEncrypted(), expectedSizeOf(document));
  int firstFreeNumber = firstFreeNumberOf(writer);
  BaseFile::Numbers numbers = numbersInFile(
      pdf, [&](const QPDFObjectHandle& object) { return writer.getRenumberedObjGen(object.getObjGen()).getObj(); });

  if (isLinearized) {
    // qpdf does this only once with one set of objects, and moves what pages inherit: not with ours.
    const auto copy = openOwnFile(*bytes);
    const WritableObjects objectsOfCopy(*copy);
    QPDFWriter linearizer(*copy);
    linearizer.setLinearization(true);
    if (pdf.isEncrypted()) linearizer.copyEncryptionParameters(pdf);
    std::shared_ptr<const std::string> linearized;
    // qpdf follows every reference.
    runWithDeepStack(copy->getObjectCount(), [&] { linearized = write(linearizer, pdf.isEncrypted(), bytes->size()); });
    firstFreeNumber = firstFreeNumberOf(linearizer);
    for (auto& [own, number] : numbers) number = linearizer.getRenumberedObjGen(QPDFObjGen(number, 0)).getObj();
    bytes = linearized;
  }
  destination.begin(bytes->size());
  destination.write(*bytes);
  return {identifiersIn(*bytes), destination.baseFile(firstFreeNumber, std::move(numbers)), objects.unlinked()};
}

}  // namespace

NewFile writeWhole(Document& document, uint32_t saveFlags, Destination& destination, SaveProgress& progress) {
  const bool isLinearized = saveFlags & kSaveLinearized, needsLibrary = isLinearized || isForLibrary(document.pdf());
  progress.goesOn();
  return needsLibrary ? writeWithLibrary(document, isLinearized, destination, progress)
                      : writeOurselves(document, destination, progress);
}

}  // namespace viewer

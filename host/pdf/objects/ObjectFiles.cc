#include "host/pdf/objects/ObjectFiles.h"

#include <unistd.h>

#include <algorithm>
#include <new>
#include <qpdf/QPDFExc.hh>
#include <stdexcept>
#include <string_view>
#include <utility>
#include <vector>

#include "host/core/MemoryLimit.h"
#include "host/pdf/objects/LongerFile.h"
#include "host/pdf/objects/LostTables.h"
#include "host/pdf/objects/ObjectStore.h"
#include "host/pdf/objects/PackedObjects.h"

namespace viewer {
namespace {

// The most memory that one file may take, whatever its size: the computer has to go on working.
size_t halfOfTheMemory() { return size_t(sysconf(_SC_PHYS_PAGES)) * size_t(sysconf(_SC_PAGESIZE)) / 2; }

// Answers how much memory the objects of a file of that size may take.
size_t mostFor(size_t fileSize) {
  constexpr size_t kAlwaysThere = size_t(400) << 20, kForEachByte = 60;
  return std::min(kAlwaysThere + kForEachByte * fileSize, halfOfTheMemory());
}

class Reader {
 public:
  Reader(std::shared_ptr<const std::string> bytes, size_t size, const char* password, bool repair)
      : bytes_(std::move(bytes)),
        file_(fromHeader(std::string_view(*bytes_).substr(0, size))),
        password_(password),
        repair_(repair) {}

  FileContents read() {
    if (repair_ && hasLostItsTable(file_)) return readLost();
    std::shared_ptr<QPDF> pdf;
    try {
      pdf = opened(std::make_shared<const std::string>());
    } catch (const QPDFExc& error) {
      if (!repair_ || error.getErrorCode() != qpdf_e_damaged_pdf) throw;
      return readLost();
    }
    PackedObjects packed(*pdf, file_.size(), mostFor(file_.size()));
    if (!packed.exist()) return {std::move(pdf), nullptr};
    FileContents contents{nullptr, std::make_shared<const std::string>(packed.unpacked())};
    const std::vector<QPDFExc> warnings = pdf->getWarnings();
    pdf = nullptr;  // before there is another one
    contents.pdf = opened(contents.unpacked);
    for (const QPDFExc& warning : warnings) contents.pdf->warn(warning);
    return contents;
  }

 private:
  // qpdf counts from the header, which some programs put behind other text.
  static std::string_view fromHeader(std::string_view file) {
    constexpr size_t kLatest = 1024;
    const size_t header = file.substr(0, kLatest).find("%PDF-");
    return file.substr(header == file.npos ? 0 : header);
  }

  FileContents readLost() {
    const FoundObjects found = findObjects(file_);
    // The key of a protected file is lost with its trailer. Without it the file would look unprotected, and be saved
    // so.
    if (found.areProtected && !found.trailer.contains("/Encrypt")) throw std::runtime_error("no key");
    const auto all = opened(std::make_shared<const std::string>(provisionalTable(found, file_.size())));
    const auto text =
        std::make_shared<const std::string>(PackedObjects(*all, file_.size(), mostFor(file_.size()), found).unpacked());
    return {opened(text), found.packs.empty() ? nullptr : text, true};
  }

  std::shared_ptr<QPDF> opened(const std::shared_ptr<const std::string>& more) const {
    auto pdf = newPDF();
    pdf->setAttemptRecovery(repair_);
    const MemoryLimit limit(mostFor(file_.size() + more->size()));
    pdf->processInputSource(std::make_shared<LongerFile>(bytes_, file_, more), password_);
    pdf->setAttemptRecovery(true);
    return pdf;
  }

  const std::shared_ptr<const std::string> bytes_;
  const std::string_view file_;
  const char* const password_;
  const bool repair_;
};

}  // namespace

FileContents readObjects(const std::shared_ptr<const std::string>& bytes, size_t size, const char* password,
                         bool repair) try {
  return Reader(bytes, size, password, repair).read();
} catch (const std::bad_alloc&) {
  return {};
}

std::shared_ptr<QPDF> openOwnFile(const std::string& text) {
  auto pdf = newPDF();
  pdf->processMemoryFile("memory", text.data(), text.size());
  reserveNumbers(*pdf);
  return pdf;
}

bool canReadAll(const std::string& unpacked) { return memoryFor(unpacked) < halfOfTheMemory(); }

}  // namespace viewer

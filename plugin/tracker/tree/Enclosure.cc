/*
 * Turns a resource ID into the download state of an attachment, and into a file on disk. An
 * Enclosure holds nothing but that ID and asks the resource manager anew each time, so two calls
 * in a row may answer differently. open() goes on only when the download is complete: it chooses a
 * target by the file's ending, copies the contents there, and shows the copy if it is a PDF.
 */
#include "plugin/tracker/tree/Enclosure.h"

#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/sync/CSynchronizerFileSys.h"
#include "plugin/sync/link/CCommands.h"
#include "resources/strings/tracker.h"

namespace {

constexpr int32_t kLongestName = 200;

CResourceManager& resources() { return *CResourceManager::sm_instance; }

CHSPathName askWhereToSave(HVWindow parent, const CHSText& name) {
  const CHSText title(miGetZString(IDS_RSS_ENCLOSURE_SAVE_TITLE));
  const HVFileDialog dialog{.title = title.get(), .parent = parent, .flags = 5, .initialName = name.get()};
  HSFileSystem fileSystem = nullptr;
  HSPath path = nullptr;
  return HavrView::saveFileDialog(&dialog, &fileSystem, &path) ? CHSPathName::adopt(path, fileSystem) : CHSPathName();
}

// A file that is there stays whole until the new one is.
bool copy(ResourceID id, const CHSPathName& target) {
  return guarded([&] {
    CHSFile contents(ResourcePath(id), kFileRead);
    CHSFile::replaceContents(target, contents.readBytes(int32_t(contents.getEOF())));
  });
}

void showDocument(const CHSPathName& file, const CHSText& title) {
  HVDoc shown;
  guarded([&] { shown = HavrView::openFile(file.getFileSystem(), file.get(), title.get()); });
  if (shown) {
    PDModel::setDocumentFlags(HavrView::modelDocumentOf(shown), kDocTemporary);
  } else {
    // Nothing has opened the temporary copy, whether openFile() threw or gave no document, so it
    // is deleted here.
    file.rmFile();
  }
}

}  // namespace

CEStr Enclosure::getFilename() const { return ExtractFileNameFromURL(resources().getResourceURL(id_).utf8()); }

bool Enclosure::isPDF() const {
  const CEStr name = getFilename();
  // A bare ".pdf" does not count, as it has only four characters. The length test also keeps the
  // start of substr() from falling below zero.
  return name.charLen() > 4 && name.substr(name.charLen() - 4).compareIgnoringCase(".pdf") == 0;
}

EnclosureState Enclosure::getProgress() const {
  const CCommands::Progress progress = resources().commands().getProgress(id_);
  // A size of 0 means that no total is known yet, so no bytes are reported either. A download that
  // was not tried yet passes as kOK, or it would look like a failure.
  return {.filename = getFilename(),
          .downloaded = progress.size == 0 ? 0 : progress.done,
          .total = progress.size,
          .status = progress.status == ResourceStatus::kNotTried ? ResourceStatus::kOK : progress.status};
}

void Enclosure::downloadNow() const {
  // A download under way has a total and no failure, so it is not requested a second time.
  if (const EnclosureState state = getProgress(); state.total == 0 || state.hasFailed())
    resources().requestResource(id_, false);
}

void Enclosure::open(HVWindow parent) const {
  if (!getProgress().isComplete()) return;
  const bool isDocument = isPDF();
  const CHSText name(getFilename().truncate(kLongestName).utf16());
  const CHSPathName target = isDocument ? GetTempPathNameForPDForFDF('p') : askWhereToSave(parent, name);
  if (!isDocument && !target) return;
  if (!copy(id_, target)) {
    miHVAlertCode({}, kAlertWrong, kAlertOK, IDS_RSS_ENCLOSURE_COPY_FAILED, name);
  } else if (isDocument) {
    showDocument(target, name);
  }
}

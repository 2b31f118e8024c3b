#include "plugin/platform/unix/AttachDialog.h"

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/platform/unix/ShowWaitCursor.h"
#include "resources/strings/attachments.h"

namespace {

constinit const CLazyAtom EmbeddedFile_K{"EmbeddedFile"};

constinit const CLazyAtom UF_K("UF");

CHSPathName askForFile(HVDoc window) {
  CHSText title;
  title.set(IDS_ATTACH_DIALOG);
  HVFileDialog dialog;
  dialog.title = title.get();
  dialog.parent = HavrView::windowOf(window);
  dialog.fileSystem = HavrSupport::defaultFileSystem();
  int32_t count = 0;
  HSPath* paths = nullptr;
  if (!HavrView::openFileDialog(&dialog, &count, &paths)) return {};
  const HostBlock<HSPath> block(paths);
  return CHSPathName::adopt(paths[0], dialog.fileSystem);
}

MoxObj embeddedFile(MoxDoc document, const CHSPathName& path) {
  const CHSFile file(path, kFileRead);  // first: a file that does not open leaves the document unchanged
  const HostStream contents(file.streamReadOpen());
  const MoxObj attributes = Mox::newDictionary(document, false, 2);
  Mox::putEntry(attributes, Type_K, Mox::newName(document, false, EmbeddedFile_K));
  Mox::putEntry(attributes, Filter_K, Mox::newName(document, false, FlateDecode_K));
  return Mox::newStream(document, true, contents.get(), 0, true, attributes, MoxObj(), -1);
}

}  // namespace

MoxObj mdCreateMoxObjAttachWithUI(HVDoc window, MoxDoc document) {
  const CHSPathName path = askForFile(window);
  if (!path) return {};
  const ShowWaitCursor waiting;  // compressing a large file takes seconds
  const MoxObj stream = embeddedFile(document, path);
  const MoxObj files = Mox::newDictionary(document, false, 1);
  Mox::putEntry(files, F_K, stream);

  const MoxObj specification = Mox::newDictionary(document, true, 4);
  const std::string name = CHSText(path.getFilename()).getString(CHSText::kPDText);
  Mox::putEntry(specification, Type_K, Mox::newName(document, false, Filespec_K));
  for (const CLazyAtom* key : {&F_K, &UF_K})
    Mox::putEntry(specification, *key, Mox::newString(document, false, name.data(), int32_t(name.size())));
  Mox::putEntry(specification, EF_K, files);
  return specification;
}

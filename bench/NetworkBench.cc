// Large files and folders on a WebDAV server of this machine, beside what curl and the local disk take for them.
#include <random>

#include "bench/Bench.h"
#include "bench/StartPlugin.h"
#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/requests/RequestFiles.h"
#include "host/script/ScriptRunner.h"
#include "tests/fixtures/PdfText.h"
#include "tests/support/DAVServer.h"

namespace {

// Puts a PDF with a stream of 100 million bytes on a new server. The generator has its default
// seed, so the bytes are the same each time, and being random they hardly shrink under
// compression.
std::shared_ptr<DAVServer> serverWithALargeFile() {
  bench::startPlugin();
  std::string bytes(100'000'000, '\0');
  std::ranges::generate(bytes, std::minstd_rand());
  PdfText text;
  // The catalog refers to the big stream as object 4, so that a save which drops unreachable
  // objects still has to write it. The references rely on the objects being numbered in the order
  // they are added.
  text.add("<< /Type /Catalog /Pages 2 0 R /Ballast 4 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Resources << >> >>");
  text.addStream("", bytes);
  auto server = std::make_shared<DAVServer>();
  server->put("large.pdf", text.file(1));
  return server;
}

// Takes a path on the disk or an address. pathOfName supplies the path together with its file
// system, so the local and the remote measurement run through the same calls.
void openAndSave(const std::string& name) {
  const viewer::OwnedPath path = viewer::pathOfName(name);
  const PDDoc document = PDModel::openDocument(path.get(), path.fileSystem(), nullptr, true);
  PDSaveParameters parameters;
  PDModel::saveDocumentWithParameters(document, &parameters);
  PDModel::closeDocument(document);
}

const bench::Measurement byCurl("network, 100 MB: curl fetches and sends", [] {
  return [server = serverWithALargeFile()] {
    // Holds the local copy and the address, in that order, which suits both commands: -o reads it
    // as "save here, from there" and -T as "send this, to there". The file thus goes back to where
    // it came from. With -f an HTTP error gives a failing exit code, and the work aborts.
    const std::string files = server->file("copy").string() + " " + server->url("large.pdf");
    if (std::system(("curl -sf -o " + files + " && curl -sf -T " + files).c_str()) != 0) std::abort();
  };
});
// Opens the server's own file by its path on the disk, so the same bytes are read and written
// without HTTP.
const bench::Measurement local("network, 100 MB: open and save on the disk", [] {
  return [server = serverWithALargeFile()] { openAndSave(server->file("large.pdf")); };
});
const bench::Measurement remote("network, 100 MB: open and save on the server", [] {
  return [server = serverWithALargeFile()] { openAndSave(server->url("large.pdf")); };
});

const bench::Measurement fetching("network, 100 MB: a script fetches without waiting", [] {
  return [server = serverWithALargeFile()] {
    // The address stands in single quotes inside the script, so it must not contain one itself.
    const std::string source = "Net.HTTP.request('GET', '" + server->url("large.pdf") + "')";
    if (!viewer::runTrustedScript(viewer::TrustedEvent::kConsole, {}, source, "").isDone) std::abort();
    // The script can end before its request does. Waiting here brings the transfer into the
    // measured time and keeps it from running on into the next run.
    viewer::finishRequests();
  };
});

// Fills the folder with empty files, so that a run costs the listing and not the contents. The
// spaces in the names have to survive the trip through an address.
bench::Measurement::Work listing(int count) {
  bench::startPlugin();
  auto server = std::make_shared<DAVServer>();
  for (int i = 0; i < count; ++i) server->put("team/comments of reviewer " + std::to_string(i) + ".xml", "");
  return [server, count] {
    const viewer::OwnedPath folder = viewer::pathOfName(server->url("team"));
    HSItemProperties properties;
    HSPath item = nullptr;
    // Opening already delivers the first item, so the loop tests before it asks for the next one,
    // and a null item ends it.
    const HSFolderIterator walk = HavrSupport::openFolder(folder.fileSystem(), folder.get(), &properties, &item);
    int found = 0;
    // Each path belongs to this loop and is released in the body, before nextFolderItem overwrites
    // the pointer. The iterator is closed after the last item.
    for (; item; HavrSupport::nextFolderItem(walk, &properties, &item), ++found)
      viewer::releasePath(folder.fileSystem(), item);
    HavrSupport::closeFolder(walk);
    // A listing that stops early would look fast, so a wrong count ends the benchmark.
    if (found != count) std::abort();
  };
}

const bench::Measurement small("network, a folder: list 1,000 files", [] { return listing(1'000); });
const bench::Measurement large("network, a folder: list 10,000 files", [] { return listing(10'000); });

}  // namespace

/*
 * Carries out one command line on one document, with standard error as the only place for
 * messages. runBatchWork makes the command, opens the file, runs the scripts, then the command,
 * then saves, and draws the picture last, so that each step sees the changes of those before it.
 * The first step that fails ends the work. Helpers raise errors; shielded turns them into a bool,
 * and reported turns that into one line of text without the log-in of an address.
 */
#include "host/app/BatchWork.h"

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <algorithm>
#include <cstdio>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "host/commands/BatchCommand.h"
#include "host/core/Errors.h"
#include "host/core/cabinets/Preferences.h"
#include "host/core/files/Files.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/Address.h"
#include "host/net/documents/RemoteFiles.h"
#include "host/net/documents/ReviewDocuments.h"
#include "host/net/requests/RequestFiles.h"
#include "host/pdf/annotations/RoomForDrawings.h"
#include "host/pdf/pages/OpenPageFile.h"
#include "host/pdf/saving/Saving.h"
#include "host/redaction/document/CoveredAnnotations.h"
#include "host/script/ScriptFiles.h"
#include "host/script/ScriptRunner.h"
#include "host/view/page/PageFiles.h"
#include "host/view/page/PageView.h"
#include "host/view/page/ShownDocuments.h"

namespace viewer {
namespace {

// A page of 595 by 842 points becomes 1190 by 1684 pixels. Above 2500 points for the longer side
// the limit below takes over: 4000 points are drawn at a scale of 1.25, which makes 5000 pixels.
constexpr double kPictureScale = 2;  // pixels for a point, unless that makes a side too long
constexpr double kLongestSide = 5000;

// The number counts from 1 and the page list from 0. Only the upper end is checked here, so a
// caller has to pass at least 1; positiveNumber in CommandLine.cc sees to that for --page.
Pixels drawPage(PDDoc document, int number) {
  PageList& pages = documentOf(document).part<PageList>();
  if (number > pages.count()) raise(kErrorBadParameter, "The document has no such page.");
  const PageShape shape = shapeOf(pages.at(number - 1));
  PictureRequest request;
  request.contents = contentsFile(document, number - 1);
  request.annotations = annotationsFile(document, number - 1);
  if (!request.contents) raise(kErrorGeneric, "The page is damaged.");
  request.scale = std::min(kPictureScale, kLongestSide / std::max(shape.width(), shape.height()));
  // Adding 0.5 before the cut to a whole number rounds to the nearest pixel: 1224.6 becomes 1225.
  // A side that would round to 0 still gets one pixel, so the region is never empty.
  request.region = {0, 0, std::max(1, int32_t(shape.width() * request.scale + 0.5)),
                    std::max(1, int32_t(shape.height() * request.scale + 0.5))};
  const Picture picture = drawPicture(request);
  // A partly drawn page counts as a failure, so it does not reach writePicture and is not taken
  // for the whole page.
  if (!picture.isComplete) raise(kErrorGeneric, "The page is too complicated to be drawn.");
  // This is only a warning: the picture is still returned and the work goes on.
  if (documentOf(document).part<RoomForDrawings>().isNewlyFull())
    std::fprintf(stderr, "marqel-viewer: %s\n", kSomeAreNotDrawn);
  return picture.whole;
}

// Encodes the picture in memory first and touches the path only when that has succeeded. The type
// comes from the ending of the path, which readCommandLine has already checked, so pictureTypeOf
// does not answer null here.
void writePicture(const Pixels& picture, const std::string& path) {
  const std::string samples = picture.samples();
  // GdkPixbuf does not copy the samples and gets no function to free them. They have to outlive
  // it, which holds because samples is declared first and so destroyed last. The rows have three
  // bytes a pixel and no padding: 1190 pixels take 3570 bytes.
  const Owned<GdkPixbuf, &g_object_unref> pixels(
      gdk_pixbuf_new_from_data(reinterpret_cast<const guchar*>(samples.data()), GDK_COLORSPACE_RGB, FALSE, 8,
                               picture.width(), picture.height(), picture.width() * 3, nullptr, nullptr));
  gchar* bytes = nullptr;
  gsize size = 0;
  GError* reported = nullptr;
  const bool isDone = gdk_pixbuf_save_to_buffer(pixels.get(), &bytes, &size, pictureTypeOf(path), &reported, nullptr);
  const Owned<gchar, &g_free> owned(bytes);
  const Owned<GError, &g_error_free> error(reported);
  // Both results already have owners at this point, so they are freed when raise leaves the
  // function.
  if (!isDone) raise(kErrorGeneric, error->message);
  writeWholeFile(path, std::string_view(bytes, size));
}

bool hasRedactionMarks(Document& document) {
  PageList& pages = document.part<PageList>();
  for (int32_t number = 0; number < pages.count(); ++number)
    if (std::ranges::any_of(itemsOf(pages.at(number).getKey("/Annots")), &content::isRedactionMark)) return true;
  return false;
}

// Does what "Save As" in the menu does, with the name already chosen; under the document's own name, what "Save" does.
void saveAs(HVDoc document, const std::string& path) {
  const OwnedPath target = pathOfName(path);
  PDSaveParameters parameters;
  // The flag is added only when the target is not the file of this document; under its own name
  // the default flags stay.
  if (HavrView::documentOfFile(target.fileSystem(), target.get()) != document) parameters.flags = kSaveClean;
  parameters.newPath = target.get();
  parameters.fileSystem = target.fileSystem();
  // Not through the viewer, where plug-ins put questions that nobody is here to answer.
  PDModel::saveDocumentWithParameters(HavrView::modelDocumentOf(document), &parameters);
  // Asked after the save, so a save that raises an error does not also bring this warning.
  if (hasRedactionMarks(documentOf(HavrView::modelDocumentOf(document))))
    std::fprintf(stderr,
                 "marqel-viewer: %s: Its redaction marks are not applied: what they cover is still in the file.\n",
                 withoutLogIn(path).c_str());
}

// Passes the answer on; for false, the last error goes to standard error in one line.
bool reported(const std::string& subject, bool done) {
  // An error with kErrorNeedsNoMessage prints nothing but still answers false, so the caller stops
  // all the same.
  if (done) return true;
  if (lastErrorCode() != kErrorNeedsNoMessage)
    std::fprintf(stderr, "marqel-viewer: %s: %s\n", withoutLogIn(subject).c_str(),
                 textOfError(lastErrorCode()).c_str());
  return false;
}

// Runs the script with the rights of the person who called. An error that the script or one of its handlers does not
// catch leaves one line.
bool runScriptFile(HVDoc document, const std::string& path) {
  std::string source;
  if (!reported(path, shielded([&] { source = readScriptFile(path); }))) return false;
  bool hasFailed = false;
  const auto fail = [&](const std::string& line) {
    std::fprintf(stderr, "marqel-viewer: %s\n", line.c_str());
    hasFailed = true;
  };
  // The handler refers to hasFailed, a local variable, and has to be taken away before this
  // function returns.
  whenCallBackFails(fail);
  const ScriptReport report =
      runTrustedScript(TrustedEvent::kConsole, HavrView::modelDocumentOf(document), source, path);
  if (!report.isDone) fail(report.text);
  // Runs while the handler is still set, so a call-back that fails during it also makes the script
  // count as failed.
  if (report.isDone) finishRequests();
  whenCallBackFails(nullptr);
  return !hasFailed;
}

}  // namespace

bool runBatchWork(const CommandLine& line) {
  forgetIdentityAtEnd();
  std::optional<BatchCommand> command;
  // A command that cannot be made from its name and settings ends the work before the document is
  // opened.
  if (!line.command.empty() && !reported(line.command, shielded([&] { command.emplace(line.command, line.settings); })))
    return false;
  const std::string& file = line.files.front();
  HVDoc document;
  if (!reported(file, shielded([&] { document = line.isReview ? openForReview(file) : openShown(file); })))
    return false;
  const bool wasModified = shownOf(document).isModified();  // by the comments of an FDF file
  for (const std::string& script : line.scripts)
    if (!runScriptFile(document, script)) return false;
  if (command && !command->run(HavrView::modelDocumentOf(document))) return false;
  // Speaks up only when the scripts or the command made the first change and neither output was
  // asked for. A document that was already modified on opening gets no such line.
  if (line.save.empty() && line.picture.empty() && !wasModified && shownOf(document).isModified())
    std::fprintf(stderr, "marqel-viewer: %s: Nothing was kept of the changes: --save OUT.pdf does that.\n",
                 withoutLogIn(file).c_str());
  if (!line.save.empty() && !reported(line.save, shielded([&] { saveAs(document, line.save); }))) return false;
  if (line.picture.empty()) return true;
  Pixels page;
  // The second half runs only if the first succeeded. A failed drawing is reported under the
  // document's name, a failed writing under the picture's.
  return reported(file, shielded([&] { page = drawPage(HavrView::modelDocumentOf(document), line.page); })) &&
         reported(line.picture, shielded([&] { writePicture(page, line.picture); }));
}

}  // namespace viewer

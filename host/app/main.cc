// marqel-viewer: a PDF viewer that loads the plug-in beside it.
#include <gtk/gtk.h>

#include <clocale>
#include <cstdio>
#include <cwctype>
#include <filesystem>

#include "host/app/BatchWork.h"
#include "host/app/CommandLine.h"
#include "host/app/DesktopSession.h"
#include "host/app/OneViewer.h"
#include "host/app/StartHost.h"
#include "host/core/IdleCalls.h"
#include "host/pdf/documents/DocumentStart.h"
#include "host/plugins/PluginLoader.h"
#include "host/script/DocumentScripts.h"
#include "host/script/StartUpScripts.h"
#include "host/script/StopQuestion.h"
#include "host/text/SystemFonts.h"
#include "host/view/OtherViewers.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/render/PageRenderer.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Screen.h"

namespace {

constexpr const char* kPluginName = "libmarqel.so";

// Chooses the locale as GTK would, but without a complaint when it was never compiled. In Turkish "I" is not the
// capital of "i", and names would not be found again. Other languages stay: Pango draws Chinese signs by them.
void chooseLocale() {
  gtk_disable_setlocale();
  if (!std::setlocale(LC_ALL, "")) std::setlocale(LC_ALL, "C.UTF-8");
  if (std::towlower(L'I') != L'i') std::setlocale(LC_CTYPE, "C.UTF-8");
}

void runWindows(const viewer::CommandLine& line) {
  viewer::runStartUpScripts();
  viewer::runScriptsOfOpenedDocuments();
  viewer::openForStarts(line);
  viewer::joinDesktopSession();
  gtk_main();
  viewer::leaveDesktopSession();
}

void endViewer() {
  viewer::announceQuit();
  viewer::leaveObjectsToSystem();
  for (HVDoc document : viewer::shownDocuments()) viewer::closeShown(document);
  viewer::closeAllWindows();
  viewer::endIdleCalls();
  viewer::endPlugins();
}

}  // namespace

int main(int argc, char** argv) {
  if (argc == 2 && argv[1] == std::string_view(viewer::kAskToStopScript)) return viewer::runStopQuestion();
  const std::optional<viewer::CommandLine> line = viewer::readCommandLine(argc, argv);
  if (!line) return 1;
  if (!line->isBatch() && viewer::isTakenByRunningViewer(*line)) return 0;
  if (!line->isBatch() || !line->picture.empty()) viewer::prepareDrawing();
  viewer::startHost();
  if (!line->isBatch()) chooseLocale();
  g_set_prgname("marqel-viewer");  // the desktop knows our windows by it, whatever the command was called
  if (!line->isBatch() && !viewer::startScreen()) {
    std::fprintf(stderr,
                 "There is no display for a window. --picture, --save, --script and --command work without one:\n"
                 "  %s --picture page.png%s\n",
                 argv[0], line->isSample ? "" : " FILE.pdf");
    return 1;
  }
  if (!viewer::hasAnyFont()) {
    std::fprintf(stderr, "There is no font for any text. Install one, such as the package fonts-dejavu-core.\n");
    return 1;
  }
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
  if (!line->isBatch()) {
    viewer::setViewerProgram(program);
    viewer::askAboutLongScripts(program);
  }
  if (line->isReview) viewer::takeUpBrowserReviews();
  viewer::loadPlugin(program.parent_path() / kPluginName);
  viewer::startPlugins();
  if (!line->isBatch()) runWindows(*line);
  const bool done = !line->isBatch() || viewer::runBatchWork(*line);
  endViewer();
  viewer::leaveRestToNextViewer();
  return done ? 0 : 1;
}

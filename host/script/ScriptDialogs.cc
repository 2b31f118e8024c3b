#include "host/script/ScriptDialogs.h"

#include "host/api/ScriptMembers.h"
#include "host/api/ScriptReports.h"
#include "host/core/InterfaceState.h"
#include "host/pdf/documents/Documents.h"
#include "host/script/ScriptEngine.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

using Clock = std::chrono::steady_clock;

constexpr int kMostInARow = 3;
constexpr std::chrono::seconds kPause{10};  // ends a row; longer than a script may run
constexpr int kYes = 1, kNo = 2;

struct Row {
  int closed = 0, open = 0;
  Clock::time_point lastClosed;
  guint32 lastInput = 0;
  bool isRefused = false;
};
std::map<PDDoc, Row> gRows;

// Servers are slow for honest scripts, too. But one that asks them without end holds the viewer as well.
struct WaitForServer : Wait {
  const ScriptHeap::Waiting waiting{0.1};
};

class ClosingDocuments : public DocumentObserver {
  void documentCloses(Document& document) override { gRows.erase(document.handle()); }
};

PDDoc documentOfRunningScript() {
  QSContext guest = ScriptEngine::get().currentGuest();
  return guest ? guest->realm->first->document : PDDoc();
}

// A pause ends it, and so does a click or key with which the person starts a script outside of any dialog.
void endRowIfOver(Row& row) {
  if (row.open > 0) return;
  const guint32 input = Window::frontModal() ? GDK_CURRENT_TIME : gtk_get_current_event_time();
  const bool isAskedFor = input != GDK_CURRENT_TIME && std::exchange(row.lastInput, input) != input;
  if (isAskedFor || Clock::now() - row.lastClosed > kPause) row.closed = 0;
}

bool allowsMore(PDDoc document) {
  const ScriptHeap::Waiting waiting;
  Alert alert{HavrView::documentShowing(document),
              "",
              kAlertQuestion,
              "Allow this document to show more dialogs?",
              "Its scripts have shown several in a row. If you say no, they can show none until you open it again.",
              {{kNo, "&No"}, {kYes, "&Yes"}}};
  return showAlert(alert) == kYes;
}

// The message says whose words these are, so that a document cannot speak for the viewer.
bool alert(QSObject object, const char* name, QSArguments arguments, QSValue) {
  HSText message = nullptr;
  const QSParameter parameters[] = {{"cMsg", &message}, {}};
  if (QSParameterError error; !QSHFT::parseArguments(object, name, arguments, parameters, &error))
    return QSHFT::raiseParameterError(object, name, &error);
  if (refusesDialog()) return QSHFT::raiseError(object, name, arguments, kQSFailed, 0, whyNoDialog());
  const HVDoc shown = HavrView::documentShowing(documentOfRunningScript());
  showMessage(shown, kAlertNote, shown ? "A script of this document says:" : "A script says:", utf8Of(message));
  return true;
}

}  // namespace

void addAlert(QSObject application) {
  members::addMember<members::AnyObject>(application, members::method<&alert, members::Access::anybody>("alert"));
}

DialogForScript::DialogForScript()
    : isRefused_(ScriptEngine::get().currentGuest() && refusesDialog()),
      document_(isRefused_ ? PDDoc() : documentOfRunningScript()) {
  if (findDocument(document_)) ++gRows[document_].open;
}

DialogForScript::~DialogForScript() {
  const auto found = gRows.find(document_);
  if (found == gRows.end()) return;
  --found->second.open;
  ++found->second.closed;
  found->second.lastClosed = Clock::now();
}

// Dialogs on top of each other count too, but the first: it may be turning a page.
bool refusesDialog() {
  if (!canAsk() || isRefreshingInterface()) return true;  // a button that is asked for its mark would never stop
  if (!ScriptEngine::get().currentGuest()) return false;
  const PDDoc document = documentOfRunningScript();
  if (!findDocument(document)) return true;
  Row& row = gRows[document];
  if (row.isRefused) return true;
  endRowIfOver(row);
  if (row.closed + std::max(0, row.open - 1) < kMostInARow) return false;
  const bool isAllowed = allowsMore(document);
  if (!findDocument(document)) return true;
  gRows[document].closed = 0;
  gRows[document].isRefused = !isAllowed;
  return !isAllowed;
}

const char* whyNoDialog() {
  return canAsk() ? "the person wants no more dialogs now" : "there is no window in which it could show";
}

void provideScriptDialogs() {
  static ClosingDocuments closing;
  addDocumentObserver(closing);
  observeWaits([](WaitFor what) -> std::unique_ptr<Wait> {
    if (what == WaitFor::Dialog) return std::make_unique<DialogForScript>();
    return std::make_unique<WaitForServer>();
  });
  gQSHFT->provide<QSHFT::refusesDialog, &refusesDialog>();
  gQSHFT->provide<QSHFT::whyNoDialog, &whyNoDialog>();
  gQSHFT->provide<QSHFT::refusesMarked, [] { return ScriptEngine::get().isRunning(); }>();
}

}  // namespace viewer

/*
 * Gives trusted library scripts the identity of the user, alerts, waiting and commands of the
 * viewer. Properties read or set a value directly, while the other helpers work on a HelperCall.
 * Both wait() and alert() return to the script only when they are over. The table at the end
 * decides the names and the access.
 */
#include <glib.h>

#include "host/api/Pathlet.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/IdleCalls.h"
#include "host/script/DocumentObjects.h"
#include "host/script/helpers/Helpers.h"
#include "host/view/menus/Menus.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

// The field is a template argument, so each property in the table has a plain function of its own.
template <HVIdentityField Field>
bool getIdentity(QSObject, const char*, QSValue value) {
  HSTextRec text;
  HavrView::identityText(Field, &text);
  QSHFT::setValueText(value, &text);
  return true;
}

template <HVIdentityField Field>
bool setIdentity(QSObject, const char*, QSValue value) {
  HavrView::setIdentityText(Field, OwnedText(QSHFT::valueToText(value)).get());
  return true;
}

bool hasWindow(QSObject, const char*, QSValue value) {
  value->content = hasScreen();
  return true;
}

bool worksForDocumentScript(QSObject, const char*, QSValue value) {
  // Looks at the engine at the moment of reading, so the answer can change between two calls of
  // the same library script.
  value->content = ScriptEngine::get().guestsUnderWay() > 0;
  return true;
}

constexpr guint kMostWorkAtTheEnd = 500;  // milliseconds

void wait(const HelperCall& call) {
  constexpr double kLongest = 24 * 3600;
  const double seconds = QSHFT::valueToNumber(call.at(0));
  // Written with a negation so that NaN, which fails both comparisons, is refused too. The upper
  // limit also keeps the milliseconds within a guint.
  if (!(seconds >= 0 && seconds <= kLongest)) raise(kErrorBadParameter, "That is no time to wait for.");
  const ScriptHeap::Waiting waiting;
  const ModalLoop loop;
  // After the idle work that is due at the same moment; but not after all that keeps coming.
  bool isOver = false;
  const auto end = [](gpointer isOver) -> gboolean {
    *static_cast<bool*>(isOver) = true;
    // The timers stay alive after they fire, so that both can be removed below whichever of them
    // came first.
    return G_SOURCE_CONTINUE;
  };
  const guint length = guint(seconds * 1000), longest = length + kMostWorkAtTheEnd;
  // To wait for 2 seconds, the first timer is due after 2000 milliseconds but lets work of higher
  // priority go first. The second is due after 2500 and comes before such work, so a steady stream
  // of it cannot hold up the end.
  const guint timers[] = {g_timeout_add_full(G_PRIORITY_LOW, length, end, &isOver, nullptr),
                          g_timeout_add_full(G_PRIORITY_HIGH, longest, end, &isOver, nullptr)};
  while (!isOver) g_main_context_iteration(nullptr, TRUE);
  // Both timers point to the local isOver and must be gone before this function returns.
  for (const guint timer : timers) g_source_remove(timer);
}

// An unknown or empty name gives the icon of a note.
int32_t iconNamed(const std::string& name) {
  return name == "error"      ? kAlertWrong
         : name == "caution"  ? kAlertCaution
         : name == "question" ? kAlertQuestion
                              : kAlertNote;
}

void alert(const HelperCall& call) {
  // The first argument is either an object with the members doc, icon, message and detail or just
  // the message. For a plain message the other members come out empty.
  Alert alert{.document = HavrView::documentShowing(documentBehindObject(call.member(0, "doc")->object())),
              .icon = iconNamed(call.memberText(0, "icon")),
              .message = call.at(0)->object() ? call.memberText(0, "message") : call.text(0),
              .detail = call.memberText(0, "detail")};
  // The number of a button is its place among the arguments: after the message, "&Yes" is 1 and
  // "&No" is 2. That number is meant for the answer.
  for (int32_t number = 1; number < QSHFT::countArguments(call.arguments); ++number)
    alert.buttons.push_back({number, call.text(number)});
  if (alert.buttons.empty()) alert.buttons = {{1, "&OK"}};
  // Calls that wait for the document to be open must not run before its script has had the answer.
  std::optional<IdleHold> hold;
  // The hold lasts until this function returns, and so over the whole time that the alert is
  // shown.
  if (ScriptEngine::get().guestsUnderWay() > 0) hold.emplace();
  call.result->content = double(showAlert(alert));
}

void hasAgreed(const HelperCall& call) {
  // The key must be built as in noteAgreement. That stores 1, and any answer but 0 counts as
  // agreed.
  call.result->content = HavrView::alertAnswer(("Viewer:" + call.text(0)).c_str()) != 0;
}

void noteAgreement(const HelperCall& call) { HavrView::storeAlertAnswer(("Viewer:" + call.text(0)).c_str(), 1); }

void isOpenForReview(const HelperCall& call) {
  const HVDoc shown = HavrView::documentShowing(call.document(0));
  // A document that is not shown is not open for review.
  call.result->content = shown && HavrView::isInBrowser(shown);
}

void runURL(const HelperCall& call) { HavrViewUserInterface::runURLCommand(call.text(0).c_str()); }

void runMenuItem(const HelperCall& call) {
  HVMenuItem item = findMenuItem(menuBar(), atom(call.text(0)));
  if (!item) raise(kErrorBadParameter, "There is no such command.");
  HavrView::executeMenuItem(item);
}

using members::Access;

// The two identity fields can be set by scripts; the two properties after them can only be read.
constexpr LibraryHelper kHelpers[] = {
    members::property<&getIdentity<kName>, &setIdentity<kName>, Access::trusted>("name"),
    members::property<&getIdentity<kEmail>, &setIdentity<kEmail>, Access::trusted>("email"),
    members::readOnly<&hasWindow, Access::trusted>("hasWindow"),
    members::readOnly<&worksForDocumentScript, Access::trusted>("worksForDocumentScript"),
    helper<isOpenForReview>("isOpenForReview"),
    helper<wait>("wait"),
    helper<alert>("alert"),
    helper<hasAgreed>("hasAgreed"),
    helper<noteAgreement>("noteAgreement"),
    helper<runURL>("runURL"),
    helper<runMenuItem>("runMenuItem"),
};

}  // namespace

void addPersonHelpers() { addLibraryHelpers(kHelpers); }

}  // namespace viewer

/*
 * Sends copy, cut, delete and paste to the server for the type of the present selection, and
 * answers whether each is possible. Questions are asked quietly, and a failure counts as no;
 * commands run as started by the person, with a sentence to show on failure. Copy, cut and delete
 * do not ask their question first, while paste does, because the answers decide which server
 * pastes.
 */
#include "host/view/menus/CommentCommands.h"

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/view/input/SelectionServers.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/text/TextCursor.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

using Server = HVSelectionServerRec;

// Answers what the procedure says; false when there is none, or it fails.
template <class... Arguments>
bool agrees(bool (*question)(Arguments...), Arguments... arguments) {
  bool answer = false;
  if (question) shielded([&] { answer = question(arguments...); });
  return answer;
}

// A missing procedure does nothing and shows no alert.
template <class Procedure, class... Arguments>
void runOrAlert(const char* failure, Procedure procedure, HVDoc document, Arguments... arguments) {
  if (procedure) startedByPerson([&] { procedure(document, arguments...); }, document, failure);
}

// The question is a pointer to a member; canCut and canDelete fit because they have the same type
// as canCopy.
bool serverAgrees(HVDoc document, decltype(Server::canCopy) Server::*question) {
  const Server* const server = serverOf(HavrView::selectionType(document));
  return server && agrees(server->*question, document, HavrView::selectionData(document));
}

template <class Procedure>
void runOnSelection(HVDoc document, Procedure Server::*command, const char* failure) {
  if (const Server* server = serverOf(HavrView::selectionType(document)))
    runOrAlert(failure, server->*command, document, HavrView::selectionData(document));
}

// Answers null when nobody can paste. The text cursor counts as selected text.
decltype(Server::paste) pasteProcedure(HVDoc document) {
  // A cursor that merely stands in text leaves the selection type unset, so it is asked for
  // separately and comes before any selection.
  const bool isInText = TextCursor::activeIn(HavrView::pageViewOf(document));
  const Server* const present = serverOf(isInText ? atom("Text") : HavrView::selectionType(document));
  // If the server of the selection cannot paste, the others are still tried, in list order, and
  // the first that agrees is taken. With a selected bitmap, the host's server has no canPaste, so
  // the loop begins with "Authoring".
  if (present && agrees(present->canPaste, document)) return present->paste;
  for (const Server* server : allServers())
    if (agrees(server->canPasteUnselected, document)) return server->pasteUnselected;
  return nullptr;
}

}  // namespace

bool canCopySelected(HVDoc document) { return serverAgrees(document, &Server::canCopy); }
bool canCutSelected(HVDoc document) { return serverAgrees(document, &Server::canCut); }
bool canDeleteSelected(HVDoc document) { return serverAgrees(document, &Server::canDelete); }
// The procedure found becomes true and null becomes false; nothing is pasted.
bool canPaste(HVDoc document) { return pasteProcedure(document); }

void copySelected(HVDoc document) { runOnSelection(document, &Server::copy, "The selection could not be copied."); }
void cutSelected(HVDoc document) { runOnSelection(document, &Server::cut, "The selection could not be cut."); }

void deleteSelected(HVDoc document) {
  runOnSelection(document, &Server::deleteSelection, "The selection could not be deleted.");
}

// The server is chosen anew at this moment, so an earlier answer of canPaste is not relied on.
// When nobody can paste, the null procedure makes this do nothing.
void paste(HVDoc document) { runOrAlert("The clipboard could not be pasted.", pasteProcedure(document), document); }

}  // namespace viewer

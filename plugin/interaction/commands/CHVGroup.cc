/*
 * Listens for comments being selected, added to the selection or removed from it, and passes the
 * same change on to the rest of their groups. Each listener asks membersLeftBehind which members
 * still differ from the changed comment and corrects just those. With A, B and C in a group and
 * only A selected, B and C are found and selected.
 */
#include "plugin/interaction/commands/CHVGroup.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Notifications.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/ui/comments/CommentSelection.h"

namespace {

// Answers those members of the changed comments' groups that are selected, or those that are not. A change of the
// selection comes back here as a notification, which then finds none.
std::vector<PDAnnot> membersLeftBehind(HVDoc document, void* changed, bool selected) {
  // The flag names the state to look for, not the one wanted: didSet passes false to find whom to
  // select, didRemove true to find whom to deselect.
  std::vector<PDAnnot> members;
  for (const CPDAnnot* annot : pdAnnotArrayToCPDAnnotVector(pdAnnotsOfSelectionData(changed), false))
    if (HavrViewUserInterface::annotationIsSelected(document, annot->getAnnot()) == selected)
      members.push_back(annot->getAnnot());
  return members;
}

void didSet(HVDoc document, HSAtom type, void* annots, void*) {
  if (type != Authoring_K) return;
  const std::vector<PDAnnot> members = membersLeftBehind(document, annots, false);
  HavrViewUserInterface::selectAnnotations(document, -1, members.data(), int32_t(members.size()));
}

void didAdd(HVDoc document, HSAtom type, void*, void* added, void*) { didSet(document, type, added, nullptr); }

void didRemove(HVDoc document, HSAtom type, void*, void* removed, void*) {
  if (type != Authoring_K) return;
  const std::vector<PDAnnot> members = membersLeftBehind(document, removed, true);
  HavrViewUserInterface::deselectAnnotations(document, members.data(), int32_t(members.size()));
}

}  // namespace

void CHVGroupInit() {
  Notifications::selectionWasSet.listen(gExtensionID, &didSet, nullptr);
  Notifications::itemWasAddedToSelection.listen(gExtensionID, &didAdd, nullptr);
  Notifications::itemWasRemovedFromSelection.listen(gExtensionID, &didRemove, nullptr);
}

void CHVGroupTerm() {
  // stopListening gets the same procedures and null data as listen did in CHVGroupInit.
  Notifications::selectionWasSet.stopListening(gExtensionID, &didSet, nullptr);
  Notifications::itemWasAddedToSelection.stopListening(gExtensionID, &didAdd, nullptr);
  Notifications::itemWasRemovedFromSelection.stopListening(gExtensionID, &didRemove, nullptr);
}

/*
 * Tells whether a document is a dynamic form and, if it is, explains the refusal in an alert.
 * DynamicDocAnnot answers true even when the alert itself stays away.
 */
#include "plugin/ui/comments/DynamicDocAnnot.h"

#include "host/api/XFA.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-manager.h"

bool IsDynamicDoc(HVDoc document) {
  return document && gXFAHFT && XFA::documentIsDynamicForm(HavrView::modelDocumentOf(document));
}

bool DynamicDocAnnot(HVPageView pageView) {
  const HVDoc document = pageView ? HavrView::documentOfPageView(pageView) : HavrView::activeDocument();
  if (!IsDynamicDoc(document)) return false;
  DynamicDocAlert(document, "Marqel:dynamicDocCommentsAlert");
  return true;
}

void DynamicDocAlert(HVDoc document, const char* alertName) {
  // A ticked box is saved as 1 below, so later calls with the same name return here without an
  // alert.
  if (CAlert::GetSavedReturnValue(alertName) == 1) return;
  CAlert alert;
  alert.setMessage(IDS_DYNAMIC_DOC_COMMENTS_MSG1);
  alert.setIcon(kAlertNote);
  alert.setButton(1, IDS_OK);
  alert.setCheckBox(IDS_DONT_SHOW_AGAIN, false);
  alert.execute(document);
  if (alert.getCheckBox()) CAlert::SetSavedReturnValue(alertName, 1);
}

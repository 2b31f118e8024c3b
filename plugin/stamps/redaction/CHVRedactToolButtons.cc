/*
 * Gives each button of the toolbar its fixed row of type, texts, icons and label priority, then
 * calls init with the tool for the marking button and with null for the commands. The shared base
 * answers the host from that row and enables a button where the active document permits new
 * annotations; the apply button asks CHVRedact instead. What a command does lies elsewhere: its
 * execute just passes the call on.
 */
#include "plugin/stamps/redaction/CHVRedactToolButtons.h"

#include "host/api/viewer/RedactionAids.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "resources/strings/redaction.h"

HSAtom CHVRedactButtonBase::getFlyout() { return None_K; }

HVView CHVRedactButtonBase::createButtonView(HVView parent) {
  // A later call for another window puts the new view into view_, so the setup and the returned
  // view belong to the window that asks now.
  view_.SetHVBaseView(HVPropertyButtonView::create(parent, 0));
  setPropertyButtonParams(&view_);
  return view_.view();
}

bool CHVRedactButtonBase::computeEnabled() {
  // With no document open the permission is not asked for at all, and the button is off.
  const HVDoc document = HavrView::activeDocument();
  return document && HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate);
}

CHVRedactToolButton::CHVRedactToolButton(CHVAnnotTool& tool)
    : CHVRedactButtonBase({"Redact", IDS_REDACT_TOOL_LABEL, IDS_REDACT_TOOL_HELP, "A_RedactionTool_Lg_N.png",
                           "A_RedactionTool_Sm_N.png", 800}) {
  init(&tool, true);
}

CHVRedactApplyToolButton::CHVRedactApplyToolButton()
    : CHVRedactButtonBase({"ApplyRedactions", IDS_REDACT_APPLY_LABEL, IDS_REDACT_APPLY_HELP,
                           "A_PermApplyRedaction_Lg_N.png", "A_PermApplyRedaction_Sm_N.png", 800}) {
  init(nullptr, true);
}

void CHVRedactApplyToolButton::execute() { CHVRedact::doApplyRedactionsExecute(); }

bool CHVRedactApplyToolButton::computeEnabled() { return CHVRedact::doApplyRedactionsEnabled(); }

CHVRedactPropsToolButton::CHVRedactPropsToolButton(CHVAnnotToolButton& markButton)
    : CHVRedactButtonBase({"RedactToolProps", IDS_REDACT_PROPS_LABEL, IDS_REDACT_PROPS_HELP,
                           "A_RedactionToolProp_Lg_N.png", "A_RedactionToolProp_Sm_N.png", 700}),
      markButton_(markButton) {
  init(nullptr, true);
}

CHVRedactSearchToolButton::CHVRedactSearchToolButton()
    : CHVRedactButtonBase({"SearchRedact", IDS_REDACT_SEARCH_LABEL, IDS_REDACT_SEARCH_HELP,
                           "A_SearchAndRedaction_Lg_N.png", "A_SearchAndRedaction_Sm_N.png", 700}) {
  init(nullptr, true);
}

void CHVRedactSearchToolButton::execute() {
  if (const HVDoc document = HavrView::activeDocument()) HavrView::searchAndRedact(document);
}

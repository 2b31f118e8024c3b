/*
 * Shows the hidden warning item, colours it through the suite, as ITDMItem has no method for that,
 * and replaces the title.
 */
#include "plugin/ui/framework/dialogs/ScriptWarning.h"

#include "host/api/dialogs/DialogPages.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/scripts.h"

void warnOfScript(ITDMDialog dialog) {
  const ITDMItem warning = dialog.getItem(kTDMWarningItem);
  warning.show(true);
  TDMItemSuite::setColor(warning, kTDMWarningColor);
  TDMUtils::SetDialogText(dialog, IDS_JS_DIALOG_WARNING_TITLE);
}

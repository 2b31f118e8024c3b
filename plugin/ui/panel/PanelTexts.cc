/*
 * Makes the texts that the rows show: strings from the resources, titles and notes cut to fit,
 * dates and state names, with a substitute or an empty text where there is nothing to show.
 */
#include "plugin/ui/panel/PanelTexts.h"

#include "host/api/viewer/Mnemonics.h"
#include "plugin/core/miTime.h"
#include "plugin/core/text/CutAfter.h"
#include "plugin/model/CHVActionHandler.h"
#include "resources/strings/comments-on-page.h"
#include "resources/strings/dates.h"

CEStr localized(StrIDS id) { return CEStr::adopt(EStrNewFromIDImpl(id)); }

CEStr withoutMnemonic(const CEStr& title) {
  CHSText text(title.utf16());
  HavrViewUserInterface::stripMnemonic(text.ensure());
  return CEStr(text.get());
}

CEStr shortened(const CEStr& text, int32_t length) {
  return onOneLine(cutAfter(text, length, localized(IDS_ANNOT_NOTE_CONTENTS_TOO_LONG_TOOLTIP)));
}

// A year of zero or less counts as no date at all.
CEStr dateText(const HSTimeRec& time) {
  return time.year > 0 ? EStrNewFromTimeRec(time, HSTimeForm::localDisplay) : localized(IDS_DATE_INDETERMINATE);
}

CEStr stateName(const CHVActionHandler* model, HSAtom state) {
  return model ? CEStr(model->getStateName(state).get()) : CEStr();
}

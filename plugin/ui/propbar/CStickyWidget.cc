/*
 * Ties a checkbox to the sticky flag of the subject's current tool. A reset copies the flag into
 * the box, and a click writes it straight to the tool, not through the params that carry the
 * properties of comments.
 */
#include "plugin/ui/propbar/CStickyWidget.h"

#include "plugin/interaction/tools/CHVAnnotTool.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/propbar/CMarqelPropsToolbar.h"
#include "resources/strings/properties.h"

void CStickyWidget::init(HVView parent) {
  const CHVTableContainerView table(HVTableContainerView::create(parent, 0, 0));
  table.SetLeftOffset(CMarqelPropsToolbar::GAP_BUTTON_LABELS_HORZ);
  table.SetRightOffset(CMarqelPropsToolbar::GAP_BUTTON_LABELS_HORZ);
  view_.SetHVBaseView(HVCheckBoxView::create(table.view(), viewId("swch")));
  view_.SetExecuteProc(&onCheckedCB, this);
  view_.SetText(CHSText(miGetZString(IDS_PROPBAR_LABEL_KEEPTOOLSELECTED)).get());
  view_.SetHelpText(miGetZString(IDS_PROPBAR_KEEPTOOLSELECTED_TOOLTIP).c_str());
}

// The argument is ignored, so the box is never greyed here. Without a tool it keeps the state it
// last showed.
void CStickyWidget::resetAux(bool) {
  if (const CHVAnnotTool* tool = getSubject()->getTool()) view_.SetState(tool->isSticky() ? kChecked : kUnchecked);
}

void CStickyWidget::onCheckedCB(void* widget, HVCheckBoxState state) {
  if (const CHVAnnotTool* tool = static_cast<CStickyWidget*>(widget)->getSubject()->getTool())
    tool->setIsSticky(state == kChecked);
}

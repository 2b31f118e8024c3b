/*
 * Splits the contents of a measuring comment into label and measurement, and builds the menu
 * commands that add, change or remove the label. The menu items carry a pointer to their
 * CHVMeasureLabels, which must therefore outlive them. Each command asks target_ again instead of
 * keeping the comment from the time when the menu was built.
 */
#include "plugin/tools/drawing/CHVMeasureLabels.h"

#include "plugin/tools/drawing/MeasuringPrefs.h"
#include "plugin/ui/framework/views/LabelEditView.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/drawing-tools.h"

namespace {

template <void (CHVMeasureLabels::*command)()>
void execute(void* labels) {
  (static_cast<CHVMeasureLabels*>(labels)->*command)();
}

}  // namespace

MeasureText getLabel(const CHSText& contents) {
  const std::u16string_view text = contents.units();
  const size_t lineEnd = text.find_first_of(u"\r\n");
  // Contents without a line break, or with one at the very start, have no label and count as
  // measurement in full.
  if (lineEnd == 0 || lineEnd == text.npos) return {{}, contents};
  // "Wall\r\n 3 m" breaks at 4 and goes on at 7, which gives "Wall" and "3 m". If only blanks and
  // breaks follow, the search finds nothing, and min() turns that into the end of the text: the
  // measurement is empty.
  const size_t rest = std::min(text.find_first_not_of(u" \r\n", lineEnd), text.size());
  return {text.substr(0, lineEnd), text.substr(rest)};
}

bool hasLabel(const CPDAnnot& annot) { return !getLabel(annot.getParamAsText(contents_K)).label.isEmpty(); }

void CHVMeasureLabels::addContextMenuItems(HVMenu menu) {
  const auto add = [&](const char* name, StrIDS title, HavrView::ExecuteProcedure* procedure,
                       HavrView::ConditionProcedure* enabled = &hasMeasurement) {
    HFHVMenuAddMenuItemEx(menu, 0,
                          {.name = name, .title = title, .execute = procedure, .enabled = enabled, .data = this});
  };
  // The preferences need no comment, so this item has no condition and is added even when there is
  // no target.
  add(
      "Marqel:Measuring Preferences", IDS_MENU_MEASURE_PREFS, [](void*) { openMeasuringPrefs(); }, nullptr);
  const CPDAnnot* const annot = target_();
  if (!annot) return;
  if (!hasLabel(*annot))
    return add("Marqel:Add Label", IDS_MENU_ADD_LABEL, &execute<&CHVMeasureLabels::addLabelExecute>);
  add("Marqel:Edit Label", IDS_MENU_EDIT_LABEL, &execute<&CHVMeasureLabels::editLabelExecute>);
  add("Marqel:Delete Label", IDS_MENU_DELETE_LABEL, &execute<&CHVMeasureLabels::deleteLabelExecute>);
}

// A label stands above a measurement: without one, its text would be taken for the measurement.
bool CHVMeasureLabels::hasMeasurement(void* labels) {
  const CPDAnnot* const annot = static_cast<CHVMeasureLabels*>(labels)->target_();
  return annot && !getLabel(annot->getParamAsText(contents_K)).measurement.isEmpty();
}

void CHVMeasureLabels::askForLabel(bool adding) {
  CPDAnnot* const annot = target_();
  if (!annot) return;
  const MeasureText text = getLabel(annot->getParamAsText(contents_K));
  // The label must be missing for adding and present for editing, as the contents may have changed
  // since the menu was built.
  if (text.measurement.isEmpty() || text.label.isEmpty() != adding) return;

  const auto editor = LabelEditView::GetLabelEditView(HavrView::documentShowing(annot->getDoc()), adding, text.label);
  if (editor->Modal() != CHVDialogView::kAccepted) return;
  const CHSText label = editor->GetLabel();
  // Scripts run while the window is open, and may delete the comment.
  if ((adding && label.isEmpty()) || target_() != annot) return;
  annot->setParam(contents_K, label + "\n" + text.measurement, kUserEdit);
}

void CHVMeasureLabels::deleteLabelExecute() {
  CPDAnnot* const annot = target_();
  if (!annot) return;
  const MeasureText text = getLabel(annot->getParamAsText(contents_K));
  // Contents that lack either part stay as they are, so the comment never loses its only text.
  if (!text.label.isEmpty() && !text.measurement.isEmpty()) annot->setParam(contents_K, text.measurement, kUserEdit);
}

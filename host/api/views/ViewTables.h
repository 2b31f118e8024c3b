// The tables of all classes of view, and the operations of HavrViewUserInterface that hand them out.
#pragma once

#include "host/api/views/Containers.h"
#include "host/api/views/Controls.h"
#include "host/api/views/CustomViews.h"
#include "host/api/views/HVNotifyView.h"
#include "host/api/views/HVTextEditView.h"
#include "host/api/views/HVTreeView.h"
#include "host/api/views/Pickers.h"
#include "host/api/views/StaticViews.h"

namespace HavrViewUserInterface {
// The number picks the operation within gHavrViewUserInterfaceHFT, so two operations of that table
// may not share one. The count includes operations declared elsewhere: newDocumentWindow in
// ViewWindows.h has 642 of the same table, and lies in the same namespace.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 158, baseViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 159, containerViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 160, tableContainerViewTable, HFT());
// A number has a meaning only together with its table. This getter is 209 here, while the table
// that it answers has a numbering of its own: HVStaticTextView has create at 16 and setText at
// 1000, but HVStaticIconView has create at 1000.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 209, staticTextViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 210, platformPushButtonViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 211, textEditViewTable, HFT());
// From here to treeViewClassTable the numbers run from 1000 to 1024 without a gap. A getter that
// is added here also needs a line in forEachViewTable, or a walk over the classes passes it by.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1000, checkBoxViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1001, colorSelectViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1002, comboBoxViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1003, customDrawViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1004, flipContainerViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1005, gapViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1006, genericTabViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1007, htmlViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1008, lineStyleSelectViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1009, lineWeightSelectViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1010, listBoxViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1011, notifyViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1012, popupButtonViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1013, progressBarViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1014, propertyButtonViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1015, radioButtonViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1016, richStaticTextViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1017, scrollViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1018, sliderViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1019, splitterViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1020, staticIconViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1021, tabStripViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1022, toolBarViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1023, transparencySelectViewTable, HFT());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1024, treeViewClassTable, HFT());
}  // namespace HavrViewUserInterface

// Calls visit.operator()<table, getter>(name) for each class. A getter never answers null.
template <class Visitor>
void forEachViewTable(Visitor&& visit) {
  using namespace HavrViewUserInterface;
  // The variable and the getter are template arguments, so a visitor needs an operator() that is a
  // template over both and takes the name as its argument. The word "template" is required because
  // the type of visit is not known yet; without it the "<" would be read as "less than". Each call
  // goes to the same visitor object, which can therefore gather results from class to class. What
  // it returns is dropped, so a visitor cannot end the walk by an answer.
  visit.template operator()<&gHVBaseViewFTab, baseViewTable>("HVBaseView");
  visit.template operator()<&gHVContainerViewFTab, containerViewTable>("HVContainerView");
  visit.template operator()<&gHVTableContainerViewFTab, tableContainerViewTable>("HVTableContainerView");
  // The getters are all declared as HFT(), so their declared type does not show when a line pairs
  // one with the variable of another class. With the text table in gHVStaticIconViewFTab, for
  // example, number 1000 would mean setText where HVStaticIconView expects create. Variable,
  // getter and name have to be matched by eye.
  visit.template operator()<&gHVStaticTextViewFTab, staticTextViewTable>("HVStaticTextView");
  visit.template operator()<&gHVPlatformPushButtonViewFTab, platformPushButtonViewTable>("HVPlatformPushButtonView");
  visit.template operator()<&gHVTextEditViewFTab, textEditViewTable>("HVTextEditView");
  visit.template operator()<&gHVCheckBoxViewFTab, checkBoxViewTable>("HVCheckBoxView");
  visit.template operator()<&gHVColorSelectViewFTab, colorSelectViewTable>("HVColorSelectView");
  visit.template operator()<&gHVComboBoxViewFTab, comboBoxViewTable>("HVComboBoxView");
  visit.template operator()<&gHVCustomDrawViewFTab, customDrawViewTable>("HVCustomDrawView");
  visit.template operator()<&gHVFlipContainerViewFTab, flipContainerViewTable>("HVFlipContainerView");
  visit.template operator()<&gHVGapViewFTab, gapViewTable>("HVGapView");
  visit.template operator()<&gHVGenericTabViewFTab, genericTabViewTable>("HVGenericTabView");
  visit.template operator()<&gHVHTMLViewFTab, htmlViewTable>("HVHTMLView");
  visit.template operator()<&gHVLineStyleSelectViewFTab, lineStyleSelectViewTable>("HVLineStyleSelectView");
  visit.template operator()<&gHVLineWeightSelectViewFTab, lineWeightSelectViewTable>("HVLineWeightSelectView");
  visit.template operator()<&gHVListBoxViewFTab, listBoxViewTable>("HVListBoxView");
  // The address of the variable can serve as a template argument because the variable has static
  // storage. As the tables in StaticViews.h are inline variables, every source file that includes
  // them means the same object, and a table stored through this address is seen by all of them.
  visit.template operator()<&gHVNotifyViewFTab, notifyViewTable>("HVNotifyView");
  visit.template operator()<&gHVPopupButtonViewFTab, popupButtonViewTable>("HVPopupButtonView");
  visit.template operator()<&gHVProgressBarViewFTab, progressBarViewTable>("HVProgressBarView");
  visit.template operator()<&gHVPropertyButtonViewFTab, propertyButtonViewTable>("HVPropertyButtonView");
  visit.template operator()<&gHVRadioButtonViewFTab, radioButtonViewTable>("HVRadioButtonView");
  visit.template operator()<&gHVRichStaticTextViewFTab, richStaticTextViewTable>("HVRichStaticTextView");
  visit.template operator()<&gHVScrollViewFTab, scrollViewTable>("HVScrollView");
  visit.template operator()<&gHVSliderViewFTab, sliderViewTable>("HVSliderView");
  visit.template operator()<&gHVSplitterViewFTab, splitterViewTable>("HVSplitterView");
  visit.template operator()<&gHVStaticIconViewFTab, staticIconViewTable>("HVStaticIconView");
  visit.template operator()<&gHVTabStripViewFTab, tabStripViewTable>("HVTabStripView");
  visit.template operator()<&gHVToolBarViewFTab, toolBarViewTable>("HVToolBarView");
  visit.template operator()<&gHVTransparencySelectViewFTab, transparencySelectViewTable>("HVTransparencySelectView");
  // Here the variable and the name say HVTreeViewClass, although the header is called
  // HVTreeView.h.
  visit.template operator()<&gHVTreeViewClassFTab, treeViewClassTable>("HVTreeViewClass");
}

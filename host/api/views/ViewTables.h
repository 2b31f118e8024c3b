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
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 158, HFT()> baseViewTable{"baseViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 159, HFT()> containerViewTable{"containerViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 160, HFT()> tableContainerViewTable{
    "tableContainerViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 209, HFT()> staticTextViewTable{"staticTextViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 210, HFT()> platformPushButtonViewTable{
    "platformPushButtonViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 211, HFT()> textEditViewTable{"textEditViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1000, HFT()> checkBoxViewTable{"checkBoxViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1001, HFT()> colorSelectViewTable{"colorSelectViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1002, HFT()> comboBoxViewTable{"comboBoxViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1003, HFT()> customDrawViewTable{"customDrawViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1004, HFT()> flipContainerViewTable{
    "flipContainerViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1005, HFT()> gapViewTable{"gapViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1006, HFT()> genericTabViewTable{"genericTabViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1007, HFT()> htmlViewTable{"htmlViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1008, HFT()> lineStyleSelectViewTable{
    "lineStyleSelectViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1009, HFT()> lineWeightSelectViewTable{
    "lineWeightSelectViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1010, HFT()> listBoxViewTable{"listBoxViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1011, HFT()> notifyViewTable{"notifyViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1012, HFT()> popupButtonViewTable{"popupButtonViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1013, HFT()> progressBarViewTable{"progressBarViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1014, HFT()> propertyButtonViewTable{
    "propertyButtonViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1015, HFT()> radioButtonViewTable{"radioButtonViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1016, HFT()> richStaticTextViewTable{
    "richStaticTextViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1017, HFT()> scrollViewTable{"scrollViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1018, HFT()> sliderViewTable{"sliderViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1019, HFT()> splitterViewTable{"splitterViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1020, HFT()> staticIconViewTable{"staticIconViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1021, HFT()> tabStripViewTable{"tabStripViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1022, HFT()> toolBarViewTable{"toolBarViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1023, HFT()> transparencySelectViewTable{
    "transparencySelectViewTable"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1024, HFT()> treeViewClassTable{"treeViewClassTable"};
}  // namespace HavrViewUserInterface

// Calls visit.operator()<table, getter>(name) for each class. A getter never answers null.
template <class Visitor>
void forEachViewTable(Visitor&& visit) {
  using namespace HavrViewUserInterface;
  visit.template operator()<&gHVBaseViewFTab, baseViewTable>("HVBaseView");
  visit.template operator()<&gHVContainerViewFTab, containerViewTable>("HVContainerView");
  visit.template operator()<&gHVTableContainerViewFTab, tableContainerViewTable>("HVTableContainerView");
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
  visit.template operator()<&gHVTreeViewClassFTab, treeViewClassTable>("HVTreeViewClass");
}

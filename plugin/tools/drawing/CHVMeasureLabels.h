// Lines, polygon lines and polygons that measure something: their contents are the measurement, and may have a label
// on a line before it. No tool here makes them; those that come in files get these commands in their context menu.
#pragma once

#include <functional>

#include "host/api/HavrView.h"
#include "plugin/model/CPDAnnot.h"

struct MeasureText {
  CHSText label;  // empty: there is none
  CHSText measurement;
};
MeasureText getLabel(const CHSText& contents);
bool hasLabel(const CPDAnnot& annot);

class CHVMeasureLabels {
 public:
  // `target` answers the comment that the menu is for, or null unless that is one that may be changed.
  explicit CHVMeasureLabels(std::function<CPDAnnot*()> target) : target_(std::move(target)) {}

  void addContextMenuItems(HVMenu menu);

  void addLabelExecute() { askForLabel(true); }
  void editLabelExecute() { askForLabel(false); }
  void deleteLabelExecute();

 private:
  static bool hasMeasurement(void* labels);
  void askForLabel(bool adding);

  std::function<CPDAnnot*()> target_;
};

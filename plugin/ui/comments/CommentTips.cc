#include "plugin/ui/comments/CommentTips.h"

#include "plugin/ui/comments/MQFancyAlert.h"
#include "resources/strings/comments-list.h"
#include "resources/strings/filter-menu.h"

namespace {

void showTip(StrIDS tip, StrIDS explanation, const char* preferenceKey) {
  MQFancyAlertParamsRec alert{.title = IDS_CHECKMARK_TITLE,
                              .entries = {{.text = explanation}},
                              .text = tip,
                              .hasCheckBox = true,
                              .preferenceKey = preferenceKey};
  MQFancyAlert(alert);
}

}  // namespace

void showCheckmarkInfo() { showTip(IDS_CHECKMARK_TIP, IDS_CHECKMARK_INFO, "Marqel:CheckMarkInfo"); }
void showSortWarning() { showTip(IDS_SORT_FILTER_WARNING_TIP, IDS_SORT_WARNING_MESSAGE, "Marqel:HVSortWarning"); }
void showFilterWarning() { showTip(IDS_SORT_FILTER_WARNING_TIP, IDS_FILTER_WARNING_MESSAGE, "Marqel:HVFilterWarning"); }

// The alert for tips and longer warnings: a leading text, a column of entries with icons and headings, up to three
// buttons, and a check box that turns it off. The viewer draws it, in the script function "MQFancyAlertImpl".
//
//   MQFancyAlertParamsRec alert{.title = IDS_..., .entries = {{.text = IDS_...}}, .button1 = IDS_OK,
//                               .hasCheckBox = true, .preferenceKey = "Marqel:Something"};
//   MQFancyAlert(alert);
//
// Texts have "&&" for an ampersand, as captions do.
#pragma once

#include <string>
#include <vector>

#include "plugin/ui/comments/AlertText.h"

struct MQFancyAlertEntryRec {
  bool bullet = false;
  std::string iconName = {};    // of the plug-in's icons
  HVIconBundle icon = nullptr;  // in its place
  AlertText header = {};
  AlertText text = {};
};

struct MQFancyAlertParamsRec {
  int32_t number = 0;  // the width in pixels; 0 for the usual one
  AlertText title = {};
  std::vector<MQFancyAlertEntryRec> entries = {};
  AlertText text = {};
  AlertText button1 = {}, button2 = {}, button3 = {};  // accept, cancel, other; without any there is an OK
  std::vector<AlertText> list = {};
  std::vector<HVIconBundle> listIcons = {};  // in its place
  bool hasCheckBox = false;
  AlertText checkBoxLabel = {};  // asks for the check box, too; none: the usual one
  bool checkBox = false;         // how it starts, and how the user left it
  // The check box is remembered under it, also when it is not shown. An alert with a ticked one is not shown again.
  std::string preferenceKey = {};
};

inline constexpr int32_t kFancyAlertCancelled = -1;
inline constexpr int32_t kFancyAlertOK = -2;  // also: it is turned off
inline constexpr int32_t kFancyAlertOther = -3;

// One of the answers above, or the number of another button.
int32_t MQFancyAlert(MQFancyAlertParamsRec& params);

// A procedure for HavrViewUserInterface::callDeferred. Its data is a record made by new, which it deletes.
void FrontMQFancyAlertDoItProc(void* params);

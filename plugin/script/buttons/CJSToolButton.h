// A button that a script has put on a toolbar. It runs script text, without rights, when it is pressed.
#pragma once

#include <memory>
#include <string>

#include "plugin/core/text/CHSText.h"
#include "plugin/script/CJSIconData.h"
#include "plugin/script/CallBackAllowance.h"

class CJSToolButton {
 public:
  struct Parts {
    std::string name;
    HVDoc document = {};           // null: it belongs to all windows
    bool isOfApplication = false;  // its scripts run among the application's, else among those of its document
    std::string execScript, markedScript;
    CHSText tooltip, label;
    std::unique_ptr<CJSIconData> icon;
  };

  CJSToolButton(Parts parts, std::shared_ptr<CallBackAllowance> allowance);
  ~CJSToolButton();
  CJSToolButton(const CJSToolButton&) = delete;
  CJSToolButton& operator=(const CJSToolButton&) = delete;

  const std::string& name() const { return parts_.name; }
  HVDoc document() const { return parts_.document; }
  HVToolButton hostButton() const { return button_; }

 private:
  // Whether it left event.rc true. The button may be gone afterwards. Raises when the script had to be stopped.
  bool JSToolButtonScript(std::string script) const;
  static void doExecute(void* button);
  static bool doMarked(void* button);
  static bool doVisible(void* button);

  const Parts parts_;
  const std::shared_ptr<CallBackAllowance> allowance_;
  HVToolButton button_ = nullptr;
};

// A text of an alert: one of the plug-in's strings, any other text, or none.
#pragma once

#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/StrIDS.h"

class AlertText : public CHSText {
 public:
  AlertText() : CHSText(nullptr) {}
  AlertText(StrIDS id) : CHSText(id > 0 ? CHSText(miGetZString(id)) : CHSText(nullptr)) {}
  AlertText(CHSText text) : CHSText(std::move(text)) {}
  AlertText(const std::string& utf8) : CHSText(utf8) {}
  AlertText(const char* utf8) : CHSText(utf8) {}

  bool isGiven() const { return get() != nullptr; }
};

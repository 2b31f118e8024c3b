// The pages of help that plug-ins have registered, and which of them each document shows; without a widget.
#pragma once

#include <string>
#include <vector>

#include "host/api/HavrView.h"
#include "host/core/Callback.h"
#include "host/text/RichText.h"

namespace viewer {

struct HowToPage {
  HSAtom name = kNoAtom;
  std::string title;  // "&" before the access key
  std::string path;
  HVIconBundle icon = nullptr;
  bool isHome = false;
  int32_t order = 0;
  std::string autoShowLabel = {};  // empty: it never shows by itself
  Condition isOffered = {};

  RichText text() const;  // says so when the file cannot be read
  bool showsByItself() const;
  void setShowsByItself(bool shows) const;
};

std::vector<HowToPage> offeredHowToPages();
const HowToPage* shownHowToPage(HVDoc document);  // null while the panel is closed
void turnToHowToPage(HVDoc document, HSAtom page);
void showHowToPanel(HVDoc document, bool show);

}  // namespace viewer

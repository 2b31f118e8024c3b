// Tells people about fonts: files that are missing, licences that forbid embedding.
#include <string>
#include <utility>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/Texts.h"
#include "host/view/ViewStart.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

constexpr std::pair<int32_t, const char*> kScripts[] = {
    {0x50, "Simplified Chinese"}, {0x51, "Traditional Chinese"}, {0x52, "Korean"}, {0x53, "Japanese"}};

void reportMissing(PDDoc document, int32_t code, const char* text) {
  // Stays when the code is not in the list, so that the message still reads as a sentence: "The
  // fonts for this text are not installed."
  std::string script = "this";
  for (const auto& [number, name] : kScripts)
    if (number == code) script = name;
  std::string detail =
      "They come with the packages poppler-data and fonts-wqy-microhei. Start the viewer again afterwards.";
  // The caller's text comes first, with the advice on the line below it. Null and empty both mean
  // that there is none.
  if (text && *text) detail = text + ("\n" + detail);
  showMessage(HavrView::documentShowing(document), kAlertCaution,
              "The fonts for " + script + " text are not installed.", detail);
}

// Callers ask by number, so a message may be reworded, but its number has to stay.
constexpr std::pair<int32_t, const char*> kTexts[] = {
    {0, "Varies"},
    {13, "The licence of this font does not allow embedding it. The text shows in another font."},
    {15,
     "The licence of this symbol font does not allow embedding it. The text shows in another font, which may have "
     "other characters."},
    {17, "Some of the fonts may not be embedded. Their text shows in other fonts."},
    {19,
     "Some of the fonts may not be embedded, a symbol font among them. Their text shows in other fonts, which may have "
     "other characters."}};

void tellText(HSText text, int32_t number) {
  // Returns at the first match, so the error below is reached only by unknown numbers, and the
  // text is then left untouched.
  for (const auto& [known, message] : kTexts)
    if (known == number) return setText(text, message);
  raise(kErrorBadParameter, ("there is no text of number " + std::to_string(number)).c_str());
}

}  // namespace

void provideFontMessages() {
  // Both tables must exist by now, as their pointers are followed at once.
  gHavrViewHFT->provide<HavrView::reportMissingResource, &reportMissing>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::textOfNumber, &tellText>();
}

}  // namespace viewer

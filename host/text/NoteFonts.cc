// The font in which notes are shown and printed. A person chooses it; scripts that it lacks get others.
#include <algorithm>

#include "host/api/HavrTextServices.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Preferences.h"
#include "host/text/SystemFonts.h"
#include "host/text/TextStart.h"

namespace viewer {
namespace {

constexpr char kSection[] = "NoteFont", kName[] = "Name", kSize[] = "Size";
constexpr double kUsualSize = 10;

// Without a stored preference, or with one that is not text, the answer is Helvetica.
std::string noteFamily() {
  const CabinetValue* const stored = preference(kSection, kName);
  const auto* const name = stored ? std::get_if<OwnedText>(stored) : nullptr;
  return name ? utf8Of(name->get()) : "Helvetica";
}
// The limits apply at reading, since setPopupFont() stores the size as it comes: 200 is read as
// 144, and 1 as 4.
double noteSize() { return std::clamp(preferenceOr(kSection, kSize, kUsualSize), 4.0, 144.0); }

// Either argument may be null when a caller wants only the other, as tellTitleFont() does.
void tellNoteFont(HSText family, double* size) {
  if (family) setText(family, noteFamily());
  if (size) *size = noteSize();
}

std::vector<std::string> familiesToChoose() {
  std::vector<std::string> names{"Helvetica", "Times", "Courier", noteFamily()};
  for (const SystemFont& font : systemFonts()) names.push_back(font.shownFamily);
  // Sorting comes first because unique() removes only neighbours. The chosen family and the three
  // fixed ones may well be among the system fonts, too.
  std::ranges::sort(names);
  names.erase(std::unique(names.begin(), names.end()), names.end());
  return names;
}

// Answers an array from allocate() that holds a new text for each family. The length goes to
// count, which must not be null; name and size may be.
HSText* popupFont(HSText name, double* size, int32_t* count) {
  tellNoteFont(name, size);
  const std::vector<std::string> names = familiesToChoose();
  auto* const texts = static_cast<HSText*>(allocate(names.size() * sizeof(HSText)));
  if (!texts) raise(kErrorNoMemory);
  std::ranges::transform(names, texts, [](const std::string& family) { return newText(family); });
  *count = int32_t(names.size());
  return texts;
}

void setPopupFont(HSText name, double size) {
  HavrViewUserInterface::setTextPreference(kSection, kName, newText(utf8Of(name)));
  HavrViewUserInterface::setRealPreference(kSection, kSize, size);
}

void tellTitleFont(const char*, HSEncoding, HSText family, int32_t* size, int8_t* style) {
  tellNoteFont(family, nullptr);
  // The size is at least 4, so adding a half and cutting off rounds to the nearest: 10.4 gives 10,
  // and 10.5 gives 11.
  if (size) *size = int32_t(noteSize() + 0.5);
  if (style) *style = kBoldStyle;
}

}  // namespace

void provideNoteFonts() {
  HostTable& services = *gHavrTextServicesHFT;
  services.provide<HavrTextServices::textStyle,
                   [](HSAtom, HSEncoding, HSText family, double* size) { tellNoteFont(family, size); }>();
  services.provide<HavrTextServices::noteFont, &tellTitleFont>();
  services.provide<HavrTextServices::commentFont, &tellNoteFont>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::popupFont, &popupFont>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::setPopupFont, &setPopupFont>();
}

}  // namespace viewer

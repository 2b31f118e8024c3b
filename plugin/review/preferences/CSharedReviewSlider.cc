#include "plugin/review/preferences/CSharedReviewSlider.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/HavrViewUserInterface.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "resources/strings/reviewing-preferences.h"

namespace {

constexpr StrIDS kMinutes = IDS_SHAREDREVIEW_PREF_UPDATE_INTERVAL_MINUTES;
constexpr StrIDS kHours = IDS_SHAREDREVIEW_PREF_UPDATE_INTERVAL_HOURS;
constexpr StrIDS kDays = IDS_SHAREDREVIEW_PREF_UPDATE_INTERVAL_DAYS;
constexpr StrIDS kWeek = IDS_SHAREDREVIEW_PREF_UPDATE_INTERVAL_WEEK;
constexpr StrIDS kMonth = IDS_SHAREDREVIEW_PREF_UPDATE_INTERVAL_MONTH;
constexpr StrIDS kNever = IDS_SHAREDREVIEW_PREF_SYNCHRONIZER_ALERT_OFF;

using Position = CSharedReviewSlider::SliderPosition;
constexpr Position kMinutesWhenOpen[] = {
    {2, kMinutes, 2}, {5, kMinutes, 5}, {10, kMinutes, 10}, {15, kMinutes, 15}, {30, kMinutes, 30}};
constexpr Position kMinutesInBackground[] = {{60, kMinutes, 60}, {2, kHours, 120},   {4, kHours, 240},
                                             {12, kHours, 720},  {24, kHours, 1440}, {2, kDays, 2880},
                                             {4, kDays, 5760},   {1, kWeek, 10080},  {1, kMonth, 43200}};
constexpr Position kSecondsOfAlerts[] = {{0, kNever, 0},     {15, kMinutes, 900}, {60, kMinutes, 3600},
                                         {2, kHours, 7200},  {4, kHours, 14400},  {8, kHours, 28800},
                                         {24, kHours, 86400}};

constexpr const char *kSection = "Tracker", *kWhenOpen = "SharedReviewCommentCheck", *kInBackground = "DefaultFeedTTL";

constexpr CSharedReviewSlider kSliders[] = {
    {"ofrq", "olbl", IDS_SHAREDREVIEW_PREF_UPDATE_WHEN_OPEN, kMinutesWhenOpen,
     [] { return HavrView::integerPreference(kSection, kWhenOpen, 15); },
     [](int32_t minutes) { HavrViewUserInterface::setIntegerPreference(kSection, kWhenOpen, minutes); }},
    {"bfrq", "blbl", IDS_SHAREDREVIEW_PREF_UPDATE_BACKGROUND, kMinutesInBackground,
     [] { return HavrView::integerPreference(kSection, kInBackground, 120); },
     [](int32_t minutes) { CResourceManager::sm_instance->setReviewInterval(minutes); }},
    {"alrt", "alwl", IDS_SHAREDREVIEW_PREF_SYNCHRONIZER_ALERT_WINDOW, kSecondsOfAlerts,
     [] { return CResourceManager::sm_instance->getAlertWindow(); },
     [](int32_t seconds) { CResourceManager::sm_instance->setAlertWindow(seconds); }},
};

}  // namespace

std::span<const CSharedReviewSlider> CSharedReviewSlider::all() { return kSliders; }

void CSharedReviewSlider::restore(const CHavrTDMPrefsPanel& page) const {
  const ITDMItem slider = page.getItem(sliderItem);
  slider.setRange(0, int32_t(positions.size()) - 1);
  slider.setInteger(nearestPosition());
  setLabel(page);
}

void CSharedReviewSlider::setLabel(const CHavrTDMPrefsPanel& page) const {
  const SliderPosition& position = getControlPosition(page);
  CHSText interval = miGetZString(position.unit), text = miGetZString(label);
  interval.replace("{num}", CHSText(position.number));
  text.replace("{cInterval}", interval);
  page.getItem(labelItem).setText(position.number == 0 ? interval : text);
}

// A value between two positions stays until the slider is moved.
void CSharedReviewSlider::save(const CHavrTDMPrefsPanel& page) const {
  if (page.getItem(sliderItem).getInteger() != nearestPosition()) write(getControlPosition(page).value);
}

const CSharedReviewSlider::SliderPosition& CSharedReviewSlider::getControlPosition(
    const CHavrTDMPrefsPanel& page) const {
  return positions[std::size_t(std::clamp(page.getItem(sliderItem).getInteger(), 0, int32_t(positions.size()) - 1))];
}

int32_t CSharedReviewSlider::nearestPosition() const {
  const auto distance = [value = int64_t(read())](const SliderPosition& each) { return std::abs(each.value - value); };
  return int32_t(std::ranges::min_element(positions, {}, distance) - positions.begin());
}

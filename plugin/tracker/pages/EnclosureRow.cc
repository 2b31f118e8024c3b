/*
 * Draws the row for an attached file and keeps it in step with a download. An idle task calls
 * refresh(), which asks the state_ callback, compares the answer with shown_ and touches the views
 * only when something has changed. show() fills the views from one state; text() and percent()
 * turn its byte counts into words and a bar position. A click refreshes once more and calls open_
 * only for a complete file. The idle task and the click handlers hold a bare pointer to the row,
 * so the destructor must end them.
 */
#include "plugin/tracker/pages/EnclosureRow.h"

#include "host/api/viewer/Attachments.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/framework/views/ContainerViews.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/ui/framework/views/StaticViews.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/feed-interfaces.h"

namespace {

constexpr int32_t kKilo = 1024;
constexpr int32_t kRefreshPeriod = 60;  // one second

// Whole megabytes; below one, with two decimals.
std::string megabytes(int32_t kilobytes) {
  if (kilobytes >= kKilo || kilobytes == 0) return std::to_string(kilobytes / kKilo);
  // Rounds to the nearest hundredth in whole numbers: 512 KB gives (51200 + 512) / 1024 = 50, so
  // "0.50", and 50 KB gives 5, so "0.05". 1023 KB would round to 100 and read "0.100", hence the
  // cap of 99.
  const int32_t hundredths = std::min((kilobytes * 100 + kKilo / 2) / kKilo, 99);
  return (hundredths < 10 ? "0.0" : "0.") + std::to_string(hundredths);
}

}  // namespace

CHSText EnclosureState::text() const {
  // Megabytes start above 1024 whole kilobytes, so a file of exactly 1 MB still reads as 1024 KB.
  const bool isLarge = total / kKilo > kKilo;
  const auto amount = [&](int32_t bytes) { return isLarge ? megabytes(bytes / kKilo) : std::to_string(bytes / kKilo); };
  CHSText line = miGetZString(hasFailed()    ? IDS_RSS_ENCLOSURE_ERROR
                              : total <= 0   ? IDS_RSS_ENCLOSURE_UNKNOWN
                              : isComplete() ? (isLarge ? IDS_RSS_ENCLOSURE_COMPLETE_MB : IDS_RSS_ENCLOSURE_COMPLETE_KB)
                              : isLarge      ? IDS_RSS_ENCLOSURE_PROGRESS_MB
                                             : IDS_RSS_ENCLOSURE_PROGRESS_KB);
  if (hasFailed()) line.replace("{cError}", MapHTTPError(status).utf8());
  line.replace("{nDownloaded}", amount(downloaded));
  line.replace("{nTotal}", amount(total));
  // The name goes in last, so that a file called "{nTotal}" keeps its name.
  line.replace("{cFilename}", filename.utf8());
  return line;
}

int16_t EnclosureState::percent() const {
  // A total below 1 KB would make the divisor of the next line zero.
  if (hasFailed() || total < kKilo) return 0;
  // Dividing first keeps the product within 32 bits, at the price of whole kilobytes: 1536 of 4096
  // bytes is 1 * 100 / 4 = 25.
  return int16_t(std::clamp(downloaded / kKilo * 100 / (total / kKilo), 0, 100));
}

struct EnclosureRow::Views {
  CHVTableContainerView row;
  CHVStaticIconView icon;
  CHVProgressBarView bar;
  CHVStaticTextView status;
  CHVPropertyButtonView open;
};

EnclosureRow::EnclosureRow(HVView parent, std::function<std::optional<EnclosureState>()> state,
                           std::function<void()> open)
    : state_(std::move(state)), open_(std::move(open)), views_(std::make_unique<Views>()) {
  CHVTableContainerView& row = views_->row;
  row.SetHVBaseView(HVTableContainerView::create(parent, 0, 0));
  // Hidden to match the empty shown_: refresh() returns early while both states are empty, and so
  // would not hide it.
  row.Show(false);
  row.SetNumColumns(3);
  row.SetGutters(12, 0);
  row.SetInnerMargins(10, 10, 10, 10);
  row.SetBorderThicknesses(0, 1, 0, 0);
  row.SetExpandAndPadHorizontally(true);

  views_->icon.SetHVBaseView(HVStaticIconView::create(row.view(), 0));
  views_->icon.SetClickProc(&OpenEnclosureProc);
  views_->icon.SetClickData(this);

  const CHVTableContainerView middle(HVTableContainerView::create(row.view(), 0, 0));
  middle.SetNumColumns(1);
  middle.SetGutters(0, 4);
  middle.SetExpandAndPadHorizontally(true);
  middle.SetHAlign(kAlignFill);
  views_->bar.SetHVBaseView(HVProgressBarView::create(middle.view()));
  views_->status.SetHVBaseView(HVStaticTextView::create(middle.view(), 0));

  views_->open.SetHVBaseView(HVPropertyButtonView::create(row.view(), 0));
  views_->open.SetLabel(CHSText(miGetZString(IDS_RSS_ENCLOSURE_OPEN_BUTTON)).get(), true, 0);
  views_->open.SetIcon(miGetIconBundle6FromName("C_Open_Md_N.png"));
  views_->open.SetExecProc(&OpenEnclosureProc, this);

  HavrView::registerIdle(&EnclosureUpdate, this, kRefreshPeriod);
}

EnclosureRow::~EnclosureRow() {
  guarded([this] {
    HavrView::unregisterIdle(&EnclosureUpdate, this);
    views_->row.DestroyView();
  });
}

void EnclosureRow::refresh() {
  std::optional<EnclosureState> state = state_();
  if (state && state->filename.isEmpty()) state.reset();
  if (state == shown_) return;
  shown_ = std::move(state);
  if (shown_) show(*shown_);
  views_->row.Show(shown_.has_value());
}

void EnclosureRow::show(const EnclosureState& state) {
  views_->row.SetBackgroundBrush(state.hasFailed() ? kBrushPanel : kBrushStripe);
  const HVIconBundle icon = HavrViewUserInterface::iconOfFileName(CHSText(state.filename.utf8()).get(), true);
  views_->icon.SetIcon(icon ? icon : miGetIconBundle6FromName("A_AttachDyn_Lg_N.bundle"));
  views_->bar.SetProperties(0, 100, state.percent());
  views_->bar.Show(!state.isComplete() && !state.hasFailed());
  views_->status.SetText(state.text().get());
  views_->open.Show(state.isComplete());
}

// A download that is complete stays so: the Synchronizer need not be asked every second.
void EnclosureRow::EnclosureUpdate(void* row) {
  auto& self = *static_cast<EnclosureRow*>(row);
  if (!self.shown_ || !self.shown_->isComplete()) self.refresh();
}

void EnclosureRow::OpenEnclosureProc(HVView, void* row) {
  auto& self = *static_cast<EnclosureRow*>(row);
  // The idle task stops asking once a file is complete, so the state is read afresh before
  // anything is opened.
  self.refresh();
  // The copy keeps the function alive while it runs, even if it destroys the row and open_ with
  // it. Nothing of self may be used afterwards.
  if (self.shown_ && self.shown_->isComplete()) std::function(self.open_)();  // which may end the row
}

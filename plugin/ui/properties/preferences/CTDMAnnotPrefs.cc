/*
 * This preferences page loads its fields in InitSelf() and writes them back in Save(). Check boxes
 * run through one table that says where each preference is stored, so reading, comparing and
 * writing share the same code. Font, size and opacity are compared as text with what was shown at
 * the start, in shown_, because the field may hold a rounded value. The number fields are lists
 * that take in whatever number the user types. One instance exists between initAnnotPrefs() and
 * termAnnotPrefs().
 */
#include "plugin/ui/properties/preferences/CTDMAnnotPrefs.h"

#include <cmath>
#include <map>

#include "plugin/core/HostMemory.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/preferences.h"

namespace {

constexpr int32_t kLayout = 10004;
constexpr uint8_t kPopupOpacity = 133, kOpenOnRollover = 140;
constexpr const char* kGeneral = "HVGeneral";

// A check box and the preference behind it. Some have no item in our own layout; that of a language may have one.
struct Switch {
  // The store decides how `key` is used: kOwn and kViewer look it up as text, while kRollover
  // ignores it and uses a numbered preference.
  enum Store { kOwn, kViewer, kRollover };
  const char* item;
  Store store;
  const char* key = "";
  bool usual = false;  // of the viewer's
  const char* section = kGeneral;

  bool read() const {
    if (store == kViewer) return HavrView::booleanPreference(section, key, usual);
    return store == kOwn ? gCHVPrefMgr->getPref(key).toHSBool() : CHVPrefMgr::getPref(kOpenOnRollover).toHSBool();
  }

  void write(bool on) const {
    if (store == kViewer) return HavrViewUserInterface::setBooleanPreference(section, key, on);
    store == kOwn ? gCHVPrefMgr->setPref(key, on) : gCHVPrefMgr->setPref(kOpenOnRollover, on);
  }
};

// A new check box needs only a row here; InitSelf() and Save() go through the whole table.
constexpr Switch kSwitches[] = {
    {"aoot", Switch::kOwn, "autoOpenOther"},
    {"idnt", Switch::kOwn, "alwaysUseIdent"},
    {"hovr", Switch::kRollover},
    {"ppop", Switch::kOwn, "printCommentPopups"},
    {"cpda", Switch::kOwn, "copyTextToDrawAnnot"},
    {"cpma", Switch::kOwn, "copyTextToMarkupAnnot"},
    {"ectt", Switch::kOwn, "emptyContentToolTip"},
    {"side", Switch::kOwn, "sideNotes"},
    {"zoom", Switch::kOwn, "alwaysZoomZoom"},
    {"swmm", Switch::kOwn, "showMarkupModifiers"},
    {"cnct", Switch::kViewer, "ShowAnnotConnector", true},
    {"saoc", Switch::kViewer, "ShowAnnotIndicator"},
    {"hpop", Switch::kViewer, "HidePopupIfShowSummary", true},
    {"stfp", Switch::kViewer, "ScaleToFitPopups"},
    {"stfc", Switch::kViewer, "ScaleToFitComments"},
    {"pswp", Switch::kViewer, "PopupsScrollWithPage", true},
    {"ifsl", Switch::kViewer, "PopupsOpenIffSelected"},
    {"anch", Switch::kViewer, "ShowMigrationAnchor"},
    {"grid", Switch::kViewer, "SnapToGrid", false, "Originals"},
};

// Only what the user changed is written: a field shows less than a preference can hold.
class CTDMAnnotPrefs : public CHavrTDMPrefsPanel {
 public:
  CTDMAnnotPrefs() : CHavrTDMPrefsPanel(IDS_PREFS_COMMENTING, kLayout, Core::atomFromText("Marqel")) {}

  void InitSelf() override {
    loadFont();
    // The preference is a fraction and the field a percentage: 0.85 shows as 85. Rounding also
    // turns 0.333 into 33, which is why Save() leaves an untouched field alone.
    loadNumber(getItem("opaq"), {25, 50, 75, 85, 100}, 0, 100,
               std::round(CHVPrefMgr::getPref(kPopupOpacity).todouble() * 100), kTDMPercentUnits);
    for (const Switch& each : kSwitches) getItem(each.item).setBoolean(each.read());
    // This must follow the loading of all three fields, or their first values would count as
    // changes by the user.
    for (const char* id : {"font", "fsiz", "opaq"}) shown_[id] = getItem(id).getText();
  }

  bool Validate() override { return true; }

  void Save() override {
    // Font and size can only be set together. The one that wasn't changed is passed on as it was
    // read, so a size of 10.5, shown as 10, stays 10.5 when only the font changes.
    if (isChanged("font") || isChanged("fsiz"))
      HavrViewUserInterface::setPopupFont((isChanged("font") ? getItem("font").getText() : font_).get(),
                                          isChanged("fsiz") ? getItem("fsiz").getInteger() : fontSize_);
    if (isChanged("opaq")) gCHVPrefMgr->setPref(kPopupOpacity, getItem("opaq").getFloat() / 100.0);
    // A box that the layout lacks is skipped, and one that agrees with its preference isn't
    // written.
    for (const Switch& each : kSwitches)
      if (const ITDMItem box = getItem(each.item); box && box.getBoolean() != each.read()) each.write(box.getBoolean());
    // Open pages are refreshed to show the new settings; returning true goes on to the next
    // document.
    HavrView::enumerateDocuments(
        [](HVDoc document, void*) {
          if (const HVPageView view = HavrView::pageViewOf(document)) HavrViewUserInterface::refreshPageView(view);
          return true;
        },
        nullptr);
  }

  void DestroySelf() override { shown_.clear(); }
  bool IsPreferredPanel() override { return true; }

  void Notify(ITDMNotifier notifier) override {
    const ITDMItem item = notifier.getItem();
    // A number typed by the user may not be in the list yet, so it is added.
    if (notifier.isUserChange() && (item == getItem("fsiz") || item == getItem("opaq"))) AddEntryAndSelect(item);
  }

 private:
  void loadFont() {
    int32_t count = 0;
    // This call also fills font_, fontSize_ and count, so it has to come before their use below.
    const HostBlock<HSText> names(HavrViewUserInterface::popupFont(font_.get(), &fontSize_, &count));
    for (int32_t i = 0; i < count; ++i) TDMUtils::AddStringToItemList(getItem("font"), CHSText::adopt(names.get()[i]));
    TDMUtils::SetSelectedEntryByText(getItem("font"), font_);
    loadNumber(getItem("fsiz"), {6, 8, 9, 10, 12, 14, 18}, 4, 144, std::trunc(fontSize_), kTDMNoUnits);
  }

  static void loadNumber(ITDMItem item, std::initializer_list<int32_t> proposals, int32_t minimum, int32_t maximum,
                         double value, TDMUnits units) {
    if (!item) return;
    // The number itself is the id of its entry. AddEntryAndSelect() searches by id, so the
    // proposals must be given in ascending order.
    for (int32_t proposal : proposals) TDMUtils::AddStringToItemList(item, CHSText(proposal), false, proposal);
    TDMItemSuite::setDigitsOnly(item, true);
    item.setUnits(units);
    item.setRange(minimum, maximum);
    item.setFloat(float(value));
    AddEntryAndSelect(item);
  }

  // The list always holds the number that the field shows, at its place among the others.
  static void AddEntryAndSelect(ITDMItem item) {
    const ITDMList list = item.getList();
    const int32_t value = item.getInteger();
    int32_t index = 0;
    while (index < list.getCount() && list.getEntry(index).getId() < value) ++index;
    // With 6, 8, 9, 10, 12, 14 and 18 in the list, 11 stops at index 4 and is inserted before 12,
    // while 12 stops there, too, and is found.
    if (index == list.getCount() || list.getEntry(index).getId() != value) {
      list.insertEntry(index).setId(value);
      list.getEntry(index).setText(CHSText(value));
    }
    list.setActiveEntry(list.getEntry(index));
  }

  bool isChanged(const char* id) { return getItem(id).getText() != shown_[id]; }

  std::map<std::string, CHSText> shown_;
  CHSText font_;
  double fontSize_ = 0;
};

std::unique_ptr<CTDMAnnotPrefs> gCTDMAnnotPrefs;

}  // namespace

void initAnnotPrefs() { gCTDMAnnotPrefs = std::make_unique<CTDMAnnotPrefs>(); }
void termAnnotPrefs() { gCTDMAnnotPrefs.reset(); }

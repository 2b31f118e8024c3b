/*
 * Runs the dialog that asks how comments are to be summarized. InitSelf fills the items from the
 * SummaryChoices of the caller, Notify keeps dependent items in step while the user works,
 * Validate can hold back OK, and Save writes the items back. The dialog refers to the caller's
 * choices rather than copying them, so they must outlive it. Pages count from 0 in the choices and
 * from 1 in the dialog.
 */
#include "plugin/reports/commands/CTDMCollSumm.h"

#include <cmath>
#include <optional>

#include "host/api/viewer/FolderDialog.h"
#include "host/api/views/HVColorPicker.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/framework/dialogs/IconItems.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/summaries.h"

namespace {

constexpr const char* kSection = "CollSumm";
// In the order of the font sizes: the radio button of a size has the index size - 1, both in
// InitSelf and in Save.
constexpr const char* kFontRadios[] = {"ssml", "smed", "slrg"};
constexpr int32_t kSameFolder = 0, kSelectedFolder = 1;

// Ties each layout to its radio button and its preview. hasLines decides whether the items for the
// colour and opacity of the lines are shown.
constexpr struct {
  SummaryLayout layout;
  const char* radio;
  const char* picture;
  bool hasLines;
} kLayouts[] = {{SummaryLayout::kCommentsOnly, "nodc", "A_CommentsOnly_140x85_N.png", false},
                {SummaryLayout::kNumbers, "nums", "C_DocAndCommentsNum_N.png", false},
                {SummaryLayout::kLines, "llns", "A_DocAndComments2_140x85_N.png", true},
                {SummaryLayout::kTwoUp, "l2up", "A_DocAndComments_140x85_N.png", true}};

class CTDMCollSumm : public CHavrTDMDialog {
 public:
  CTDMCollSumm(SummaryChoices& choices, HVDoc parent, PDDoc document, bool offersFolder)
      : CHavrTDMDialog(parent),
        choices_(choices),
        folder_(choices.outputPath),
        pageCount_(document ? PDModel::countPages(document) : 0),
        offersFolder_(offersFolder) {}

 private:
  bool isOn(const char* id) const { return getItem(id).getBoolean(); }
  void show(std::initializer_list<const char*> ids, bool on) const {
    for (const char* id : ids) getItem(id).show(on);
  }
  // Returns false so that Validate can tell the user and refuse in one statement.
  bool refuse(StrIDS message) const {
    CAlert::Message(document_, message, nullptr, kAlertNote, true);
    return false;
  }

  void InitSelf() override {
    SetContextHelpID("Dlg_SummarizeComments");
    if (choices_.print) getItem(kTDMOKItem).setText(miGetZString(IDS_SUMMARY_PRINT));
    initLists();
    getItem(choices_.includeAll ? "sall" : "sshw").setBoolean(true);
    // A size outside the known range would index past kFontRadios, so medium takes its place.
    const bool isKnownSize = choices_.fontSize >= SummaryChoices::kSmall && choices_.fontSize <= SummaryChoices::kLarge;
    getItem(kFontRadios[(isKnownSize ? choices_.fontSize : SummaryChoices::kMedium) - 1]).setBoolean(true);
    getItem("emty").setBoolean(choices_.includeEmptyPages);
    initPages();
    initDestination();
    initLines();
    // The layout has to be one of those in kLayouts, because the row found is used at once.
    const auto chosen = std::ranges::find(kLayouts, choices_.layout, [](const auto& one) { return one.layout; });
    const ITDMItem layout = getItem(chosen->radio);
    layout.setBoolean(true);
    TDMDialogSuite::setFocusItem(*this, layout);
    // Comes after the items are filled, since Notify ignores everything until picture_ exists, and
    // before showLayout, which draws through it.
    picture_.emplace(getItem("icon"));
    showLayout();
  }
  // From here on Notify leaves the items alone again.
  void DestroySelf() override { picture_.reset(); }

  void initLists() const {
    // The row serves as the id of the entry, and Save uses it as the index into gSummPaperSizes.
    // Both must go through the table in the same order.
    for (int32_t row = 0; const PaperSizeRec& paper : gSummPaperSizes)
      TDMUtils::AddStringToItemList(getItem("prsz"), paper.name,
                                    paper.width == choices_.paper.width && paper.height == choices_.paper.height,
                                    row++);
    // Here the id is the sort order itself, which Save casts back.
    for (const auto& [name, order] : CPDAnnotLess::getUINames())
      TDMUtils::AddStringToItemList(getItem("sort"), CHSText(name.utf8()), order == choices_.sortBy, int32_t(order));
  }

  void initPages() const {
    if (pageCount_ == 0) return show({"pstl", "pstt", "penl", "pend"}, false);
    // Stored pages may come from a longer document, so they are brought into this one. With 10
    // pages, a start of 3 and an end of -1 show as 4 and 10; a start of 7 and an end of 2 are
    // exchanged and show as 3 and 8.
    const int32_t start = std::clamp(choices_.startPage, 0, pageCount_ - 1);
    const int32_t end = choices_.endPage < 0 ? pageCount_ - 1 : std::min(choices_.endPage, pageCount_ - 1);
    for (const auto& [id, page] : {std::pair("pstt", std::min(start, end)), {"pend", std::max(start, end)}}) {
      TDMItemSuite::setDigitsOnly(getItem(id), true);
      getItem(id).setRange(1, pageCount_);
      getItem(id).setInteger(page + 1);
    }
  }

  void initDestination() const {
    // The items for the destination stay hidden, and "dtyp" gets no entries. Validate and Save
    // therefore test offersFolder_ before they ask wantsFolder.
    if (!offersFolder_) return show({"svin", "dtyp", "brow", "dest"}, false);
    TDMUtils::AddStringToItemList(getItem("dtyp"), IDS_SUMMARY_DEST_SAME, choices_.saveInOriginalDir, kSameFolder);
    TDMUtils::AddStringToItemList(getItem("dtyp"), IDS_SUMMARY_DEST_SELECTED, !choices_.saveInOriginalDir,
                                  kSelectedFolder);
    SetupDestControls();
  }

  void initLines() {
    getItem("asot").setUnits(kTDMPercentUnits);
    TDMItemSuite::setDigitsOnly(getItem("asot"), true);
    for (const ITDMItem item : {getItem("asop"), getItem("asot")}) {
      item.setRange(0, 100);
      TDMItemSuite::setStep(item, 1);
      // Rounds, because a share such as 0.29 times 100 can come out just below 29 and would be cut
      // to 28.
      item.setInteger(int32_t(std::lround(choices_.assocOpacity * 100)));
    }
    // The callback can't capture anything, so the place to write to travels as clientData. It
    // points into the caller's choices, not into the dialog.
    const HVColorPickerParameters picker{.item = getItem("asco"),
                                         .color = choices_.assocColor,
                                         .changed =
                                             [](const PDColorValue* color, void* target) {
                                               if (color) *static_cast<PDColorValue*>(target) = *color;
                                             },
                                         .clientData = &choices_.assocColor};
    HavrViewUserInterface::newColorPicker(&picker);
  }

  bool wantsFolder() const { return TDMUtils::GetSelectedEntry(getItem("dtyp")).getId() == kSelectedFolder; }

  void SetupDestControls() const {
    getItem("brow").enable(wantsFolder());
    getItem("dest").show(wantsFolder());
    getItem("dest").setText(folder_.getNewHSText(CHSPathName::kDisplay));
  }

  // The present folder goes in with the call, and path and system bring back the new one. If the
  // user chooses none, folder_ stays as it is.
  void browse() {
    HSFileSystem system = folder_.getFileSystem();
    HSPath path = folder_.get();
    if (HavrView::chooseFolder(CHSText(miGetZString(IDS_SUMMARY_CHOOSE_FOLDER)).get(), &system, &path))
      folder_ = CHSPathName::adopt(path, system);
  }

  void showLayout() {
    for (const auto& layout : kLayouts) {
      // Only the row whose radio button is on sets the items and the picture.
      if (!isOn(layout.radio)) continue;
      show({"asgl", "ascl", "asco", "asol", "asot", "asop"}, layout.hasLines);
      picture_->SetPluginIcon(layout.picture, true);
    }
  }

  void Notify(ITDMNotifier notifier) override {
    CHavrTDMDialog::Notify(notifier);
    // Values that the code sets itself are no changes by the user. Without this test slider and
    // field could go on setting each other.
    if (!notifier.isUserChange() || !picture_) return;
    const ITDMItem item = notifier.getItem(), slider = getItem("asop"), field = getItem("asot");
    // Browsing comes before SetupDestControls, so that the path shown is the new one.
    if (item == getItem("brow")) browse();
    if (item == getItem("brow") || item == getItem("dtyp")) SetupDestControls();
    // Slider and field show the same percentage: 40 typed into the field moves the slider to 40
    // and makes the opacity 0.4.
    if (item == slider || item == field) {
      (item == slider ? field : slider).setInteger(item.getInteger());
      choices_.assocOpacity = item.getInteger() / 100.0;
    }
    showLayout();
  }

  bool Validate() override {
    if (offersFolder_ && wantsFolder() && !folder_) return refuse(IDS_SUMMARY_CHOOSE_FOLDER);
    // A range of one page is fine, as equal numbers pass. Without pages the fields are hidden and
    // not compared.
    if (pageCount_ > 0 && getItem("pend").getInteger() < getItem("pstt").getInteger())
      return refuse(IDS_SUMMARY_BAD_RANGE);
    return true;
  }

  void Save() override {
    if (offersFolder_) {
      choices_.saveInOriginalDir = !wantsFolder();
      choices_.outputPath = folder_;
    }
    const ITDMEntry paper = TDMUtils::GetSelectedEntry(getItem("prsz"));
    // With no size selected the paper becomes Letter, while the sort order below keeps its old
    // value.
    choices_.paper = paper ? gSummPaperSizes[paper.getId()] : kPaperLetter;
    if (const ITDMEntry order = TDMUtils::GetSelectedEntry(getItem("sort"))) choices_.sortBy = CPDSortBy(order.getId());
    for (const auto& one : kLayouts)
      if (isOn(one.radio)) choices_.layout = one.layout;
    choices_.includeAll = isOn("sall");
    choices_.includeEmptyPages = isOn("emty");
    const int32_t end = getItem("pend").getInteger();
    // Back to counting from 0, where an end of -1 means the last page. With 10 pages, 3 to 7 is
    // stored as 2 and 6, but 3 to 10 as 2 and -1, which initPages shows as 10 again.
    choices_.startPage = pageCount_ > 0 ? getItem("pstt").getInteger() - 1 : 0;
    choices_.endPage = pageCount_ > 0 && end < pageCount_ ? end - 1 : -1;
    for (int32_t size = SummaryChoices::kSmall; size <= SummaryChoices::kLarge; ++size)
      if (isOn(kFontRadios[size - 1])) choices_.fontSize = size;
  }

  // The dialog comes back to its place, but has the size that its items need.
  HVRect GetPrefBounds() override {
    const int32_t left = HavrView::integerPreference(kSection, "PositionLeft", 0);
    const int32_t top = HavrView::integerPreference(kSection, "PositionTop", 0);
    return {left, top, left, top};
  }
  void SetPrefBounds(HVRect bounds) override {
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionTop", bounds.top);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionLeft", bounds.left);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionWidth", bounds.right - bounds.left);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionHeight", bounds.bottom - bounds.top);
  }

  SummaryChoices& choices_;
  // A working copy: browse changes it, and the choices get it only in Save.
  CHSPathName folder_;
  // 0 without a document; the range of pages is then hidden, and Save stores 0 and -1, which is
  // everything.
  const int32_t pageCount_;
  const bool offersFolder_;
  // Filled only between InitSelf and DestroySelf, which also tells Notify whether the items are
  // ready.
  std::optional<CTDMIconDrawer> picture_;
};

}  // namespace

bool uiDoSummTDMDialog(SummaryChoices& choices, HVDoc parent, PDDoc document, bool offersFolder) {
  CTDMCollSumm dialog(choices, parent, document, offersFolder);
  // Must be in place while Modal runs, so that the layout of the dialog is read from the library
  // of the user's language, or from the plug-in if there is none.
  const StTDMResourceContext context;
  return dialog.Modal(parent, "tdmCollSumm", 10001) == kTDMOKItem;
}

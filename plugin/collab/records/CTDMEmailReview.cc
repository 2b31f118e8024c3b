/*
 * Shows the mail of a review in a modal dialog and brings the edited texts back in the caller's
 * info record. InitSelf fills the items from the record, Validate holds the dialog open while a
 * needed recipient is missing, and Save writes the fields back. A null text in the record means
 * that the caller does not ask for that field, and Save leaves it null. Only closing with the OK
 * item makes the function at the end answer true.
 */
#include "plugin/collab/records/CTDMEmailReview.h"

#include "plugin/collab/records/MailAddresses.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/dialogs/CHavrTDMDialog.h"
#include "plugin/ui/framework/dialogs/ScriptWarning.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/review-records.h"

namespace {

constexpr int32_t kLayout = 10020, kLongestText = 64000;
constexpr const char* kSection = "TDMEmailReview";

class CTDMEmailReview : public CHavrTDMDialog {
 public:
  CTDMEmailReview(HVDoc document, EmailReviewTDMDialogInfoRec& info) : CHavrTDMDialog(document), info_(info) {}

 private:
  void InitSelf() override {
    if (!info_.helpID.empty()) SetContextHelpID(info_.helpID.c_str());
    if (info_.title.get()) setText(info_.title);
    if (info_.warns) warnOfScript(*this);
    fillLabel("txt1", info_.firstText);
    fillLabel("txt2", info_.secondText);
    // The alternative is only what the field shows at first. Save reads the field into info_.to,
    // whichever of the two it began with.
    fillField("toet", info_.useAlternativeTo ? info_.alternativeTo : info_.to, info_.toReadOnly);
    fillField("ccet", info_.cc, info_.ccReadOnly);
    fillField("bcce", info_.bcc, info_.bccReadOnly);
    fillField("sube", info_.subject, info_.subjectReadOnly);
    fillField("boet", info_.message, info_.messageReadOnly);
    const CHSText attachment = info_.attachment ? CHSText(info_.attachment.getFilename()) : info_.attachmentName;
    fillLabel("atst", attachment);
    getItem("atl ").show(!attachment.isEmpty());
    if (!info_.messageLabel.isEmpty()) getItem("msgl").setText(info_.messageLabel);
    getItem("rall").show(!info_.noReplyAll);

    // When the recipients are fixed, typing starts in the message instead.
    const ITDMItem first = getItem(info_.toReadOnly ? "boet" : "toet");
    TDMDialogSuite::setFocusItem(*this, first);
    // Selected text is replaced by the first key typed. Otherwise the caret goes behind the
    // recipients, so that more can be added, or to the start of the message.
    if (info_.selectTo && !info_.toReadOnly)
      TDMItemSuite::selectAllText(first);
    else
      TDMItemSuite::setCaret(first, info_.toReadOnly ? 0 : int32_t(first.getText().charLen()));
  }

  // In a line of the mail, Return must not send it.
  bool Track(ITDMTracker tracker) override {
    constexpr int32_t kEnter = 3, kReturn = 13;
    // Answering true ends the handling of the key here, before the base class sees it. The message
    // field is not in the list, so Return there goes on to the base class.
    if (const int32_t key = tracker.getKeyCode(); key == kEnter || key == kReturn)
      for (const char* field : {"toet", "ccet", "bcce", "sube"})
        if (ITDMItem(TDMDialogSuite::getFocusItem(*this)) == getItem(field)) return true;
    return CHavrTDMDialog::Track(tracker);
  }

  // Only a "To" field that can be edited is checked. Spaces alone count as no recipient; after the
  // alert the focus goes back to the field.
  bool Validate() override {
    if (!asksForTo()) return true;
    CHSText to = getItem("toet").getText();
    to.stripSpaces();
    if (!to.isEmpty()) return true;
    CAlert::Message(document_, IDS_EMAIL_REVIEW_NO_RECIPIENT, nullptr, kAlertCaution, true);
    TDMDialogSuite::setFocusItem(*this, getItem("toet"));
    return false;
  }

  void Save() override {
    // Runs the typed line through the address parser, so info_.to comes back as a list put
    // together anew, not as the raw text.
    if (asksForTo()) info_.to = addressesIn("toet");
    if (info_.cc.get()) info_.cc = addressesIn("ccet");
    if (info_.bcc.get()) info_.bcc = addressesIn("bcce");
    if (info_.subject.get()) info_.subject = getItem("sube").getText();
    if (info_.message.get()) info_.message = getItem("boet").getText();
    if (!info_.noReplyAll) info_.replyAll = getItem("rall").getBoolean();
  }

  // Gives only the corner: left equals right and top equals bottom, so the rectangle has no size
  // of its own.
  HVRect GetPrefBounds() override {
    HVRect corner;
    corner.left = corner.right = HavrView::integerPreference(kSection, "PositionLeft", 0);
    corner.top = corner.bottom = HavrView::integerPreference(kSection, "PositionTop", 0);
    return corner;
  }

  void SetPrefBounds(HVRect bounds) override {
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionTop", bounds.top);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionLeft", bounds.left);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionWidth", bounds.right - bounds.left);
    HavrViewUserInterface::setIntegerPreference(kSection, "PositionHeight", bounds.bottom - bounds.top);
  }

  void DestroySelf() override {}

  bool asksForTo() const { return info_.to.get() && !info_.toReadOnly; }

  void fillLabel(const char* id, const CHSText& text) const {
    getItem(id).setText(text);
    getItem(id).show(!text.isEmpty());
  }

  void fillField(const char* id, const CHSText& text, bool isReadOnly) const {
    // The limit is set before the text, so it already holds for what is filled in.
    TDMItemSuite::setMaxTextLength(getItem(id), kLongestText);
    getItem(id).setText(text);
    getItem(id).enable(!isReadOnly);
  }

  CHSText addressesIn(const char* id) const { return AddressListOf(AddressEntriesOf(getItem(id).getText().utf8())); }

  // The caller's own record, not a copy: Save changes it directly, so it has to outlive the
  // dialog.
  EmailReviewTDMDialogInfoRec& info_;
};

}  // namespace

bool ShowEmailReviewTDMDialog(HVDoc document, EmailReviewTDMDialogInfoRec& info) {
  // Has a name so that it lives until Modal has returned; a temporary would be gone before the
  // dialog is built.
  const StTDMResourceContext context;
  if (!document) document = CHavrTDMDialog::DefaultParent();
  return CTDMEmailReview(document, info).Modal(document, "CTDMEmailReview", kLayout) == kTDMOKItem;
}

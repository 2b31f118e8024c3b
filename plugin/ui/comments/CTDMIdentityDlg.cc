#include "plugin/ui/comments/CTDMIdentityDlg.h"

#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/HVProdHasHanko.h"
#include "plugin/ui/framework/dialogs/ScriptWarning.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/identity.h"

namespace {

constexpr const char* kTurnedOff = "StampsIdentityDlg";

// A name, "@", and a domain with a dot inside it.
bool isEmailAddress(std::u16string_view text) {
  const std::size_t at = text.find(u'@');
  if (at == 0 || at == text.npos) return false;
  const std::size_t dot = text.find_first_of(u".@", at + 1);
  return dot != text.npos && text[dot] == u'.' && dot > at + 1 && dot + 1 < text.size();
}

}  // namespace

std::span<const CTDMIdentityDlg::Row> CTDMIdentityDlg::GetIdentityToItemMap() {
  static constexpr Row kPlain[] = {{kLoginName, "UNam"},    {kJobTitle, "TITL"}, {kName, "Name"},
                                   {kOrganisation, "Corp"}, {kEmail, "Mail"},    {kDepartment, "Dept"}};
  static constexpr Row kEastAsian[] = {
      {kLoginName, "UNam"},    {kJobTitle, "TITL"}, {kFirstName, "FNam"},  {kLastName, "LNam"},
      {kOrganisation, "Corp"}, {kEmail, "Mail"},    {kDepartment, "Dept"}, {kOrganisationAbbreviation, "CrpH"}};
  return HVProdHasHanko() ? std::span<const Row>(kEastAsian) : kPlain;
}

bool CTDMIdentityDlg::DoModal() {
  if (offersDontShowAgain_ && HavrView::alertAnswer(kTurnedOff)) return false;
  const StTDMResourceContext context;
  HVProdHasHanko() ? Modal(document_, "CTDMIdentityJDlg", 10028) : Modal(document_, "CTDMIdentityDlg", 10027);
  return isSaved_;
}

void CTDMIdentityDlg::FrontIdentityDlgIfNoNameEntered() {
  CHSText name;
  HavrView::identityText(HVProdHasHanko() ? kLastName : kName, name.get());
  if (name.isEmpty()) CTDMIdentityDlg().DoModal();
}

void CTDMIdentityDlg::InitSelf() {
  for (const auto& [field, item] : GetIdentityToItemMap()) {
    CHSText text;
    HavrView::identityText(field, text.get());
    getItem(item).setText(text);
  }
  getItem("cbox").show(offersDontShowAgain_);
  if (warns_) warnOfScript(*this);
  if (introduction_.get()) TDMUtils::SetTextAndResize(getItem("itxt"), introduction_);
}

bool CTDMIdentityDlg::Validate() {
  if (isValidating_) return false;
  const CHSText address = getItem("Mail").getText();
  if (address.isEmpty() || isEmailAddress(address.units())) return true;
  TDMDialogSuite::setFocusItem(*this, getItem("Mail"));
  isValidating_ = true;
  CAlert::Message(document_, IDS_EMAIL_INVALID, nullptr, kAlertWrong, true);  // lets no error out
  isValidating_ = false;
  return false;
}

// The log-in name is only shown; stored, it would stay when the user's account changes.
void CTDMIdentityDlg::Save() {
  for (const auto& [field, item] : GetIdentityToItemMap())
    if (field != kLoginName && getItem(item)) HavrView::setIdentityText(field, getItem(item).getText().get());
  if (offersDontShowAgain_ && getItem("cbox").getBoolean()) HavrView::storeAlertAnswer(kTurnedOff, 1);
  isSaved_ = true;
}

// Knows who sits in front of the screen: comments, invitations and reviews bear the name.
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <map>
#include <optional>

#include "host/api/HavrView.h"
#include "host/core/cabinets/Preferences.h"

namespace viewer {
namespace {

constexpr const char* kSection = "Identity";

using Changes = std::map<HVIdentityField, std::u16string>;
std::optional<Changes> gChangesOfRun;  // null while they are kept

std::string nameOfAccount() {
  const passwd* const user = getpwuid(getuid());
  return user && user->pw_name ? user->pw_name : "";
}

std::string loginName() {
  if (const char* name = std::getenv("USER"); name && *name) return name;
  static const std::string kOfAccount = nameOfAccount();  // the system reads a file for it, and each comment asks
  return kOfAccount;
}

// Answers what the person has entered, or the job instead.
std::u16string entered(HVIdentityField field) {
  if (gChangesOfRun && gChangesOfRun->contains(field)) return gChangesOfRun->at(field);
  const auto* stored = std::get_if<OwnedText>(preference(kSection, std::to_string(field).c_str()));
  return stored ? (*stored)->units() : std::u16string();
}

// In East Asia people are asked for the last and the first name, and for no other.
std::u16string enteredName() {
  if (std::u16string name = entered(kName); !name.empty()) return name;
  const std::u16string last = entered(kLastName), first = entered(kFirstName);
  return last + (last.empty() || first.empty() ? u"" : u" ") + first;
}

// Comments bear the log-in name unless the person prefers another: a job that names somebody means that, too.
void identityText(HVIdentityField field, HSText text) {
  const auto isNamed = [](HVIdentityField each) {
    return gChangesOfRun && gChangesOfRun->contains(each) && !gChangesOfRun->at(each).empty();
  };
  if (field == kLoginName && !isNamed(kLoginName) && isNamed(kName)) field = kName;
  text->set(field == kName ? enteredName() : entered(field));
  if (field == kLoginName && text->units().empty()) setText(text, loginName());
}

void setIdentityText(HVIdentityField field, HSText text) {
  const std::string key = std::to_string(field);
  if (gChangesOfRun)
    gChangesOfRun->insert_or_assign(field, std::u16string(unitsOf(text)));
  else if (unitsOf(text).empty())
    setPreference(kSection, key.c_str(), std::nullopt);
  else
    setPreference(kSection, key.c_str(), OwnedText(new HSTextRec(*text)));
}

void userName(HSText name) {
  identityText(kName, name);
  if (name->units().empty()) identityText(kLoginName, name);
}

}  // namespace

void forgetIdentityAtEnd() { gChangesOfRun.emplace(); }

void provideIdentity() {
  gHavrViewHFT->provide<HavrView::identityText, &identityText>();
  gHavrViewHFT->provide<HavrView::setIdentityText, &setIdentityText>();
  gHavrViewHFT->provide<HavrView::userName, &userName>();
}

}  // namespace viewer

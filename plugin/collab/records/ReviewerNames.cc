/*
 * Builds and takes apart author texts of the form "name (address)", and decides by the address in
 * the last parentheses whether two of them mean the same person.
 */
#include "plugin/collab/records/ReviewerNames.h"

#include "host/api/HavrView.h"
#include "plugin/collab/records/MailAddresses.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/ZStrings.h"
#include "resources/strings/shared-review.h"

namespace {

// "(ann@example.org)"; empty for a name without one.
std::u16string addressIn(const CEStr& reviewer) {
  const std::u16string text(reviewer.utf16());
  const std::size_t start = text.rfind(u'(');
  const bool hasAddress = start != text.npos && text.ends_with(u')') && text.find(u'@', start) != text.npos;
  return hasAddress ? text.substr(start) : u"";
}

}  // namespace

CEStr IdentityText(HVIdentityField field) {
  CHSText text;
  HavrView::identityText(field, text.get());
  return CEStr(text.get());
}

CEStr ReviewerID(const CEStr& name, const CEStr& email) {
  return CEStr(miGetZString(IDS_SHARED_REVIEW_IDENTITY_COMMENT_AUTHOR))
      .replace("{cFullName}", name)
      .replace("{cEmail}", email);
}

CEStr HVDocSharedReviewGetIdentity() { return ReviewerID(IdentityText(kName), IdentityText(kEmail)); }

bool IsSameReviewer(const CEStr& one, const CEStr& other) {
  // Without an address in the first text, nothing but equal texts will match.
  if (one == other) return true;
  const std::u16string address = addressIn(one);
  return !address.empty() && IsSameAddress(CEStr(address), CEStr(addressIn(other)));
}

CEStr AddressOfReviewer(const CEStr& reviewer) {
  const std::u16string address = addressIn(reviewer);
  // Drops both parentheses: of the 5 characters in "(a@b)" it takes 3 from index 1.
  return address.empty() ? CEStr("") : CEStr(address.substr(1, address.size() - 2));
}

bool IsReviewer(const CEStr& author) { return !addressIn(author).empty(); }

CEStr SubjectNaming(const CEStr& origin, const CEStr& writer, const CEStr& author) {
  // In a comment of Ann's, "Import" with Bob as the writer becomes "[Bob] Import".
  return writer.isEmpty() || IsSameReviewer(writer, author) ? origin : "[" + writer + "] " + origin;
}

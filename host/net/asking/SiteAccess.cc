// A document's script reaches a site only after the person allowed that site for that document.
#include "host/api/SiteAccess.h"

#include <map>
#include <set>

#include "host/core/cabinets/Cabinets.h"
#include "host/net/Address.h"
#include "host/net/asking/AskingStart.h"
#include "host/pdf/documents/Documents.h"
#include "host/script/DocumentScripts.h"
#include "host/script/ScriptEngine.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"

namespace viewer {
namespace {

// A refusal is kept too: else a script could ask until the person gives in.
struct SiteAnswers {
  explicit SiteAnswers(Document&) {}
  std::map<std::string, bool> bySite;
  size_t commentFiles = 0;  // of which the person has been told
};

bool checkUrlAccess(PDDoc document, const char* url, int32_t, bool, bool) {
  const ScriptRealm& realm = *ScriptEngine::get().current()->realm;
  return url &&
         (!realm.isGuest() || (realm.kind == ScriptRealm::kDocument && document && realm.first->document == document));
}

std::string nameOf(PDDoc document, HVDoc window) {
  std::string name = window ? '"' + shownOf(window).title() + '"' : "a document";
  const std::vector<std::string>& files = commentFilesWithScripts(document);
  for (const std::string& file : std::set(files.begin(), files.end())) name += " or \"" + file + '"';
  return name;
}

bool ask(PDDoc document, const std::string& site) {
  constexpr int kYes = 1, kNo = 2;
  const HVDoc window = HavrView::documentShowing(document);
  Alert alert{window,
              "",
              kAlertCaution,
              "Allow this document to connect to " + site + "?",
              "A script in " + nameOf(document, window) +
                  " wants to reach that site. It could send it what the document holds, and use your log-in there. "
                  "Your answer holds until the document is closed.",
              {{kNo, "&No"}, {kYes, "&Yes"}}};
  return showAlert(alert) == kYes;
}

bool allowsCrossDomain(PDDoc document, int32_t, HSCabinet question) {
  const std::optional<Address> address = question ? Address::of(utf8Of(question->text("URL"))) : std::nullopt;
  if (!address || !findDocument(document)) return false;
  const DocumentReference open(documentOf(document));
  auto& [answers, commentFiles] = documentOf(document).part<SiteAnswers>();
  if (const size_t files = commentFilesWithScripts(document).size(); std::exchange(commentFiles, files) != files)
    std::erase_if(answers, [](const auto& each) { return each.second; });  // the yes was not for these scripts
  if (answers.contains(address->site)) return answers[address->site];
  if (!question->valueOr("ShowUI", false) || QSHFT::refusesDialog()) return false;
  bool& answer = answers[address->site];  // no, for what the script's timers try meanwhile
  return answer = ask(document, address->site);
}

}  // namespace

void provideSiteAccess() {
  gQSHFT->provide<QSHFT::checkUrlAccess, &checkUrlAccess>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::allowsCrossDomain, &allowsCrossDomain>();
}

}  // namespace viewer

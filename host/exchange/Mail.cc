// Mail goes to the person's own program, through xdg-email. That script reads quotes, commas and backslashes in
// addresses and file names as its own syntax, so none may reach it.
#include <gdk/gdk.h>
#include <gio/gio.h>
#include <signal.h>
#include <sys/wait.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

#include "host/api/SendMail.h"
#include "host/core/Errors.h"
#include "host/core/IdleCalls.h"
#include "host/core/PercentEscapes.h"
#include "host/core/Texts.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/OwnedPath.h"
#include "host/core/files/SpecialFolders.h"
#include "host/exchange/ExchangeStart.h"
#include "host/net/requests/WaitWindow.h"
#include "host/script/ScriptDialogs.h"
#include "host/view/page/ShownDocuments.h"
#include "host/widgets/Alerts.h"
#include "host/widgets/Screen.h"

namespace viewer {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

struct Message {
  std::string to, cc, bcc, subject, body;
};

bool isControl(char byte) { return uint8_t(byte) < ' ' || byte == 0x7F; }
bool isSyntax(char byte) { return std::string_view("'\",\\").find(byte) != std::string_view::npos || isControl(byte); }

// --- The link ------------------------------------------------------------------------------------

// Splits a list of addresses at each "," and ";", but not inside a quoted name.
std::vector<std::string> entriesOf(const std::string& field) {
  std::vector<std::string> entries(1);
  bool isQuoted = false;
  for (const char byte : field) {
    if (byte == '"') isQuoted = !isQuoted;
    if (!isQuoted && (byte == ';' || byte == ','))
      entries.emplace_back();
    else
      entries.back() += byte;
  }
  return entries;
}

// Answers "ann@example.org" for "Ann Lee <ann@example.org>", and an empty text for blanks.
std::string bareAddress(std::string entry) {
  entry.erase(entry.find_last_not_of(' ') + 1).erase(0, entry.find_first_not_of(' '));
  if (const size_t opening = entry.rfind('<'); opening != entry.npos && entry.ends_with('>'))
    entry = entry.substr(opening + 1, entry.size() - opening - 2);
  if (entry.find(' ') != entry.npos || std::ranges::any_of(entry, &isSyntax))
    raise(kErrorBadParameter, ("\"" + entry + "\" cannot be used as an e-mail address.").c_str());
  return entry;
}

std::string addressesOf(const std::string& field) {
  std::string list;
  for (const std::string& entry : entriesOf(field))
    if (const std::string address = bareAddress(entry); !address.empty())
      list += (list.empty() ? "" : ",") + percentEscaped(address, "@");
  return list;
}

std::string withMailLineEnds(const std::string& text) {
  std::string lines;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text.compare(i, 2, "\r\n") == 0) ++i;
    text[i] == '\r' || text[i] == '\n' ? lines += "\r\n" : lines += text[i];
  }
  return lines;
}

std::string linkOf(Message message) {
  std::ranges::replace_if(message.subject, &isControl, ' ');
  const std::pair<const char*, std::string> fields[] = {{"cc=", addressesOf(message.cc)},
                                                        {"bcc=", addressesOf(message.bcc)},
                                                        {"subject=", percentEscaped(message.subject)},
                                                        {"body=", percentEscaped(withMailLineEnds(message.body))}};
  std::string query;
  for (const auto& [name, value] : fields)
    if (!value.empty()) query += (query.empty() ? "?" : "&") + (name + value);
  return "mailto:" + addressesOf(message.to) + query;
}

// --- The attachment ------------------------------------------------------------------------------

// The path of each folder with a copy begins with this.
std::string outbox() {
  const std::string own = userCacheFolder() + "/mail/";
  if (std::ranges::any_of(own, &isSyntax)) return "/var/tmp/marqel-mail-";
  makeFolder(own);
  return own;
}

void removeOldFolders(const std::string& outbox) {
  const auto weekAgo = fs::file_time_type::clock::now() - 7 * 24h;
  std::error_code ignored;
  for (const fs::directory_entry& folder : fs::directory_iterator(fs::path(outbox).parent_path(), ignored))
    if (folder.path().string().starts_with(outbox) && folder.last_write_time(ignored) < weekAgo)
      fs::remove_all(folder, ignored);
}

struct Attachment {
  std::string copy;      // the mail program reads it whenever it likes, long after the caller has deleted its own
  std::string original;  // empty for one that the caller deletes
};

Attachment keepCopy(HSFileSystem fileSystem, HSPath path) {
  const std::string bytes = readWholeFile(fileSystem, path), place = outbox();
  removeOldFolders(place);
  std::string folder = place + "XXXXXX", name = fileName(fileSystem, path);
  if (!g_mkdtemp(folder.data())) raise(kErrorFileOutput);
  std::ranges::replace_if(
      name, [](char byte) { return isSyntax(byte) || byte == '/'; }, '_');
  writeWholeFile(folder + "/" + name, bytes, false);
  const std::string original = platformPath(fileSystem, path);
  return {folder + "/" + name, original.starts_with(temporaryFolder()) ? "" : original};
}

// "Plan (2)" is the second file of "Plan", and the next one its third: a document that goes from one person to the next
// keeps its name.
std::pair<std::string, int> countedName(const std::string& stem) {
  const size_t open = stem.rfind(" (");
  int number = 0;
  if (open != stem.npos && stem.ends_with(')')) {
    const char* const last = stem.data() + stem.size() - 1;
    const auto [end, error] = std::from_chars(stem.data() + open + 2, last, number);
    if (error == std::errc() && end == last && number > 1 && number < 1000) return {stem.substr(0, open), number};
  }
  return {stem, 1};
}

// People who have to send it by hand look beside the document, not in a hidden folder. So there is another copy, if
// there is room for it.
std::string placeBesideDocument(const Attachment& attachment) {
  const HVDoc active = activeDocument();
  const fs::path documentFolder = active ? fs::path(shownOf(active).path()).parent_path() : fs::path();
  const fs::path name = fs::path(attachment.copy).filename();
  for (const fs::path& folder : {documentFolder, fs::path(g_get_home_dir())}) {
    std::error_code error;
    if (!folder.is_absolute() || !fs::is_directory(folder, error)) continue;
    fs::path place = folder / name;
    auto [stem, number] = countedName(name.stem().string());
    while (fs::exists(fs::symlink_status(place, error)))
      place = folder / (stem + " (" + std::to_string(++number) + ")" + name.extension().string());
    if (fs::copy_file(attachment.copy, place, error)) return place;
  }
  return attachment.copy;
}

void tellWhereItLies(const Attachment& attachment) {
  constexpr const char* kKey = "Viewer:MailAttachment";
  if (attachment.copy.empty() || HavrView::alertAnswer(kKey)) return;
  Alert alert{.icon = kAlertNote,
              .message = "The message has gone to your mail program.",
              .detail = "Should it lack the attachment, add this file yourself:\n" +
                        (attachment.original.empty() ? attachment.copy : attachment.original),
              .buttons = {{1, "&OK"}},
              .checkBoxLabel = kDoNotShowAgain};
  showAlert(alert);
  if (alert.checkBox) HavrView::storeAlertAnswer(kKey, 1);
}

// --- The program ---------------------------------------------------------------------------------

constexpr const char* kNoProgram = "No mail program could be started.";

std::string placeText(const std::string& file) { return "The file to be sent is " + file; }

std::string failureText(const std::string& file) { return kNoProgram + (file.empty() ? "" : " " + placeText(file)); }

// The one that the desktop names, if any.
std::unique_ptr<GAppInfo, void (*)(void*)> programFor(const char* scheme) {
  return {g_app_info_get_default_for_uri_scheme(scheme), &g_object_unref};
}

// Where there is not even a browser to write in, the script takes some seconds to find that out. A program that lasts
// longer is one for mail, and may do so until the window of the message is closed.
constexpr std::chrono::milliseconds kToFindOne = 10s;

struct Running {
  Attachment attachment;
  guint timer = 0;  // until the program counts as found
};

// Tells the person what has become of the message, as soon as that is sure.
void watch(GPid program, const Attachment& attachment, std::chrono::milliseconds patience) {
  auto* const running = new Running{attachment};
  running->timer = g_timeout_add(
      guint(patience.count()),
      [](void* data) -> gboolean {
        static_cast<Running*>(data)->timer = 0;
        shielded([copy = static_cast<Running*>(data)->attachment] { tellWhereItLies(copy); });
        return G_SOURCE_REMOVE;
      },
      running);
  g_child_watch_add_full(
      G_PRIORITY_DEFAULT, program,
      [](GPid, int status, void* data) {
        auto& [attachment, timer] = *static_cast<Running*>(data);
        if (!timer) return;
        g_source_remove(std::exchange(timer, 0));
        shielded([&] {
          if (status == 0) return tellWhereItLies(attachment);
          const bool needsPlace = !attachment.copy.empty() && attachment.original.empty();
          const std::string file = needsPlace ? placeBesideDocument(attachment) : attachment.original;
          showMessage({}, kAlertWrong, failureText(file).c_str());
        });
      },
      running, [](void* data) { delete static_cast<Running*>(data); });
}

enum class Start { Failed, Done, Unknown };

// Starts the mail program. The person is told later if it is not known yet whether there is one.
Start start(const std::string& link, const Attachment& attachment) {
  std::vector<const char*> command{"xdg-email", "--utf8"};
  if (!attachment.copy.empty()) command.insert(command.end(), {"--attach", attachment.copy.c_str()});
  command.insert(command.end(), {link.c_str(), nullptr});
  GPid program = 0;
  if (!g_spawn_async(nullptr, const_cast<char**>(command.data()), nullptr,
                     GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_DO_NOT_REAP_CHILD | G_SPAWN_STDERR_TO_DEV_NULL), nullptr,
                     nullptr, &program, nullptr))
    return Start::Failed;
  // The caller should learn of a failure.
  const bool findsOne = programFor("mailto") || programFor("http") || std::getenv("BROWSER");
  const auto patience = findsOne ? 500ms : kToFindOne;
  if (hasScreen()) gdk_flush();  // the menu or the dialog that led here goes
  const IdleHold hold;
  std::optional<WaitWindow> window;
  const auto began = std::chrono::steady_clock::now();
  for (auto waited = 0ns; waited < patience; waited = std::chrono::steady_clock::now() - began) {
    if (int status = 0; waitpid(program, &status, WNOHANG) == program) return status == 0 ? Start::Done : Start::Failed;
    if (!window && waited > 1s && hasScreen()) window.emplace("a mail program");
    if (window) {
      g_main_context_iteration(nullptr, TRUE);  // its bar moves all the time
    } else {
      std::this_thread::sleep_for(10ms);
    }
    if (window && window->isCancelled()) {
      kill(program, SIGTERM);
      g_child_watch_add(
          program, [](GPid, int, void*) {}, nullptr);
      raise(kErrorSaveCancelled);
    }
  }
  watch(program, attachment, kToFindOne - patience);
  return Start::Unknown;
}

// A file can also be sent in a web browser, or handed over.
void goOnWithoutProgram(const Attachment& attachment) {
  if (attachment.copy.empty() || !canAsk()) raise(kErrorGeneric, failureText(attachment.copy).c_str());
  const std::string file = attachment.original.empty() ? placeBesideDocument(attachment) : attachment.original;
  Alert alert{.icon = kAlertCaution,
              .message = kNoProgram,
              .detail = placeText(file) + "\n\nGo on if you will send it yourself.",
              .buttons = {{1, "&Go On"}, {2, "&Cancel"}}};
  if (showAlert(alert) == 1) return;
  std::error_code ignored;
  if (attachment.original.empty()) fs::remove(file, ignored);
  raise(kErrorSaveCancelled);
}

void clientName(char* buffer, int32_t size) {
  const auto client = programFor("mailto");
  g_strlcpy(buffer, client ? g_app_info_get_name(client.get()) : "", size_t(std::max(size, 0)));
}

// --- Who wants to know ---------------------------------------------------------------------------

struct Listener {
  SendMail::MailProcedure* procedure;
  void* clientData;
  bool comesBefore;
};
std::vector<Listener> gListeners;

// Lives for as long as a mail is being handed over.
struct Mailing {
  Mailing() {
    for (const Listener& listener : std::vector(gListeners))
      if (listener.comesBefore) shielded([&] { isAllowed &= listener.procedure(listener.clientData); });
  }
  ~Mailing() {
    for (const Listener& listener : std::vector(gListeners))
      if (!listener.comesBefore) shielded([&] { listener.procedure(listener.clientData); });
  }
  bool isAllowed = true;
};

void send(const Message& message, HSFileSystem fileSystem, HSPath path, bool isOfReview) {
  const DialogForScript forScript;  // the mail program shows it
  if (forScript.isRefused()) raise(kErrorSaveCancelled);
  const std::string link = linkOf(message);
  constexpr size_t kLongestArgument = (128 << 10) - 1;  // of any program
  if (link.size() > kLongestArgument) raise(kErrorBadParameter, "The message is too long for the mail program.");
  std::optional<Mailing> mailing;
  if (path && !isOfReview && !mailing.emplace().isAllowed) raise(kErrorSaveCancelled);
  const Attachment attachment = path ? keepCopy(fileSystem, path) : Attachment();
  const Start result = start(link, attachment);
  if (result == Start::Failed) goOnWithoutProgram(attachment);
  if (result == Start::Done) tellWhereItLies(attachment);
}

void sendMailWithFile(PDDoc, bool, HSText to, HSText cc, HSText bcc, HSText subject, HSText message,
                      HSFileSystem fileSystem, HSPath path) {
  send({utf8Of(to), utf8Of(cc), utf8Of(bcc), utf8Of(subject), utf8Of(message)}, fileSystem, path, false);
}

void sendMail(HSCabinet message) {
  if (!message) raise(kErrorBadParameter);
  HSFileSystem fileSystem = nullptr;
  const HSPath path = HSExtra::pathEntry(message, "attachment", &fileSystem);
  const OwnedPath attachment(path, fileSystem);
  const auto field = [&](const char* key) { return utf8Of(message->text(key)); };
  send({field("to"), field("cc"), field("bcc"), field("subject"), field("message")}, fileSystem, path,
       message->valueOr("ofReview", false));
}

}  // namespace

void provideMail() {
  using SendMail::MailProcedure;
  gSendMailHFT->provide<SendMail::onWillMail, [](MailProcedure* procedure, void* data) {
    gListeners.push_back({procedure, data, true});
  }>();
  gSendMailHFT->provide<SendMail::onDidMail, [](MailProcedure* procedure, void* data) {
    gListeners.push_back({procedure, data, false});
  }>();
  gSendMailHFT->provide<SendMail::removeMailProcedure, [](MailProcedure* procedure) {
    std::erase_if(gListeners, [&](const Listener& listener) { return listener.procedure == procedure; });
  }>();
  gSendMailHFT->provide<SendMail::clientName, &clientName>();
  gSendMailHFT->provide<SendMail::sendMail, &sendMail>();
  gSendMailHFT->provide<SendMail::sendMailWithFile, &sendMailWithFile>();
}

}  // namespace viewer

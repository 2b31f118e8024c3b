#include "host/net/requests/LogInAttempts.h"

#include <glib.h>

#include <algorithm>

#include "host/core/Errors.h"
#include "host/core/Heap.h"

namespace viewer {
namespace {

bool isWord(std::string_view text, std::string_view word) {
  return text.size() == word.size() && g_ascii_strncasecmp(text.data(), word.data(), word.size()) == 0;
}

// A bare word, or a text in quotes without them.
std::string takeWord(std::string_view& rest) {
  rest.remove_prefix(std::min(rest.find_first_not_of(" \t,="), rest.size()));
  std::string word;
  if (!rest.starts_with('"')) {
    word = rest.substr(0, rest.find_first_of(" \t,="));
    rest.remove_prefix(word.size());
    return word;
  }
  size_t at = 1;
  for (; at < rest.size() && rest[at] != '"'; ++at) word += rest[rest[at] == '\\' && at + 1 < rest.size() ? ++at : at];
  rest.remove_prefix(std::min(at + 1, rest.size()));
  return word;
}

}  // namespace

std::string realmIn(std::string_view rest, std::string_view method) {
  for (bool isOfMethod = false; !rest.empty();) {
    const std::string word = takeWord(rest);
    if (const size_t next = rest.find_first_not_of(" \t"); next == rest.npos || rest[next] != '=')
      isOfMethod = isWord(word, method);
    else if (std::string value = takeWord(rest); isOfMethod && isWord(word, "realm"))
      return value;
  }
  return "";
}

LogInAttempts::LogInAttempts(Client::Authentication& client, Address peer, void* clientData)
    : client_(client), peer_(std::move(peer)), clientData_(clientData) {}

void LogInAttempts::useKnown(unsigned long methods) {
  if (clientData_ || peer_.logIn || !client_.isOn) return;
  for (const auto& [key, known] : client_.known)
    if (key.first == peer_.site && known.method & methods && peer_.path.starts_with(known.folder) &&
        (!current_ || known.folder.size() > current_->folder.size()))
      current_ = known;
}

// An answer is remembered at once, for the requests that wait behind this one, and forgotten when it is refused.
bool LogInAttempts::findNext(const std::string& realm, unsigned long method) {
  if (current_) tried_.push_back(*current_);
  current_.reset();
  const auto isNew = [&](const LogIn& logIn) {
    return std::ranges::none_of(tried_, [&](const auto& old) { return old.logIn == logIn && old.method == method; });
  };
  if (peer_.logIn && isNew(*peer_.logIn)) return (current_ = {*peer_.logIn, method}).has_value();
  if (!client_.isOn) return false;

  const std::pair key(peer_.site, realm);
  std::optional<LogIn> next;
  if (!clientData_) {
    if (const auto known = client_.known.extract(key); known && isNew(known.mapped().logIn))
      next = known.mapped().logIn;
    else if (offered_ && isNew(*offered_))
      next = offered_;
  }
  if (!next) next = ask(realm);
  if (!next) return false;
  current_ = {*next, method, peer_.folder()};
  if (!clientData_) client_.known[key] = *current_;
  return true;
}

std::optional<LogIn> LogInAttempts::ask(const std::string& realm) {
  if (!client_.procedure) return std::nullopt;
  char *user = nullptr, *password = nullptr;
  const bool isSecure = peer_.site.starts_with("https:");
  shielded([&] {
    client_.procedure(peer_.server.c_str(), realm.c_str(), &user, &password, ++attempt_, 0, clientData_, isSecure);
  });
  const std::unique_ptr<char, void (*)(void*)> ownUser(user, &freeBlock), ownPassword(password, &freeBlock);
  wasDeclined_ = !user || !password;
  return wasDeclined_ ? std::nullopt : std::optional<LogIn>({user, password});
}

}  // namespace viewer

// The log-ins that the program may send: those that a viewer gave it, kept in memory only, else the stored ones.
//
// Some servers lock out who sends a wrong password a few times, and after a change of the password all resources of a
// review have the old one. So the first request tries it, and the others wait for the answer.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>

#include "synchronizer/shared/uri/ResourceUrl.h"

struct Challenge {
  std::string realm;
  unsigned long scheme;  // CURLAUTH_BASIC or CURLAUTH_DIGEST
};

struct Login {
  Challenge challenge;
  std::string userName, password;
  std::string authinfo;  // the two, enciphered

  bool isSameAs(const Login& other) const {
    return challenge.realm == other.challenge.realm && challenge.scheme == other.challenge.scheme &&
           userName == other.userName && password == other.password;
  }
};

class Logins {
 public:
  using Clock = std::chrono::steady_clock;

  // A viewer's answer; an empty one says that the store has it. False when there is no log-in to be had from it.
  // `asked`: the first answer to the questions of a check may well be what the server has refused a moment ago.
  bool give(const std::string& url, const std::string& realm, const std::string& authinfo, Clock::time_point asked);
  // Takes the log-in of an address with a password. When the server asks for it, it goes into the store: addresses are
  // kept in the clear.
  void takeFrom(const ResourceUrl& address) { ofAddresses_[address.site()] = address.login(); }
  void forget() { given_.clear(), challenges_.clear(); }

  std::optional<Login> answer(const std::string& url, const Challenge& challenge);
  // Answers the log-in that its folder was last asked for, so that not every request is refused first.
  std::optional<Login> expectedFor(const std::string& url) const;

  enum class Trial { kMaySend, kWait, kIsRefused };
  Trial tryOut(const std::string& url, const Login& login);  // who may send answers with `noteAnswer`
  void noteAnswer(const std::string& url, const Login& login, bool isRefused);

 private:
  struct Standing {
    Login login = {};
    Clock::time_point goodUntil = {}, triedUntil = {}, refusedUntil = {}, answered = {};
    int refusals = 0;  // since it was last accepted
  };
  Standing& standingOf(const std::string& url, const Login& login);

  void store(const std::string& login, const std::string& url, const std::string& realm);
  std::optional<Login> find(const std::string& url, const Challenge& challenge) const;

  std::map<std::string, std::string> given_;        // by the key of server and realm
  std::map<std::string, Challenge> challenges_;     // by folder
  std::map<std::string, std::string> ofAddresses_;  // by site
  std::map<std::string, Standing> standings_;       // by the key of server and realm
};

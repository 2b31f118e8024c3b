// The log-ins that the user asked to be remembered: the file "Credentials", shared by viewers and Synchronizer.
//
//   sec::Credential credential(url, realm);
//   if (sec::CredentialStore().lookupCredential(credential)) logIn(credential.userName, credential.password);
//
// A line of the file is a digest of server and realm, a blank, and the enciphered name and password.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/uri/URIReference.h"

namespace sec {

struct Credential {
  // Both throw IllegalURIReference for a URI without authority. The realm of an "smb" URI is its share.
  Credential(const std::string& url, std::string realm);  // as people and servers write it
  Credential(const URIReference& uri, std::string realm);

  // This is the URI's authority, behind "https://" for that scheme: what was given for it must never go out in the
  // clear.
  std::string server;
  std::string realm;
  std::string userName;
  std::string password;
};

// A store is made for one operation: it knows the file as it was then.
class CredentialStore {
 public:
  CredentialStore() { loadStore(); }  // a file that is missing or cannot be read is an empty store

  // Fills in name and password. Throws PRException for an entry that does not decipher.
  bool lookupCredential(Credential& credential) const;
  // Both keep what others wrote meanwhile, and throw PRException when the file cannot be read or written.
  void addCredential(const Credential& credential);
  void removeCredential(const Credential& credential);

  static std::string createCredKey(const Credential& credential);
  // These write name and password as one text that only this user's programs can read, and read it. Both throw
  // PRException.
  static std::string createCredValue(const Credential& credential);
  static void extractCredValue(Credential& credential, const std::string& value);

 private:
  bool loadStore();  // false when there is one that cannot be read
  void updateStore(const std::function<void()>& change);

  std::map<std::string, std::string> entries_;
};

}  // namespace sec

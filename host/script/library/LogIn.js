// The question for a name and a password that web services and the Synchronizer's client ask.
// After an answer that the server has refused it says so, and proposes that user name again.
// Answers {response: whether it was confirmed, Username, Password, SaveCredential}.
function MQAuthenticateResource(canStore, storeByDefault, server, realm, userName, wasRefused) {
  return viewer.askLogIn(!!canStore, !!storeByDefault, String(server), String(realm), String(userName || ""), !!wasRefused);
}

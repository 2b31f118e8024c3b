// The question for a name and a password that web services and the Synchronizer's client ask.
// Answers {response: whether it was confirmed, Username, Password, SaveCredential}.
function MQAuthenticateResource(canStore, storeByDefault, server, realm) {
  return viewer.askLogIn(!!canStore, !!storeByDefault, String(server), String(realm));
}

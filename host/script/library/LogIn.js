// The question for a name and a password that web services and the Synchronizer's client ask.
// After an answer that the server has refused it says so, and proposes that user name again.
// Answers {response: whether it was confirmed, Username, Password, SaveCredential}.
// With patience it does not ask while somebody types, nor who types on as the window opens, and answers {response: false,
// isLater: true}: 1 waits for the end of a word, 2 also for who has stopped to think.
function MQAuthenticateResource(canStore, storeByDefault, server, realm, userName, wasRefused, purpose, patience) {
  if (patience && viewer.isTyping(patience > 1)) return {response: false, isLater: true};
  return viewer.askLogIn(!!canStore, !!storeByDefault, String(server), String(realm), String(userName || ""), !!wasRefused,
                         String(purpose || ""), patience);
}

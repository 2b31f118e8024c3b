// A review by mail: each reviewer gets a copy and mails it back. The permanent identifier tells to which document it belongs.

function invite(doc) {
  var name = viewer.nameOf(doc), isKnown = Collab.isEmailReview(doc);
  return shared.askAndSend(doc, {
    title: isKnown ? "Invite More Reviewers" : "Start a Review by Mail",
    inst1: "Each reviewer gets a copy of " + name + " and mails it back with their comments.",
    inst2: "When you open an answer, its comments are merged into your document.",
    msgLabel: "Message to Reviewers:",
    subj: "Please review " + name,
    msg: "Please review the attached document, " + name + ".\n\n" +
         "1. Open the attachment.\n" +
         "2. Make your comments with the Comment & Markup tools.\n" +
         "3. Click Send Comments to mail them back to me.\n\n" + viewer.name + "\n"
  }, function (mail, onFailure) {
    if (!viewer.save(doc, {identified: true})) return false;
    var sent = new Date();
    function register() {
      return Collab.registerReview({doc: doc, initiator: {}, invitees: mail.to, cc: mail.cc, bcc: mail.bcc, sentDate: sent});
    }
    // A new record can be taken back, addresses that were added to an old one cannot.
    if (!isKnown && !register()) return false;
    if (!isKnown) onFailure(function () { Collab.unregisterReview(doc); });
    shared.mailCopy(doc, mail, shared.onlyScript(shared.joining.emailReview, shared.callText("registerReview", {
      initiator: doc.Collab.initiatorEmail || viewer.email, invitees: mail.to, cc: mail.cc, sentDate: sent, selfDestruct: true
    })));
    if (isKnown) register();
    return true;
  });
}

function MQSendForReview() {
  var doc = shared.documentToSend(["isEmailReview"]);
  return !!doc && invite(doc);
}

// 1: sent. 0: cancelled. Other kinds of review are left to the plug-in.
function MQDefaultInvite(doc) {
  if (!Collab.isEmailReview(doc)) return undefined;
  return viewer.hasWindow && shared.hasIdentity() && invite(doc) ? 1 : 0;
}

// An approval has buttons of its own: from this one it would go back approved, without the stamp that they ask for.
function MQSendCommentsToAuthorEnabled(doc) { return Collab.isEmailReview(doc) && shared.wasReceived(doc); }

// The comments of a document that is larger than the preferences allow go alone, without the document.
function MQSendCommentsToAuthor(doc) {
  if (!viewer.hasWindow || !Collab.isEmailReview(doc) || !shared.wasReceived(doc)) return false;
  var name = viewer.nameOf(doc), isLarge = viewer.sizeOf(doc) > Collab.maxPDFCommentsSize * 1024 * 1024;
  return shared.withFile(name.replace(/\.pdf$/i, "") + ".fdf", function (comments) {
    var goAlone = isLarge && viewer.saveComments(doc, comments);
    return shared.askAndSend(doc, {
      title: "Send Comments",
      inst1: (goAlone ? "Your comments on " + name + " go" : "A copy of " + name + " with your comments goes") +
             " back to the person who asked for them.",
      attach: goAlone ? comments.replace(/.*\//, "") : name,
      msgLabel: "Message to the Initiator:",
      to: doc.Collab.initiatorEmail,
      subj: "Comments on " + name,
      msg: "Here are my comments on " + name + ". Open the attachment to merge them into your document.\n\n" + viewer.name + "\n"
    }, function (mail) {
      // A copy has no script: that would keep the initiator's viewer from merging it.
      goAlone ? viewer.mail(mail, comments) : shared.mailCopy(doc, mail, shared.onlyScript());
      Collab.setReviewRespondedDate(doc, new Date());
      return true;
    });
  });
}

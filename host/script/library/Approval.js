// An approval: the document goes from one approver to the next, gathers their verdicts, and returns to the initiator.

var MODEL = "ApprovalStatus", ROOT = "CollabStatusRoot";

shared.whenStarted(function () {
  Collab.addStateModel({cName: MODEL, cUIName: "Approval", oStates: {Approve: "Approved", Reject: "Rejected"}, bHidden: true});
});

// All copies of one round bear the date on which it began.
function joiningScript(initiator, cc, sent) {
  return shared.onlyScript(shared.joining.approval, shared.callText("registerApproval", {
    initiator: initiator, cc: cc, sentDate: sent, selfDestruct: true
  }));
}

function request(name) {
  return "Please look at the attached document, " + name + ", and approve or reject it.\n\n" +
         "1. Open the attachment.\n" +
         "2. To approve it, put a stamp on it. Then click Approve to pass it on to the next approver, or Final Approval " +
         "if you are the last.\n" +
         "3. Otherwise click Reject.\n\n" + viewer.name + "\n";
}

function MQStartApproval() {
  var doc = shared.documentToSend(["isApprovalWorkflow"]);
  if (!doc) return false;
  var name = viewer.nameOf(doc), isKnown = Collab.isApprovalWorkflow(doc);
  return shared.askAndSend(doc, {
    title: "Ask for Approval",
    inst1: "Send " + name + " to the first approver. Each approver passes it on to the next.",
    inst2: "It comes back to you, and to those under Cc, when the last has approved it or one has rejected it.",
    msgLabel: "Message to the Approver:",
    subj: "Please approve " + name,
    msg: request(name)
  }, function (mail, onFailure) {
    if (!viewer.save(doc, {identified: true})) return false;
    var sent = new Date();
    function register() {
      return Collab.registerApproval({doc: doc, initiator: viewer.email, bInitiating: true, invitees: mail.to, cc: mail.cc,
                                      sentDate: sent, selfDestruct: false});
    }
    if (!isKnown && !register()) return false;
    if (!isKnown) onFailure(function () { Collab.unregisterApproval(doc); });
    shared.mailCopy(doc, mail, joiningScript(viewer.email, mail.cc, sent));
    if (isKnown && Collab.unregisterApproval(doc)) register();  // a new round
    return true;
  });
}

// --- Verdicts ---------------------------------------------------------------------------------------

function notesOf(doc) { return doc.getAnnots({nPage: 0}) || []; }

// Each approver has one hidden note, also when the document comes to them twice. Its state is the verdict.
function giveVerdict(doc, verdict, onFailure) {
  var me = doc.Collab.user, before = notesOf(doc), known = {};
  before.forEach(function (note) { known[note.name] = true; });
  onFailure(function () {
    notesOf(doc).reverse().forEach(function (note) { if (!known[note.name] && note.stateModel === MODEL) note.destroy(); });
  });
  var own = before.filter(function (note) { return note.stateModel === MODEL && note.state === ROOT && note.author === me; })[0];
  (own || doc.addAnnot({type: "Text", page: 0, point: [0, 0], hidden: true, author: me, stateModel: MODEL, state: ROOT}))
      .transitionToState(MODEL, verdict);
}

function isAsked(doc) { return viewer.hasWindow && Collab.isApprovalWorkflow(doc) && shared.wasReceived(doc); }

function MQContinueApproval() {
  var doc = this;
  if (!isAsked(doc)) return false;
  var name = viewer.nameOf(doc);
  return shared.askAndSend(doc, {
    title: "Approve and Pass On",
    inst1: "You approve " + name + ", and send it to the next approver.",
    msgLabel: "Message to the Next Approver:",
    subj: "Please approve " + name,
    msg: request(name)
  }, function (mail, onFailure) {
    giveVerdict(doc, "Approve", onFailure);
    shared.mailCopy(doc, mail, joiningScript(doc.Collab.initiatorEmail, Collab.getCCaddr(doc) || "",
                                             Collab.getReviewInfo(doc.Collab.docID).oSent));
    Collab.unregisterApproval(doc);
    return true;
  });
}

// The copy has no script: that would remove the initiator's record.
function sendBack(doc, verdict) {
  if (!isAsked(doc)) return false;
  var name = viewer.nameOf(doc), isApproved = verdict === "Approve";
  return shared.askAndSend(doc, {
    title: isApproved ? "Final Approval" : "Reject",
    inst1: "You " + (isApproved ? "approve " : "reject ") + name + ". It goes back to the person who asked for the approval.",
    msgLabel: "Message to the Initiator:",
    to: doc.Collab.initiatorEmail,
    cc: Collab.getCCaddr(doc) || "",
    subj: (isApproved ? "Approved: " : "Rejected: ") + name,
    msg: "I have " + (isApproved ? "approved" : "rejected") + " the attached document, " + name + ".\n\n" + viewer.name + "\n"
  }, function (mail, onFailure) {
    giveVerdict(doc, verdict, onFailure);
    shared.mailCopy(doc, mail, shared.onlyScript());
    return true;
  });
}

function MQEndApproval() { return sendBack(this, "Approve"); }
function MQSendApprovalToAuthor(doc) { return sendBack(doc, "Approve"); }
function MQRejectApproval() { return sendBack(this, "Reject"); }

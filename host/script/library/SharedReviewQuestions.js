// The plug-in's questions and messages while a person takes part in a shared review. Without a window there are none.

var LONGEST_SOURCE = 600;  // an alert shows no more

function placeText(source) {
  var server = shared.serverOf(source);
  return server ? "on the server " + shared.visible(server) : "in a shared folder";
}

// The source is a stranger's word. After one "No" the document's script can ask no more until it is opened again; the
// person can, who wishes to join now.
function CBSharedReviewSecurityDialog(id, source, doc, isWished) {
  if (!viewer.hasWindow || (doc.hasRefusedSharedReview && !isWished)) return false;
  if (shared.startedHere[id] === source) return true;
  doc.hasRefusedSharedReview = true;
  var shown = shared.visible(String(source));
  if (shown.length > LONGEST_SOURCE || !/^(https?|file|smb):\/\//i.test(shown))
    return shared.tell(doc, "This document cannot join its shared review.", "It names no place where comments could be kept.");
  var answer = viewer.alert({
    doc: doc, icon: "question",
    message: "Join the shared review of this document " + placeText(source) + "?",
    detail: "Your name, your e-mail address and the comments that you publish go to this place, and the comments of the " +
            "others come from there:\n\n" + shared.readable(source) + "\n\nJoin only if you trust the person who sent you the document."
  }, "&Not Now", "&Join");
  doc.hasRefusedSharedReview = answer !== 2 || !shared.hasIdentity();
  return !doc.hasRefusedSharedReview;
}

// --- The state of the review ------------------------------------------------------------------------

function connectionText(info) {
  var status = info.nConnectionStatus;
  if (!status || (status === 200 && !info.bHasEverConnected)) return "Connecting...";
  return shared.isReached(status) && info.bHasEverConnected ? "Connected" : "Not connected. " + shared.problemText(status);
}

// Whoever joins is in the list before the first comments tell of them. An invitation may have gone to another of their
// addresses: so nobody can say who has not joined, only which address has not answered.
function reviewerTable(info) {
  var reviewers = info.oReviewers || {}, addresses = Object.keys(reviewers);
  function isMe(address) { return address.toLowerCase() === viewer.email.toLowerCase(); }
  if (!addresses.some(isMe)) addresses.push(viewer.email);
  return {
    aColumns: [{Name: "who", UI: "Reviewer", width: 0.52}, {Name: "role", UI: "Role", width: 0.18},
               {Name: "said", UI: "Comments", width: 0.3}],
    aRows: addresses.map(function (address) {
      var one = reviewers[address] || {cStatus: "Uninvited"}, name = one.cName || (isMe(address) && viewer.name);
      var hasJoined = one.bHasParticipated || isMe(address) || one.cStatus === "Initiator";
      return {who: name ? name + " (" + address + ")" : address, role: shared.roles[one.cStatus] || "",
              said: hasJoined ? String(one.nComments || 0) : "no answer yet"};
    })
  };
}

function describeStatusDialog(doc) {
  function line(caption, id) { return shared.row(caption, [{type: "static_text", item_id: id, width: 360, truncate: true}]); }
  return {name: "Shared Review", first_tab: "ok", elements: [
    {type: "static_text", name: shared.plain("You have joined the review of " + viewer.nameOf(doc)), font: "heading",
     width: 480, truncate: true},
    {type: "gap", height: 2},
    line("Deadline:", "dead"), line("Place:", "plac"), line("Connection:", "conn"),
    {type: "multi_column_list", item_id: "list", width: 480, height: 130, alignment: "align_fill"},
    shared.paragraph("help", "Your comments are private until you click Publish Comments. " +
                             "Check for New Comments fetches those of the others.", 2),
    {type: "ok"}]};
}

// True makes the plug-in tell the others of the newcomer, as soon as they can be reached.
function CBSharedReviewStatusDialog(id, doc, driver, first) {
  var info = first && viewer.hasWindow && Collab.getReviewInfo(id);
  if (!info) return false;
  var isStale = false;
  function show(dialog) {
    isStale = false;
    if (!info.cReviewID) return;  // the review was removed meanwhile
    dialog.load({dead: info.oDeadline ? shared.dayText(info.oDeadline) : "None", conn: connectionText(info),
                 plac: shared.plain(shared.readable(shared.withoutLogIn(info.cReviewURL)).replace(id + "/", "")),
                 list: reviewerTable(info)});
  }
  info.setHandler({oHandler: {didUpdateReview: function () { isStale = true; }}});
  try {
    shared.dialog({description: describeStatusDialog(doc), initialize: show, idle: function (dialog) { if (isStale) show(dialog); }});
    return !!info.cReviewID;
  } finally {
    info.setHandler({oHandler: {}});  // the handler and the object would hold each other
  }
}

// --- Closing, and a server that is away -------------------------------------------------------------

// When it is forced, the document closes whatever the answer.
function CBSharedReviewCloseDialog(doc, changed, forced) {
  var PUBLISH = 3, LATER = 2, NEVER = 1, CANCEL = -1;
  if (!viewer.hasWindow) return NEVER;
  var alert = {doc: doc, icon: "caution", message: "Publish your comments on \"" + viewer.nameOf(doc) + "\" before closing?",
               detail: "The other reviewers cannot see your latest changes yet."};
  if (forced) return viewer.alert(alert, "&Publish", "&Don't Publish") === 1 ? PUBLISH : NEVER;
  alert.detail += " Publish Later keeps them in your file." + (changed ? " If you don't publish, what is not saved is lost." : "");
  return [CANCEL, PUBLISH, LATER, CANCEL, NEVER][viewer.alert(alert, "&Publish", "Publish &Later", "&Cancel", "&Don't Publish")];
}

// The plug-in asks this some time after the document was opened. If the person has begun to write, the question waits.
function CBSharedReviewIfOfflineDialog(source, status) {
  var OFFLINE = 1, LOG_IN = -1, KEEP_TRYING = 0, ASK_LATER = 2;
  if (!viewer.hasWindow) return KEEP_TRYING;
  if (viewer.isTyping(true)) return ASK_LATER;
  var isUntrusted = shared.isUntrusted(status), question = {
    doc: this, icon: "caution", message: "The comments of this review cannot be reached.",
    detail: (isUntrusted ? shared.problemText(status) + "\n\n" : "") +
            "You can work offline: your comments stay in your file, and you publish them when the place is back."
  };
  var hasLogIn = !isUntrusted && !/^file:/i.test(source), answers = [KEEP_TRYING, KEEP_TRYING, OFFLINE, LOG_IN];
  return answers[hasLogIn ? viewer.alert(question, "&Keep Trying", "Work &Offline", "&Log In Again")
                          : viewer.alert(question, "&Keep Trying", "Work &Offline")];
}

// The parts that all kinds of review share, and the items of the Comments menu that start them.

// The scripts by which a copy joins its review. A copy carries at most one.
shared.joining = {
  sharedReview: "com.tovra.havrela.SharedReview.Register",
  emailReview: "com.tovra.havrela.EmailReview.Register",
  approval: "com.tovra.havrela.Approval.Register"
};

// The person has cancelled a log-in, a wait or a save.
var CANCELLED = [0x400A0020, 0x400A000B];

// --- Failures ---------------------------------------------------------------------------------------

shared.tell = function (doc, message, detail) {
  viewer.alert({doc: doc, icon: "caution", message: message, detail: detail});
  return false;
};

// Runs work(onFailure), and tells the person when it throws. If it does, or answers false, all that it has handed to
// onFailure runs, the last first.
shared.attempt = function (doc, whatFailed, work) {
  var steps = [], isDone = false, failure;
  try {
    isDone = work(function (takeBack) { steps.unshift(takeBack); });
  } catch (error) {
    failure = error;
  }
  if (!isDone)
    steps.forEach(function (takeBack) {
      try { takeBack(); } catch (error) { console.println(error); }
    });
  if (failure && CANCELLED.indexOf(failure.errorCode) < 0)
    viewer.alert({doc: doc, icon: "error", message: whatFailed, detail: reasonOf(failure)});
  return isDone;
};

function reasonOf(error) {
  return error.errorCode === 11 ? "The document does not permit comments, or reviews are switched off." : error.message;
}

// --- Dialogs ----------------------------------------------------------------------------------------

// Shows a dialog whose call-backs have rights.
shared.dialog = function (definition) {
  Object.keys(definition).forEach(function (key) {
    if (typeof definition[key] === "function") definition[key] = shared.withRights(definition[key]);
  });
  return viewer.execDialog(definition);
};

shared.paragraph = function (id, text, lines) {
  return {type: "static_text", item_id: id, name: text, width: 480, dheight: 8 * (lines || 1), wrap_name: true};
};

// A caption, and what stands at its right.
shared.row = function (caption, elements) {
  return {type: "view", align_children: "align_row", alignment: "align_fill",
          elements: [{type: "static_text", name: caption, width: 110}].concat(elements)};
};

// Answers a text fit for the name of a button or a static text, where "&" marks the access key.
shared.plain = function (text) { return String(text).replace(/&/g, "&&"); };

shared.dayText = function (date) {
  var months = "January February March April May June July August September October November December".split(" ");
  return date.getDate() + " " + months[date.getMonth()] + " " + date.getFullYear();
};

// --- Addresses --------------------------------------------------------------------------------------

shared.isWebAddress = function (text) { return /^https?:\/\/[^\/?#\s]+/i.test(text); };
shared.withoutLogIn = function (address) { return address.replace(/^([a-z]+:\/\/)[^\/]*@/i, "$1"); };
shared.asFolder = function (place) { return place.replace(/\/*$/, "/"); };
// An "@" behind a "?" or "#" ends no log-in: what follows it only looks like the server.
shared.serverOf = function (address) { return (/^[a-z]+:\/\/(?:[^\/?#]*@)?([^\/?#]*)/i.exec(address) || [])[1]; };

// --- Servers and reviewers ----------------------------------------------------------------------------

var NO_ANSWER = "The server cannot be reached.";
var UNTRUSTED = "The server's certificate is not trusted: it may not be the server that it claims to be.";

// What a failure means for whoever wants to reach the comments of a review. The numbers are those of HTTP, those that feeds
// have besides (1501), and those of failed requests (-11).
var PROBLEMS = {
  401: "The server has not accepted your log-in.", 403: "You have no access to this folder.",
  404: "There is no such folder.", 409: "There is no such folder.", 410: "There is no such folder.",
  405: "The server offers no WebDAV at this address.", 501: "The server offers no WebDAV at this address.",
  413: "The server has no room left.", 507: "The server has no room left.", 1501: UNTRUSTED, "-11": UNTRUSTED
};

shared.isReached = function (status) { return status >= 200 && status < 400; };
shared.isUntrusted = function (status) { return PROBLEMS[status] === UNTRUSTED; };

shared.problemText = function (status) {
  return PROBLEMS[status] ||
      (status >= 300 && status < 400 ? "The server says that this address has moved."
       : status >= 400 && status < 600 ? "The server has refused (status " + status + ")." : NO_ANSWER);
};

// How people read a reviewer's role. The keys are the states of reviewers in the records of reviews.
shared.roles = {Initiator: "Initiator", Required: "Invited", Optional: "Optional", Uninvited: "Joined"};

// --- What a stranger wrote ------------------------------------------------------------------------------

// The address with nothing in it that could hide or turn its parts.
shared.visible = function (address) {
  return address.replace(/[^!-~]/g, function (unit) {
    return unit === " " ? "%20" : "\\u" + ("000" + unit.charCodeAt(0).toString(16)).slice(-4);
  });
};

// Answers the same as a person reads it: "/our plans/" for "file:///our%20plans/". Signs that could hide or turn its
// parts stay encoded.
shared.readable = function (address) {
  var parts = /^(?:file:\/\/(?=\/)|([a-z]+:\/\/[^\/?#]*)?)([^]*)$/i.exec(String(address || "")), text = parts[2];
  try {
    text = decodeURI(text);
  } catch (error) {
    return shared.visible(parts[0]);
  }
  var unclear = new RegExp("[\\u0000-\\u001f\\u007f-\\u00a0\\u00ad\\u0300-\\u036f\\u0590-\\u08ff\\u115f\\u1160\\u17b4\\u17b5" +
                           "\\u180b-\\u180e\\u2000-\\u200f\\u2028-\\u202f\\u205f-\\u206f\\u20d0-\\u20ff\\u2800\\u3000\\u3164" +
                           "\\ufb1d-\\ufdff\\ufe00-\\ufe0f\\ufe20-\\ufe2f\\ufe70-\\ufeff\\uffa0\\ufff0-\\uffff]| (?= )", "g");
  return shared.visible(parts[1] || "") + text.replace(unclear, encodeURIComponent);
};

// --- Before a review starts -------------------------------------------------------------------------

shared.hasIdentity = function () {
  while (!viewer.name || !viewer.email) {
    if (!Collab.getIdentity({cInstructionalText: "The others in the review will know you by your name and e-mail address."}))
      return false;
    if (!viewer.name || !viewer.email) shared.tell(null, "A review needs both your name and your e-mail address.");
  }
  return true;
};

var KINDS = {isSharedReview: "a shared review", isOnlineReview: "a review at a web address",
             isEmailReview: "a review by mail", isApprovalWorkflow: "an approval"};

// Only those who were invited know an initiator.
shared.wasReceived = function (doc) { return !!doc.Collab.initiatorEmail; };

// A document that does not permit comments cannot be reviewed: the person is told so, and the answer is false.
shared.mayComment = function (doc) {
  return viewer.mayComment(doc) ||
      shared.tell(doc, viewer.nameOf(doc) + " does not permit comments, so it cannot be reviewed.",
                  "Ask its author for a copy that permits them.");
};

// The active document, once it has a file, and the person a name and an address. It may be in reviews of the kinds that
// are named, if they were started here. Null when the review cannot start.
shared.documentToSend = function (kinds) {
  var doc = viewer.hasWindow && viewer.activeDocument();
  if (!doc || !shared.mayComment(doc)) return null;
  var other = Object.keys(KINDS).filter(function (kind) {
    return Collab[kind](doc) && (kinds.indexOf(kind) < 0 || shared.wasReceived(doc));
  })[0];
  if (other) shared.tell(doc, "This document is part of " + KINDS[other] + " already.", "A document can be in one review at a time.");
  if (other || !shared.hasIdentity()) return null;
  return viewer.hasFile(doc) || viewer.save(doc) ? doc : null;
};

// --- Copies -----------------------------------------------------------------------------------------

// Text for a script: a call with the document and these values, all as literals.
shared.callText = function (member, values) {
  var entries = Object.keys(values).filter(function (key) { return values[key] !== undefined; }).map(function (key) {
    var value = values[key];
    return key + ": " + (value instanceof Date ? "new Date(" + value.getTime() + ")" : JSON.stringify(value));
  });
  return "Collab." + member + "({" + ["doc: this"].concat(entries).join(", ") + "});";
};

// Answers the scripts for viewer.saveCopy: none that joins a review, but the one that is given.
shared.onlyScript = function (name, text) {
  var scripts = {};
  Object.keys(shared.joining).forEach(function (kind) { scripts[shared.joining[kind]] = null; });
  if (name) scripts[name] = text;
  return scripts;
};

// Answers use(path), for a file of that name, which is gone afterwards.
shared.withFile = function (name, use) {
  var folder = viewer.temporaryPath(), path = folder + "/" + name;
  viewer.makeFolder(folder);
  try {
    return use(path);
  } finally {
    viewer.remove(path);
    viewer.remove(folder);
  }
};

shared.mailCopy = function (doc, mail, scripts) {
  shared.withFile(viewer.nameOf(doc), function (path) {
    viewer.saveCopy(doc, path, {scripts: scripts});
    viewer.mail(mail, path);
  });
};

// Shows the dialog of Collab.collectEmailInfo, and attempts send(mail, onFailure). After a failure the dialog comes back
// as it was left. False for Cancel.
shared.askAndSend = function (doc, fields, send) {
  fields.doc = doc;
  fields.deadDateDisabled = true;
  fields.attach = fields.attach || viewer.nameOf(doc);
  for (var mail; (mail = Collab.collectEmailInfo(fields));) {
    if (shared.attempt(doc, "The message could not be sent.", send.bind(null, mail))) return true;
    ["to", "cc", "bcc", "subj", "msg"].forEach(function (key) { fields[key] = mail[key]; });
  }
  return false;
};

// --- The menu ---------------------------------------------------------------------------------------

// An item that starts a review. That of shared reviews needs the Synchronizer, which the preferences may have switched
// off.
function item(name, title, start) {
  return {cName: name, cDisplayName: title, onExecute: shared.withRights(function () { start(); }),
          onEnabled: shared.withRights(function () {
            return !!viewer.activeDocument() && (start !== MQSendForSharedReview || Collab.hasSynchonizer);
          })};
}

shared.whenPrepared(function () {
  var items = [item("Viewer:StartSharedReview", "Start a &Shared Review...", MQSendForSharedReview),
               item("Viewer:StartEmailReview", "Start a &Review by Mail...", MQSendForReview),
               item("Viewer:AskForApproval", "&Ask for Approval...", MQStartApproval)];
  RSS.addUI("urn://viewer/Reviews/Start", {getInitiateMenu: function () { return items; }});
});

function MLSearchForServices() { viewer.runURL("havrela:Inbox?show=1"); }

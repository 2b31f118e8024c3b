// Starting a shared review: a folder for its comments, a copy of the document that joins it, and the invitation.

// The sources of the reviews that were started here, by their IDs: to join these needs no question.
shared.startedHere = Object.create(null);

// --- The place of the comments ----------------------------------------------------------------------

// A folder of this machine, or one that it has mounted.
function Folder(path) {
  this.path = shared.asFolder(path);
  this.name = this.path.replace(/(.)\/$/, "$1");
  this.url = "file://" + this.path.split("/").map(encodeURIComponent).join("/");
}

// Calls done(reason); without a reason when the folder of the review is there.
Folder.prototype.make = function (id, done) {
  if (!viewer.exists(this.path)) return done("There is no such folder.");
  try {
    viewer.makeFolder(this.path + id);
    viewer.makeFolder(this.path + id + "/attachments");
  } catch (error) {
    this.remove(id);
    return done("No folder can be made there: " + error.message);
  }
  done();
};

Folder.prototype.remove = function (id) {
  viewer.remove(this.path + id + "/attachments");
  viewer.remove(this.path + id);
};

// A folder on a WebDAV server.
function Server(address) {
  this.name = shared.asFolder(shared.withoutLogIn(address));
  this.url = Collab.uriEncode(this.name);
}

function makeCollection(url, done) {
  Net.HTTP.request({cVerb: "MKCOL", cURL: url, oHandler: {response: shared.withRights(function (reply, name, error) {
    done(error.type ? shared.problemText(Number(error.error)) : undefined);
  })}});
}

// A server under maintenance, or a gateway that wants a log-in, may answer everything with a page. Only WebDAV lists it.
function checkCollection(url, done) {
  Net.HTTP.request({cVerb: "PROPFIND", cURL: url, aHeaders: [{name: "Depth", value: "0"}], oHandler: {
    response: shared.withRights(function (reply, name, error) {
      var isListed = !error.type && /multistatus/.test(Net.stringFromStream(reply));
      done(isListed ? undefined : "The server has answered with something else than a folder. Try again later.");
    })}});
}

Server.prototype.make = function (id, done) {
  var self = this;
  makeCollection(this.url + id + "/", function (reason) {
    if (reason) return done(reason);
    function finish(reason) {
      if (reason) self.remove(id);
      done(reason);
    }
    makeCollection(self.url + id + "/attachments/", function (reason) {
      if (reason) return finish(reason);
      checkCollection(self.url + id + "/attachments/", finish);
    });
  });
};

Server.prototype.remove = function (id) { Net.HTTP.request({cVerb: "DELETE", cURL: this.url + id + "/"}); };

// Answers the place that the person wrote; null when it is none.
function placeOf(text) {
  var known = Collab.reviewServers.filter(function (server) { return server.UI === text; })[0];
  if (known) text = known.URL;
  if (shared.isWebAddress(text)) return /[?#]/.test(text) ? null : new Server(text);
  try {
    text = /^file:\/\/\//i.test(text) ? decodeURIComponent(text.slice(7)) : text;
  } catch (error) {
    return null;
  }
  return text.charAt(0) === "/" ? new Folder(text) : null;
}

// --- The first dialog -------------------------------------------------------------------------------

// A moment that clocks show on that day from Hawaii to New Zealand. Null when there is no such day.
function deadlineOf(text) {
  var parts = /^(\d{4})-(\d\d?)-(\d\d?)$/.exec(text);
  var date = parts && new Date(Date.UTC(+parts[1], parts[2] - 1, +parts[3], 10, 10));
  return date && date.getUTCMonth() === parts[2] - 1 && date.getUTCDate() === +parts[3] && parts[1] < 2199 ? date : null;
}

function isDayOver(date) { return !!date && new Date(date).setHours(24, 0, 0, 0) <= Date.now(); }

function dayInTwoWeeks() { return new Date(Date.now() + 14 * 24 * 3600 * 1000).toISOString().slice(0, 10); }

function proposedName(doc, folder) {
  var stem = viewer.nameOf(doc).replace(/\.pdf$/i, "") + "_Review", name = stem + ".pdf";
  for (var number = 2; folder && viewer.exists(folder + name); ++number) name = stem + number + ".pdf";
  return name;
}

// {place, deadline, copy} of the fields, or {field, mistake}.
function readPlan(fields, folder) {
  var day = fields.dead.trim(), name = fields.copy.trim().replace(/(\.pdf)?$/i, function (end) { return end || ".pdf"; });
  var plan = {place: placeOf(fields.plac.trim()), deadline: day ? deadlineOf(day) : undefined,
              copy: name.charAt(0) === "/" ? name : folder + name};
  function mistake(field, text) { return {field: field, mistake: text}; }
  if (!plan.place) return mistake("plac", "Name the place by an address that begins with https://, or by the whole path of a folder.");
  if (plan.deadline === null) return mistake("dead", "Write the deadline as year, month and day: " + dayInTwoWeeks() + ".");
  if (isDayOver(plan.deadline)) return mistake("dead", "That day is over.");
  if (/(^|\/)\.pdf$/i.test(name)) return mistake("copy", "Give the review copy a name.");
  if (plan.copy.charAt(0) !== "/" || !viewer.exists(plan.copy.replace(/[^\/]*$/, "")))
    return mistake("copy", "Choose a folder for the review copy.");
  if (viewer.exists(plan.copy)) return mistake("copy", "There is a file of that name already. Choose another one.");
  return plan;
}

function describePlanDialog(name) {
  function hint(text) { return shared.row("", [{type: "static_text", name: text, font: "palette"}]); }
  return {name: "Start a Shared Review", first_tab: "plac", elements: [
    shared.paragraph("head", shared.plain("All reviewers of " + name + " see each other's comments. " +
                                          "These are kept in a place that they all can reach."), 2),
    {type: "gap", height: 4},
    shared.row("&Place:", [{type: "edit_text", item_id: "plac", PopupEdit: true, SpinEdit: true, alignment: "align_fill"},
                           {type: "button", item_id: "fold", name: "&Folder..."}]),
    hint("A WebDAV address (https://server/reviews/) or a shared folder"),
    shared.row("&Deadline:", [{type: "edit_text", item_id: "dead", char_width: 12}]),
    hint("As " + dayInTwoWeeks() + ", or empty for none"),
    shared.row("Review &copy:", [{type: "edit_text", item_id: "copy", alignment: "align_fill"},
                                 {type: "button", item_id: "else", name: "&Browse..."}]),
    hint("You and the reviewers comment on this copy. The original stays as it is."),
    {type: "gap", height: 4},
    {type: "static_text", item_id: "note", width: 480, dheight: 16, wrap_name: true, font: "dialog", bold: true},
    {type: "ok_cancel", ok_name: "&Next"}]};
}

// The dialog stays until the folder of the review is made, so that a mistake can be fixed where it was made.
// Answers the plan with its id; null for Cancel.
function askForPlan(doc) {
  var folder = viewer.pathOf(doc).replace(/[^\/]*$/, ""), made = null, outcome = null, isOpen = true;

  function setBusy(dialog, isBusy, note) {
    dialog.enable({plac: !isBusy, fold: !isBusy, dead: !isBusy, copy: !isBusy, "else": !isBusy, ok: !isBusy});
    dialog.load({note: shared.plain(note)});
  }

  shared.dialog({
    description: describePlanDialog(viewer.nameOf(doc)),
    initialize: function (dialog) {
      var places = {};
      Collab.reviewServers.forEach(function (server) { places[server.UI] = server.Default ? 1 : -1; });
      dialog.load({plac: places, copy: proposedName(doc, folder)});
    },
    fold: function (dialog) {
      var chosen = viewer.chooseFolder("Folder for the Comments"), places = {};
      places[chosen] = 1;
      if (chosen) dialog.load({plac: places});
    },
    "else": function (dialog) {
      var name = dialog.store().copy, chosen = viewer.chooseFileToSave(name.charAt(0) === "/" ? name : folder + name);
      if (chosen) dialog.load({copy: chosen});
    },
    validate: function (dialog) {
      var plan = readPlan(dialog.store(), folder);
      if (plan.mistake) {
        setBusy(dialog, false, plan.mistake);
        dialog.focus(plan.field);
        return false;
      }
      plan.id = String(Collab.createUniqueDocID());
      setBusy(dialog, true, "Making the folder of the review...");
      plan.place.make(plan.id, function (reason) {
        outcome = {plan: plan, reason: reason};
        if (!isOpen && !reason) plan.place.remove(plan.id);
      });
      return false;
    },
    idle: function (dialog) {
      if (!outcome) return;
      var reason = outcome.reason;
      made = reason ? null : outcome.plan;
      outcome = null;
      if (made) return dialog.end("ok");
      setBusy(dialog, false, reason);
      dialog.focus("plac");
    }
  });
  isOpen = false;
  if (outcome && !outcome.reason) outcome.plan.place.remove(outcome.plan.id);
  return made;
}

// --- The invitation ---------------------------------------------------------------------------------

function filled(key, values) {
  return app.getString("MarqelString", key).replace(/%(\w+)%/g, function (gap, name) { return values[name] || ""; });
}

function invitationFields(plan) {
  var name = plan.copy.replace(/.*\//, "");
  var values = {docname: name, review_name: name, server_name: plan.place.name,
                deadline_msg: plan.deadline && "Please comment by " + shared.dayText(plan.deadline) + ".\n"};
  return {title: "Invite Reviewers", attach: name, msgLabel: "Message to Reviewers:",
          inst1: "Whoever opens the attached copy joins the review.",
          subj: filled("IDS_SHARED_REVIEW_PREVIEW_INVITE_SUBJ", values),
          msg: filled("IDS_SHARED_REVIEW_PREVIEW_INVITE_ATTACHED_EMAIL", values)};
}

// The copy has identifiers of its own, or the original would count as the review too. Its script joins at every
// opening. All comments in it are from before the review, also those of a clock that is fast.
function sendCopy(doc, plan, mail, onFailure) {
  var now = new Date(), script = shared.callText("registerReview", {
    initiator: viewer.email, invitees: mail.to, cc: mail.cc, sentDate: now, deadDate: plan.deadline, id: plan.id,
    source: Collab.uriConvertReviewSource(plan.source), requireSave: true});
  viewer.saveCopy(doc, plan.copy, {freshIdentifiers: true, latestChange: Math.floor(now / 1000),
                                   scripts: shared.onlyScript(shared.joining.sharedReview, script)});
  onFailure(function () { viewer.remove(plan.copy); });
  viewer.mail(mail, plan.copy);
  return true;
}

function MQSendForSharedReview() {
  var doc = shared.documentToSend(["isEmailReview", "isApprovalWorkflow"]);
  var plan = doc && askForPlan(doc);
  if (!plan) return false;
  plan.source = plan.place.url + plan.id + "/";
  var isSent = shared.attempt(doc, "The review could not be started.", function (onFailure) {
    onFailure(function () { plan.place.remove(plan.id); });
    Collab.addReviewServer(plan.place.url, plan.place.name, {});
    Collab.setDefaultReviewServer(plan.place.url, plan.place.name);
    return shared.askAndSend(doc, invitationFields(plan), sendCopy.bind(null, doc, plan));
  });
  // The copy is opened, and makes the record of the review, only now: a mail that fails leaves none. Once the mail is
  // out, the review stays.
  return isSent && shared.attempt(doc, "The review copy could not be opened.", function () {
    shared.startedHere[plan.id] = plan.source;
    viewer.open(plan.copy);
    return true;
  });
}

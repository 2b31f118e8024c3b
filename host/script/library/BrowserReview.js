// The review of a document at a web address. Its comments lie in the place that the preferences name under "Reviewing":
// a folder for each document, and in it a file for each reviewer.

// --- The places for comments ------------------------------------------------------------------------

// An invitation names the place of its sender. The person's own place needs no question, unless the script of a document
// that is not open for review reaches for it, or for the folder of another document. A "No" holds until the document is
// opened again.
function mayUse(doc, type, settings, folder) {
  var isOwn = settings === Collab.getStoreSettings(type), id = doc.Collab.docID, isOther = folder !== id;
  if (isOwn && !isOther && (!viewer.worksForDocumentScript || viewer.isOpenForReview(doc))) return true;
  var use = [id, type, settings].concat(isOther ? folder : []);
  var key = "CommentStore:" + Collab.hashString(encodeURIComponent(use.join(" ")));
  if (viewer.hasAgreed(key)) return true;
  var shown = shared.visible(isOwn ? shared.withoutLogIn(settings) : settings);
  if (!viewer.hasWindow || doc.hasRefusedCommentStore || shown.length > 600) return false;
  doc.hasRefusedCommentStore = true;
  if (viewer.alert({
    doc: doc, icon: "question", message: "Join the review of this document?",
    detail: "Your name and the comments that you send go to this place, and the comments of the others come from there:\n\n" +
            shown + "\n\nJoin only if you trust the person who invited you."
  }, "&Not Now", "&Join") !== 2) return false;
  doc.hasRefusedCommentStore = false;
  viewer.noteAgreement(key);
  return true;
}

// All reviewers use the folder that the invitation names: where the server has another address in their network, they
// know the document by another ID than who has invited them.
function factoryOf(type, fileSystem, isPlace) {
  return {create: shared.withRights(function (doc, user, given, named) {
    var settings = String(given), folder = /^[\w-]{22}$/.test(named) ? String(named) : doc.Collab.docID;
    if (!folder || !isPlace(settings) || !mayUse(doc, type, settings, folder)) return null;
    return new FSAnnotStore({doc: doc, cUser: user, cDIPath: shared.asFolder(settings) + folder + "/", cFS: fileSystem});
  })};
}

// The first is the default. A flag that is set before its type is there would make that unusable.
shared.whenStarted(function () {
  Collab.addAnnotStore("None", "None", {create: function () { return null; }});
  Collab.addAnnotStore("DAVFDF", "WebDAV", factoryOf("DAVFDF", "CHTTP", shared.isWebAddress));
  Collab.addAnnotStore("FSFDF", "Network Folder", factoryOf("FSFDF", undefined, function (path) { return path.charAt(0) === "/"; }));
  Collab.setStoreNoSettings("None", true);
  Collab.setStoreFSBased("FSFDF", true);
});

function hasOwnStore() {
  var type = Collab.defaultStore;
  return !!type && type !== "None" && (Collab.getStoreNoSettings(type) || !!Collab.getStoreSettings(type));
}

// Whether the folder for the comments exists: if its address had a mistake, nobody could send comments there.
function isOwnStoreThere(doc) {
  var type = Collab.defaultStore, place = Collab.getStoreSettings(type);
  if (type !== "DAVFDF" && type !== "FSFDF") return true;
  return shared.attempt(doc, "The folder for the comments cannot be reached.", function () {
    return viewer.isFolder(shared.asFolder(place)) ||
        shared.tell(doc, "The folder for the comments does not exist.", shared.withoutLogIn(place) +
                    "\n\nMake it, or name another place on the page \"Reviewing\" of the preferences. " +
                    "Then upload the document again.");
  });
}

// --- Uploading and inviting -------------------------------------------------------------------------

function askForAddress(doc, proposal) {
  var address = "";
  shared.dialog({
    description: {name: "Upload for Browser Review", first_tab: "addr", elements: [
      shared.paragraph("head", shared.plain("A copy of " + viewer.nameOf(doc) + " goes to a WebDAV server. " +
                                            "The reviewers whom you invite comment on it there."), 2),
      shared.row("&Address:", [{type: "edit_text", item_id: "addr", alignment: "align_fill"}]),
      {type: "static_text", item_id: "note", width: 480, dheight: 16, wrap_name: true, font: "dialog", bold: true},
      {type: "ok_cancel", ok_name: "&Upload"}]},
    initialize: function (dialog) { dialog.load({addr: proposal}); },
    validate: function (dialog) {
      var text = shared.withoutLogIn(dialog.store().addr.trim());
      if (/\/$/.test(text)) text += encodeURIComponent(viewer.nameOf(doc));
      if (/^https?:\/\/[^\/?#]+\/[^?#]+\.pdf$/i.test(text)) return !!(address = Collab.uriEncode(text));
      dialog.load({note: "Write the address of a PDF file, or of a folder with a slash at its end: https://server/reviews/"});
      return false;
    }
  });
  return address;
}

function upload(doc, address) {
  if (viewer.exists(address) && viewer.alert({
    doc: doc, icon: "caution", message: "There is a file at this address already. Replace it?",
    detail: address + "\n\nComments from a review of that file will show on the new one."
  }, "&Cancel", "&Replace") !== 2) return false;
  viewer.saveCopy(doc, address, {scripts: shared.onlyScript()});
  return true;
}

// Answers the address, which the plug-in waits for to be opened; "" when there is none.
function CBBBRInit(doc, hasReview) {
  if (!viewer.hasWindow || !doc || !doc.numPages || !shared.mayComment(doc)) return "";
  if (!hasOwnStore()) {
    viewer.alert({doc: doc, message: "Choose a place for the comments first.",
                  detail: "Name a WebDAV server or a network folder on the page \"Reviewing\" of the preferences. " +
                          "Then upload the document again."});
    viewer.runURL("havrela:Review?preference=Collaboration");
    return "";
  }
  if (!isOwnStoreThere(doc) || !shared.hasIdentity()) return "";
  var last = Collab.lastBBRURL, address = last ? last.replace(/[^\/]*$/, encodeURIComponent(viewer.nameOf(doc))) : "";
  while ((address = askForAddress(doc, address))) {
    if (!shared.attempt(doc, "The document could not be uploaded.", upload.bind(null, doc, address))) continue;
    Collab.lastBBRURL = address;
    viewer.openForReviewLater(address);
    break;
  }
  return address;
}

function MQSendForBrowserReview() { viewer.runMenuItem("Marqel:BrowserBasedReview"); }

function CBBBRInvite(doc, url) {
  shared.attempt(doc, "The review could not be started.", function () {
    if (!Collab.isOnlineReview(doc)) {
      if (!Collab.createAnnotStore({doc: doc})) throw new Error("The place for the comments cannot be used.");
      var type = Collab.defaultStore, settings = shared.withoutLogIn(String(Collab.getStoreSettings(type)));
      Collab.registerReview({doc: doc, initiator: {}, sentDate: new Date(), initScript:
          "Collab.createAnnotStore({ cName: " + JSON.stringify(type) + ", cSettings: " + JSON.stringify(settings) +
          ", cFolder: " + JSON.stringify(doc.Collab.docID) + " });"});
    }
    viewer.runURL("havrela:Review?invite=" + doc.Collab.docID);
    return true;
  });
}

// --- Servers that announce themselves ---------------------------------------------------------------

var WEBDAV = "webdav";  // announced as _webdav._tcp

function addressOf(service) {
  var path = String(service.path || "").replace(/^\/*/, "/");
  return shared.asFolder("http://" + service.target.replace(/\.$/, "") + (service.port === "80" ? "" : ":" + service.port) + path);
}

function CBAutoConfigCommentRepository() {
  if (!viewer.hasWindow) return;
  var found = Object.create(null), isStale = true, chosen, requests = [];
  requests.push(Net.Discovery.queryServices({cType: WEBDAV, aDomains: ["local.", ""], oAsync: {
    addServices: shared.withRights(function (services) {
      Object.keys(services).forEach(function (name) {
        requests.push(Net.Discovery.resolveService({cType: WEBDAV, cDomain: services[name].domain, cService: name, oResult: {
          resolve: function (resolved, service) {
            if (!service || !service.target) return;
            found[name] = addressOf(service);
            isStale = true;
          }}}));
      });
    }),
    removeServices: function (services) {
      Object.keys(services).forEach(function (name) { delete found[name]; });
      isStale = true;
    }}}));

  function selected(dialog) {
    var row = (dialog.store().list.aRows || []).filter(function (each) { return each.Select; })[0];
    return row && row.address;
  }
  shared.dialog({
    description: {name: "Find a Server for Comments", first_tab: "list", elements: [
      shared.paragraph("head", "These WebDAV servers announce themselves in your network. Choose one that you trust.", 2),
      {type: "multi_column_list", item_id: "list", width: 480, height: 150},
      shared.paragraph("note", ""),
      {type: "ok_cancel", ok_name: "&Use This Server"}]},
    idle: function (dialog) {
      var names = Object.keys(found).sort(), before = selected(dialog);
      if (isStale)
        dialog.load({note: names.length ? "" : "Searching. No server has answered yet.", list: {
          aColumns: [{Name: "name", UI: "Name", width: 0.4}, {Name: "address", UI: "Address", width: 0.6}],
          aRows: names.map(function (name) { return {name: name, address: found[name], Select: found[name] === before}; })}});
      isStale = false;
      dialog.enable({ok: !!selected(dialog)});
    },
    validate: function (dialog) { return !!(chosen = selected(dialog)); }
  });
  requests.forEach(function (request) { request.stop(); });
  if (!chosen) return;
  Collab.setStoreSettings("DAVFDF", chosen);
  Collab.defaultStore = "DAVFDF";
}

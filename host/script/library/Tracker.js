// The pages, menus and toolbar of the Review Tracker's tab of reviews. plugin/tracker/sources/ makes the feeds.

var NAMESPACE = "ns.marqel.invalid/Havrela/";
var TRACKER = "urn://" + NAMESPACE + "Tracker/", FEEDS = TRACKER + "ReviewTracker/";
var KINDS = {SharedReview: "Shared review", EBR: "Review by email", BBR: "Browser-based review"};

function element(record, name) { return (record.Extension || record)["http://" + NAMESPACE + "RSS/Reviews/:" + name]; }
function counted(number, noun) { return (number || "No") + " " + noun + (number === 1 ? "" : "s"); }
function itemsOf(feed) { return (feed && feed.Items || []).filter(function (item) { return item.Guid; }); }

// --- Pieces of a page. Texts come from other people: each goes through html(). ------------------------------

var STYLE = "body { margin: 0; font-family: sans-serif; font-size: 10pt; color: CanvasText; background: Canvas }" +
    ".head { padding: 10pt 14pt; background: #316ac5; color: #fff } .head b { font-size: 130% }" +
    ".body { padding: 4pt 14pt 14pt } h2 { margin: 14pt 0 4pt; font-size: 110% } p { margin: 8pt 0 }" +
    ".commands { margin: 10pt 0 } a { color: LinkText; text-decoration: none }" +
    ".commands a { display: inline-block; margin: 0 4pt 4pt 0; padding: 4pt 10pt; border: 1px solid ButtonBorder;" +
    "  background: ButtonFace; color: ButtonText }" +
    "table { border-collapse: collapse } td, th { padding: 3pt 14pt 3pt 0; text-align: left; vertical-align: top }" +
    ".list { width: 100% } .list td, .list th { border-bottom: 1px solid ButtonBorder; padding-top: 5pt; padding-bottom: 5pt }" +
    "th, .dim { color: GrayText; font-weight: normal } .bad { color: ActiveText }";

function html(text) {
  return String(text === undefined || text === null ? "" : text).slice(0, 2000)
      .replace(/[\ud800-\udbff][\udc00-\udfff]|[^ -~]|[&<>"']/g, function (sign) {
        return "&#" + sign.codePointAt(0) + ";";
      });
}

function tag(name, content, style) { return "<" + name + (style ? ' class="' + style + '"' : "") + ">" + content + "</" + name + ">"; }
function link(url, text) { return '<a href="' + html(url) + '">' + html(text) + "</a>"; }
function dim(text) { return tag("span", html(text), "dim"); }

function page(title, subtitle, body) {
  return "<html><head><style>" + STYLE + "</style></head><body>" +
      tag("div", tag("b", html(title)) + "<br>" + html(subtitle), "head") + tag("div", body, "body") + "</body></html>";
}

// Pairs of a name and markup; one without markup is left out.
function facts(pairs) {
  return tag("table", pairs.filter(function (pair) { return pair[1]; }).map(function (pair) {
    return tag("tr", tag("th", pair[0]) + tag("td", pair[1]));
  }).join(""));
}

// A table of the first fifty records. The tree beside the page has them all, and a page with thousands would be slow to
// come.
function list(headings, records, cellsOf) {
  var most = 50;
  function row(name, cells) { return tag("tr", cells.map(function (cell) { return tag(name, cell); }).join("")); }
  var rows = records.slice(0, most).map(function (record) { return row("td", cellsOf(record)); });
  return tag("table", row("th", headings) + rows.join(""), "list") +
      (records.length > most ? tag("p", dim("and " + (records.length - most) + " more")) : "");
}

function dateText(date) { return date instanceof Date ? html(date.toLocaleDateString() + " " + date.toLocaleTimeString()) : ""; }

function stateText(status) {
  if (status === undefined) return "";
  if (shared.isReached(status)) return "Connected";
  if (status === 0) return dim("Not checked yet");
  return tag("span", html(shared.problemText(status)), "bad");
}

// --- Commands: each is a link of the page, and an item of the row's menu. ------------------------------------

function reviewURL(key) { return function (item) { return "havrela:Review?" + key + "=" + encodeURIComponent(item.Guid); }; }

var OPEN = {name: "Open", title: "&Open", url: function (item) { return item.Link; }};
var INVITE = {name: "Invite", title: "&Invite", url: reviewURL("invite")};
var WRITE = {name: "WriteToAll", title: "&Write to All", url: reviewURL("emailAllReviewers")};
var REMOVE = {name: "Remove", title: "Re&move", url: reviewURL("remove")};
var REMOVE_COPY = {name: "Remove", title: "Re&move", url: function (item) { return REMOVE.url(item) + "&type=offline"; }};

function commandLinks(commands, item) {
  return tag("div", commands.map(function (command) {
    return link(command.url(item), command.title.replace("&", ""));
  }).join(""), "commands");
}

var refreshAll = shared.withRights(function () {
  ["MyReviews.rss", "ParticipantReviews.rss"].forEach(function (feed) {
    itemsOf(RSS.getContents(FEEDS + feed)).forEach(function (item) {
      if (element(item, "method") !== "EBR") RSS.update("urn://" + NAMESPACE + "Collaboration/" + item.Guid);
    });
  });
});

var REFRESH = {cName: "Tracker:Refresh", cDisplayName: "Refresh", cTip: "Check all reviews for new comments",
               cIconURL: "local://A_SendReceive_Lg_N.png", onExecute: refreshAll};

// --- Pages -------------------------------------------------------------------------------------------------

function reviewersOf(info, isShared) {
  var reviewers = info.oReviewers || {};
  var addresses = Object.keys(reviewers).filter(Boolean);
  if (addresses.length === 0) return "";
  return tag("h2", "Reviewers") + list(["Reviewer", "Role"].concat(isShared ? ["Comments"] : []), addresses, function (address) {
    var reviewer = reviewers[address];
    var who = reviewer.cName ? html(reviewer.cName) + "<br>" + dim(address) : html(address);
    var none = dim(reviewer.cStatus === "Initiator" ? "No comments yet" : "No answer yet");
    var comments = !reviewer.bHasParticipated ? none : counted(reviewer.nComments, "comment") +
        (reviewer.nNewComments ? ", " + tag("b", reviewer.nNewComments + " new") : "");
    return [who, html(shared.roles[reviewer.cStatus])].concat(isShared ? [comments] : []);
  });
}

// The authors of the comments, with how many each has. This is for reviews by mail, whose answers come without an
// address.
function authorsOf(info) {
  var authors = info.oAuthors || {};
  return Object.keys(authors).filter(Boolean).sort().map(function (name) {
    return html(name) + " " + dim("(" + authors[name] + ")");
  }).join("<br>");
}

function reviewPage(item, commands) {
  var info = Collab.getReviewInfo(item.Guid) || {};
  var method = element(item, "method"), isShared = method === "SharedReview", copy = element(item, "isOffline");
  var initiator = element(item, "isInitiated") ? "you" : info.cInitiatorName || item.Author;
  return page(item.Title, (KINDS[method] || "Review") + (initiator ? ", started by " + initiator : ""),
      commandLinks(commands, item) + facts([
        ["Document", html(shared.readable(element(item, "location")))],
        ["Comments at", html(shared.readable(element(item, "workspace")))],
        ["Server", stateText(element(item, "connectionStatus"))],
        ["Sent", html(item.ModDate)],
        ["Deadline", info.oDeadline && html(shared.dayText(info.oDeadline))],
        ["Last answer", html(element(item, "lastSync"))],
        ["Comments by", method === "EBR" ? authorsOf(info) : ""],
        ["Not published", info.nDraftComments ? counted(info.nDraftComments, "comment") : ""],
        ["Offline", copy ? link(copy, "There is an offline copy") : ""]]) + reviewersOf(info, isShared));
}

function selectionLink(feed, item) {
  return link("havrela:Inbox?container=" + FEEDS + "&selectFeed=" + encodeURIComponent(feed.URL + "#" + item.Guid), item.Title);
}

function reviewList(feed) {
  var items = itemsOf(feed);
  if (items.length === 0) return tag("p", dim("There are none. To start a review, use the menu Comments of a document."));
  return list(["Document", "Kind", "Sent"], items, function (item) {
    return [selectionLink(feed, item), html(KINDS[element(item, "method")]), html(item.ModDate)];
  });
}

function serverPage(item) {
  var reviews = element(item, "serverReviews") || [];
  return page(item.Title, counted(reviews.length, "shared review"), list(["Review", "State"], reviews, function (review) {
    return [link(element(review, "docLink"), element(review, "docTitle")), stateText(element(review, "connectionStatus"))];
  }));
}

function serverList(feed) {
  return list(["Server", "State"], itemsOf(feed), function (item) {
    var failures = (element(item, "serverReviews") || []).map(function (review) {
      return element(review, "connectionStatus");
    }).filter(function (status) { return !shared.isReached(status); });
    return [selectionLink(feed, item), stateText(failures.length ? failures.pop() : 200)];
  });
}

function copyPage(item, commands) {
  var review = element(item, "isOnline");
  return page(String(item.Title).split("/").pop(), element(item, "method"), commandLinks(commands, item) + facts([
    ["Copy", html(item.Title)],
    ["Original", html(shared.readable(element(item, "remoteURL")))],
    ["Review", review ? link(review, "Show the review") : ""]]));
}

function copyList(feed) {
  return list(["Copy", "Original"], itemsOf(feed), function (item) {
    return [selectionLink(feed, item), html(shared.readable(element(item, "remoteURL")))];
  });
}

// --- The drivers -------------------------------------------------------------------------------------------

// The last of the commands, if there are any, removes an item.
function driver(itemPage, feedList, commands) {
  var selected = null, shown = null;
  function note(selection) { selected = selection; }
  function run(command, item) { shared.withRights(function () { viewer.runURL(command.url(item)); })(); }
  function refreshMenu() { return [{cName: REFRESH.cName, cDisplayName: "Re&fresh", onExecute: refreshAll}]; }

  var show = shared.withRights(function (view) {
    if (!selected) return;
    var feed = selected.type === "item" ? null : selected.feed;
    var wanted = feed ? page(feed.Title, feed.Description, feedList(feed)) : itemPage(selected.item, commands);
    // News of any review selects the row anew, and a page that loads loses its scroll position and takes no clicks.
    if (wanted !== shown) view.load({page: shown = wanted});
  });

  return {
    createContext: function () {
      shown = null;
      return {description: {margin_width: 0, margin_height: 0,
                            elements: [{type: "html_view", item_id: "page", alignment: "align_fill"}]},
              onSelectionChanged: show};
    },
    createToolBar: function () { return [REFRESH]; },
    onSelectFeed: note,
    onSelectItem: note,
    canDeleteFeed: function () { return false; },
    canDeleteItem: function () { return commands.length > 0; },
    onDeleteItem: function (selection) {
      run(commands[commands.length - 1], selection.item);
      return false;  // the row goes when its feed is published again, unless the person has said no
    },
    getFeedContextMenu: refreshMenu,
    getItemContextMenu: function (selection) {
      var item = selection.item;
      return commands.length === 0 ? refreshMenu() : commands.map(function (command) {
        return {cName: "Tracker:" + command.name, cDisplayName: command.title, onExecute: function () { run(command, item); }};
      });
    }
  };
}

shared.whenPrepared(function () {
  RSS.addUI(TRACKER + "UI/ReviewTracker", driver(reviewPage, reviewList, [OPEN, INVITE, WRITE, REMOVE]));
  RSS.addUI(TRACKER + "UI/ServerTracker", driver(serverPage, serverList, []));
  RSS.addUI(TRACKER + "UI/OfflineTracker", driver(copyPage, copyList, [OPEN, REMOVE_COPY]));
});

// A summary of a document's comments, for the command "Summarize". It writes with the plug-in's Report; its native
// helpers are in host/commands/SummaryHelpers.cc.

var BY_PAGE = 1, BY_AUTHOR = 3, BY_TYPE = 5, ALL = 7, SHOWN = 4;
var INK = ["RGB", 0.13, 0.14, 0.16], QUIET = ["RGB", 0.42, 0.44, 0.47], RULE = ["RGB", 0.8, 0.81, 0.83];
var ACCENT = ["RGB", 0.1, 0.33, 0.6];
var BOLD = 700, BETWEEN = "  \u00b7  ";

// --- Which comments, in which order ------------------------------------------------------------------

// Ends in the catch of MQsummarize. Other windows live meanwhile, also where nobody can tell how much is left.
function goOn(done, steps) {
  if (!viewer.workGoesOn(done || 0, steps || 0)) throw new Error("stopped");
}

// Answers the comments on the pages of the summary. Each page is sorted by itself, and other windows live in between.
function commentsByPage(doc, options, filter) {
  var request = {nSortBy: options.sortBy, bReverse: options.isReversed, nFilterBy: filter};
  var lastFirst = options.isReversed && options.sortBy === BY_PAGE, found = [];
  for (var done = 0; done <= options.lastPage - options.firstPage; ++done) {
    request.nPage = lastFirst ? options.lastPage - done : options.firstPage + done;
    (doc.getAnnots(request) || []).forEach(function (comment) { found.push(comment); });
    goOn();
  }
  return found;
}

// States and the members of a group have no entry.
function nodesOf(doc, options) {
  var shown = null;
  if (options.filter !== ALL) {
    shown = {};
    commentsByPage(doc, options, options.filter).forEach(function (comment) {
      shown[viewer.placeOf(doc, comment).id] = !comment.hidden;  // as in the comments list
      goOn();
    });
  }
  return commentsByPage(doc, options, ALL).map(function (comment) {
    goOn();
    var place = viewer.placeOf(doc, comment);
    // A status is hidden. Its comment may be gone, while the file of its writer in a review still has it.
    var isPart = place.parent !== undefined ? comment.refType === "Group" || !!comment.stateModel
                                            : comment.hidden && !!comment.stateModel;
    return {comment: comment, page: comment.page, place: place, replies: [],
            hasEntry: !isPart && (!shown || shown[place.id] === true)};
  });
}

// Answers the comments that answer nobody, each with its replies below it. The viewer has cut every circle of replies
// open.
function threadsOf(nodes) {
  var byId = {};
  nodes.forEach(function (node) { byId[node.place.id] = node; });
  return nodes.filter(function (node) {
    if (!node.hasEntry) return false;
    var parent = byId[node.place.parent];
    while (parent && !parent.hasEntry) parent = byId[parent.place.parent];
    if (parent) parent.replies.push(node);
    return !parent;
  });
}

function keyOf(comment, sortBy) {
  if (sortBy === BY_AUTHOR) return comment.author || "";
  if (sortBy === BY_TYPE) return comment.type;
  var time = timeOf(comment.modDate);
  return isNaN(time) ? -Infinity : -time;  // the latest first
}

// Sorts a list of all pages. What is equal keeps its order. doc.getAnnots() would hold the other windows for so long.
function sortedByKey(threads, options) {
  var withKey = {}, keys = [], sorted = [];
  threads.forEach(function (thread) {
    var key = keyOf(thread.comment, options.sortBy), name = "=" + key;
    if (!withKey[name]) {
      withKey[name] = [];
      keys.push(key);
    }
    withKey[name].push(thread);
    goOn();
  });
  keys.sort(function (a, b) {
    goOn();
    return a === b ? 0 : (a < b) === options.isReversed ? 1 : -1;
  });
  keys.forEach(function (key) {
    withKey["=" + key].forEach(function (thread) { sorted.push(thread); });
  });
  return sorted;
}

function timeOf(date) { return date instanceof Date ? date.getTime() : NaN; }

function oldestFirst(nodes) {
  return nodes.map(function (node) {
    return {node: node, time: timeOf(node.comment.creationDate) || timeOf(node.comment.modDate) || 0,
            index: node.comment.seqNum};
  }).sort(function (a, b) {
    return a.time - b.time || a.index - b.index;
  }).map(function (each) { return each.node; });
}

// --- Texts ---------------------------------------------------------------------------------------------

// A negative size is a multiple of the report's.
function run(text, size, color, weight) {
  return {text: text, textSize: -size, textColor: color, fontWeight: weight || 400, alignment: "left"};
}

function oneLine(text, longest) {
  var line = String(text || "").replace(/[\s\u0000-\u001f]+/g, " ").trim();
  return line.length <= longest ? line : line.slice(0, longest).replace(/[\ud800-\udbff]$/, "") + "\u2026";
}

function counted(count, one, many) { return count + " " + (count === 1 ? one : many); }

function showsOnWhite(color) {
  if (color[0] === "RGB") return 0.3 * color[1] + 0.59 * color[2] + 0.11 * color[3] < 0.75;
  return color[0] === "G" ? color[1] < 0.75 : color[0] === "CMYK" && color[1] + color[2] + 2 * color[4] > 0.4;
}

// The text of a comment, with those styles that suit a page of text: a text box may have white letters, or huge ones.
function bodyOf(comment) {
  var kept = ["text", "fontFamily", "fontWeight", "fontStyle", "fontStretch", "underline", "strikethrough",
              "superscript", "subscript", "endParagraph"];
  var given = comment.richContents;
  return (Array.isArray(given) ? given : []).map(function (each) {
    var made = {textSize: -Math.min(Math.max(each.textSize / 12 || 1, 0.85), 1.5),
                textColor: each.textColor && showsOnWhite(each.textColor) ? each.textColor : INK};
    kept.forEach(function (key) { if (each[key] !== undefined) made[key] = each[key]; });
    return made;
  });
}

// Text that people wrote stands last in its line: it may be written from right to left.
function headingOf(comment, isReply, number, page) {
  var kind = isReply ? "Reply" : oneLine(comment.uiType, 60);
  var author = oneLine(comment.author, 200), subject = oneLine(comment.subject, 300), time = timeOf(comment.modDate);
  var details = [];
  if (page !== undefined) details.push("Page " + (page + 1));
  if (isFinite(time)) details.push(viewer.dateText(time));
  if (subject && subject !== kind && !(isReply && subject === comment.uiType)) details.push("Subject: " + subject);
  var runs = number ? [run(number + "  ", 1, ACCENT, BOLD)] : [];
  runs.push(run(kind, 1, INK, BOLD));
  if (author) runs.push(run(BETWEEN, 1, QUIET), run(author, 1, INK, BOLD));
  if (details.length > 0) runs.push(run("\r" + details.join(BETWEEN), 0.85, QUIET));
  return runs;
}

function statesOf(comment) {
  return comment.getStateInModel("Review").filter(function (state) {
    return state.state !== "None";
  }).map(function (state, index) {
    var author = oneLine(state.author, 200);
    return run((index > 0 ? "\r" : "") + state.Name + (author ? " by " + author : ""), 0.85, ACCENT, BOLD);
  });
}

// --- Pages ---------------------------------------------------------------------------------------------

function Summary(doc, options) {
  var margin = Math.min(options.isTwoUp ? 30 : 48, options.width / 10, options.height / 10);
  var report = new Report([0, options.height, options.width, 0],
                          [margin, options.height - margin, options.width - margin, margin]);
  report.size = 1.3 * options.scale * (options.isTwoUp ? 1.45 : 1);  // two pages on a sheet are shrunk
  report.color = RULE;
  report.joinAssocs = options.isTwoUp;
  report.ignoreAnnotLayers = options.filter === ALL;
  report.assocColor = options.lineColor;
  report.assocOpacity = options.lineOpacity;

  this.doc = doc;
  this.options = options;
  this.report = report;
  this.line = 12 * report.size;  // about the height of one
  this.lowest = margin + 10 + 2 * this.line;  // where the footer begins
  this.deepest = (options.width - 2 * margin) / 2 - 2.5 * this.line;  // of indentations
  this.page = -1;  // whose picture goes with what is written
  this.isAtTop = true;
  this.count = 0;
  this.room = 3000000;  // for all texts, see shortened
  this.shortenedTexts = 0;
  report.setFooterText([run(" \r" + viewer.dateText(Date.now()) + BETWEEN + oneLine(doc.documentFileName, 80), 0.75, QUIET)]);
}

// A summary is for reading: of a text that would fill hundreds of pages it has the beginning. Once all texts together
// have filled a thousand or so, it has the first lines of each. A new line takes the room of some words.
Summary.prototype.shortened = function (runs) {
  var most = Math.max(Math.min(this.room, 200000), 400), left = most, line = 40;
  for (var i = 0; i < runs.length; ++i) {
    var text = String(runs[i].text || ""), end = 0;
    for (; end < text.length && left > 0; ++end) left -= text[end] === "\r" || text[end] === "\n" ? line : 1;
    if (runs[i].endParagraph) left -= line;
    if (end === text.length && (left > 0 || i === runs.length - 1)) continue;
    runs[i].text = text.slice(0, end);
    runs = runs.slice(0, i + 1).concat(run("\r\u2026 The text goes on. The summary leaves out the rest.", 0.85, QUIET));
    ++this.shortenedTexts;
    break;
  }
  this.room -= most - left;
  return runs;
};

Summary.prototype.write = function (runs) {
  return runs.length > 0 ? this.report.writeText(runs, this.doc, this.page) : null;
};

// An empty line of that part of the usual height. Answers where it ends.
Summary.prototype.skip = function (lines) { return this.write([run(" ", lines, INK)])[3]; };

Summary.prototype.begin = function (heading, subheading) {
  this.report.absIndent = 0;
  this.report.setHeaderText([run(subheading + "\r", 0.95, QUIET), run(heading + "\r", 1.7, ACCENT, BOLD), run(" ", 0.6, INK)]);
  if (!this.isAtTop) this.report.breakPage();
  this.isAtTop = true;
};

// Room before what comes; a new page unless that many lines fit on this one.
Summary.prototype.separate = function (gap, lines, hasRule) {
  if (this.isAtTop) {
    this.isAtTop = false;
  } else if (this.skip(0.05) - (2 * gap + lines) * this.line < this.lowest) {
    this.report.breakPage();
  } else {
    this.skip(gap);
    if (!hasRule) return;
    this.report.divide(0.3, false);
    this.skip(gap);
  }
};

// The line or the number hangs on a thin empty line, so that it ends before the icon and not on it.
Summary.prototype.tie = function (node, number) {
  var label = number ? [run(" " + number + " ", 0.8, ACCENT, BOLD)] : undefined;
  this.report.absIndent = 11;
  this.report.writeText([run(" ", 0.3, INK)], this.doc, this.page, node.place.rect, !number, label, node.place.corner);
};

// Puts one text below the other, with a narrow gap.
function belowEachOther(upper, lower) {
  if (lower.length === 0) return upper;
  upper[upper.length - 1].endParagraph = false;
  return upper.concat(run("\r \r", 0.25, INK), lower);
}

// No function may be made in here: it would keep the pixels of the icon until the engine looks for circles.
Summary.prototype.writeEntry = function (node, depth, number) {
  var comment = node.comment, report = this.report, icon = comment.uiIcon, color = comment.strokeColor;
  var showsPage = depth === 0 && this.options.hasOnlyComments && this.options.sortBy !== BY_PAGE;
  report.absIndent = Math.min(depth * 2 * this.line, this.deepest);
  report.indent(1.5 * this.line, typeof icon === "object" ? icon : undefined, color && color[0] !== "T" ? color : ["G", 1]);
  report.indent(0.5 * this.line);
  var runs = headingOf(comment, depth > 0, number, showsPage ? node.page : undefined);
  runs = belowEachOther(belowEachOther(runs, this.shortened(bodyOf(comment))), statesOf(comment));
  this.write(runs);  // at once: each call costs as much as some lines
  report.absIndent = 0;
};

// This uses no recursion: replies can lie deeper than calls.
Summary.prototype.writeThread = function (thread, hasRule) {
  var number = this.options.isNumbered ? ++this.count : 0;
  this.separate(0.45, 4.5, hasRule);
  if (this.page >= 0) this.tie(thread, number);
  for (var open = [{node: thread, depth: 0}]; open.length > 0;) {
    var next = open.pop();
    if (next.depth > 0) this.separate(0.55, 3.5, false);
    this.writeEntry(next.node, next.depth, next.depth === 0 ? number : 0);
    goOn();
    var replies = next.node.replies.length > 1 ? oldestFirst(next.node.replies) : next.node.replies;
    for (var i = replies.length - 1; i >= 0; --i) open.push({node: replies[i], depth: next.depth + 1});
  }
};

Summary.prototype.writeList = function (threads) {
  var byPage = this.options.sortBy === BY_PAGE;
  this.begin(this.options.title, "Summary of " + counted(threads.length, "comment", "comments"));
  threads.forEach(function (thread, index) {
    var beginsPage = byPage && (index === 0 || threads[index - 1].page !== thread.page);
    if (beginsPage) {
      this.separate(1.2, 6.5, false);
      this.write([run("Page " + (thread.page + 1), 1.25, ACCENT, BOLD)]);
    }
    this.writeThread(thread, !beginsPage);
    goOn(index + 1, threads.length);
  }, this);
};

Summary.prototype.writePages = function (threads) {
  var onPage = {}, done = 0;
  threads.forEach(function (thread) { (onPage[thread.page] = onPage[thread.page] || []).push(thread); });
  function writeNext(thread) {
    this.writeThread(thread, true);
    goOn(++done, threads.length);
  }
  for (this.page = this.options.firstPage; this.page <= this.options.lastPage; ++this.page) {
    var here = onPage[this.page] || [];
    if (here.length === 0 && !this.options.hasEmptyPages) continue;
    this.begin("Page " + (this.page + 1), "Summary of comments on " + this.options.title);
    if (here.length === 0) this.say("There are no comments on this page.");
    here.forEach(writeNext, this);
    goOn(done, threads.length);
  }
};

Summary.prototype.say = function (text) {
  this.write([run(text, 1, QUIET)]);
  this.isAtTop = false;
};

Summary.prototype.writeAll = function (threads) {
  if (threads.length > 0) return this.options.hasOnlyComments ? this.writeList(threads) : this.writePages(threads);
  this.begin(this.options.title, "Summary of comments");
  var hasAny = (this.doc.getAnnots() || []).some(function (comment) { return !comment.stateModel; });
  this.say(hasAny ? "None of the document's comments is among those that were chosen."
                  : "This document has no comments.");
};

// --- The whole -----------------------------------------------------------------------------------------

function valueOr(value, otherwise) { return value === undefined || value === null ? otherwise : value; }

// Saves the summary when there is a path, else opens or prints it. False: the person has stopped it.
function MQsummarize(doc, title, sortBy, isReversed, path, fileSystem, prints, isTwoUp, isNumbered, scale,
                     hasOnlyComments, filter, width, height, hasEmptyPages, firstPage, lastPage, lineColor, lineOpacity) {
  var options = {
    title: oneLine(title, 120) || "Untitled",
    sortBy: valueOr(sortBy, BY_PAGE),
    isReversed: !!isReversed,
    hasOnlyComments: !!hasOnlyComments,
    isNumbered: !hasOnlyComments && !!isNumbered,
    isTwoUp: !hasOnlyComments && !isNumbered && !!isTwoUp,
    scale: valueOr(scale, 1),
    filter: valueOr(filter, SHOWN),
    width: valueOr(width, 612),
    height: valueOr(height, 792),
    hasEmptyPages: !!hasEmptyPages,
    firstPage: Math.max(valueOr(firstPage, 0), 0),
    lastPage: lastPage >= 0 ? Math.min(lastPage, doc.numPages - 1) : doc.numPages - 1,
    lineColor: valueOr(lineColor, ["G", 0]),
    lineOpacity: valueOr(lineOpacity, 1)
  };
  if (options.isTwoUp && options.width > options.height) {  // the sheet is turned to hold two upright pages
    options.width = height;
    options.height = width;
  }

  var summary, name = "Summary of " + (doc.documentFileName.replace(/\.pdf$/i, "") || "Untitled");
  viewer.beginWork(doc, "Summarizing the comments");
  try {
    var threads = threadsOf(nodesOf(doc, options));
    if (options.hasOnlyComments && options.sortBy !== BY_PAGE) threads = sortedByKey(threads, options);
    summary = new Summary(doc, options);
    summary.writeAll(threads);
    if (!prints && !path) summary.report.open(name);
  } catch (error) {
    if (!viewer.workGoesOn(0, 0)) return false;  // the person has stopped it
    throw error;
  } finally {
    viewer.endWork();
  }
  if (summary.shortenedTexts > 0)
    viewer.notice("The summary has only the beginning of " + counted(summary.shortenedTexts, "long text.", "long texts."));
  if (prints) summary.report.print(!path, name);
  else if (path) summary.report.save(path, fileSystem);
  return true;
}

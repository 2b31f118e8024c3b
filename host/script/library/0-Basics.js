// The base of all other files. Its name makes it the first to run.

// A call-back has no rights of itself. This gives them to one of ours: never hand it a function of somebody else's.
shared.withRights = function (callBack) {
  return function () {
    var self = this, given = arguments;
    return shared.runWithRights(function () { return callBack.apply(self, given); });
  };
};

var work = {whenStarted: [], whenPrepared: []};

// Once the plug-ins have started.
shared.whenStarted = function (task) { work.whenStarted.push(task); };
// Before menus and pages that scripts define are first needed.
shared.whenPrepared = function (task) { work.whenPrepared.push(task); };

shared.runWorkOf = function (moment) {
  if (typeof Collab === "undefined") return;  // a viewer without its plug-in
  work[moment].splice(0).forEach(function (task) { task(); });
};

/*
 * Fills the global object of a context, in steps that depend on the realm. The prelude, itself a
 * script, goes first: it replaces Date, adds toSource and deletes two of the engine's own globals.
 * Native members follow. Each realm gets the console, while app, event and the library are kept
 * from sandboxes, and the viewer object from guests as well.
 */
#include "host/script/Globals.h"

#include "host/api/ScriptMembers.h"
#include "host/core/Console.h"
#include "host/core/Errors.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptLibrary.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptRunner.h"
#include "host/script/ScriptText.h"

namespace viewer {
namespace {

// Dates are read as people and PDF tools write them ("13 March 2006 10:20:30 GMT", "... +05:30"), and everything can be
// written as source. What reaches into the engine itself is no business of scripts.
constexpr std::string_view kPrelude = R"js(
(function () {
  var months = "janfebmaraprmayjunjulaugsepoctnovdec";
  var written = /^\s*(\d{1,2})\s+([a-z]{3})[a-z]*\s+(\d{4})(?:\s+(\d{1,2}):(\d{2})(?::(\d{2}))?)?\s*(gmt|utc|z)?\s*(?:([+-])(\d{2}):?(\d{2}))?\s*$/i;
  var Engine = Date, parse = Date.parse;

  function read(text) {
    var parts = written.exec(text);
    var month = parts ? months.indexOf(parts[2].toLowerCase()) : -1;
    if (month < 0 || month % 3 !== 0) return parse(text);
    var fields = [+parts[3], month / 3, +parts[1], +parts[4] || 0, +parts[5] || 0, +parts[6] || 0];
    if (!parts[7] && !parts[8])
      return new Engine(fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]).getTime();
    var east = parts[8] ? (+parts[9] * 60 + +parts[10]) * (parts[8] === "-" ? -1 : 1) : 0;
    return Engine.UTC.apply(null, fields) - east * 60000;
  }

  function ReadableDate(year, month, date, hours, minutes, seconds, milliseconds) {
    if (!(this instanceof Engine)) return Engine();
    switch (arguments.length) {
      case 0: return new Engine();
      case 1: return new Engine(typeof year === "string" ? read(year) : year);
      default:
        return new Engine(year, month, date === undefined ? 1 : date, hours || 0, minutes || 0, seconds || 0,
                          milliseconds || 0);
    }
  }
  ReadableDate.prototype = Engine.prototype;
  ReadableDate.now = Engine.now;
  ReadableDate.UTC = Engine.UTC;
  ReadableDate.parse = read;
  function hide(object, name, value) {
    Object.defineProperty(object, name, {value: value, writable: true, configurable: true});
  }
  hide(Engine.prototype, "constructor", ReadableDate);
  hide(this, "Date", ReadableDate);

  function source(value, outer) {
    if (value instanceof Engine) return "(new Date(" + value.getTime() + "))";
    if (typeof value === "function") return "(" + value + ")";
    if (value === undefined || value === null || typeof value !== "object") return "" + JSON.stringify(value);
    if (value instanceof String || value instanceof Number || value instanceof Boolean)
      return "(new " + value.constructor.name + "(" + JSON.stringify(value) + "))";
    if (outer.indexOf(value) >= 0) return "null";
    var inner = outer.concat([value]);
    if (Array.isArray(value)) return "[" + value.map(function (each) { return source(each, inner); }).join(", ") + "]";
    return "{" + Object.keys(value).map(function (key) {
      return (/^[a-z_$][\w$]*$/i.test(key) ? key : JSON.stringify(key)) + ":" + source(value[key], inner);
    }).join(", ") + "}";
  }
  hide(Object.prototype, "toSource", function () {
    var text = source(this, []);
    return text.charAt(0) === "{" ? "(" + text + ")" : text;
  });
  delete this.Duktape;
  delete this.CBOR;
}).call(this);
)js";

bool println(QSObject, const char*, QSArguments arguments, QSValue) {
  std::string line;
  // Arguments are joined with single spaces, so println("a", 1) prints "a 1". The space depends on
  // what the line holds so far, not on the position: after an empty first argument there is none.
  for (QSValueRec& each : arguments->values) line += std::string(line.empty() ? "" : " ") + textOf(each);
  printLine(line);
  return true;
}

bool clear(QSObject, const char*, QSArguments, QSValue) {
  clearConsole();
  return true;
}

bool getApp(QSObject global, const char*, QSValue value) {
  value->content = ObjectReference(applicationObject(global->context));
  return true;
}

bool getEvent(QSObject, const char*, QSValue value) {
  QSObject event = QSHFT::currentEvent();
  // An event belongs to the realm that it came up in. A script of another realm, running while
  // that event is current, must not get hold of its object; the value then stays as it came, and
  // the read still counts as answered.
  if (event && event->context->realm == value->context->realm) value->content = ObjectReference(event);
  return true;
}

using members::Access;
using Member = members::MemberOf<members::AnyObject>;

constexpr Member kOfConsole[] = {
    members::method<&println, Access::anybody>("println"),
    members::method<&clear, Access::anybody>("clear"),
};
// Both are getters rather than stored values, because the current event changes from one run to
// the next while the global object stays.
constexpr Member kGlobals[] = {
    members::readOnly<&getApp, Access::anybody>("app"),
    members::readOnly<&getEvent, Access::anybody>("event"),
};

void addConsole(QSContext context) {
  const ObjectReference console = newObject(context, "Console");
  members::addMembers(console.get(), kOfConsole);
  setProperty(context->global.get(), "console", {context, console});
}

}  // namespace

void fillGlobals(QSContext context) {
  // How the prelude reads a date, by example: in "13 March 2006 10:20:30 +05:30" it finds "mar" at
  // position 6, which makes month 2 counted from zero, and takes 330 minutes off, which leaves
  // 04:50:30 UTC. Without a zone the time is local, and a text of another form goes to the
  // engine's own parser. A prelude that fails is an error of the host, reported with the
  // description of the script's exception.
  if (!runText(context, kPrelude, "viewer", context->global.get()))
    raise(kErrorBadState, describe(context->exception, "viewer").c_str());
  addConsole(context);
  // A sandbox ends up with the prelude's changes and the console, and nothing that leads to the
  // application or a document.
  if (context->realm->kind == ScriptRealm::kSandbox) return;
  QSObject global = context->global.get();
  addLibraryMembers(global);
  if (!context->realm->isGuest()) addViewerObject(global);
  members::addMembers(global, kGlobals);
}

}  // namespace viewer

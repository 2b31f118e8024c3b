/*
 * Builds a PDF full of comments by letting the viewer run as a child process and add them. A
 * generated script and a path for the result go out on the command line, and the saved file comes
 * back as a string of bytes. The parent waits for the child to end before it reads, and a failed
 * child ends the parent too.
 */
#include "bench/ReviewedFile.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

#include "host/core/files/Files.h"
#include "samples/Places.h"

namespace bench {
namespace {

// Needs `count` and `isOnOnePage` declared in front of it. Pages rise with the index: 1,440
// comments on 720 pages make two for each, so comment 3 is on page 1. On one page the notes pair
// up: the first is remembered, the second replies to it and clears the entry, and the third begins
// a new pair.
constexpr const char* kScript = R"(
var kinds = ["Text", "Highlight", "StrikeOut", "FreeText", "Square", "Ink", "Line"];
var texts = ["Please check this figure.", "The table above says otherwise: is the year wrong, or the sum?",
             "I would leave this out. It was said in the introduction, and no reader has forgotten it by now.",
             "Agreed with Ann on the telephone; the next version has it. See the minutes of the third meeting, page 4."];
var notes = {};
for (var i = 0; i < count; ++i) {
  var page = isOnOnePage ? 0 : Math.floor(i * this.numPages / count), x = 40 + i * 7 % 400, y = 40 + i * 13 % 600, kind = kinds[i % 7];
  var comment = {type: kind, page: page, author: "Reviewer " + i * 11 % 20, contents: texts[i % 4],
                 strokeColor: ["RGB", i % 3 / 2, 0.4, i % 5 / 4]};
  if (kind === "Text") comment.point = [x, y];
  else if (kind === "Highlight" || kind === "StrikeOut") comment.quads = [[x, y + 12, x + 120, y + 12, x, y, x + 120, y]];
  else if (kind === "Ink") comment.gestures = [[[x, y], [x + 20, y + 30], [x + 60, y + 10], [x + 90, y + 40]]];
  else if (kind === "Line") comment.points = [[x, y], [x + 100, y + 40]];
  else comment.rect = [x, y, x + 100, y + 60];
  if (kind === "Text" && notes[page]) comment.inReplyTo = notes[page];  // every other note is a reply
  var name = this.addAnnot(comment).name;
  if (kind === "Text") notes[page] = comment.inReplyTo ? null : name;
}
)";

}  // namespace

std::string fileOfReview(int comments, bool isOnOnePage) {
  const std::string file = viewer::temporaryPlatformPath("pdf"), script = viewer::temporaryPlatformPath("js");
  viewer::writeWholeFile(script, "var count = " + std::to_string(comments) +
                                     ", isOnOnePage = " + (isOnOnePage ? "true" : "false") + ";" + kScript);
  std::string arguments[] = {MARQEL_PROGRAMS "/marqel-viewer", "--script", script,
                             MARQEL_SAMPLES "/long.pdf",       "--save",   file};
  // One element more than there are arguments, all null at first, so that the list ends with the
  // null pointer that posix_spawn needs.
  char* pointers[std::size(arguments) + 1] = {};
  for (size_t i = 0; i < std::size(arguments); ++i) pointers[i] = arguments[i].data();
  pid_t process = 0;
  // Stays -1 if the child can't be started, so that this aborts just as a child that ends with an
  // error does.
  int status = -1;
  if (posix_spawn(&process, pointers[0], nullptr, nullptr, pointers, environ) == 0) waitpid(process, &status, 0);
  if (status != 0) std::abort();
  return viewer::readWholeFile(file);
}

}  // namespace bench

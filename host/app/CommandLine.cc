/*
 * Turns the arguments of the program into a CommandLine, or prints why not and answers nothing.
 * readCommandLine first takes the options one by one, then adds the plain file names, and only
 * then checks which options go together, because their order on the command line is free. The
 * sample stands in when no file is named, as a copy in the user's data directory. Log-ins are
 * wiped from the arguments last, when their values have been copied.
 */
#include "host/app/CommandLine.h"

#include <getopt.h>
#include <glib.h>

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <set>

#include "host/net/Address.h"

namespace viewer {
namespace {

namespace fs = std::filesystem;

constexpr const char* kUsage =
    "usage: marqel-viewer [options] [FILE.pdf]...\n"
    "  --picture OUT.png  draw a page with its comments into a picture\n"
    "  --page N           which page, from 1\n"
    "  --save OUT.pdf     save the document\n"
    "  --script FILE.js   run a script on the document; may be repeated\n"
    "  --command NAME     run a command on it: Summarize, DeleteAll\n"
    "  --set KEY=VALUE    a parameter of that command; may be repeated\n"
    "  --review URL       open the document at this address for its review, in place of FILE.pdf\n"
    "FILE.pdf and OUT.pdf may be addresses on a WebDAV server: https://server/team/report.pdf\n"
    "With one of the other options no window opens, no display is needed, and there is one file.\n";

// The reason may point into a temporary string, as it does in readCommandLine: that string lives
// until the call is over, and nothing keeps the pointer.
std::optional<CommandLine> refuse(const char* reason) {
  std::fprintf(stderr, "marqel-viewer: %s\n", reason);
  return std::nullopt;
}

// The whole text has to be the number: "12" gives 12, while "3x", "+3", " 3", "0" and "-3" give
// nothing. A number too large for an int is an error of from_chars and gives nothing either.
std::optional<int> positiveNumber(const char* text) {
  int number = 0;
  const char* end = text + std::strlen(text);
  const auto [last, error] = std::from_chars(text, end, number);
  if (error != std::errc() || last != end || number < 1) return std::nullopt;
  return number;
}

// Builds make the sample anew. What people save into it lasts in a copy of their own, which nobody replaces.
// Whoever has no place for one may still look at it.
fs::path ownCopyOf(const fs::path& sample) {
  std::error_code error;
  const fs::path copy = fs::path(g_get_user_data_dir()) / "marqel" / sample.filename();
  if (fs::exists(copy, error)) return copy;
  // The copy grows under another name and gets its own only when complete. Otherwise a copy that
  // was broken off would exist at the next start and be taken as it is. A leftover ".part" is
  // overwritten.
  const fs::path begun = copy.string() + ".part";
  fs::create_directories(copy.parent_path(), error);
  // The error of create_directories needs no check of its own: without the directory this copy
  // fails too and sets the error anew.
  fs::copy_file(sample, begun, fs::copy_options::overwrite_existing, error);
  if (!error) fs::rename(begun, copy, error);
  if (!error) return copy;
  std::fprintf(stderr,
               "marqel-viewer: %s could not be made: %s. What you save into the sample goes with the next build.\n",
               copy.c_str(), error.message().c_str());
  return sample;
}

// Others on this machine can list the arguments of a program for as long as it runs.
void hideLogIns(int argc, char** argv) {
  for (int i = 1; i < argc; ++i)
    if (char* address = strcasestr(argv[i], "http")) {
      // The text is replaced in place, so its length must stay the same. If 40 characters shrink
      // to 32, resize adds 8 zero bytes, which wipe the old end; a longer text would be cut. The
      // search for "http" also finds an address behind "--save=".
      std::string hidden = withoutLogIn(address);
      hidden.resize(std::strlen(address));
      hidden.copy(address, hidden.size());
    }
}

}  // namespace

// Answers the name under which GdkPixbuf knows the format, or null for an ending that is not
// supported. Capitals do not matter: "out.JPG" gives "jpeg", "out" without an ending gives "png",
// "out.gif" gives null.
const char* pictureTypeOf(const std::string& path) {
  const std::string extension = fs::path(path).extension();
  const auto is = [&](const char* known) { return g_ascii_strcasecmp(extension.c_str(), known) == 0; };
  return is(".png") || is("") ? "png" : is(".jpg") || is(".jpeg") ? "jpeg" : nullptr;
}

std::optional<CommandLine> readCommandLine(int argc, char** argv) {
  // The values start at 1 and follow the order of the table below, because options[found - 1]
  // looks up the name: kSave is 3 and options[2] is "save". A new option has to go into both at
  // the same place. Those from kSample on are exempt from the check for repetition.
  enum { kPicture = 1, kPage, kSave, kScript, kCommand, kSet, kReview, kSample, kHelp };
  static const option options[] = {{"picture", required_argument, nullptr, kPicture},
                                   {"page", required_argument, nullptr, kPage},
                                   {"save", required_argument, nullptr, kSave},
                                   {"script", required_argument, nullptr, kScript},
                                   {"command", required_argument, nullptr, kCommand},
                                   {"set", required_argument, nullptr, kSet},
                                   {"review", required_argument, nullptr, kReview},
                                   {"sample", required_argument, nullptr, kSample},  // ./run has one
                                   {"help", no_argument, nullptr, kHelp},
                                   {}};
  CommandLine line;
  std::string sample;
  std::set<int> given;
  for (int found; (found = getopt_long(argc, argv, "", options, nullptr)) != -1;) {
    const bool mayBeRepeated = found == kScript || found == kSet;
    // The insertion comes before the test of mayBeRepeated, so repeatable options are recorded as
    // well. For an unknown option getopt_long answers '?', which is 63 and so above kSample; it
    // goes on to the default case.
    if (found > 0 && found < kSample && !given.insert(found).second && !mayBeRepeated)
      return refuse((std::string("one --") + options[found - 1].name + " at a time, please").c_str());
    // An empty value, as in "--save=", would later look as if the option had not been given, since
    // the checks below go by empty().
    if (optarg && !*optarg) return refuse((std::string("--") + options[found - 1].name + " needs a value").c_str());
    switch (found) {
      case kPicture:
        line.picture = optarg;
        break;
      case kPage:
        if (const std::optional<int> page = positiveNumber(optarg))
          line.page = *page;
        else
          return refuse("--page needs a number from 1");
        break;
      case kSave:
        line.save = optarg;
        break;
      case kScript:
        line.scripts.push_back(optarg);
        break;
      case kCommand:
        line.command = optarg;
        break;
      case kSet:
        line.settings.push_back(optarg);
        break;
      case kReview:
        if (!looksLikeAddress(optarg)) return refuse("--review needs an http or https address");
        // The address takes the place of a file name. A FILE.pdf beside it makes two files, which
        // the check after the loop refuses.
        line.files = {optarg};
        line.isReview = true;
        break;
      case kSample:
        sample = optarg;
        break;
      case kHelp:
        std::fputs(kUsage, stdout);
        std::exit(EXIT_SUCCESS);
      default:
        // getopt_long has already printed what was wrong with the option; the usage follows it.
        std::fputs(kUsage, stderr);
        return std::nullopt;
    }
  }
  // getopt_long has moved the plain arguments behind the options by now, so they start at optind
  // wherever they stood.
  line.files.insert(line.files.end(), argv + optind, argv + argc);
  if (line.files.size() > 1 && (line.isReview || line.isBatch())) return refuse("one file at a time, please");
  // This comes before the check for a missing file, so an option that needs a file is content with
  // the sample.
  if (line.files.empty() && !sample.empty()) {
    line.files = {ownCopyOf(sample)};
    line.isSample = true;
  }
  if (line.isBatch() && line.files.empty()) return refuse("this option needs a PDF file");
  if (!line.picture.empty() && !pictureTypeOf(line.picture)) return refuse("--picture writes .png and .jpg files");
  // Asks the set, because line.page is a plain number that does not show whether the option was
  // given.
  if (given.contains(kPage) && line.picture.empty()) return refuse("--page goes with --picture");
  if (!line.settings.empty() && line.command.empty()) return refuse("--set goes with --command");
  // Has to stay behind the last use of argv, whose text it changes.
  hideLogIns(argc, argv);
  return line;
}

}  // namespace viewer

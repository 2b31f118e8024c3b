/*
 * Gathers paragraphs about a run of redactions and joins them with blank lines. A call that has
 * nothing to tell, such as one with no pages or no names, adds no paragraph, so callers need not
 * check first and isEmpty() stays true after a run without incident. Failures and a cancel go to
 * the front; the rest stands in the order of the calls.
 */
#include "plugin/stamps/redaction/RedactionReport.h"

#include "plugin/core/text/CHSText.h"
#include "plugin/platform/unix/LocalizedStrings.h"
#include "resources/strings/redaction.h"

namespace {

using Texts = std::vector<std::string>;

std::string filled(StrIDS pattern, const std::string& value, size_t number = 0) {
  CHSText text(mdGetString(pattern));
  // The number goes in first, so that a file name which itself contains "%n%" is left as it is.
  text.replace("%n%", CHSText(number));
  text.replace("%s", value);
  return text.utf8();
}

// The list gets no longer than an alert can hold.
std::string listOf(const Texts& items) {
  constexpr size_t kMost = 40;
  std::string list;
  for (size_t index = 0; index < std::min(items.size(), kMost); ++index) list += (index ? ", " : "") + items[index];
  // Of 43 items, the first 40 are listed and the pattern tells of 3 more.
  return items.size() > kMost ? filled(IDS_REDACT_AND_MORE, list, items.size() - kMost) : list;
}

// "1, 4-7"
std::string listOf(const std::set<int32_t>& pages) {
  Texts runs;
  // Pages 0, 3, 4, 5 and 6 give "1" and "4-7": the set is sorted, so neighbours follow each other,
  // and people count from 1. The limit in the other listOf then applies to runs, not to pages.
  for (auto page = pages.begin(); page != pages.end();) {
    const int32_t first = *page;
    int32_t last = first;
    while (++page != pages.end() && *page == last + 1) ++last;
    runs.push_back(std::to_string(first + 1) + (last > first ? "-" + std::to_string(last + 1) : ""));
  }
  return listOf(runs);
}

std::string about(const std::string& name, const std::string& text) { return name.empty() ? text : name + ": " + text; }

}  // namespace

void RedactionReport::addEmptyMarks(const std::string& name, const std::set<int32_t>& pages) {
  const StrIDS pattern = pages.size() == 1 ? IDS_REDACT_EMPTY_MARK : IDS_REDACT_EMPTY_MARKS;
  if (!pages.empty()) paragraphs_.push_back(about(name, filled(pattern, listOf(pages))));
}

void RedactionReport::addPagesShowingOriginals(const std::string& name, const std::set<int32_t>& pages) {
  const StrIDS pattern = pages.size() == 1 ? IDS_REDACT_ORIGINAL_ON_PAGE : IDS_REDACT_ORIGINAL_ON_PAGES;
  if (!pages.empty()) paragraphs_.push_back(about(name, filled(pattern, listOf(pages))));
}

void RedactionReport::addRecognisedPages(const std::string& name, const std::set<int32_t>& pages) {
  const StrIDS pattern = pages.size() == 1 ? IDS_REDACT_SCAN_ON_PAGE : IDS_REDACT_SCAN_ON_PAGES;
  if (!pages.empty()) paragraphs_.push_back(about(name, filled(pattern, listOf(pages))));
}

void RedactionReport::addLosses(const std::string& name, const PDRedactionLosses& losses) {
  // Two comments and one field lost make two entries. Kinds with a count of zero stay out, and
  // without any loss there is no paragraph.
  Texts kinds;
  for (const auto& [count, kind] : {std::pair(losses.comments, IDS_REDACT_LOST_COMMENTS),
                                    {losses.links, IDS_REDACT_LOST_LINKS},
                                    {losses.fields, IDS_REDACT_LOST_FIELDS},
                                    {losses.files, IDS_REDACT_LOST_FILES},
                                    {losses.letters, IDS_REDACT_LOST_LETTERS}})
    if (count > 0) kinds.push_back(filled(kind, "", size_t(count)));
  if (!kinds.empty()) paragraphs_.push_back(about(name, filled(IDS_REDACT_LOST, listOf(kinds))));
}

void RedactionReport::addFailure(const std::string& name, const std::string& reason) {
  // The latest call stands first, even before a failure that was added earlier.
  paragraphs_.insert(paragraphs_.begin(), about(name, reason));
}

void RedactionReport::addCancel() { paragraphs_.insert(paragraphs_.begin(), mdGetString(IDS_REDACT_CANCELLED)); }

void RedactionReport::addSkipped(const Texts& names) {
  if (!names.empty()) paragraphs_.push_back(filled(IDS_REDACT_NOT_OPENED, listOf(names)));
}

void RedactionReport::addDone(const Texts& names) {
  if (!names.empty()) paragraphs_.push_back(filled(IDS_REDACT_DONE_IN, listOf(names)));
}

void RedactionReport::addNotReached(const Texts& names) {
  if (!names.empty()) paragraphs_.push_back(filled(IDS_REDACT_NOT_REACHED, listOf(names)));
}

std::string RedactionReport::text() const {
  std::string text;
  for (const std::string& paragraph : paragraphs_) text += (text.empty() ? "" : "\n\n") + paragraph;
  return text;
}

// Rich text as XHTML: /RC of annotations, and what travels between reviewers.
//
// What we write comes back as the same runs, to the last space and line end; what others write is read as far
// as it speaks of text. It may come from anybody: nothing outside is loaded, and depth and size have limits.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/text/RichText.h"

namespace viewer {

std::string markupOf(const RichText& text);  // UTF-8

// Answers nothing when the text is no XHTML, or damaged.
std::optional<RichText> runsOfMarkup(std::string_view markup);

// Reads text that may be plain. Only a whole document with the name space of XHTML counts as markup: people write about
// "<b>" too.
RichText runsOfText(const std::u16string& text);

// Removes characters that XML cannot hold. They do not show either.
std::u16string withoutControls(std::u16string_view text);

}  // namespace viewer

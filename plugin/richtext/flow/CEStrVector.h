// The lines of a wrapped text (see EStrWrap) as one text again: indexes into the whole against lines and columns.
//
// Nothing in Marqel calls these: texts are edited in views of the viewer (ui/framework/views/CHVTextEditView.h).
#pragma once

#include <cstdint>
#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

// Where the caret stands when its index is the end of a line and the beginning of the next.
enum class CaretDensity : int32_t { kEndOfLine = 0, kStartOfNextLine = 1 };

struct LineIndex {
  int32_t line = 0;
  int32_t column = 0;
  friend bool operator==(const LineIndex&, const LineIndex&) = default;
};

// Every unit counts, line feeds too. With crToNextLine the place behind a carriage return is on the next line,
// behind that of the last line as well. Past the end: behind the last line.
LineIndex CEStrVectorGetLineIndexFromIndex(const std::vector<CEStr>& lines, int32_t index, CaretDensity density,
                                           bool crToNextLine);
// Without countLF the answer is an index into the text that was wrapped. Places outside count as the nearest inside.
int32_t CEStrVectorGetIndexFromLineIndex(const std::vector<CEStr>& lines, LineIndex place, bool countLF);
// Counts the lines that end in a line feed between the indexes; end -1: up to the last. Without countLF they are
// indexes into the text that was wrapped.
int32_t CEStrVectorCountLF(const std::vector<CEStr>& lines, int32_t start, int32_t end, bool countLF);

// The offset of the character on its own line. Behind the last line there is no offset, and the width is -1 em.
TextPosition CEStrVectorGetOffsetFromIndex(const std::vector<CEStr>& lines, PDFont font, int32_t index,
                                           CaretDensity density, bool crToNextLine);
// The index in the whole text, the offset of that character on its line. Past the end of the line the index is that
// behind its last character, which for dropCR and dropLF is not the line end. dropLF also leaves line feeds uncounted.
TextPosition CEStrVectorGetIndexFromOffset(const std::vector<CEStr>& lines, PDFont font, int32_t line, HSFixed offset,
                                           bool dropCR, bool dropLF);

// The vector grows as needed.
void CEStrVectorSetUCSBytesWithSize(std::vector<CEStr>& lines, std::u16string_view units, int32_t line);

// The plug-in's own cursors. They are pictures in black and white that any module can bring along.
#pragma once

#include <cstdint>

#include "host/api/HavrView.h"

enum MDCursor : int32_t {
  kScaleAllCursor = 0,
  kPlaceStampCursor = 1,
  kInsertCommentCursor = 2,
  kEmbedFileCursor = 3,
  kTextMarqueeCursor = 4,
  kTypewriterCursor = 5,
  kPlaceAudioCursor = 6,
  kVertexMoveCursor = 7,
  kTextBoxMoveCursor = 8,
  kRotateMarkupCursor = 9,
};

// A cursor for HavrView::setCursor; the same one at every request. Null for an unknown number, and without a screen.
HVCursor mdGetCursor(int32_t id);
unsigned long mdGetXCursor(int32_t id);  // a new one of the X display, or 0
int32_t mdGetNumCursors();

// What a module exports for each of its cursors. Rows begin at the lowest bit of their first byte.
struct MDCursorPicture {
  int32_t id;
  const char* name;
  const uint8_t* black;
  const uint8_t* mask;  // what is neither black nor transparent is white; null: only black is there
  int32_t width, height;
  int32_t hotX, hotY;
};
extern "C" {
using LocalGetNumCursors = int32_t();
using LocalGetCursor = const MDCursorPicture*(int32_t id);  // null for an unknown one
}

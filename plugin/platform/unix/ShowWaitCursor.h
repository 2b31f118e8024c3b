// Shows the busy cursor for as long as it lives.
#pragma once

#include "host/api/HavrView.h"

struct ShowWaitCursor {
  ShowWaitCursor() { HavrView::setWaitCursor(true); }
  ~ShowWaitCursor() { HavrView::setWaitCursor(false); }
  ShowWaitCursor(const ShowWaitCursor&) = delete;
  ShowWaitCursor& operator=(const ShowWaitCursor&) = delete;
};

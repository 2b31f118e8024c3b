// The rows above the pages that tell what the document takes part in, each with its buttons.
#pragma once

#include <gtk/gtk.h>

#include <memory>
#include <vector>

#include "host/api/HostTypes.h"

namespace viewer {

class MessageBar {
 public:
  MessageBar();
  ~MessageBar();
  MessageBar(const MessageBar&) = delete;
  MessageBar& operator=(const MessageBar&) = delete;

  GtkWidget* widget() const { return column_; }
  // A null document shows no rows.
  void refresh(HVDoc document);

 private:
  class Row;

  GtkWidget* column_;
  std::vector<std::unique_ptr<Row>> rows_;
};

}  // namespace viewer

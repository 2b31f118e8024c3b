// What the viewer knows of a kind of comment: its name in the language of the person, and its icon.
//
//   withSubtypeInfo(Text_K, [&](const HVAnnotHandlerInfo& info) { title = info.name; });
#pragma once

#include <utility>

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

// `use` is not called when nobody has registered the kind. The record is good until `use` returns.
template <class Use>
void withSubtypeInfo(HSAtom subtype, Use use) {
  HVAnnotHandler* const handler = HavrView::annotationHandlerOfSubtype(subtype);
  HVAnnotHandlerInfo* const info = handler && handler->getInfo ? handler->getInfo(handler) : nullptr;
  if (!info) return;
  guarded([&] { use(std::as_const(*info)); });
  if (handler->deleteInfo) handler->deleteInfo(handler, info);
}

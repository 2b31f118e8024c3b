// Connects a GTK signal to a member function:
//
//   connect<&PageArea::resized>(widget, "size-allocate", this);
//
// The member gets the signal's arguments after the widget. When it raises, the signal goes on as if nobody had used it:
// GTK cannot pass an error on.
#pragma once

#include <glib-object.h>

#include <type_traits>

#include "host/core/Errors.h"

namespace viewer {

namespace detail {
template <auto Member>
struct Handler;
template <class Object, class Result, class... Arguments, Result (Object::*Member)(Arguments...)>
struct Handler<Member> {
  static Result call(gpointer, Arguments... arguments, gpointer object) {
    const auto tell = [&] { return (static_cast<Object*>(object)->*Member)(arguments...); };
    if constexpr (std::is_void_v<Result>) {
      shielded(tell);
    } else {
      Result answer{};
      shielded([&] { answer = tell(); });
      return answer;
    }
  }
};
}  // namespace detail

template <auto Member, class Object>
gulong connect(gpointer instance, const char* signal, Object* object) {
  return g_signal_connect(instance, signal, G_CALLBACK(&detail::Handler<Member>::call), object);
}

// The member runs after GTK's own handler.
template <auto Member, class Object>
gulong connectAfter(gpointer instance, const char* signal, Object* object) {
  return g_signal_connect_after(instance, signal, G_CALLBACK(&detail::Handler<Member>::call), object);
}

}  // namespace viewer

// One of many types, of which most are plain numbers and records.
//
// std::variant goes through a table of functions to copy, move or destroy one of so many types. Here the plain
// ones are copied as bytes and need no end, which makes a map of such values about twice as fast. The first type
// is std::monostate.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <type_traits>
#include <utility>
#include <variant>

template <class... Types>
class QuickVariant {
 public:
  template <std::size_t Index>
  using Type = std::variant_alternative_t<Index, std::variant<Types...>>;

  QuickVariant() noexcept {}
  template <std::size_t Index, class... Arguments>
  explicit QuickVariant(std::in_place_index_t<Index>, Arguments&&... arguments) {
    std::construct_at(at<Index>(), std::forward<Arguments>(arguments)...);
    index_ = Index;
  }
  QuickVariant(const QuickVariant& other) {
    take(other, [this, &other](auto index) { std::construct_at(at<index>(), *other.template at<index>()); });
  }
  QuickVariant(QuickVariant&& other) noexcept { takeFrom(other); }
  QuickVariant& operator=(const QuickVariant& other) { return *this = QuickVariant(other); }
  QuickVariant& operator=(QuickVariant&& other) noexcept {
    if (this == &other) return *this;
    end();
    takeFrom(other);
    return *this;
  }
  ~QuickVariant() { end(); }

  std::size_t index() const { return index_; }

  // Null when it is of another type.
  template <std::size_t Index>
  Type<Index>* getIf() {
    return index_ == Index ? at<Index>() : nullptr;
  }
  template <std::size_t Index>
  const Type<Index>* getIf() const {
    return index_ == Index ? at<Index>() : nullptr;
  }

  template <std::size_t Index, class... Arguments>
  Type<Index>& emplace(Arguments&&... arguments) {
    *this = QuickVariant(std::in_place_index<Index>, std::forward<Arguments>(arguments)...);
    return *at<Index>();
  }

  // Calls back with the index as a constant.
  template <class Visit>
  void visitIndex(Visit visit) const {
    [&]<std::size_t... Index>(std::index_sequence<Index...>) {
      ((Index == index_ && (visit(std::integral_constant<std::size_t, Index>()), true)) || ...);
    }
    (std::index_sequence_for<Types...>());
  }

 private:
  static constexpr bool kIsPlain[] = {std::is_trivially_copyable_v<Types>...};
  static constexpr std::size_t kPlainSize = std::max({std::is_trivially_copyable_v<Types> ? sizeof(Types) : 0 ...});

  template <std::size_t Index>
  Type<Index>* at() {
    return reinterpret_cast<Type<Index>*>(bytes_);
  }
  template <std::size_t Index>
  const Type<Index>* at() const {
    return reinterpret_cast<const Type<Index>*>(bytes_);
  }

  template <class Construct>
  void take(const QuickVariant& other, Construct construct) {
    if (kIsPlain[other.index_]) {
      std::memcpy(bytes_, other.bytes_, kPlainSize);
    } else {
      other.visitIndex([&construct](auto index) {
        if constexpr (!kIsPlain[index]) construct(index);
      });
    }
    index_ = other.index_;
  }
  void takeFrom(QuickVariant& other) noexcept {
    take(other, [this, &other](auto index) { std::construct_at(at<index>(), std::move(*other.template at<index>())); });
  }
  void end() noexcept {
    if (kIsPlain[index_]) return;
    visitIndex([this](auto index) { std::destroy_at(at<index>()); });
  }

  alignas(Types...) std::byte bytes_[std::max({sizeof(Types)...})];
  uint32_t index_ = 0;
};

// One object for equal numbers, names, booleans and short strings.
//
// qpdf spends a quarter of a kilobyte on each of them, a comment has some seventy, and most are the same in every
// comment. Nobody can write into such a value, so any number of containers may hold it.
#pragma once

#include <functional>
#include <qpdf/QPDFObjectHandle.hh>
#include <string>
#include <string_view>
#include <unordered_map>

namespace viewer {

class SharedValues {
 public:
  // Values that have not been asked for in a long time are handed to `drop`.
  explicit SharedValues(std::function<void(QPDFObjectHandle&)> drop) : drop_(std::move(drop)) {}

  QPDFObjectHandle boolean(bool value);
  QPDFObjectHandle integer(int value);
  QPDFObjectHandle real(std::string_view digits);
  QPDFObjectHandle name(std::string_view withSlash);
  QPDFObjectHandle string(std::string_view bytes);

 private:
  using Values = std::unordered_map<std::string, QPDFObjectHandle>;  // by a letter for the type, and the text

  template <class Make>
  QPDFObjectHandle find(char type, std::string_view text, Make make);

  Values recent_, older_;
  std::function<void(QPDFObjectHandle&)> drop_;
};

}  // namespace viewer

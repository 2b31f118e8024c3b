/*
 * Turns the bytes of a DNS reply into PTR targets, services and TXT data. The constructor walks
 * the message with one Cursor, past header and questions and then through the answer records, and
 * gives the data of each record a Cursor of its own. After a failed read a Cursor is empty and its
 * numbers are 0, so the loops end and what was stored before stays.
 */
#include "plugin/net/discovery/DNSAnswer.h"

#include <arpa/nameser.h>

namespace {

// Reads a part of the message from its start to its end. Once something is missing, all that follows is.
class Cursor {
 public:
  Cursor(std::span<const uint8_t> message, std::span<const uint8_t> part) : message_(message), rest_(part) {}

  bool isGood() const { return isGood_; }
  bool isAtEnd() const { return rest_.empty(); }

  std::span<const uint8_t> take(std::size_t count) {
    isGood_ = isGood_ && count <= rest_.size();
    const std::span<const uint8_t> taken = rest_.first(isGood_ ? count : 0);
    rest_ = isGood_ ? rest_.subspan(count) : taken;
    return taken;
  }
  uint16_t getNumber(std::size_t bytes = 2) {
    uint16_t number = 0;
    for (const uint8_t byte : take(bytes)) number = uint16_t(number << 8 | byte);
    return number;
  }

  // A compressed name points back into the message, so unpacking needs message_ too; length counts
  // only the bytes used at this place.
  std::string getDNSString() {
    uint8_t labels[NS_MAXCDNAME];
    const int length = isAtEnd() ? -1
                                 : ns_name_unpack(message_.data(), std::to_address(message_.end()), rest_.data(),
                                                  labels, sizeof labels);
    // No part holds SIZE_MAX bytes, so a malformed name makes the cursor bad and the loop below
    // leaves labels unread.
    take(length < 0 ? SIZE_MAX : std::size_t(length));
    std::string name;
    for (const uint8_t* label = labels; isGood_ && *label != 0; label += *label + 1) {
      for (const uint8_t byte : std::span(label + 1, *label)) {
        if (byte == 0) break;
        if (byte == '.' || byte == '\\') name += '\\';
        name += char(byte);
      }
      name += '.';
    }
    return name;
  }

 private:
  std::span<const uint8_t> message_, rest_;
  bool isGood_ = true;
};

// Appends the strings up to the first empty one.
void appendStrings(Cursor data, std::string& txtData) {
  // Data that has run out reads as length 0 and ends the loop too; a string that is cut off is
  // dropped.
  while (const uint16_t length = data.getNumber(1)) {
    const std::span<const uint8_t> text = data.take(length);
    if (data.isGood()) txtData.append(1, char(length)).append(text.begin(), text.end());
  }
}

}  // namespace

DNSAnswer::DNSAnswer(std::span<const uint8_t> message) {
  Cursor cursor(message, message);
  cursor.take(4);  // number and flags
  const int questions = cursor.getNumber(), answers = cursor.getNumber();
  cursor.take(4);  // the counts of the other sections
  for (int i = 0; i < questions && cursor.isGood(); ++i) {
    cursor.getDNSString();
    cursor.take(NS_QFIXEDSZ);
  }
  for (int i = 0; i < answers && cursor.isGood(); ++i) {
    const std::string owner = cursor.getDNSString();
    const uint16_t type = cursor.getNumber();
    cursor.take(6);  // class and time to live
    // The outer cursor moves past the data whatever the type, so unknown records are skipped.
    Cursor data(message, cursor.take(cursor.getNumber()));
    if (type == ns_t_ptr) {
      if (std::string name = data.getDNSString(); data.isGood()) instances.push_back(std::move(name));
    } else if (type == ns_t_srv) {
      data.take(4);  // priority and weight
      // Braces evaluate from left to right, so the port is read before the target.
      if (SRVInfo service{data.getNumber(), data.getDNSString()}; data.isGood()) services[owner] = std::move(service);
    } else if (type == ns_t_txt) {
      appendStrings(data, txtData[owner]);
    }
  }
}

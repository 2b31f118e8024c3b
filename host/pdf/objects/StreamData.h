// Reads and writes the data of PDF streams.
#pragma once

#include <qpdf/QPDFObjectHandle.hh>
#include <string>

namespace viewer {

// A limit, since a few kilobytes can be made to unfold into more than any machine holds.
inline constexpr size_t kLargestStream = size_t(1) << 30;
inline constexpr size_t kLargestText = size_t(2) << 20;  // of a comment, say

// Answers the data as stored, without the file's encryption. Raises when the file ends too early.
std::string storedData(QPDFObjectHandle stream);
// Answers the data with all filters undone. Raises for filters that are not known, and for data that grow beyond
// reason.
std::string decodedData(QPDFObjectHandle stream, size_t most = kLargestStream);
// Does the same for a text: answers as much as there is, and no more than a text may have.
std::string textData(QPDFObjectHandle stream, size_t most = kLargestText);
// Answers the data as stored, as much as there is.
std::string availableData(QPDFObjectHandle stream);
int64_t storedLength(QPDFObjectHandle stream);

// Encodes the data as the dictionary's /Filter says: a name or an array of names. Raises for filters
// that only read. /DecodeParms, which tell how data were prepared for the filter, are taken out.
std::string encodedData(std::string data, QPDFObjectHandle dictionary);

// Gives the stream other data, which are in the form that its dictionary tells.
void setStoredData(QPDFObjectHandle stream, const std::string& data);

}  // namespace viewer

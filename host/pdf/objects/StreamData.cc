/*
 * Reads the data of streams through qpdf pipelines that end in a string or a counter, and encodes
 * and stores new data. storedData and decodedData raise when qpdf reports a failure; textData and
 * availableData ignore that report and answer what arrived. To write, pass plain data through
 * encodedData with the stream's dictionary, then give the result to setStoredData, which encodes
 * nothing itself.
 */
#include "host/pdf/objects/StreamData.h"

#include <algorithm>
#include <memory>
#include <qpdf/Pl_Count.hh>
#include <qpdf/Pl_Discard.hh>
#include <qpdf/Pl_Flate.hh>
#include <qpdf/Pl_RunLength.hh>
#include <qpdf/Pl_String.hh>
#include <stdexcept>
#include <vector>

#include "host/core/Errors.h"

namespace viewer {
namespace {

class LimitedText : public Pipeline {
 public:
  explicit LimitedText(std::string& text, size_t most = kLargestStream)
      : Pipeline("data", nullptr), text_(text), most_(most) {}
  void write(unsigned char const* data, size_t length) override {
    // What still fits is kept before the exception: with 10 of 16 bytes there, a write of 9 adds
    // 6. text_ must not start longer than most_, or the difference wraps round.
    const size_t taken = std::min(length, most_ - text_.size());
    text_.append(reinterpret_cast<const char*>(data), taken);
    if (taken < length) throw std::length_error("the stream is too long");
  }
  void finish() override {}

 private:
  std::string& text_;
  const size_t most_;
};

// Takes less than half the room of the buffers that qpdf has for the same.
class StoredText : public QPDFObjectHandle::StreamDataProvider {
 public:
  explicit StoredText(std::string text) : text_(std::move(text)) {}
  void provideStreamData(QPDFObjGen const&, Pipeline* pipeline) override {
    pipeline->writeString(text_);
    pipeline->finish();
  }

 private:
  const std::string text_;
};

std::string dataOf(QPDFObjectHandle stream, qpdf_stream_decode_level_e level, size_t most = kLargestStream) {
  std::string data;
  LimitedText text(data, most);
  bool filtered = false;
  const bool done = stream.pipeStreamData(&text, &filtered, 0, level, true, false);
  // filtered stays false when qpdf cannot undo the filters and passes the data on as stored, which
  // must not be taken for decoded data. At qpdf_dl_none it is false in any case.
  if (!done || (level != qpdf_dl_none && !filtered)) raise(kErrorGeneric, "The data of a stream cannot be read.");
  return data;
}

std::vector<std::string> filtersOf(QPDFObjectHandle dictionary) {
  std::vector<std::string> names;
  if (!dictionary.hasKey("/Filter")) return names;
  for (QPDFObjectHandle filter : dictionary.getKey("/Filter").wrapInArray().getArrayAsVector())
    if (filter.isName()) names.push_back(filter.getName());
  return names;
}

template <class Encoder, class... Parameters>
std::string encodedWith(const std::string& data, Parameters... parameters) {
  std::string result;
  Pl_String end("encoded", nullptr, result);
  Encoder encoder("encoder", &end, parameters...);
  encoder.writeString(data);
  // Encoders may hold data back until finish(); the result is not complete before.
  encoder.finish();
  return result;
}

std::string inHexadecimal(const std::string& data) {
  static constexpr char kDigits[] = "0123456789abcdef";
  std::string result;
  result.reserve(data.size() * 2 + 1);
  for (const char c : data) {
    // Without the cast a byte from 0x80 on would give a negative index where char is signed.
    result += kDigits[static_cast<unsigned char>(c) >> 4];
    result += kDigits[c & 15];
  }
  return result + '>';
}

}  // namespace

std::string storedData(QPDFObjectHandle stream) { return dataOf(stream, qpdf_dl_none); }
std::string decodedData(QPDFObjectHandle stream, size_t most) { return dataOf(stream, qpdf_dl_all, most); }

std::string textData(QPDFObjectHandle stream, size_t most) {
  // Without a pipeline qpdf only tells whether it can undo the filters. If it cannot, the data
  // would arrive still encoded and pass for text.
  if (!stream.pipeStreamData(nullptr, nullptr, 0, qpdf_dl_all, true, false)) return "";  // a filter is not known
  std::string data;
  LimitedText text(data, most);
  stream.pipeStreamData(&text, nullptr, 0, qpdf_dl_all, true, false);
  return data;
}

std::string availableData(QPDFObjectHandle stream) {
  std::string data;
  LimitedText text(data, data.max_size());  // nothing unfolds: it is no longer than in its file
  stream.pipeStreamData(&text, nullptr, 0, qpdf_dl_none, true, false);
  return data;
}

int64_t storedLength(QPDFObjectHandle stream) {
  Pl_Discard end;
  Pl_Count count("length", &end);
  stream.pipeStreamData(&count, nullptr, 0, qpdf_dl_none, true, false);
  return count.getCount();
}

std::string encodedData(std::string data, QPDFObjectHandle dictionary) {
  std::vector<std::string> filters = filtersOf(dictionary);
  // For [/ASCIIHexDecode /FlateDecode] the data are deflated first, and the result is written in
  // hexadecimal.
  std::reverse(filters.begin(), filters.end());  // the reader undoes the first one first
  for (const std::string& filter : filters) {
    if (filter == "/FlateDecode" || filter == "/Fl") {
      data = encodedWith<Pl_Flate>(data, Pl_Flate::a_deflate);
    } else if (filter == "/RunLengthDecode" || filter == "/RL") {
      data = encodedWith<Pl_RunLength>(data, Pl_RunLength::a_encode);
    } else if (filter == "/ASCIIHexDecode" || filter == "/AHx") {
      data = inHexadecimal(data);
    } else {
      raise(kErrorBadParameter, "Data cannot be written with this filter.");
    }
  }
  // The encoders above used no such parameters, so a reader must not find any. This comes after
  // the loop, so that a filter that raises leaves the dictionary as it was.
  dictionary.removeKey("/DecodeParms");
  return data;
}

void setStoredData(QPDFObjectHandle stream, const std::string& data) {
  stream.replaceStreamData(std::make_shared<StoredText>(data), {}, {});  // /Filter and /DecodeParms stay
}

}  // namespace viewer

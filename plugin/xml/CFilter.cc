/*
 * Converts bytes to and from Base64 or hexadecimal through small stateful filters. A filter takes
 * fragments of any length, holds an incomplete group until the next, and is flushed once after the
 * last. A reading stream pulls from its source and filters what comes; a writing stream filters
 * what it is given and passes it on, flushing when it is destroyed. Since a filter carries state,
 * each string or stream gets a new one.
 */
#include "plugin/xml/CFilter.h"

#include <glib.h>

#include <algorithm>
#include <memory>

#include "host/api/FileSystemRecord.h"
#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"

namespace {

// --- The filters ---

class CFilter {
 public:
  virtual ~CFilter() = default;
  // What the fragment yields. A group that is not complete waits for the next one.
  virtual std::string processFragment(std::string_view in) = 0;
  // The decoders keep this default, which is how an incomplete last group gets dropped.
  virtual std::string flush() { return {}; }
};

class CBase64Encoder : public CFilter {
  std::string processFragment(std::string_view in) override {
    // The room that GLib asks for without line breaks. Ten bytes get (3 + 1) * 4 + 4 = 20
    // characters, which also covers bytes held from the fragment before.
    std::string out((in.size() / 3 + 1) * 4 + 4, '\0');
    if (in.empty()) return {};
    out.resize(g_base64_encode_step(reinterpret_cast<const guchar*>(in.data()), in.size(), FALSE, out.data(), &state_,
                                    &held_));
    return out;
  }
  // A single byte "M" yields nothing in processFragment and "TQ==" here.
  std::string flush() override {
    char out[8];
    return {out, g_base64_encode_close(FALSE, out, &state_, &held_)};
  }

  gint state_ = 0, held_ = 0;
};

class CBase64Decoder : public CFilter {
  static bool isForeign(char character) {
    // As signed char, bytes from 0x80 up are negative, so they do not count as foreign, and
    // neither do control characters up to 29; GLib's decoder skips them.
    const auto byte = static_cast<signed char>(character);
    return byte > 29 && !g_ascii_isalnum(character) &&
           std::string_view("+/= ").find(character) == std::string_view::npos;
  }

  std::string processFragment(std::string_view in) override {
    const auto length = std::size_t(std::ranges::find_if(in, &isForeign) - in.begin());
    std::string out(length / 4 * 3 + 3, '\0');
    out.resize(length ? g_base64_decode_step(in.data(), length, reinterpret_cast<guchar*>(out.data()), &state_, &held_)
                      : 0);
    // Drops the group begun before the foreign character, so that the next piece starts a new one.
    // held_ can keep its old bits, since four new digits bring 24 bits and push them out of the
    // part that is read.
    if (length < in.size()) state_ = 0;
    return out;
  }

  gint state_ = 0;
  guint held_ = 0;
};

class CHexEncoder : public CFilter {
  std::string processFragment(std::string_view in) override {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string out;
    // The mask removes the sign bits that a negative char brings: 0xE9 as -23 is shifted to -2 and
    // masked to 14, which gives "E9".
    for (const char byte : in) out.append({kDigits[byte >> 4 & 15], kDigits[byte & 15]});
    return out;
  }
};

class CHexDecoder : public CFilter {
  std::string processFragment(std::string_view in) override {
    std::string out;
    for (const char character : in) {
      const int digit = std::max(g_ascii_xdigit_value(character), 0);
      // A digit waits in first_ for its partner, even into the next fragment: "4" and then "A"
      // give 0x4A. White space counts as a digit too, so "4 A" gives 0x40 and leaves the A
      // waiting.
      if (hasFirst_) out += char(first_ << 4 | digit);
      first_ = digit;
      hasFirst_ = !hasFirst_;
    }
    return out;
  }

  int first_ = 0;
  bool hasFirst_ = false;
};

std::unique_ptr<CFilter> newEncoder(FilterEncoding encoding) {
  if (encoding == FilterEncoding::kHex) return std::make_unique<CHexEncoder>();
  return std::make_unique<CBase64Encoder>();
}

std::unique_ptr<CFilter> newDecoder(FilterEncoding encoding) {
  if (encoding == FilterEncoding::kHex) return std::make_unique<CHexDecoder>();
  return std::make_unique<CBase64Decoder>();
}

CEStr filtered(const CEStr& text, std::unique_ptr<CFilter> filter) {
  std::string out = filter->processFragment(text.bytes());
  out += filter->flush();
  return {out, EStrEncoding::pdfDoc};
}

// --- Their streams ---

class FilteredSource {
 public:
  FilteredSource(std::unique_ptr<CFilter> filter, HSStream source, bool close)
      : filter_(std::move(filter)), source_(source), owned_(close ? source : nullptr) {}

  int32_t read(char* buffer, int32_t size) {
    // Goes on while the filter yields nothing, as Base64 does for two bytes, since an answer of 0
    // would mean the end. isAtEnd_ keeps flush() to a single call.
    while (position_ == output_.size() && !isAtEnd_) {
      std::string fragment(12 << 10, '\0');  // not on the stack: scripts can pile filters up
      const int32_t count = HavrSupport::readStream(fragment.data(), 1, int32_t(fragment.size()), source_);
      if (count < 0) return count;
      isAtEnd_ = count == 0;
      output_ = isAtEnd_ ? filter_->flush() : filter_->processFragment({fragment.data(), std::size_t(count)});
      position_ = 0;
    }
    const std::size_t count = output_.copy(buffer, std::size_t(size), position_);
    position_ += count;
    return int32_t(count);
  }

 private:
  const std::unique_ptr<CFilter> filter_;
  const HSStream source_;
  const HostStream owned_;
  std::string output_;
  std::size_t position_ = 0;
  bool isAtEnd_ = false;
};

HSStream openRead(std::unique_ptr<CFilter> filter, HSStream source, bool close) {
  return NewReadStream([filtered = std::make_shared<FilteredSource>(std::move(filter), source, close)](
                           char* buffer, int32_t size) { return filtered->read(buffer, size); });
}

struct FilteredTarget {
  std::unique_ptr<CFilter> filter;
  HSStream target;
  bool close;

  bool pass(const std::string& output) const {
    const auto size = int32_t(output.size());
    return HavrSupport::writeStream(output.data(), 1, size, target) == size;
  }
};

int32_t filterWriteProc(const void* bytes, int32_t count, void* data) {
  const auto& stream = *static_cast<FilteredTarget*>(data);
  // Answers with the bytes taken, not those passed on: two bytes may yield no Base64 yet and still
  // count as 2.
  return stream.pass(stream.filter->processFragment({static_cast<const char*>(bytes), std::size_t(count)})) ? count
                                                                                                            : -1;
}

void filterWrDestroyProc(void* data) {
  const std::unique_ptr<FilteredTarget> stream(static_cast<FilteredTarget*>(data));
  bool isWritten = false;
  // A failure in the flush must not keep the target from being closed, so it is only noted here
  // and raised at the end.
  guarded([&] { isWritten = stream->pass(stream->filter->flush()); });
  if (stream->close) HavrSupport::closeStream(stream->target);
  if (!isWritten) raiseHostError(kErrorFileOutput);
}

HSStream openWrite(std::unique_ptr<CFilter> filter, HSStream target, bool close) {
  // The new stream's destroy procedure takes this object over and frees it.
  return HavrSupport::openProcedureWriteStream(&filterWriteProc, &filterWrDestroyProc,
                                               new FilteredTarget{std::move(filter), target, close});
}

}  // namespace

HSStream EncodeHSStmRd(HSStream source, FilterEncoding encoding, bool close) {
  return openRead(newEncoder(encoding), source, close);
}
HSStream DecodeHSStmRd(HSStream source, FilterEncoding encoding, bool close) {
  return openRead(newDecoder(encoding), source, close);
}
HSStream EncodeHSStmWr(HSStream target, FilterEncoding encoding, bool close) {
  return openWrite(newEncoder(encoding), target, close);
}
HSStream DecodeHSStmWr(HSStream target, FilterEncoding encoding, bool close) {
  return openWrite(newDecoder(encoding), target, close);
}

CEStr EncodeString(const CEStr& bytes, FilterEncoding encoding) { return filtered(bytes, newEncoder(encoding)); }
CEStr DecodeString(const CEStr& text, FilterEncoding encoding) { return filtered(text, newDecoder(encoding)); }

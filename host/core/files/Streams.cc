/*
 * Puts a buffer between callers and the functions that supply or take bytes, be it a file, memory
 * or a client's procedures. Reading goes through readStream, which refills the buffer by ask;
 * writing gathers in writeBytes and leaves by flush once a block is full. closeStream hands on
 * what is left, runs the close procedure and deletes the record, so a written stream is complete
 * only after it. The functions in the host table report failure mostly by a negative count, while
 * readBytes, writeStream and closeStream raise.
 */
#include "host/core/files/Streams.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/files/Files.h"

// Either a source or a sink, with a buffer between it and those who use the stream.
struct HSStreamRec {
  viewer::StreamSource source;
  viewer::StreamSink sink;
  std::function<void()> close;
  // When reading, how much the source is asked for at a time; when writing, how much gathers
  // before the sink is called.
  int32_t blockSize = 0;
  std::vector<char> buffer;  // read: what the source gave; written: what the sink has still to take
  size_t position = 0;       // of reading in the buffer
  bool atEnd = false;        // the source is not asked again
};

namespace viewer {
namespace {

constexpr int32_t kBlockSize = 4096;
constexpr int32_t kSmallestBlock = 1024;  // some sources refuse smaller ones

int32_t ask(HSStreamRec& stream, void* buffer, int32_t count) {
  const int32_t got = stream.source(buffer, count);
  if (got > count) raise(kErrorFileInput, "a stream gave more than it was asked for");
  // Only an answer of 0 marks the end. After a negative one the source is asked again at the next
  // read.
  stream.atEnd = got == 0;
  return got;
}

// Hands the gathered bytes on; false when the sink refuses, and they are lost.
bool flush(HSStreamRec& stream) {
  // Taken out of the stream before the sink is called, so that if the sink raises, closeStream
  // does not offer the same bytes again.
  const std::vector<char> bytes = std::move(stream.buffer);
  stream.buffer.clear();
  for (size_t done = 0; done < bytes.size();) {
    // A sink may take less than it is offered, and the rest is offered again. A single offer is
    // limited to what an int32_t can hold.
    const int32_t taken = stream.sink(bytes.data() + done, int32_t(std::min<size_t>(bytes.size() - done, 1 << 30)));
    if (taken <= 0) return false;
    done += size_t(taken);
  }
  return true;
}

int32_t writeBytes(HSStreamRec& stream, const void* bytes, int32_t count) {
  if (!stream.sink || count < 0 || (!bytes && count)) return -1;
  const char* const begin = static_cast<const char*>(bytes);
  stream.buffer.insert(stream.buffer.end(), begin, begin + count);
  // Success here may only mean that the bytes were gathered. With blocks of 4096, 4000 bytes wait;
  // 200 more make 4200, which go out together. An error of the sink can thus show in a later write
  // or at the close.
  if (stream.buffer.size() < size_t(stream.blockSize)) return count;
  return flush(stream) ? count : -1;
}

int32_t readItems(void* buffer, int32_t itemSize, int32_t count, HSStream stream) {
  // Single bytes may come back short, as from readStream; larger items are read on until they are
  // complete or the stream ends.
  if (itemSize <= 1) return readStream(stream, buffer, count);
  // Clamped so that the product fits: items of 4 bytes are limited to 536870911, which makes
  // 2147483644 bytes. A negative count becomes 0.
  const int32_t wanted = itemSize * std::clamp(count, 0, INT32_MAX / itemSize);
  int32_t done = 0;
  while (done < wanted) {
    const int32_t got = readStream(stream, static_cast<char*>(buffer) + done, wanted - done);
    if (got < 0 && done == 0) return got;
    if (got <= 0) break;
    done += got;
  }
  return done / itemSize;
}

int32_t writeItems(const void* data, int32_t itemSize, int32_t count, HSStream stream) {
  if (!stream) return -1;
  if (count <= 0) return 0;
  itemSize = std::max(itemSize, 1);
  // Too much is refused, not shortened as in readItems, so that no part is written unnoticed.
  if (count > INT32_MAX / itemSize) return -1;
  const int32_t written = writeBytes(*stream, data, itemSize * count);
  return written < 0 ? written : written / itemSize;
}

HSStream openFileReadStream(HSFile file, int32_t bufferSize) {
  if (!file) return nullptr;
  const HSStream stream = openReadStream([file](void* buffer, int32_t count) { return readFile(file, buffer, count); });
  // A smaller wish leaves the default of 4096. The stream gets no close procedure, so the file
  // stays open when it is closed.
  if (bufferSize >= kSmallestBlock) stream->blockSize = bufferSize;
  return stream;
}

HSStream openFileWriteStream(HSFile file, int32_t bufferSize) {
  if (!file) return nullptr;
  const HSStream stream =
      openWriteStream([file](const void* bytes, int32_t count) { return writeFile(file, bytes, count); });
  if (bufferSize > 0) stream->blockSize = bufferSize;
  return stream;
}

HSStream openRecordReadStream(const HSStreamProcedures* procedures, void* clientData) {
  if (!procedures || !procedures->read) return nullptr;
  const HSStreamProcedures own = *procedures;  // callers build the record on their stack
  return openReadStream([=](void* buffer, int32_t count) { return own.read(buffer, count, clientData); },
                        [=] {
                          if (own.close) own.close(clientData);
                        });
}

HSStream openProcedureWriteStream(HavrSupport::StreamWriter* write, HavrSupport::StreamCloser* close,
                                  void* clientData) {
  if (!write) return nullptr;
  return openWriteStream([=](const void* bytes, int32_t count) { return write(bytes, count, clientData); },
                         [=] {
                           if (close) close(clientData);
                         });
}

}  // namespace

HSStream openReadStream(StreamSource source, std::function<void()> close) {
  auto stream = std::make_unique<HSStreamRec>();
  stream->source = std::move(source);
  stream->close = std::move(close);
  stream->blockSize = kBlockSize;
  return stream.release();
}

HSStream openReadStream(std::string bytes) {
  // The stream reads through a plain pointer into this text. The close function holds a share of
  // it, which keeps the text alive and in place as long as the record exists.
  auto kept = std::make_shared<const std::string>(std::move(bytes));
  const HSStream stream = openReadStreamOver(kept->data(), int64_t(kept->size()));
  stream->close = [kept] {};
  return stream;
}

HSStream openReadStreamOver(const void* bytes, int64_t length) {
  // The bytes are not copied, so the caller must keep them until the stream is closed. Null or a
  // negative length gives an empty stream.
  std::string_view rest(static_cast<const char*>(bytes), bytes && length > 0 ? size_t(length) : 0);
  const HSStream stream = openReadStream([rest](void* buffer, int32_t count) mutable {
    const size_t size = std::min(rest.size(), size_t(count));
    if (size) std::memcpy(buffer, rest.data(), size);
    rest.remove_prefix(size);
    return int32_t(size);
  });
  // Most are short. One byte at a time must still go through the buffer, or it cannot come once more.
  stream->blockSize = int32_t(std::clamp<size_t>(rest.size(), 2, kBlockSize));
  return stream;
}

HSStream openWriteStream(StreamSink sink, std::function<void()> close) {
  auto stream = std::make_unique<HSStreamRec>();
  stream->sink = std::move(sink);
  stream->close = std::move(close);
  stream->blockSize = kBlockSize;
  return stream.release();
}

int32_t readStream(HSStream stream, void* buffer, int32_t count) {
  if (!stream || !stream->source || !buffer || count < 0) return -1;
  if (count == 0) return 0;
  if (stream->position == stream->buffer.size()) {
    if (stream->atEnd) return 0;
    // A large request with an empty buffer goes straight to the caller's memory.
    if (count >= stream->blockSize) return ask(*stream, buffer, count);  // no need to copy twice
    stream->buffer.resize(size_t(stream->blockSize));
    stream->position = stream->buffer.size();  // nothing to read when the source raises
    const int32_t got = ask(*stream, stream->buffer.data(), stream->blockSize);
    stream->buffer.resize(size_t(std::max(got, 0)));
    stream->position = 0;
    if (got <= 0) return got;
  }
  // Gives only what the buffer still holds: with 96 bytes left, a request for 200 answers 96.
  // Callers that need all of it have to ask again.
  const size_t size = std::min(stream->buffer.size() - stream->position, size_t(count));
  std::memcpy(buffer, stream->buffer.data() + stream->position, size);
  stream->position += size;
  return int32_t(size);
}

void unreadByte(HSStream stream) {
  // At position 0, as before the first read, there is nothing to step back over, and the call does
  // nothing.
  if (stream && stream->position > 0) --stream->position;
}

std::string readBytes(HSStream stream, size_t count) {
  constexpr size_t kFirstStep = 1 << 12, kLastStep = 1 << 16;  // what a file says of its size may be a lie
  std::string bytes;
  while (bytes.size() < count) {
    // The text grows with what really arrives: steps of 4096, 4096, 8192 and so on up to 65536. A
    // claimed size of a gigabyte thus costs 4096 bytes until there is data to match it.
    const size_t old = bytes.size(), step = std::min(count - old, std::clamp(old, kFirstStep, kLastStep));
    bytes.resize(old + step);
    const int32_t got = readStream(stream, bytes.data() + old, int32_t(step));
    bytes.resize(old + size_t(std::max(got, 0)));
    if (got < 0) raise(kErrorFileInput);
    // An early end is no error here; the caller has to compare the size.
    if (got == 0) break;
  }
  return bytes;
}

// The limit is never reached, so only the end of the stream or an error stops it.
std::string readToEnd(HSStream stream) { return readBytes(stream, std::string::npos); }

void writeStream(HSStream stream, std::string_view bytes) {
  // writeBytes counts in int32_t, so longer texts go in pieces of 2^30 bytes.
  constexpr size_t kStep = 1 << 30;
  for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), kStep)))
    if (!stream || writeBytes(*stream, bytes.data(), int32_t(std::min(bytes.size(), kStep))) < 0)
      raise(kErrorFileOutput);
}

void closeStream(HSStream stream) {
  if (!stream) return;
  const std::unique_ptr<HSStreamRec> dying(stream);
  // The close procedure runs whatever the last write does.
  struct Close {
    HSStreamRec& stream;
    bool done = false;
    void run() {
      // Marked as done before the call, so that a close procedure that raises is not run a second
      // time by the destructor.
      if (!std::exchange(done, true) && stream.close) stream.close();
    }
    ~Close() {
      shielded([this] { run(); });
    }
  } close{*stream};
  // If the sink raises, the destructor of close still runs the procedure, shielded, and the record
  // is deleted after that, since it was declared first. A stream without a sink has nothing to
  // hand on.
  const bool written = !stream->sink || flush(*stream);
  close.run();
  if (!written) raise(kErrorFileOutput);
}

StreamCloser::~StreamCloser() {
  // A destructor must not raise, so bytes lost in the last write go unreported here. Whoever has
  // to know calls closeStream.
  if (stream_) shielded([this] { closeStream(stream_); });
}

void provideStreams() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::openFileReadStream, &openFileReadStream>();
  table.provide<HavrSupport::openFileWriteStream, &openFileWriteStream>();
  table.provide<HavrSupport::openMemoryReadStream, &openReadStreamOver>();
  table.provide<HavrSupport::openRecordReadStream, &openRecordReadStream>();
  table.provide<HavrSupport::openProcedureWriteStream, &openProcedureWriteStream>();
  // The table gets the variants that count in items; readStream and writeStream of this namespace
  // count in bytes.
  table.provide<HavrSupport::readStream, &readItems>();
  table.provide<HavrSupport::writeStream, &writeItems>();
  table.provide<HavrSupport::closeStream, &closeStream>();
}

}  // namespace viewer

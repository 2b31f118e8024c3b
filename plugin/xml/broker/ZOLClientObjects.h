// Objects that we implement for other clients of the broker: streams, data sinks, filters and progress. The broker owns
// them from then on, and must have let go of them when the client ends. Nothing in Marqel calls these, and our own
// broker does not take them: its streams are the viewer's (core/HostStream.h).
#pragma once

#include <memory>

#include "plugin/xml/broker/ZOLObjects.h"

namespace ZOL_T_NMT {

class CZOLVirtualClientBase {
 public:
  virtual ~CZOLVirtualClientBase() = default;
};
inline void ZOLDeleteVirtualClientBase(CZOLVirtualClientBase* object) { delete object; }

// The broker gets the object, a procedure that deletes it, and one for each of its operations. Those answer with null
// or an error, and never throw.
template <class Made, class... Operations>
using ZOLNewClient = ZOLError*(Made** made, void* object, ZOLFreeData* destroy, Operations... operations);

// --- Streams ---

class ZOLClientSimpleStream : public CZOLVirtualClientBase {
 public:
  virtual std::size_t Read(void* buffer, std::size_t size) = 0;
  virtual void Write(const void* bytes, std::size_t size) = 0;
};

class ZOLClientRewindableStream : public ZOLClientSimpleStream {
 public:
  virtual CZOLContainerHolder CreateIndependentlyRewindableStream() = 0;
  virtual void Rewind() = 0;
};

class ZOLClientPositionableStream : public ZOLClientRewindableStream {
 public:
  CZOLContainerHolder CreateIndependentlyRewindableStream() override { return CreateIndependentlyPositionableStream(); }
  void Rewind() override { Seek(0); }
  virtual CZOLContainerHolder CreateIndependentlyPositionableStream();  // throws, unless a stream can do it
  virtual void Seek(uint64_t position) = 0;
  virtual uint64_t Mark() = 0;
};

// The methods of streams, of ours and of the broker's. The latter, which are containers, are asked for them:
//
//   InitVTab<ZOLSimpleStreamInterface>(stream).Read(stream, buffer, size, &got);
#define ZOL_SIMPLE_STREAM(X)                                                                                    \
  X(Read, "ZOLSimpleStreamReadProc", ZOLError*(void* stream, void* buffer, std::size_t size, std::size_t* got)) \
  X(Write, "ZOLSimpleStreamWriteProc", ZOLError*(void* stream, const void* bytes, std::size_t size))
ZOL_INTERFACE(ZOLSimpleStreamInterface, ZOL_SIMPLE_STREAM, "ZOLSimpleStreamInterface");

using ZOLNewStream = ZOLError*(void* stream, ZOLContainer** made);
#define ZOL_REWINDABLE_STREAM(X)                                                                                     \
  X(CreateIndependentlyRewindableStream, "ZOLRewindableStreamCreateIndependentlyRewindableStreamProc", ZOLNewStream) \
  X(Rewind, "ZOLRewindableStreamRewindProc", ZOLError*(void* stream))
ZOL_INTERFACE(ZOLRewindableStreamInterface, ZOL_REWINDABLE_STREAM, "ZOLRewindableStreamInterface");

#define ZOL_POSITIONABLE_STREAM(X)                                                                           \
  X(CreateIndependentlyPositionableStream, "ZOLPositionableStreamCreateIndependentlyPositionableStreamProc", \
    ZOLNewStream)                                                                                            \
  X(Mark, "ZOLPositionableStreamMarkProc", ZOLError*(void* stream, uint64_t* position))                      \
  X(Seek, "ZOLPositionableStreamSeekProc", ZOLError*(void* stream, uint64_t position))
ZOL_INTERFACE(ZOLPositionableStreamInterface, ZOL_POSITIONABLE_STREAM, "ZOLPositionableStreamInterface");

// Throws for a container that is no such stream.
template <class Methods>
const Methods& InitVTab(ZOLContainer* stream) {
  if (const Methods* methods = TDelVTabList<Methods>::GetVTabDynamic(stream)) return *methods;
  throw CZOLError("invalid container", "");
}

#define ZOL_STREAM_FACTORY(X)                                                                         \
  X(NewClientSimpleStream, "ZOLNewClientSimpleStreamProc",                                            \
    ZOLNewClient<ZOLContainer, const ZOLSimpleStreamInterface*>)                                      \
  X(NewClientRewindableStream, "ZOLNewClientRewindableStreamProc",                                    \
    ZOLNewClient<ZOLContainer, const ZOLSimpleStreamInterface*, const ZOLRewindableStreamInterface*>) \
  X(NewClientPositionableStream, "ZOLNewClientPositionableStreamProc",                                \
    ZOLNewClient<ZOLContainer, const ZOLSimpleStreamInterface*, const ZOLRewindableStreamInterface*,  \
                 const ZOLPositionableStreamInterface*>)
ZOL_INTERFACE(ZOLStreamFactoryInterface, ZOL_STREAM_FACTORY, "ZOLStreamFactoryInterface");

struct CZOLStreamFactory {
  static CZOLContainerHolder NewClientSimpleStream(std::unique_ptr<ZOLClientSimpleStream> stream);
  static CZOLContainerHolder NewClientRewindableStream(std::unique_ptr<ZOLClientRewindableStream> stream);
  static CZOLContainerHolder NewClientPositionableStream(std::unique_ptr<ZOLClientPositionableStream> stream);
};

// --- Data sinks and filters ---

// Filters are data sinks, too.
struct ZOLDataSink;
using ZOLWrite = ZOLError*(void* sink, const void* bytes, std::size_t size);
using ZOLClose = void(void* sink);
using ZOLSetParameters = void(void* filter, const void* parameters);
#define ZOL_FILTERS(X)                                                                                                \
  X(NewClientDataSink, "ZOLFilterNewClientDataSinkV2Proc", ZOLNewClient<ZOLDataSink, ZOLWrite*, ZOLClose*>)           \
  X(NewClientFilter, "ZOLFilterNewClientFilterV2Proc", ZOLNewClient<ZOLDataSink, ZOLWrite*, ZOLClose*, ZOLDataSink*>) \
  X(NewFilterJPEG, "ZOLFilterNewFilterJPEGV2Proc",                                                                    \
    ZOLNewClient<ZOLDataSink, ZOLWrite*, ZOLClose*, ZOLDataSink*, ZOLSetParameters*, ZOLSetParameters*>)              \
  X(AddRef, "ZOLFilterAddRefV2Proc", ZOLError*(ZOLDataSink*))                                                         \
  X(Release, "ZOLFilterReleaseProc", void(ZOLDataSink*))                                                              \
  X(Write, "ZOLFilterWriteV2Proc", ZOLWrite)                                                                          \
  X(PeekTarget, "ZOLFilterPeekTargetProc", ZOLDataSink*(ZOLDataSink*))
ZOL_INTERFACE(ZOLFilterInterface, ZOL_FILTERS, "ZOLFilterInterface");

class ZOLClientDataSink : public CZOLVirtualClientBase {
 public:
  virtual void Write(const void* bytes, std::size_t size) = 0;
  virtual void Close() {}
};

struct CZOLDataSink : TZOLReference<ZOLFilterInterface, ZOLDataSink> {
  using TZOLReference::TZOLReference;
  static CZOLDataSink _NewClientDataSink(std::unique_ptr<ZOLClientDataSink> sink);
  void Write(const void* bytes, std::size_t size) const;
};

// Writes what it makes of the bytes to its target.
class ZOLClientFilter : public ZOLClientDataSink {
 public:
  CZOLDataSink GetTarget() const;

 private:
  friend struct CZOLFilter;
  ZOLDataSink* filter_ = nullptr;  // the broker's side of this
};

class ZOLClientFilterJPEG : public ZOLClientFilter {
 public:
  virtual void SetImageParameters(const void* parameters) = 0;
  virtual void SetCompressionParameters(const void* parameters) = 0;
};

struct CZOLFilter {
  static CZOLDataSink _NewClientFilter(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target);
  static CZOLDataSink _NewFilterJPEG(std::unique_ptr<ZOLClientFilterJPEG> filter, const CZOLDataSink& target);
};

// --- Progress ---

struct ZOLProgress;
#define ZOL_PROGRESS(X)                                                                                             \
  X(NewClientProgress, "ZOLProgressNewClientProgressProc", ZOLNewClient<ZOLProgress, bool (*)(void*, double done)>) \
  X(AddRef, "ZOLProgressAddRefProc", void(ZOLProgress*))                                                            \
  X(Release, "ZOLProgressReleaseProc", void(ZOLProgress*))
ZOL_INTERFACE(ZOLProgressInterface, ZOL_PROGRESS, "ZOLProgressInterface");

class ZOLClientProgress : public CZOLVirtualClientBase {
 public:
  virtual bool Update(double done) = 0;  // false: stop
};

struct CZOLProgress : TZOLReference<ZOLProgressInterface, ZOLProgress> {
  using TZOLReference::TZOLReference;
  static CZOLProgress _NewClientProgress(std::unique_ptr<ZOLClientProgress> progress);
};

}  // namespace ZOL_T_NMT

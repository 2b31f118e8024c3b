// Objects that we implement and hand to the broker: streams, data sinks, filters and progress. The broker gets the
// object with a record of plain procedures, owns it from then on, and never sees an exception.
#pragma once

#include <memory>

#include "plugin/xml/broker/ZOLObjects.h"

namespace ZOL_T_NMT {

class CZOLVirtualClientBase {
 public:
  virtual ~CZOLVirtualClientBase() = default;
};

class ZOLClientSimpleStream : public CZOLVirtualClientBase {
 public:
  virtual std::size_t Read(void* buffer, std::size_t size) = 0;
  virtual void Write(const void* bytes, std::size_t size) = 0;
};

class ZOLClientRewindableStream : public ZOLClientSimpleStream {
 public:
  virtual ZOLContainer* CreateIndependentlyRewindableStream() = 0;
  virtual void Rewind() = 0;
};

class ZOLClientPositionableStream : public ZOLClientRewindableStream {
 public:
  ZOLContainer* CreateIndependentlyRewindableStream() override { return CreateIndependentlyPositionableStream(); }
  void Rewind() override { Seek(0); }
  virtual ZOLContainer* CreateIndependentlyPositionableStream() { throw CZOLError(kKLTGeneralError); }
  virtual void Seek(uint64_t position) = 0;
  virtual uint64_t Mark() = 0;
};

class ZOLClientDataSink : public CZOLVirtualClientBase {
 public:
  virtual void Write(const void* bytes, std::size_t size) = 0;
  virtual void Close() {}
};
using ZOLClientFilter = ZOLClientDataSink;  // writes on to the sink that it was made with

class ZOLClientProgress : public CZOLVirtualClientBase {
 public:
  virtual bool Update(double done) = 0;  // false: stop
};

// What the broker gets. A procedure answers null or an error; those that the kind of object lacks are null.
struct ZOLClientObject {
  CZOLVirtualClientBase* object = nullptr;
  void (*destroy)(CZOLVirtualClientBase*) = nullptr;
  ZOLError* (*read)(CZOLVirtualClientBase*, void* buffer, std::size_t size, std::size_t* got) = nullptr;
  ZOLError* (*write)(CZOLVirtualClientBase*, const void* bytes, std::size_t size) = nullptr;
  ZOLError* (*rewind)(CZOLVirtualClientBase*) = nullptr;
  ZOLError* (*createRewindable)(CZOLVirtualClientBase*, ZOLContainer** made) = nullptr;
  ZOLError* (*createPositionable)(CZOLVirtualClientBase*, ZOLContainer** made) = nullptr;
  ZOLError* (*seek)(CZOLVirtualClientBase*, uint64_t position) = nullptr;
  ZOLError* (*mark)(CZOLVirtualClientBase*, uint64_t* position) = nullptr;
  void (*close)(CZOLVirtualClientBase*) = nullptr;
  bool (*update)(CZOLVirtualClientBase*, double done) = nullptr;
};

struct ZOLDataSink;
struct ZOLProgress;
template <class Made>
using ZOLNewClient = ZOLError*(Made** made, const ZOLClientObject*);
using ZOLNewFilter = ZOLError*(ZOLDataSink** made, const ZOLClientObject*, ZOLDataSink* target);

// The entries of type void() have no caller.
#define ZOL_STREAM_FACTORY(X)                                                                  \
  X(NewPositionableMemoryStream, "ZOLNewPositionableMemoryStreamProc", void())                 \
  X(NewPositionableBufferStream, "ZOLNewPositionableBufferStreamProc", void())                 \
  X(NewPositionableFileStream, "ZOLNewPositionableFileStreamProc", void())                     \
  X(NewClientSimpleStream, "ZOLNewClientSimpleStreamProc", ZOLNewClient<ZOLContainer>)         \
  X(NewClientRewindableStream, "ZOLNewClientRewindableStreamProc", ZOLNewClient<ZOLContainer>) \
  X(NewClientPositionableStream, "ZOLNewClientPositionableStreamProc", ZOLNewClient<ZOLContainer>)
ZOL_INTERFACE(ZOLStreamFactoryInterface, "ZOLStreamFactoryInterface", ZOL_STREAM_FACTORY);

#define ZOL_FILTERS(X)                                                                \
  X(NewNullDataSink, "ZOLFilterNewNullDataSinkV2Proc", void())                        \
  X(NewClientDataSink, "ZOLFilterNewClientDataSinkV2Proc", ZOLNewClient<ZOLDataSink>) \
  X(NewIdentityFilter, "ZOLFilterNewIdentityFilterV2Proc", void())                    \
  X(NewClientFilter, "ZOLFilterNewClientFilterV2Proc", ZOLNewFilter)                  \
  X(NewFilterJPEG, "ZOLFilterNewFilterJPEGV2Proc", ZOLNewFilter)                      \
  X(AddRef, "ZOLFilterAddRefV2Proc", void(ZOLDataSink*))                              \
  X(Release, "ZOLFilterReleaseProc", void(ZOLDataSink*))                              \
  X(Write, "ZOLFilterWriteV2Proc", void())                                            \
  X(IsFilter, "ZOLFilterIsFilterProc", void())                                        \
  X(Close, "ZOLFilterCloseProc", void())                                              \
  X(GetPostScriptFilter, "ZOLFilterGetPostScriptFilterProc", void())                  \
  X(SetDataSink, "ZOLFilterSetDataSinkV2Proc", void())                                \
  X(PeekTarget, "ZOLFilterPeekTargetProc", ZOLDataSink*(ZOLDataSink*))                \
  X(SetImageParameters, "ZOLFilterJPEGSetImageParametersProc", void())                \
  X(SetCompressionParameters, "ZOLFilterJPEGSetCompressionParametersProc", void())    \
  X(GetChainState, "ZOLFilterGetChainStateV2Proc", void())                            \
  X(ResetChainState, "ZOLFilterResetChainStateProc", void())
ZOL_INTERFACE(ZOLFilterInterface, "ZOLFilterInterface", ZOL_FILTERS);

#define ZOL_PROGRESS(X)                                                               \
  X(NewNullProgress, "ZOLProgressNewNullProgressProc", void())                        \
  X(NewClientProgress, "ZOLProgressNewClientProgressProc", ZOLNewClient<ZOLProgress>) \
  X(AddRef, "ZOLProgressAddRefProc", void(ZOLProgress*))                              \
  X(Release, "ZOLProgressReleaseProc", void(ZOLProgress*))                            \
  X(Update, "ZOLProgressUpdateProc", void())
ZOL_INTERFACE(ZOLProgressInterface, "ZOLProgressInterface", ZOL_PROGRESS);

// Each of these throws the broker's error, if it has one.
struct CZOLStreamFactory {
  static CZOLContainerHolder NewClientSimpleStream(std::unique_ptr<ZOLClientSimpleStream> stream);
  static CZOLContainerHolder NewClientRewindableStream(std::unique_ptr<ZOLClientRewindableStream> stream);
  static CZOLContainerHolder NewClientPositionableStream(std::unique_ptr<ZOLClientPositionableStream> stream);
};

struct CZOLDataSink : TZOLReference<ZOLFilterInterface, ZOLDataSink> {
  using TZOLReference::TZOLReference;
  static CZOLDataSink _NewClientDataSink(std::unique_ptr<ZOLClientDataSink> sink);
};

struct CZOLFilter : CZOLDataSink {
  using CZOLDataSink::CZOLDataSink;
  static CZOLFilter _NewClientFilter(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target);
  static CZOLFilter _NewFilterJPEG(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target);
  CZOLDataSink GetTarget() const;
};

struct CZOLProgress : TZOLReference<ZOLProgressInterface, ZOLProgress> {
  using TZOLReference::TZOLReference;
  static CZOLProgress _NewClientProgress(std::unique_ptr<ZOLClientProgress> progress);
};

}  // namespace ZOL_T_NMT

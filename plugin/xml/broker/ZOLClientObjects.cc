/*
 * Lets C++ objects serve the broker as streams, data sinks, filters and progress, though it knows
 * only plain procedures. handOver gives it a bare object pointer, a deleter and the procedures or
 * tables for the operations. Calls come back through Reporting or Silent, which find the object
 * again with clientOf and turn an exception into an error, a false or nothing. The pointer crosses
 * as a CZOLVirtualClientBase* in both directions, so both sides must change together.
 */
#include "plugin/xml/broker/ZOLClientObjects.h"

#include <type_traits>
#include <utility>

namespace ZOL_T_NMT {
namespace {

template <class Client>
Client& clientOf(void* object) {
  // Goes back through the type that handOver gave away. A void* holds just an address, and a cast
  // straight to Client would be wrong wherever the base does not lie at its start.
  return *static_cast<Client*>(static_cast<CZOLVirtualClientBase*>(object));
}

// The broker gets a reference of its own to a container.
ZOLContainer* brokersForm(const CZOLContainerHolder& container) {
  // In Reporting the holder is a temporary that drops its own reference when the assignment ends,
  // so the bare pointer needs this one to stay valid.
  TZOLInterfaceClient<ZOLContainerInterface>::Procs().AddRef(container.get());
  return container.get();
}
uint64_t brokersForm(uint64_t number) { return number; }

template <class Work>
ZOLError* errorOf(Work work) {
  try {
    work();
    return nullptr;
  } catch (const std::exception& exception) {
    return CZOLError::Create(exception);
  } catch (...) {
    return TZOLInterfaceClient<ZOLErrorInterface>::Procs().GetCoreError(kKLTGeneralError);
  }
}

// What the broker calls for an operation. A result goes to one more argument.
template <auto Operation>
struct Reporting;
template <class Client, class... Parameters, void (Client::*Operation)(Parameters...)>
struct Reporting<Operation> {
  static ZOLError* call(void* object, Parameters... arguments) {
    return errorOf([&] { (clientOf<Client>(object).*Operation)(arguments...); });
  }
};
template <class Client, class Result, class... Parameters, Result (Client::*Operation)(Parameters...)>
requires(!std::is_void_v<Result>) struct Reporting<Operation> {
  static ZOLError* call(void* object, Parameters... arguments, decltype(brokersForm(Result()))* result) {
    // An operation that throws does not reach the assignment, so *result keeps its old content and
    // only the error counts.
    return errorOf([&] { *result = brokersForm((clientOf<Client>(object).*Operation)(arguments...)); });
  }
};

// What the broker calls for an operation that cannot answer with an error: a failure is false or nothing.
template <auto Operation>
struct Silent;
template <class Client, class Result, class... Parameters, Result (Client::*Operation)(Parameters...)>
struct Silent<Operation> {
  static Result call(void* object, Parameters... arguments) {
    try {
      return (clientOf<Client>(object).*Operation)(arguments...);
    } catch (...) {
      // Result() is false for a bool and nothing for void. So a ZOLClientProgress::Update that
      // throws answers false, which means stop.
      return Result();
    }
  }
};

// The broker owns the object, also when it answers with an error. That is thrown.
template <class Interface, class Made, class Client, class... More>
Made* handOver(ZOLNewClient<Made, More...>* Interface::*factory, std::unique_ptr<Client> client,
               std::type_identity_t<More>... more) {
  // Looked up before the release: if this throws, the unique_ptr still deletes the client.
  const auto make = TZOLInterfaceClient<Interface>::Procs().*factory;
  // Lets go before the call, because a unique_ptr that still held the object after an error would
  // delete it a second time.
  CZOLVirtualClientBase* const object = client.release();
  Made* made = nullptr;
  ZOLError* const error = make(
      &made, object, [](void* unneeded) { delete static_cast<CZOLVirtualClientBase*>(unneeded); }, more...);
  if (error) ZOLThrowError(error);
  return made;
}

// The broker gets the addresses of these tables, which last as long as the program. Their entries
// must keep the order of the lists in the header.
constexpr ZOLSimpleStreamInterface kSimple{&Reporting<&ZOLClientSimpleStream::Read>::call,
                                           &Reporting<&ZOLClientSimpleStream::Write>::call};
// The calls are virtual: for a positionable stream, unless it overrides them itself, Rewind ends
// in Seek(0) and the creation in CreateIndependentlyPositionableStream.
constexpr ZOLRewindableStreamInterface kRewindable{
    &Reporting<&ZOLClientRewindableStream::CreateIndependentlyRewindableStream>::call,
    &Reporting<&ZOLClientRewindableStream::Rewind>::call};
constexpr ZOLPositionableStreamInterface kPositionable{
    &Reporting<&ZOLClientPositionableStream::CreateIndependentlyPositionableStream>::call,
    &Reporting<&ZOLClientPositionableStream::Mark>::call, &Reporting<&ZOLClientPositionableStream::Seek>::call};

constexpr ZOLWrite* kWrite = &Reporting<&ZOLClientDataSink::Write>::call;
constexpr ZOLClose* kClose = &Silent<&ZOLClientDataSink::Close>::call;

}  // namespace

// --- Streams ---

CZOLContainerHolder ZOLClientPositionableStream::CreateIndependentlyPositionableStream() {
  throw CZOLError(TZOLInterfaceClient<ZOLErrorInterface>::Procs().GetCoreError(kKLTGeneralError));
}

CZOLContainerHolder CZOLStreamFactory::NewClientSimpleStream(std::unique_ptr<ZOLClientSimpleStream> stream) {
  return {handOver(&ZOLStreamFactoryInterface::NewClientSimpleStream, std::move(stream), &kSimple), true};
}

CZOLContainerHolder CZOLStreamFactory::NewClientRewindableStream(std::unique_ptr<ZOLClientRewindableStream> stream) {
  return {handOver(&ZOLStreamFactoryInterface::NewClientRewindableStream, std::move(stream), &kSimple, &kRewindable),
          true};
}

CZOLContainerHolder CZOLStreamFactory::NewClientPositionableStream(
    std::unique_ptr<ZOLClientPositionableStream> stream) {
  return {handOver(&ZOLStreamFactoryInterface::NewClientPositionableStream, std::move(stream), &kSimple, &kRewindable,
                   &kPositionable),
          true};
}

// --- Data sinks and filters ---

CZOLDataSink CZOLDataSink::_NewClientDataSink(std::unique_ptr<ZOLClientDataSink> sink) {
  return {handOver(&ZOLFilterInterface::NewClientDataSink, std::move(sink), kWrite, kClose), true};
}

void CZOLDataSink::Write(const void* bytes, std::size_t size) const {
  if (ZOLError* error = TZOLInterfaceClient<ZOLFilterInterface>::Procs().Write(get(), bytes, size))
    ZOLThrowError(error);
}

CZOLDataSink ZOLClientFilter::GetTarget() const {
  // filter_ is set only when the factory has returned, so a filter cannot ask for its target in
  // its constructor.
  return {TZOLInterfaceClient<ZOLFilterInterface>::Procs().PeekTarget(filter_), false};
}

CZOLDataSink CZOLFilter::_NewClientFilter(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target) {
  // Taken before the move, which empties the unique_ptr. The object lives on with the broker, so
  // filter_ is a bare pointer: a counted one would make the two keep each other alive.
  ZOLClientFilter& client = *filter;
  client.filter_ = handOver(&ZOLFilterInterface::NewClientFilter, std::move(filter), kWrite, kClose, target.get());
  return {client.filter_, true};
}

CZOLDataSink CZOLFilter::_NewFilterJPEG(std::unique_ptr<ZOLClientFilterJPEG> filter, const CZOLDataSink& target) {
  ZOLClientFilter& client = *filter;
  // Both setters have the same type, so the compiler would not notice a swap: the image parameters
  // come first.
  client.filter_ = handOver(&ZOLFilterInterface::NewFilterJPEG, std::move(filter), kWrite, kClose, target.get(),
                            &Silent<&ZOLClientFilterJPEG::SetImageParameters>::call,
                            &Silent<&ZOLClientFilterJPEG::SetCompressionParameters>::call);
  return {client.filter_, true};
}

// --- Progress ---

CZOLProgress CZOLProgress::_NewClientProgress(std::unique_ptr<ZOLClientProgress> progress) {
  ZOLProgress* const made = handOver(&ZOLProgressInterface::NewClientProgress, std::move(progress),
                                     &Silent<&ZOLClientProgress::Update>::call);
  if (!made) throw CZOLError("couldn't construct CZOLProgress", "");
  return {made, true};
}

}  // namespace ZOL_T_NMT

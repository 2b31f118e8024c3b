#include "plugin/xml/broker/ZOLClientObjects.h"

#include <concepts>

namespace ZOL_T_NMT {
namespace {

using Base = CZOLVirtualClientBase;
using Streams = TZOLInterfaceClient<ZOLStreamFactoryInterface>;
using Filters = TZOLInterfaceClient<ZOLFilterInterface>;

// Does the work on the object; what it throws becomes the broker's kind of error.
template <class Client, class Work>
ZOLError* errorOf(Base* object, Work work) {
  try {
    work(*static_cast<Client*>(object));
    return nullptr;
  } catch (const std::exception& exception) {
    return CZOLError::Create(exception);
  } catch (...) {
    return CZOLError::Create(CZOLError(kKLTGeneralError));
  }
}

template <class Client>
ZOLClientObject recordOf(Client* client) {
  ZOLClientObject record{client, [](Base* object) { delete object; }};
  if constexpr (std::derived_from<Client, ZOLClientProgress>) {
    record.update = [](Base* object, double done) {
      bool goesOn = false;
      const CZOLError dropped(errorOf<Client>(object, [&](Client& it) { goesOn = it.Update(done); }));
      return goesOn;
    };
  } else {
    record.write = [](Base* object, const void* bytes, std::size_t size) {
      return errorOf<Client>(object, [&](Client& it) { it.Write(bytes, size); });
    };
  }
  if constexpr (std::derived_from<Client, ZOLClientDataSink>)
    record.close = [](Base* object) {
      const CZOLError dropped(errorOf<Client>(object, [](Client& it) { it.Close(); }));
    };
  if constexpr (std::derived_from<Client, ZOLClientSimpleStream>)
    record.read = [](Base* object, void* buffer, std::size_t size, std::size_t* got) {
      return errorOf<Client>(object, [&](Client& it) { *got = it.Read(buffer, size); });
    };
  if constexpr (std::derived_from<Client, ZOLClientRewindableStream>) {
    record.rewind = [](Base* object) { return errorOf<Client>(object, [](Client& it) { it.Rewind(); }); };
    record.createRewindable = [](Base* object, ZOLContainer** made) {
      return errorOf<Client>(object, [&](Client& it) { *made = it.CreateIndependentlyRewindableStream(); });
    };
  }
  if constexpr (std::derived_from<Client, ZOLClientPositionableStream>) {
    record.createPositionable = [](Base* object, ZOLContainer** made) {
      return errorOf<Client>(object, [&](Client& it) { *made = it.CreateIndependentlyPositionableStream(); });
    };
    record.seek = [](Base* object, uint64_t to) { return errorOf<Client>(object, [&](Client& it) { it.Seek(to); }); };
    record.mark = [](Base* object, uint64_t* at) {
      return errorOf<Client>(object, [&](Client& it) { *at = it.Mark(); });
    };
  }
  return record;
}

template <class Made, class Client, class... More>
Made* handOver(ZOLError* (*make)(Made**, const ZOLClientObject*, More...), std::unique_ptr<Client> client,
               More... more) {
  const ZOLClientObject record = recordOf(client.release());
  Made* made = nullptr;
  if (ZOLError* error = make(&made, &record, more...)) ZOLThrowError(error);
  return made;
}

}  // namespace

CZOLContainerHolder CZOLStreamFactory::NewClientSimpleStream(std::unique_ptr<ZOLClientSimpleStream> stream) {
  return {handOver(Streams::Procs().NewClientSimpleStream, std::move(stream)), true};
}

CZOLContainerHolder CZOLStreamFactory::NewClientRewindableStream(std::unique_ptr<ZOLClientRewindableStream> stream) {
  return {handOver(Streams::Procs().NewClientRewindableStream, std::move(stream)), true};
}

CZOLContainerHolder CZOLStreamFactory::NewClientPositionableStream(
    std::unique_ptr<ZOLClientPositionableStream> stream) {
  return {handOver(Streams::Procs().NewClientPositionableStream, std::move(stream)), true};
}

CZOLDataSink CZOLDataSink::_NewClientDataSink(std::unique_ptr<ZOLClientDataSink> sink) {
  return {handOver(Filters::Procs().NewClientDataSink, std::move(sink)), true};
}

CZOLFilter CZOLFilter::_NewClientFilter(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target) {
  return {handOver(Filters::Procs().NewClientFilter, std::move(filter), target.get()), true};
}

CZOLFilter CZOLFilter::_NewFilterJPEG(std::unique_ptr<ZOLClientFilter> filter, const CZOLDataSink& target) {
  return {handOver(Filters::Procs().NewFilterJPEG, std::move(filter), target.get()), true};
}

CZOLDataSink CZOLFilter::GetTarget() const { return {Filters::Procs().PeekTarget(get()), false}; }

CZOLProgress CZOLProgress::_NewClientProgress(std::unique_ptr<ZOLClientProgress> progress) {
  ZOLProgress* made =
      handOver(TZOLInterfaceClient<ZOLProgressInterface>::Procs().NewClientProgress, std::move(progress));
  if (!made) throw CZOLError("couldn't construct CZOLProgress", "");
  return {made, true};
}

}  // namespace ZOL_T_NMT

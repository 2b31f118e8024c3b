// The one instance of a file system, registered with the host for as long as it lives.
//
//   std::optional<CHSFileSys<CMyFileSysImpl>> gFileSys;   // emplace() at the start, reset() at the end
//
// An operation may raise: the host gets the error as its result, or in its error argument, or gets a null answer.
#pragma once

#include <tuple>
#include <type_traits>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/net/filesys/CHSFileSysImpl.h"

// Fills the host's table of plain function pointers with functions that lead to the virtual
// operations of one object. The constructor sets s_this, fills the record and registers it; the
// destructor goes the other way. A call from the host enters a lambda made by connect, finds the
// object through s_this, and reaches the override in Impl. An error raised there is turned by
// failure into an answer of the slot's own type. As s_this is shared by all objects of one Impl,
// only one of them may live at a time.
template <class Impl>
class CHSFileSys final : public Impl {
 public:
  CHSFileSys() {
    // Must come before the registration, since the host may call as soon as it has the record, and
    // each slot goes through s_this.
    s_this = this;
    HSFileSystemRec& record = *this->getHSFileSys();
    connect<&CHSFileSysImpl::open>(record.open);
    connect<&CHSFileSysImpl::close>(record.close);
    connect<&CHSFileSysImpl::flush>(record.flush);
    connect<&CHSFileSysImpl::setPos>(record.setPos);
    connect<&CHSFileSysImpl::getPos>(record.getPos);
    connect<&CHSFileSysImpl::setEof>(record.setEof);
    connect<&CHSFileSysImpl::getEof>(record.getEof);
    connect<&CHSFileSysImpl::read>(record.read);
    connect<&CHSFileSysImpl::write>(record.write);
    connect<&CHSFileSysImpl::remove>(record.remove);
    connect<&CHSFileSysImpl::rename>(record.rename);
    connect<&CHSFileSysImpl::isSameFile>(record.isSameFile);
    connect<&CHSFileSysImpl::getName>(record.getName);
    connect<&CHSFileSysImpl::getTempPathName>(record.getTempPathName);
    connect<&CHSFileSysImpl::copyPathName>(record.copyPathName);
    connect<&CHSFileSysImpl::diPathFromPath>(record.diPathFromPath);
    connect<&CHSFileSysImpl::pathFromDIPath>(record.pathFromDIPath);
    connect<&CHSFileSysImpl::urlFromPath>(record.urlFromPath);
    connect<&CHSFileSysImpl::disposePathName>(record.disposePathName);
    connect<&CHSFileSysImpl::getFileSysName>(record.getFileSysName);
    connect<&CHSFileSysImpl::getStorageFreeSpace>(record.getStorageFreeSpace);
    connect<&CHSFileSysImpl::flushVolume>(record.flushVolume);
    connect<&CHSFileSysImpl::getFileFlags>(record.getFileFlags);
    connect<&CHSFileSysImpl::asyncRead>(record.asyncRead);
    connect<&CHSFileSysImpl::asyncWrite>(record.asyncWrite);
    connect<&CHSFileSysImpl::asyncAbort>(record.asyncAbort);
    connect<&CHSFileSysImpl::yield>(record.yield);
    connect<&CHSFileSysImpl::mReadRequest>(record.mReadRequest);
    connect<&CHSFileSysImpl::getStatus>(record.getStatus);
    connect<&CHSFileSysImpl::createPathName>(record.createPathName);
    connect<&CHSFileSysImpl::acquireFileSysPath>(record.acquireFileSysPath);
    connect<&CHSFileSysImpl::clearOutstandingMReads>(record.clearOutstandingMReads);
    connect<&CHSFileSysImpl::getItemProps>(record.getItemProps);
    connect<&CHSFileSysImpl::firstFolderItem>(record.firstFolderItem);
    connect<&CHSFileSysImpl::nextFolderItem>(record.nextFolderItem);
    connect<&CHSFileSysImpl::destroyFolderIterator>(record.destroyFolderIterator);
    connect<&CHSFileSysImpl::createFolder>(record.createFolder);
    connect<&CHSFileSysImpl::removeFolder>(record.removeFolder);
    connect<&CHSFileSysImpl::getParent>(record.getParent);
    connect<&CHSFileSysImpl::reopen>(record.reopen);
    connect<&CHSFileSysImpl::hardFlush>(record.hardFlush);
    connect<&CHSFileSysImpl::getItemPropsAsCab>(record.getItemPropsAsCab);
    connect<&CHSFileSysImpl::canPerformOpOnItem>(record.canPerformOpOnItem);
    connect<&CHSFileSysImpl::performOpOnItem>(record.performOpOnItem);
    connect<&CHSFileSysImpl::acquirePlatformPath>(record.acquirePlatformPath);
    connect<&CHSFileSysImpl::releasePlatformPath>(record.releasePlatformPath);
    // The host gets the address of the record, not of this object, so the slots have to be filled
    // by now.
    HavrSupport::registerFileSystem(gExtensionID, &record);
  }
  ~CHSFileSys() override {
    // Runs before the members of Impl are destroyed, so the record is withdrawn while the object
    // is still complete. A destructor must not let an error out, hence guarded.
    guarded([this] { HavrSupport::unregisterFileSystem(gExtensionID, this->getHSFileSys()); });
    s_this = nullptr;
  }

 private:
  // Result and Arguments are deduced from the slot, so a signature that does not fit the operation
  // fails to compile.
  template <auto Operation, class Result, class... Arguments>
  static void connect(Result (*&slot)(Arguments...)) {
    // The lambda captures nothing, as only such a one converts to a function pointer; Operation is
    // part of its type instead.
    slot = [](Arguments... arguments) -> Result {
      try {
        HostFrame frame;
        return (s_this->*Operation)(arguments...);
      } catch (const _miExceptionInfo&) {
        return failure<Result>(Core::errorCode(), arguments...);
      } catch (const std::bad_alloc&) {
        return failure<Result>(kErrorNoMemory, arguments...);
      }
    };
  }

  template <class Result, class... Arguments>
  static Result failure(int32_t code, Arguments... arguments) {
    // An int32_t* argument comes first: a failed read stores the code in *error and returns 0. A
    // failed open has no such argument and returns the code itself; a failed copyPathName returns
    // null. std::get by type allows just one int32_t* in a signature.
    if constexpr ((std::is_same_v<Arguments, int32_t*> || ...))
      *std::get<int32_t*>(std::tuple(arguments...)) = code;
    else if constexpr (std::is_same_v<Result, int32_t>)
      return code;
    return Result();
  }

  static inline CHSFileSysImpl* s_this = nullptr;
};

// Observers in the order of their registration, called one after the other.
//
// Observers may be added and removed during `tell`, also the one that is being called: a removed observer is not called
// any more, an added one is called from the next `tell` on. An error in one observer does not stop the others.
#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

#include "plugin/core/HostExceptions.h"

template <class Observer>
class ObserverList {
 public:
  void add(Observer* observer) {  // an observer that is in the list already moves to its end
    remove(observer);
    observers_.push_back(observer);
  }
  void remove(Observer* observer) {
    const auto found = std::find(observers_.begin(), observers_.end(), observer);
    if (found == observers_.end()) return;
    if (callDepth_ > 0) {
      *found = nullptr;
    } else {
      observers_.erase(found);
    }
  }

  template <class Call>
  void tell(Call call) {
    const Calling calling(*this);
    for (std::size_t i = 0, count = observers_.size(); i < count; i++)
      if (Observer* const observer = observers_[i]) guarded([&] { call(*observer); });
  }

 private:
  struct Calling {
    explicit Calling(ObserverList& list) : list(list) { list.callDepth_++; }
    ~Calling() {
      if (--list.callDepth_ == 0) std::erase(list.observers_, nullptr);
    }
    Calling(const Calling&) = delete;
    Calling& operator=(const Calling&) = delete;
    ObserverList& list;
  };

  std::vector<Observer*> observers_;
  int callDepth_ = 0;
};

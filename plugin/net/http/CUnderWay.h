// Base of objects that own themselves while they wait for a server. They live until they call end() or the viewer
// quits.
#pragma once

#include <map>
#include <memory>

class CUnderWay {
 public:
  virtual ~CUnderWay() = default;

  template <class Work, class... Arguments>
  static Work& make(Arguments&&... arguments) {
    auto made = std::make_unique<Work>(std::forward<Arguments>(arguments)...);
    Work& work = *made;
    sm_all.emplace(&work, std::move(made));
    return work;
  }
  void end() { sm_all.extract(this); }  // deletes it
  static void endAll() {
    while (!sm_all.empty()) sm_all.begin()->second->end();
  }

 private:
  static inline std::map<const CUnderWay*, std::unique_ptr<CUnderWay>> sm_all;
};

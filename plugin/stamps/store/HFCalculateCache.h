// The previews of stamps, as forms and as pixels, so that looking at a stamp again runs no script and draws no page.
//
// They are kept by name: a stamp that is changed gets another one.
#pragma once

#include <functional>
#include <list>
#include <map>

#include "plugin/core/text/CEStr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/stamps/store/Offscreen.h"

class HFCalculateCache : private CHVCollabMgrObserver {
 public:
  // The procedure hears when the name that dynamic stamps show has changed.
  explicit HFCalculateCache(std::function<void()> identityChanged);
  ~HFCalculateCache() override;
  HFCalculateCache(const HFCalculateCache&) = delete;
  HFCalculateCache& operator=(const HFCalculateCache&) = delete;

  MoxObj form(const CEStr& name, const std::function<MoxObj()>& make);
  void draw(const CEStr& name, MoxObj form, HVCanvas canvas, const HVRect& rect);
  bool forget(const CEStr& name) { return previews_.erase(name) > 0; }

 private:
  struct Picture {
    MoxObj form;
    Offscreen pixels;
  };
  struct Preview {
    std::optional<MoxObj> form;  // the null object when it could not be made
    std::list<Picture> pictures;
  };

  void didSetUsername() override { identityChanged_(); }
  static void HandleIdentityPrefChange(const char* section, const char* key, void* cache);

  std::map<CEStr, Preview, CEStrLessWithHash> previews_;
  std::function<void()> identityChanged_;
};

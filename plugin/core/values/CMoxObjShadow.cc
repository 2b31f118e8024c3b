#include "plugin/core/values/CMoxObjShadow.h"

#include <map>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/Mox.h"
#include "host/api/Notifications.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/PluginIdentity.h"

// What the shadows of one object share.
class CMoxObjShadowData {
 public:
  explicit CMoxObjShadowData(MoxObj object) : object(object) {}
  CMoxObjShadowData(const CMoxObjShadowData&) = delete;
  CMoxObjShadowData& operator=(const CMoxObjShadowData&) = delete;
  ~CMoxObjShadowData();

  MoxObj object;
  bool keepsTempMoxDoc = false;  // the object lies there
};

namespace {

// Knows every shadowed object, and copies it when its document is about to close. Made for the first
// shadow; goes at the first idle time without any.
//
// A copy stays in the temporary document until that closes, even when its shadows are gone: another shadow may
// designate something within it.
class CMoxObjShadowDataFactory {
 public:
  static CMoxObjShadowDataFactory& instance() {
    if (!sm_instance) sm_instance = new CMoxObjShadowDataFactory;
    return *sm_instance;
  }

  std::shared_ptr<CMoxObjShadowData> fromMoxObj(MoxObj object);
  void dying(const CMoxObjShadowData& data);
  MoxDoc acquireMoxDoc();
  void releaseMoxDoc() { tempMoxDocUsers_--; }

 private:
  CMoxObjShadowDataFactory() {
    Notifications::modelDocumentWillClose.listen(gExtensionID, &PDDocWillCloseHdl, this);
    HavrView::registerIdle(&Idle, this, 60);
  }
  ~CMoxObjShadowDataFactory() {
    Notifications::modelDocumentWillClose.stopListening(gExtensionID, &PDDocWillCloseHdl, this);
    HavrView::unregisterIdle(&Idle, this);
    closeTempMoxDoc();
  }

  static void PDDocWillCloseHdl(PDDoc document, void* factory) {
    static_cast<CMoxObjShadowDataFactory*>(factory)->doPDDocWillClose(document);
  }
  static void Idle(void* factory) { static_cast<CMoxObjShadowDataFactory*>(factory)->doIdle(); }

  void doPDDocWillClose(PDDoc document);
  void doIdle();
  void moveToTempMoxDoc(CMoxObjShadowData& data);
  void closeTempMoxDoc();

  static inline CMoxObjShadowDataFactory* sm_instance = nullptr;

  std::map<MoxObj, std::weak_ptr<CMoxObjShadowData>> records_;
  MoxDoc tempMoxDoc_;
  int32_t tempMoxDocUsers_ = 0;
};

bool isInPDDoc(MoxObj object) {
  bool found = false;
  guarded([&] { found = bool(PDModel::documentFromObjectStore(Mox::documentOfObject(object))); });
  return found;
}

std::shared_ptr<CMoxObjShadowData> CMoxObjShadowDataFactory::fromMoxObj(MoxObj object) {
  if (const auto known = records_.find(object); known != records_.end()) return known->second.lock();
  const auto data = std::make_shared<CMoxObjShadowData>(object);
  if (!isInPDDoc(object)) moveToTempMoxDoc(*data);
  records_[data->object] = data;
  return data;
}

void CMoxObjShadowDataFactory::dying(const CMoxObjShadowData& data) {
  records_.erase(data.object);
  if (data.keepsTempMoxDoc) releaseMoxDoc();
}

void CMoxObjShadowDataFactory::moveToTempMoxDoc(CMoxObjShadowData& data) {
  if (!data.keepsTempMoxDoc) acquireMoxDoc();
  data.keepsTempMoxDoc = true;
  if (Mox::documentOfObject(data.object) == tempMoxDoc_) return;
  data.object = Mox::copyObject(data.object, tempMoxDoc_, true);
}

void CMoxObjShadowDataFactory::doPDDocWillClose(PDDoc document) {
  const MoxDoc store = PDModel::objectStore(document);
  std::vector<std::shared_ptr<CMoxObjShadowData>> affected;
  for (const auto& [object, record] : records_) {
    guarded([&] {
      if (Mox::documentOfObject(object) == store) affected.push_back(record.lock());
    });
  }
  for (const std::shared_ptr<CMoxObjShadowData>& data : affected) {
    records_.erase(data->object);
    const bool isMoved = guarded([&] { moveToTempMoxDoc(*data); });
    if (isMoved) {
      records_[data->object] = data;
    } else {
      data->object = MoxObj();
    }
  }
}

MoxDoc CMoxObjShadowDataFactory::acquireMoxDoc() {
  if (!tempMoxDoc_) tempMoxDoc_ = Mox::newObjectDocument();
  tempMoxDocUsers_++;
  return tempMoxDoc_;
}

void CMoxObjShadowDataFactory::closeTempMoxDoc() {
  if (tempMoxDoc_) guarded([this] { Mox::closeObjectDocument(tempMoxDoc_); });
  tempMoxDoc_ = MoxDoc();
}

void CMoxObjShadowDataFactory::doIdle() {
  if (tempMoxDocUsers_ > 0) return;
  closeTempMoxDoc();
  if (!records_.empty()) return;
  sm_instance = nullptr;
  delete this;
}

}  // namespace

CMoxObjShadowData::~CMoxObjShadowData() { CMoxObjShadowDataFactory::instance().dying(*this); }

CMoxObjShadow::CMoxObjShadow(MoxObj object) {
  if (object) data_ = CMoxObjShadowDataFactory::instance().fromMoxObj(object);
}

MoxObj CMoxObjShadow::getMoxObj() const { return data_ ? data_->object : Mox::newNull(); }

MoxDoc CMoxObjShadow::acquireTempMoxDoc() { return CMoxObjShadowDataFactory::instance().acquireMoxDoc(); }
void CMoxObjShadow::releaseTempMoxDoc() { CMoxObjShadowDataFactory::instance().releaseMoxDoc(); }

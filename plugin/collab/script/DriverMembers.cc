// "Collab.drivers": an object of the class "UIDriverObject" for each interface of feeds, which a script that starts a
// review asks whether and how it can start one.
#include "host/api/ScriptStartUp.h"
#include "plugin/collab/script/MemberFamilies.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/script/QSValToCAgg.h"
#include "plugin/tracker/interfaces/CRSSFeedUIManager.h"

namespace collabscript {
namespace {

// The key of the interface: a script may have replaced that by the next call.
constexpr char kKey[] = "CRSSFeedUI";

CEStr* keyOf(QSObject object) { return static_cast<CEStr*>(QSHFT::getPrivateData(object, kKey)); }

std::shared_ptr<CRSSFeedUI> interfaceOf(const MemberCall& call) {
  if (!CRSSFeedUIManager::sm_instance) call.refuse(call.arguments ? kQSBadArguments : kQSNotAllowed);
  return CRSSFeedUIManager::sm_instance->getFeedUI(*keyOf(call.object));
}

template <auto Get>
void text(const MemberCall& call) {
  call.answer((*interfaceOf(call).*Get)().utf8());
}

void canInitiateWorkflow(const MemberCall& call) {
  const std::shared_ptr<CRSSFeedUI> driver = interfaceOf(call);
  const char* workflow = "";
  call.parse({{"cWorkflow", &workflow}});
  call.answer(driver->canInitiateWorkflow(workflow));
}

void getInitiatorConfig(const MemberCall& call) {
  if (!interfaceOf(call)->getWorkflowInitiatorConfig(call.value))
    call.refuse(kQSBadArguments, "the driver has no configuration");
}

template <auto Ask>
void askForReview(const MemberCall& call) {
  const std::shared_ptr<CRSSFeedUI> driver = interfaceOf(call);
  const char* id = "";
  QSValue configuration = nullptr;
  call.parse({{"cReviewID", &id}, {"oConfig", &configuration}});
  (*driver.*Ask)(id, QSValToCAgg(configuration), call.value);
}

constexpr MemberOf<ObjectWith<kKey, kQSBadArguments, kQSNotAllowed>> kDriverMembers[] = {
    method<canInitiateWorkflow, Access::privileged>("canInitiateWorkflow"),
    readOnly<text<&CRSSFeedUI::getInitiateName>, Access::anybody>("initiatorName"),
    readOnly<text<&CRSSFeedUI::getInitiateDefaultName>, Access::anybody>("initiatorDefaultName"),
    readOnly<text<&CRSSFeedUI::getInitiateDescription>, Access::anybody>("initiatorDescription"),
    readOnly<text<&CRSSFeedUI::getDriverURL>, Access::anybody>("driverURL"),
    method<getInitiatorConfig, Access::privileged>("getInitiatorConfig"),
    method<askForReview<&CRSSFeedUI::getWorkflowInitiatorSource>, Access::privileged>("getInitiatorSource"),
    method<askForReview<&CRSSFeedUI::getWorkspaceCreator>, Access::privileged>("getWorkspaceCreator"),
};

QSObject newDriverObject(QSContext context, const CEStr& key) {
  QSObject object = QSHFT::newObject(context, kEngineOwns, "UIDriverObject", nullptr);
  if (!object) raiseHostError(kErrorNoMemory);
  QSHFT::setFinalizer(object, [](QSObject object) {
    delete keyOf(object);
    QSHFT::setPrivateData(object, kKey, nullptr);
    return true;
  });
  QSHFT::setPrivateData(object, kKey, new CEStr(key));
  addMembers(object, kDriverMembers);
  return object;
}

void drivers(const MemberCall& call) {
  QSHFT::prepareEngine();
  std::vector<QSValue> all;
  for (const CEStr& key : CRSSFeedUIManager::sm_instance->getFeedUIs())
    all.push_back(QSHFT::newObjectValue(newDriverObject(call.context(), key), kEngineOwns));
  call.answer(QSHFT::newArray(call.context(), kEngineOwns, all.data(), int32_t(all.size())));
}

constexpr Member kMembers[] = {readOnly<drivers, Access::privileged>("drivers")};

}  // namespace

Members DriverMembers() { return kMembers; }

}  // namespace collabscript

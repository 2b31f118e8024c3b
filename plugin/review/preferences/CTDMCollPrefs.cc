#include "plugin/review/preferences/CTDMCollPrefs.h"

#include <algorithm>
#include <memory>

#include "host/api/ScriptStartUp.h"
#include "host/api/viewer/FolderDialog.h"
#include "host/api/viewer/HowTo.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/collab/records/ReviewServers.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/files/CHSPathName.h"
#include "plugin/core/miHVAlert.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/core/url/URLText.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/review/preferences/CSharedReviewSlider.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/dialogs/CHavrTDMPrefsPanel.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"
#include "resources/strings/collab-manager.h"
#include "resources/strings/reviewing-preferences.h"

namespace {

constexpr int32_t kLayout = 10000;

constexpr std::pair<const char*, const char*> kSwitches[] = {
    {"cnfm", "confirmEBRMerge"}, {"cpoi", "commentPanelOnImport"}, {"astb", "openToolbarsForReviews"}};
constexpr const char* kLargestPDF = "maxPDFCommentsSize";
constexpr int32_t kMostMegabytes = 1000;

bool isType(HSAtom type, const char* name) { return type == Core::atomFromText(name); }

bool IsSupportedDavURL(const std::string& url) {
  miUrlParts parts;
  return miCrackUrl(url, parts) == kURLDone && !parts.host.empty() &&
         (parts.schemeType == URLScheme::kHTTP || parts.schemeType == URLScheme::kHTTPS);
}

std::string asFolder(const std::string& path) { return path.ends_with('/') ? path : path + '/'; }

class CTDMCollPrefs : public CHavrTDMPrefsPanel, CHVCollabMgrObserver {
 public:
  CTDMCollPrefs() : CHavrTDMPrefsPanel(IDS_COLLAB_TITLE, kLayout, Core::atomFromText("Collaboration")) {}
  ~CTDMCollPrefs() override { CTDMCollPrefs::DestroySelf(); }

  void InitSelf() override {
    QSHFT::prepareEngine();  // its scripts bring the types of stores
    for (const CSharedReviewSlider& slider : CSharedReviewSlider::all()) slider.restore(*this);
    for (const auto& [item, name] : kSwitches) getItem(item).setBoolean(gCHVPrefMgr->getPref(name).toHSBool());
    TDMItemSuite::setDigitsOnly(getItem("mxps"), true);
    getItem("mxps").setRange(0, kMostMegabytes);
    getItem("mxps").setInteger(gCHVPrefMgr->getPref(kLargestPDF).toHSInt32());
    didChangeDefaultStore();
    UpdateServerList();
    gCHVCollabMgr->addObserver(this);
  }

  bool Validate() override {
    if (gCHVCollabMgr->getAnnotStoreFSBased(chosenType()) && folder_.empty()) {
      CAlert::Message({}, IDS_COLLAB_NO_FOLDER, nullptr, kAlertCaution, true);
      return false;
    }
    if (!isType(chosenType(), "DAVFDF") || IsSupportedDavURL(chosenSettings().utf8())) return true;
    CAlert::Message({}, IDS_COLLAB_INVALID_DAV_URL, nullptr, kAlertCaution, true);
    return false;
  }

  void Save() override {
    saveStore();
    for (const auto& [item, name] : kSwitches) gCHVPrefMgr->setPref(name, getItem(item).getBoolean());
    gCHVPrefMgr->setPref(kLargestPDF, std::clamp(getItem("mxps").getInteger(), 0, kMostMegabytes));
    for (const CSharedReviewSlider& slider : CSharedReviewSlider::all()) slider.save(*this);
  }

  void DestroySelf() override {
    if (gCHVCollabMgr) gCHVCollabMgr->removeObserver(this);
  }

  void Notify(ITDMNotifier notifier) override {
    const ITDMItem item = notifier.getItem();
    for (const CSharedReviewSlider& slider : CSharedReviewSlider::all())
      if (item == getItem(slider.sliderItem)) slider.setLabel(*this);
    if (!notifier.isUserChange()) return;
    if (item == getItem("type")) UpdateSettings();
    if (item == getItem("brws")) chooseFolder();
    if (item == getItem("rmvs")) RemoveSelectedServer();
    if (item == getItem("cnfg")) configureAutomatically();
    if (item == getItem("rsht")) {
      resetHowToPages();
      item.enable(false);  // nothing else would tell that it is done
    }
  }

 private:
  // --- The comment store of online reviews ---
  void didChangeDefaultStore() override {
    UpdateType();
    UpdateSettings();
  }
  void didChangeStoreSettings(HSAtom type) override {
    if (type == chosenType()) UpdateSettings();
  }

  void UpdateType() {
    const ITDMItem types = getItem("type");
    TDMUtils::RemoveAllEntries(types);
    for (const HSAtom type : gCHVCollabMgr->getAnnotStoreVector()) {
      if (gCHVCollabMgr->isAnnotStoreHidden(type)) continue;
      TDMUtils::InsertStringToItemList(types, gCHVCollabMgr->getAnnotStoreUIName(type).utf8(),
                                       type == gCHVCollabMgr->getDefaultAnnotStore(), type);
    }
  }

  void UpdateSettings() {
    const HSAtom type = chosenType();
    const CEStr* const stored = gCHVCollabMgr->getAnnotStore(type);
    const bool isFolder = gCHVCollabMgr->getAnnotStoreFSBased(type);
    const bool hasSettings = type != kNoAtom && !gCHVCollabMgr->getAnnotStoreNoSettings(type);
    const std::string settings = stored && hasSettings ? stored->utf8() : "";
    getItem("sset").enable(hasSettings && !isFolder);
    getItem("brws").enable(isFolder);
    getItem("sset").setText(settings);
    if (isFolder) showFolder(settings);
    getItem("txt3").setText(miGetZString(IDS_WDPANEL_MESSAGE));
    getItem("txt3").show(isType(type, "WD"));
  }

  void showFolder(const std::string& diPath) {
    folder_ = diPath;
    const CHSPathName path = CHSPathName::fromDIPath(diPath);
    getItem("sset").setText(path ? path.getNewHSText(CHSPathName::kDisplay) : CHSText(diPath));
    if (!diPath.empty() && !path.isExistingFolder())
      CAlert::Message({}, IDS_COLLAB_FOLDER_NOT_PRESENT, nullptr, kAlertCaution, true);
  }

  void chooseFolder() {
    const CHSPathName start = CHSPathName::fromDIPath(folder_);
    HSFileSystem fileSystem = start.getFileSystem();
    HSPath path = start.get();
    if (HavrView::chooseFolder(nullptr, &fileSystem, &path))
      showFolder(asFolder(CHSPathName::adopt(path, fileSystem).diPath()));
  }

  HSAtom chosenType() const {
    const ITDMEntry entry = TDMUtils::GetSelectedEntry(getItem("type"));
    return entry ? HSAtom(entry.getId()) : kNoAtom;
  }

  CEStr chosenSettings() const {
    if (gCHVCollabMgr->getAnnotStoreFSBased(chosenType())) return folder_;
    CEStr text = TDMUtils::GetEStrText(getItem("sset"));
    return isType(chosenType(), "DAVFDF") ? asFolder(URLWithoutLogin(HSTextPercentEncodeURL(text.strip().utf8())))
                                          : text;
  }

  // Without a choice the default stays: it may be a hidden type.
  void saveStore() {
    const HSAtom type = chosenType();
    if (type == kNoAtom) return;
    gCHVCollabMgr->removeObserver(this);
    gCHVCollabMgr->setAnnotStoreSettings(type, chosenSettings());
    gCHVCollabMgr->setDefaultAnnotStore(type);
    gCHVCollabMgr->addObserver(this);
  }

  static void configureAutomatically() {
    CQS::Context(QSHFT::applicationContext()).globalObject()["CBAutoConfigCommentRepository"]();
  }

  // --- The servers of shared reviews ---
  void UpdateServerList() {
    const ITDMItem list = getItem("srvr");
    TDMUtils::RemoveAllEntries(list);
    for (const CAgg& server : ReadReviewServers()) TDMUtils::AddStringToItemList(list, server["UI"].toEStr().utf8());
    const bool hasServers = list.getList().getCount() > 0;
    if (hasServers) TDMUtils::SetSelectedEntryByIndex(list, 0);
    list.enable(hasServers);
    getItem("rmvs").enable(hasServers);
  }

  void RemoveSelectedServer() {
    const CHSText name = TDMUtils::GetTextOfSelectedEntry(getItem("srvr"));
    if (miHVAlertCode({}, kAlertNote, kAlertYesNo, IDS_SHAREDREVIEW_PREF_VERIFY_REMOVE, name) != HVAnswer::yes) return;
    ChangeReviewServers([&](CAgg::Vector& servers) {
      std::erase_if(servers, [&](const CAgg& server) { return server["UI"].toEStr() == CEStr(name.get()); });
    });
    UpdateServerList();
  }

  static void resetHowToPages() {
    HavrViewUserInterface::resetHowToPage(ParticipateInApprovalReview_K);
    HavrViewUserInterface::resetHowToPage(ParticipateInEmailReview_K);
  }

  std::string folder_;  // a device-independent path
};

std::unique_ptr<CTDMCollPrefs> gCollabPrefsPanel;

}  // namespace

void initCollPrefs() {
  if (!CollabDisabled({})) gCollabPrefsPanel = std::make_unique<CTDMCollPrefs>();
}
void termCollPrefs() { gCollabPrefsPanel.reset(); }

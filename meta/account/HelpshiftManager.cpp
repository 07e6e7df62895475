/*
 * Opens the support pages in the browser, with data about the player in the address. Show builds
 * the conversation, asks for the storage permission and, once that is answered, lets Open create
 * the address from the stored conversation. If no page can be opened, a system popup appears
 * instead. Buttons reach the manager through a static pointer, which the constructor sets and the
 * destructor clears.
 */
#include "meta/account/HelpshiftManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/Services.h"

namespace Dodi {

using Engine::Json;

// Does not own the manager; it is null before the first one is created.
static HelpshiftManager* instance = nullptr;

HelpshiftManager* HelpshiftManager::Instance() { return instance; }

HelpshiftManager::HelpshiftManager(const ZephOnlineManager& online, StorageManager& storage,
                                   const Match3Progress& progress, std::function<std::string(int level)> getLevelUid)
    : online(online), storage(storage), progress(progress), getLevelUid(std::move(getLevelUid)) {
    instance = this;
}

HelpshiftManager::~HelpshiftManager() {
    // If a second manager was created before this one is destroyed, the pointer already belongs to
    // the second and must be left alone.
    if (instance == this) instance = nullptr;
}

void HelpshiftButton::Created() {
    connections += Object().Get<Engine::Button>()->Clicked.Subscribe([] {
        // A button can be pressed while there is no manager; the press then does nothing.
        if (auto* const support = HelpshiftManager::Instance()) support->ShowChat();
    });
}

Json HelpshiftManager::CustomMetaData() const {
    // The public id is used because this data leaves for an outside service, while the secret
    // UserID may go only to the game's own servers.
    const std::string id = online.Authorization().PublicID();
    const auto* common = storage.GetItem<CommonStorage>();
    // Until the common record exists and the storage is initialised, the other fields cannot be
    // filled, so support gets the id alone.
    if (!common || !online.StorageInited()) return Json::Object({{"Quon.ZephOnlineUserId", id}});
    // Read once, so that the level number and the level uid below describe the same level.
    const int level = progress.GetActiveBranchLevelNumber();
    return Json::Object({{"Quon.DeviceId", CommonSavedData::DeviceId()},
                         {"Quon.ZephOnlineUserId", id},
                         {"Quon.UserName", online.Authorization().UserName()},
                         {"Quon.SpendMoney", Base::ToText(PurchasesSavedData::MoneySpent())},
                         {"Quon.RegDate", Base::ToText(common->RegistrationTime)},
                         {"Quon.QuestId", common->AnalyticsQuestId},
                         {"Quon.LevelNumber", std::to_string(level)},
                         {"Quon.LevelUid", getLevelUid(level)}});
}

void HelpshiftManager::CheckPermissionsAndroid(const std::string& permission,
                                               const std::function<void(bool)>& onChecked) {
    const Engine::Device& device = Engine::App().device;
    // A device without these permission functions counts as having granted everything. In that
    // case, or if the permission is already there, `onChecked` runs before this method returns;
    // otherwise it is handed to the device.
    if (!device.hasPermission || !device.askPermission || device.hasPermission(permission)) return onChecked(true);
    Engine::Log::Warning("[HelpShift] have not permission for " + permission);
    device.askPermission(permission, onChecked);
}

void HelpshiftManager::Show(const std::string& page) {
    // Starts from a new object each time, so nothing from an earlier request is carried over.
    conversation = Json::Object({{"initiateChatOnLoad", true}});
    Engine::Guarded("the player's data for the support",
                    [this] { conversation.Set("customMetadata", CustomMetaData()); });
    conversation.Set("tags", Json::List());
    // the player may want to attach a picture
    const std::string storagePermission = "android.permission.READ_EXTERNAL_STORAGE";
    // The answer is only logged: the page opens even if the player refuses, as the permission
    // matters just for attaching pictures.
    CheckPermissionsAndroid(storagePermission, lifetime.Guard([this, storagePermission, page](bool isGranted) {
        Engine::Log::Warning(Base::Format("[HelpShift] permission {0} is {1}", storagePermission, isGranted));
        Open(page);
    }));
}

void HelpshiftManager::Open(const std::string& page) const {
    Engine::Application& app = Engine::App();
    const auto config = app.content.Load<HelpshiftConfig>("online/HelpshiftConfig");
    // The conditions are checked in order, so a missing config is not dereferenced and an empty
    // domain opens nothing. The platform id and the JSON text are escaped because characters such
    // as `&` or quotes would otherwise break the query.
    if (config && !config->domain.empty() &&
        app.device.OpenAddress(Base::Format("https://{0}/{1}?platform={2}&isForChina=false&config={3}", config->domain,
                                            page, Base::EscapeForAddress(config->platformId),
                                            Base::EscapeForAddress(conversation.ToText()))))
        return;
    const auto translate = [&app](const char* term) { return app.languages.GetLocalizedText(term); };
    // Reached when the config is missing, the domain is empty or the device reports that it could
    // not open the address.
    Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>().ShowPopUp(
        translate("settings.support"), translate("settings.support.text"), translate("message.continue"), [] {});
}

} // namespace Dodi

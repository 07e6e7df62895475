#include "meta/account/HelpshiftManager.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/PurchasesStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/text/Languages.h"
#include "meta/account/ZephOnlineManager.h"
#include "meta/match3/Match3Progress.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/ServiceContainer.h"

namespace Dodi {

using Engine::Json;

Json HelpshiftManager::CustomMetaData() const {
    const std::string& id = online.Authorization().UserID();
    const auto* common = storage.GetItem<CommonStorage>();
    if (!common || !online.StorageInited()) return Json::Object({{"Quon.ZephOnlineUserId", id}});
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

void HelpshiftManager::Show(const std::string& page) {
    conversation = Json::Object({{"initiateChatOnLoad", true}, {"customMetadata", CustomMetaData()}});
    conversation.Set("tags", *Json::Parse("[]"));
    Engine::Application& app = Engine::App();
    const auto config = app.content.Load<HelpshiftConfig>("online/HelpshiftConfig");
    if (config && !config->domain.empty() &&
        app.device.OpenAddress(Base::Format("https://{0}/{1}?platform={2}&config={3}", config->domain, page,
                                            Base::EscapeForAddress(config->platformId),
                                            Base::EscapeForAddress(conversation.ToText()))))
        return;
    const auto text = [&app](const char* term) { return app.languages.GetLocalizedText(term); };
    Modules::General::Services::GetOrCreateService<Modules::General::SystemPopupService>().ShowPopUp(
        text("settings.support"), text("settings.support.text"), text("message.continue"), [] {});
}

} // namespace Dodi

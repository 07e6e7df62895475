#include "online/configs/UserData.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "sdk/device/TargetSettings.h"

namespace ZephOnline {

RCUserDataBase::RCUserDataBase()
    : operationSystem(Engine::App().device.platform == Engine::PlatformKind::Android ? "Android" : "Linux") {}

ConditionInput UserDataAccumulator::FillConditionsInput(const RCUserDataBase& userData,
                                                        const std::string& forcedConfigUserID) {
    ConditionInput input;
    input.AddData(userData);
    input.AddItem(AppVersionKey, Modules::General::TargetSettings::Instance().versionName);
    input.AddItem(ForcedConfigUserIDKey, forcedConfigUserID);
    return input;
}

} // namespace ZephOnline

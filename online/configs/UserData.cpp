#include "online/configs/UserData.h"

#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "sdk/device/TargetSettings.h"

namespace ZephOnline {

RCUserDataBase::RCUserDataBase()
    : operationSystem(Engine::App().device.platform == Engine::PlatformKind::Android ? "Android" : "Linux") {}

auto RCUserDataBase::Explain(std::string_view field) const -> Explanation {
    if (field != "operationSystem") return {};
    return {"Operation system", {"Android", "iOS", "Windows", "MacOS", "Linux"}};
}

ApplicationConfigVariables UserDataAccumulator::GetClientUserDataFields(const RCUserDataBase& userData) {
    ConditionInput input;
    input.AddData(userData);
    ApplicationConfigVariables result;
    Base::FieldVisitor visitor([&](const char* name, void*, const Base::FieldType&, auto&) {
        auto [description, values] = userData.Explain(name);
        if (const DataItem* item = input.Get(name))
            result.variables.push_back({name, item->Type, std::move(description), std::move(values)});
    });
    const_cast<RCUserDataBase&>(userData).Describe(visitor);
    return result;
}

ConditionInput UserDataAccumulator::FillConditionsInput(const RCUserDataBase& userData,
                                                        const std::string& forcedConfigUserID) {
    ConditionInput input;
    input.AddData(userData);
    input.AddItem(AppVersionKey, Modules::General::TargetSettings::Instance().versionName);
    input.AddItem(ForcedConfigUserIDKey, forcedConfigUserID);
    return input;
}

} // namespace ZephOnline

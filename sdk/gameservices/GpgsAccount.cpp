#include "sdk/gameservices/GpgsAccount.h"

#include "base/Guid.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"
#include "engine/net/Web.h"
#include "sdk/device/SystemPopupService.h"
#include "sdk/services/Services.h"
#include "sdk/startup/PlatformInfo.h"

namespace Modules::General::GooglePlayGameServices {
namespace {

std::string Path() { return Engine::App().settings.dataFolder + "/GameServices.json"; }

} // namespace

double AchievementGpgs::CountPercent() const {
    if (type == AchievementType::Standart) return state == AchievementState::Unlocked ? 100 : 0;
    return totalSteps < 1 ? 0 : 100.0 * currentSteps / totalSteps;
}

void AchievementGpgs::Describe(Base::Fields& f) {
    FIELDS(f, id, title, description, state, type, currentSteps, totalSteps, points, lastReportedDate);
}

void ScoreGpgs::Describe(Base::Fields& f) { FIELDS(f, userID, value, date); }

bool FeskGPGSSettings::IsGpgsEnabled() const {
    return isGpgsEnabled && PlatformInfo::AndroidTarget() == AndroidTarget::GooglePlay;
}

void FeskGPGSSettings::Describe(Base::Fields& f) { FIELDS(f, isGpgsEnabled, appId, webClientId); }

GpgsAccount::GpgsAccount() : id(Engine::App().device.id) {
    if (const auto text = Engine::Files::Read(Path()))
        if (const auto read = Engine::FromJsonText(*text, *this); !read)
            Engine::Log::Error(read.GetError().Within(Path()).ToText());
    if (!id.empty()) return;
    id = Base::NewGuid(); // some devices have no id
    Save();
}

bool GpgsAccount::IsReachable() {
    return PlatformInfo::AndroidTarget() == AndroidTarget::GooglePlay && Engine::App().web.IsOnline();
}

void GpgsAccount::Ask(std::string question, std::string yes, std::function<void(bool)> answer) {
    Services::GetOrCreateService<SystemPopupService>().ShowPopUpWithTwoButtons(
        "Game services", std::move(question), {"Cancel", [answer] { answer(false); }},
        {std::move(yes), [answer] { answer(true); }});
}

bool GpgsAccount::Save() const {
    return Engine::Files::Write(Path(), Engine::ToJson(*this).ToText()) == Engine::FileResult::Done;
}

void GpgsAccount::Describe(Base::Fields& f) {
    FIELDS(f, id, displayName, serverAuthCode, isSignedIn, isUnderage, permissions, gameProgress, achievements,
           leaderboards);
}

} // namespace Modules::General::GooglePlayGameServices

/*
 * Keeps the win streak in the saved WinStreakStorage and derives icons, texts, progress and
 * boosters from it. LevelStarted() raises a saved flag and LevelFinished() lowers it, so a flag
 * that is still up when EndUnfinished() runs means that a level was left without a result. Views
 * read the count through GetStepIndex(), which limits it to the steps of the config, while the
 * saved count may grow beyond them.
 */
#include "meta/match3/WinStreakManager.h"

#include "app/configs/GameConfigs.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/text/Languages.h"

#include <algorithm>
#include <utility>

namespace Dodi {

void WinStreakStorage::Describe(Base::Fields& f) {
    f("Type", Type)("StreakCount", StreakCount)("IsWinStreakMatchStarted", IsWinStreakMatchStarted);
    f("IsReceivedFromBackToGameBonus", IsReceivedFromBackToGameBonus);
}

WinStreakManager::WinStreakManager(const WinStreakConfig& config, const BaseDataConfig& data,
                                   const Match3Progress& progress, const Analytics& analytics)
    : config(config), data(data), progress(progress), analytics(analytics) {
    EndUnfinished();
}

void WinStreakManager::EndUnfinished() {
    // The exchange reads the flag and lowers it in one go, so a second call finds nothing to end.
    if (!std::exchange(Data().IsWinStreakMatchStarted, false)) return;
    Data().StreakCount = 0;
    Storage::MarkForSaving<WinStreakStorage>();
}

bool WinStreakManager::IsAnnounced() const {
    return progress.GetMainBranchLevelNumber() >= data.AnnounceLevelForWinStreak;
}

int WinStreakManager::ActivationLevel() const { return data.LevelThatActivatesWinstreakEvents; }

WinStreakStorage& WinStreakManager::Data() { return Storage::GetOrCreate<WinStreakStorage>(); }

// With 3 steps, a saved count of 5 gives 3. If the type has no steps, the result is 0, so the icon
// getters use the defaults and never index an empty list.
int WinStreakManager::GetStepIndex() const { return std::clamp(Data().StreakCount, 0, StepCount()); }

const std::vector<WinStreakStep>& WinStreakManager::Steps() const {
    // Static, because a reference to it is returned when the config lacks the player's type.
    static const std::vector<WinStreakStep> none;
    const auto* streak = Base::FindBy(config.winStreaks, Data().Type, &WinStreakData::winStreakType);
    return streak ? streak->steps : none;
}

const std::string& WinStreakManager::GetIcon() const {
    const int step = GetStepIndex();
    return step == 0 ? config.atlasedDefaultIcon : Steps()[static_cast<std::size_t>(step - 1)].atlasedInfoIcon;
}

const std::string& WinStreakManager::GetMirroredIcon() const {
    const int step = GetStepIndex();
    return step == 0 ? config.atlasedDefaultMirroredIcon
                     : Steps()[static_cast<std::size_t>(step - 1)].atlasedInfoIconMirrored;
}

std::string WinStreakManager::GetLevelText() const {
    return Base::Format("{0} {1}", Engine::Translate(config.levelTerm), ActivationLevel());
}

std::string WinStreakManager::GetProgressText() const { return Base::Format("{0}/{1}", GetStepIndex(), StepCount()); }

float WinStreakManager::GetProgress() const {
    // The divisor is at least 1, so a streak without steps gives 0 instead of dividing by zero.
    return static_cast<float>(GetStepIndex()) / static_cast<float>(std::max(StepCount(), 1));
}

std::string WinStreakManager::GetDescriptionText() const {
    return Base::Format(Engine::Translate(IsEnabled() ? config.descriptionTerm : config.preDescriptionTerm),
                        ActivationLevel());
}

const std::vector<StartBoosterType>& WinStreakManager::Boosters(int victories) const {
    // Step 0 of the list belongs to the first victory. at() throws for 0 or for more victories
    // than there are steps, which is why GetBoosters() handles 0 itself.
    return Steps().at(static_cast<std::size_t>(victories - 1)).startBoostersPrizes;
}

std::vector<StartBoosterType> WinStreakManager::GetBoosters() const {
    const int step = GetStepIndex();
    if (!IsEnabled() || step == 0) return {};
    return Boosters(step);
}

void WinStreakManager::LevelStarted() {
    Data().IsWinStreakMatchStarted = true;
    Storage::MarkForSaving<WinStreakStorage>();
}

bool WinStreakManager::TakeGiftToShow() const {
    const bool isNew = std::exchange(Data().IsReceivedFromBackToGameBonus, false);
    if (isNew) Storage::MarkForSaving<WinStreakStorage>();
    return isNew;
}

void WinStreakManager::GiveStreak(int count) {
    WinStreakStorage& streak = Data();
    // The type selects the list in Steps(), so it is set along with the count, which is cut to 3:
    // a gift of 5 becomes 3.
    streak.Type = WinStreakType::Winstreak3;
    streak.StreakCount = std::min(count, 3);
    // If this flag stayed up, the next EndUnfinished() would wipe out the gift.
    streak.IsWinStreakMatchStarted = false;
    streak.IsReceivedFromBackToGameBonus = true;
    Storage::MarkForSaving<WinStreakStorage>();
}

void WinStreakManager::LevelFinished(bool hasWon) {
    WinStreakStorage& streak = Data();
    streak.IsWinStreakMatchStarted = false;
    // At exactly the activation level, the count stays as it is and no event is sent.
    if (progress.GetMainBranchLevelNumber() > ActivationLevel()) {
        // Counted before the event is built, so streak_step includes this victory: a count going
        // from 1 to 2 sends 2.
        streak.StreakCount = hasWon ? streak.StreakCount + 1 : 0;
        const Engine::Json common = analytics.CommonValues();
        if (hasWon)
            analytics.SendEvent("winstreak_win", Engine::Json::Object({{"lvl_nm", common["lvl_nm"]},
                                                                       {"quest_id", common["quest_id"]},
                                                                       {"streak_step", GetStepIndex()},
                                                                       {"lvl_uid", common["lvl_uid"]}}));
        else
            analytics.SendEvent("winstreak_loose", common);
    }
    Storage::MarkForSaving<WinStreakStorage>();
}

} // namespace Dodi

/*
 * Builds the list of test commands for developers and carries them out by editing the save of the
 * pass. Commands that edit the save mark it for saving, and those that change the look go to the
 * skin manager instead.
 */
#include "features/battlepass/BattlePassFeatureController.h"
#include "features/battlepass/BattlePassSkins.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/BankWindowController.h"
#include "ui/states/GameState.h"

#include <algorithm>

/// Commands with which developers test passes.
namespace Dodi {

// `Closed` changes when CheckEventDates() runs, which Update() skips during a match, so the end
// date is compared here as well.
auto BattlePassFeatureController::GetProgress() const -> Progress {
    return {IsRunning() && game.now() < pass->Save.EndDate, pass ? pass->TotalKeysProgress() : 0};
}

std::vector<DeveloperCommand> BattlePassFeatureController::DeveloperCommands() {
    std::vector<DeveloperCommand> commands{
        {"Unlock a level", [this] { UnlockLevel_ByCheats(pass ? pass->ActualLevel() : 0); }},
        {"Unlock all levels", [this] { UnlockLevel_ByCheats(pass ? pass->LevelCount() - 1 : 0); }},
        {"Remove golden pass", [this] { ResetPremium_ByCheats(); }},
        {"Reset progress", [this] { ResetProgress_ByCheats(); }},
        {"Repeat tutorials", [this] { ResetTutorials_ByCheats(); }},
        {"Delete all passes", [this] { Clear_ByCheats(); }},
        {"Next season", [] { BattlePassSkinChangerManager::Instance().SwitchSkin(); }}};
    // The label is the part of the key after its last dot. Without a dot, rfind() gives npos, npos
    // + 1 wraps to 0, and the whole key is the label.
    for (const std::string_view skin : BattlePassSkinsId::Keys)
        commands.push_back({"Look: " + std::string(skin.substr(skin.rfind('.') + 1)),
                            [this, key = std::string(skin)] { ChangeSkin_ByCheats(key); }});
    return commands;
}

void BattlePassFeatureController::ChangeSkin_ByCheats(const std::string& skin) const {
    BattlePassSkinChangerManager::Instance().TrySkin(skin);
}

void BattlePassController::UnlockLevel_ByCheats(int newLastCompletedLevel) {
    if (newLastCompletedLevel >= LevelCount()) return;
    // With ActualLevel() 2 and an argument of 4, levels 2, 3 and 4 are filled to their goals.
    // StageCompleted is not raised.
    for (int level = ActualLevel(); level <= newLastCompletedLevel; ++level) {
        BattlePassLevelSave& record = LevelOf(level);
        record.CurrentProgress = record.LastPresentedProgress = Goal(level);
    }
}

void BattlePassFeatureController::UnlockLevel_ByCheats(int newLastCompletedLevel) {
    if (!IsRunning()) return;
    pass->UnlockLevel_ByCheats(newLastCompletedLevel);
    MarkForSaving();
    RefreshWidget();
}

void BattlePassFeatureController::AddScore_ByCheats(int score) {
    if (!IsRunning()) return;
    pass->AddScore(score);
    MarkForSaving();
    RefreshWidget();
}

void BattlePassFeatureController::SetEndDate_ByCheats(Base::DateTime endTime) {
    if (!IsRunning()) return;
    // `Closed` follows at the next CheckEventDates(), which compares the dates.
    pass->Save.EndDate = endTime;
    MarkForSaving();
}

void BattlePassFeatureController::ResetPremium_ByCheats() {
    if (!IsRunning()) return;
    golden.RemoveProfileBonuses();
    pass->Save.IsPremiumActive = false;
    MarkForSaving();
    game.bank.RefreshItems();
}

void BattlePassFeatureController::ResetProgress_ByCheats() {
    if (!pass) return;
    // Keeps the number of the level; progress and claimed marks go back to their defaults.
    for (auto& level : pass->Save.LevelProgress) level = {.LevelNumber = level.LevelNumber};
    pass->Save.BankClaimed = false;
    pass->Save.BankGold = pass->Save.LastPresentedBankKeys = 0;
    MarkForSaving();
    RefreshWidget();
}

void BattlePassFeatureController::ResetTutorials_ByCheats() {
    if (!pass) return;
    pass->Save.LastCompletedTutorialStep = 0;
    pass->Save.FirstTimeRewardsTreeShown = pass->Save.IsStartWindowShown = false;
    save.MetaWidgetTutorialShownBySkin.clear();
    // The tutorial counts as finished for owners of the golden pass, so it cannot repeat until the
    // pass is plain again.
    ResetPremium_ByCheats();
    ResetProgress_ByCheats();
}

void BattlePassFeatureController::Clear_ByCheats() {
    game.ui.HideActiveFrame("BattlePassScreen");
    // `pass` refers to a record in `save.BattlePasses`, so it has to go before the list is
    // cleared.
    passEvents = {};
    pass.reset();
    save.BattlePasses.clear();
    save.MetaWidgetTutorialShownBySkin.clear();
    MarkForSaving();
}

} // namespace Dodi

#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/battlepass/BattlePass.h"
#include "features/battlepass/BattlePassScreenController.h"
#include "features/battlepass/GoldenPass.h"
#include "features/battlepass/PassEntrance.h"
#include "meta/match3/UnseenCoins.h"
#include "ui/shop/BankWindowController.h"

#include <optional>

namespace Dodi {

/// Runs the pass of the month: begins a new one each month, and pays what is left when it is over.
class BattlePassFeatureController final : public EventFeature<BattlePassFeatureConfig, BattlePassFeatureSave>,
                                          public IMatch3LevelCompleteHandler,
                                          public IMultiplierBonusIconProvider,
                                          public IEnterMetaHandler,
                                          public IEnterMetaShowChainHandler,
                                          public IUpdatable,
                                          public IOpenLivesWindow,
                                          public IOpenOutOfMovesWindow,
                                          public ISetupBankScreenItems,
                                          public ILevelCoinsPayer {
public:
    BattlePassFeatureController(MainManager& game, const BattlePassFeatureConfig& config);

    PassEntrance Entrance{game, button, pass};
    BattlePassScreenController Screen;

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return Entrance.HasPoints(); }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void OnLivesWindowShown(Engine::SceneObject& place) override { golden.AddToLivesWindow(place); }
    void SetActivatePremiumItem(Engine::SceneObject& place) override { golden.AddToOutOfMovesWindow(place); }
    int OfferOrder() const override { return 2; }
    void OnSetupBankScreenItems(BankScreen& bank) override { golden.AddToBank(bank); }
    int UnseenCoins() const override { return golden.UnseenCoins(); }
    void RegisterPushNotifications() override;

    // --- for GoldenPass

    /// Returns null between two passes.
    BattlePassController* Pass() { return pass ? &*pass : nullptr; }
    std::function<std::string()> TimeLeft() const;
    /// Translates a text. "{0}" in it is replaced by the name of the pass.
    std::string Text(const char* term) const;

    // --- for developers

    Progress GetProgress() const override;
    void CompleteEvent_ByCheats() override { SetEndDate_ByCheats(game.now()); }
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void ChangeSkin_ByCheats(const std::string& skin) const;
    /// Completes all levels up to this one, without showing it.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    void AddScore_ByCheats(int score) override;
    void SetEndDate_ByCheats(Base::DateTime endTime);
    void ResetPremium_ByCheats();
    void ResetProgress_ByCheats();
    /// Resets tutorials, progress and the golden pass, as for a new player.
    void ResetTutorials_ByCheats();
    /// Deletes all passes of the player.
    void Clear_ByCheats();

protected:
    bool IsNeedToBeActive() const override;
    void Resume() override { TryStartOrContinue(); }
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override;
    void ButtonPressed() override;

private:
    bool IsAnnounced() const override;
    bool IsRunning() const { return pass && !pass->Save.Closed; }
    std::string SkinId() const;

    void TryStartOrContinue();
    /// Begins the pass of this month, unless a pass runs, or the player has finished it before. Returns true if it has
    /// begun.
    bool StartDueEvent();
    void Run(const BattlePassEventConfig& passConfig, BattlePassSave& passSave);
    void StartNewBattlePass(const BattlePassEventConfig& passConfig);
    /// Opens or closes the pass by its dates. Returns whether that has changed.
    bool CheckEventDates();
    /// Pays all unclaimed rewards of a closed pass, and returns them.
    std::vector<RewardInfo> DisposeFinishedBattlePass();
    void SendAnalytics(const char* name, std::initializer_list<Engine::Json::Member> extraValues = {}) const;

    void RefreshWidget() override;
    Engine::Routine PlayPoints();
    BattlePassScreen::ScreenContent ScreenLook() const;
    bool IsNew() const;
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine ShowPassWindows(Engine::Completion<Shown> done);
    /// Returns whether the player wants to play.
    Engine::Ask<> ShowStartWindow();
    /// A hand points at the button of the pass, once for each skin.
    Engine::Routine PointUntilOpened();
    bool HasShownMetaTutorial() const;
    void MarkTutorialCompleted();
    Engine::Routine ShowEnd();

    std::optional<BattlePassController> pass; // also after its end, until everything is paid
    std::string refusedKey;                   // Key() of a finished pass that was not started again; logged once

    Pace updates{0.5};
    Engine::OwnRoutine playing;
    Base::Connections events, passEvents;
    GoldenPass golden{game, *this, config};
    Base::Lifetime lifetime;
};

} // namespace Dodi

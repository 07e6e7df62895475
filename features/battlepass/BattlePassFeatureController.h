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
#include "meta/match3/CoinsToCome.h"
#include "ui/shop/BankWindowController.h"

#include <optional>

namespace Dodi {

class MainManager;

/// Opens a pass each month, and pays what is left when it is over.
class BattlePassFeatureController final : public EventFeature<BattlePassFeatureConfig, BattlePassFeatureSave>,
                                          public IMatch3LevelCompleteHandler,
                                          public IMultiplierBonusIconProvider,
                                          public IEnterMetaHandler,
                                          public IEnterMetaShowChainHandler,
                                          public IUpdatable,
                                          public IOpenLivesWindow,
                                          public IOpenOutOfMovesWindow,
                                          public ISetupBankScreenItems,
                                          public IPayerInLevels {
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
    int OfferPlace() const override { return 2; }
    void OnSetupBankScreenItems(BankScreen& bank) override { golden.AddToBank(bank); }
    int CoinsToCome() const override { return golden.CoinsToCome(); }
    void RegisterPushNotifications() override;

    // --- for who sells its golden half

    /// Null between two of them.
    BattlePassController* Pass() { return pass ? &*pass : nullptr; }
    std::function<std::string()> TimeLeft() const;
    /// "{0}" is the name of the pass.
    std::string Text(const char* term) const;

    // --- for developers

    Progress GetProgress() const override;
    void CompleteEvent_ByCheats() override { SetEndDate_ByCheats(game.now()); }
    std::vector<DeveloperCommand> DeveloperCommands() override;
    void ChangeSkin_ByCheats(const std::string& skin) const;
    /// All until this one are won, and nobody tells it.
    void UnlockLevel_ByCheats(int newLastCompletedLevel);
    void AddScore_ByCheats(int score) override;
    void SetEndDate_ByCheats(Base::DateTime endTime);
    void ResetPremium_ByCheats();
    void ResetProgress_ByCheats();
    /// As for somebody who has just got it.
    void ResetTutorials_ByCheats();
    /// He has never had any.
    void Clear_ByCheats();

protected:
    bool IsNeedToBeActive() const override;
    void Resume() override { TryStartOrContinue(); }
    void Begin() override;
    void End() override;
    void ButtonPressed() override;

private:
    bool IsAnnounced() const;
    bool IsRunning() const { return pass && !pass->Save.Closed; }
    std::string SkinId() const;

    void TryStartOrContinue();
    /// The pass of this month, unless it is over for him. Answers whether it runs.
    bool StartDue();
    void Run(const BattlePassEventConfig& passConfig, BattlePassSave& passSave);
    void StartNewBattlePass(const BattlePassEventConfig& passConfig);
    /// It is open while it is its time. Answers whether that has changed.
    bool CheckEventDates();
    /// Pays what is left there, and answers what that is.
    std::vector<RewardInfo> DisposeFinishedBattlePass();
    void Tell(const char* name, std::initializer_list<Engine::Json::Member> more = {}) const;

    void RefreshWidget() override;
    Engine::Routine PlayPoints();
    BattlePassScreen::Look ScreenLook() const;
    bool IsNew() const;
    void Open(Engine::Completion<Shown> done = {});
    Engine::Routine PlayOn(Engine::Completion<Shown> done);
    /// Whether he wants to play.
    Engine::Ask<bool> ShowStartWindow();
    /// A hand shows him where his pass is, once for each kind of them.
    Engine::Routine ShowTheWay();
    bool HasShownMetaTutorial() const;
    void MarkTutorialCompleted();
    Engine::Routine ShowEnd();

    std::optional<BattlePassController> pass; // that runs
    std::string refused;                      // this month's, which he has had already

    Pace updates{0.5};
    Engine::OwnRoutine playing;
    Base::Connections events, passEvents;
    GoldenPass golden{game, *this, config};
    Base::Lifetime lifetime;
};

} // namespace Dodi

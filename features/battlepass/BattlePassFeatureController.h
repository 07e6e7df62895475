#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/time/Ask.h"
#include "engine/time/OwnRoutine.h"
#include "features/EventFeature.h"
#include "features/battlepass/BattlePass.h"
#include "ui/shop/BankWindowController.h"

#include <optional>

namespace Dodi {

class BattlePassActivatePremiumItem;
class BattlePassScreen;
class MainManager;
class Tips;

/// Reports what has happened to a pass, with how far the player is in it.
void TellOfPass(MainManager& game, const BattlePassController& pass, const char* name,
                std::initializer_list<Engine::Json::Member> more = {});
/// The player has bought the golden half of it.
void TellOfPurchase(MainManager& game, const BattlePassController& pass, const char* fromScreen,
                    const std::string& offerId);
/// What comes at once with a golden pass.
void PayPassBonus(MainManager& game, const BattlePassController& pass);
/// The player has taken these.
void TellOfClaim(MainManager& game, const BattlePassController& pass, std::span<const RewardInfo> rewards);

/// Opens a pass each month, and pays what is left when it is over.
class BattlePassFeatureController final : public EventFeature<BattlePassFeatureConfig, BattlePassFeatureSave>,
                                          public IMatch3LevelCompleteHandler,
                                          public IMultiplierBonusIconProvider,
                                          public IEnterMetaHandler,
                                          public IEnterMetaShowChainHandler,
                                          public IUpdatable,
                                          public IOpenLivesWindow,
                                          public IOpenOutOfMovesWindow,
                                          public ISetupBankScreenItems {
public:
    BattlePassFeatureController(MainManager& game, const BattlePassFeatureConfig& config);

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    void EnterMeta(GameState from) override;
    bool HasEndLevelAnimation() const override { return gained != 0 && pass && button; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void OnLivesWindowShown(Engine::SceneObject& place) override;
    void SetActivatePremiumItem(Engine::SceneObject& place) override;
    int OfferPlace() const override { return 2; }
    void OnSetupBankScreenItems(BankScreen& bank) override;
    void RegisterPushNotifications() override;

    /// A hand shows the player where his pass is.
    bool IsPointing() const { return bool(pointing); }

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
    void ButtonPressed() override;

private:
    static constexpr const char* PremiumReward = "BattlePass"; // its type

    bool IsAnnounced() const;
    bool IsRunning() const { return pass && !pass->Save.Closed; }
    std::string SkinId() const;
    std::function<std::string()> TimeLeft() const;

    void TryStartOrContinue();
    /// The pass of this month, unless it is over for him. Answers whether it runs.
    bool StartDue();
    void Run(const BattlePassEventConfig& passConfig, BattlePassSave& passSave);
    void StartNewBattlePass(const BattlePassEventConfig& passConfig);
    /// It is open while it is its time. Answers whether that has changed.
    bool CheckEventDates();
    /// Pays what is left there, and answers what that is.
    std::vector<RewardInfo> DisposeFinishedBattlePass();
    /// The golden pass was paid.
    void ApplyPassBonuses();
    void ApplyProfileBonuses() const;
    void RemovePassBonuses() const;
    void Save() const;
    void Tell(const char* name, std::initializer_list<Engine::Json::Member> more = {}) const;

    void RefreshWidget() override;
    Engine::Routine PlayPoints();
    void ShowScreen(bool isJustBought = false);
    void Fill(BattlePassScreen& screen);
    void Claim(int level, BattlePassController::Track track);
    /// The player may buy the golden pass, and is told what he gets. Answers whether he has.
    void OfferPremium(const char* fromScreen, std::function<void(bool isBought)> done, int moves = 0);
    /// The golden pass of this kind of pass.
    ShopItem Premium(const BattlePassEventConfig& of) const;
    /// Sells it in another window, which learns when the player has bought it.
    void SetupPremiumItem(BattlePassActivatePremiumItem& item, const std::string& text, int moves,
                          const char* fromScreen, std::function<void()> bought);
    bool IsPremiumForSale() const;
    /// For who buys it when he has none left.
    int FreeMoves() const;
    std::string FreeMovesText() const;
    void GoOnFromBank(BankScreen& bank);
    void ShowCongratulation(std::function<void()> done);
    /// The box that comes with it, and his pass, where the locks break.
    void ShowWhatIsHis();
    bool IsNew() const;
    void Open();
    Engine::Routine PlayOn();
    void FinishChain(Shown shown);
    /// Whether he wants to play.
    Engine::Ask<bool> ShowStartWindow();
    /// A hand shows him where his pass is, once for each kind of them.
    Engine::Routine ShowTheWay();
    void SetTutorial(bool isNeedTutorial);
    bool HasShownMetaTutorial() const;
    void MarkTutorialCompleted();
    Engine::Routine ShowEnd();
    std::string Text(const char* term) const;

    std::optional<BattlePassController> pass; // that runs
    std::string refused;                      // this month's, which he has had already

    Pace updates{0.5};
    const char* soldFrom = "MetaScreen";           // the golden pass, last
    int gained = 0;                                // since the widget was last shown
    int shownStage = 0, shownKeys = 0;             // there
    bool isStageReached = false;                   // and he has not looked yet what it brings
    bool isRecentlyUnlocked = false;               // the button says so until he presses it
    Engine::Ref<Tips> pointing;                    // while a hand shows the button
    Engine::Completion<Shown> onMetaChainFinished; // while it is his turn at home
    Engine::OwnRoutine playing;
    Base::Connections events, passEvents;
    /// He has bought the golden pass in the bank of a level: its moves come when he has none left.
    bool isGoingOn = false;
    Base::Lifetime lifetime;
};

} // namespace Dodi

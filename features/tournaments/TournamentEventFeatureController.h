#pragma once

#include "app/time/Pace.h"
#include "base/Lifetime.h"
#include "engine/scene/Ref.h"
#include "features/GameFeature.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/tournaments/TournamentManager.h"
#include "ui/frames/FrameManager.h"

namespace Dodi {

class LeaderboardWindow;
class TournamentScreen;
struct LeaderboardPage;
struct TournamentCardData;

/// Tournaments as the player meets them: at home, before and after levels, and in their windows.
class TournamentEventFeatureController final : public GameFeature<TournamentFeatureConfig, TournamentsStorage>,
                                               public IUpdatable,
                                               public IMatch3LevelCompleteHandler,
                                               public IMultiplierBonusIconProvider,
                                               public IEndLevelAnimationPlayer,
                                               public IEnterMetaHandler,
                                               public IEnterMetaShowChainHandler,
                                               public IBottomContentHandler,
                                               public IDeveloperEvent {
public:
    TournamentEventFeatureController(MainManager& game, LeaderboardsManager& leaderboards,
                                     const TournamentFeatureConfig& config);

    TournamentManager Tournaments;

    void ShowScreen(ShowingQueueType way = ShowingQueueType::ReplaceServed);
    /// For a prize: nobody has asked for it.
    void ShowRating(int tournamentInstanceId, ShowingQueueType way = ShowingQueueType::ReplaceServed,
                    bool isForPrize = false);
    /// He pays, is shown whom he plays against, and begins. Without the coins he comes to the bank.
    void TryPlayTournament(const TournamentModel& model);

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override;

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    int EndLevelAnimationOrder() const override { return config.EndLevelAnimationOrder; }
    bool HasEndLevelAnimation() const override { return lastSubmittedScore != 0 && button; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    void EnterMeta(GameState) override { RefreshWidget(); }
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> chain) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& place) override;

private:
    void End() override;
    bool IsInvitationDue() const;
    void EndTurn() const;
    void RefreshWindows();
    void RefreshWidget();
    void WidgetPressed();
    void FillPanel(StandingsPanel::Content& content) const;

    void FillScreen();
    void FillCards();
    TournamentCardData CardOf(const TournamentModel& model) const;
    TournamentCardData CardOf(const TournamentInfo& tournament) const;
    void CardClicked(int id);
    void ActionClicked(int id);
    void ShowDetails(const TournamentModel& model);
    void ShowBank();

    void OpenRating(ShowingQueueType way);
    void Join(const TournamentModel& model);
    LeaderboardPage PageOf(const TournamentInfo& tournament) const;
    void Claim(int tournamentInstanceId);
    void SkipCoins() const;
    void PlayLevel();

    EventButton button{game, config, config.Data.Button, [this] { WidgetPressed(); }};
    Engine::Ref<TournamentScreen> screen;
    Engine::Ref<LeaderboardWindow> rating;
    int shownTournament = -1; // in the rating window
    bool isShownForPrize = false;
    const TournamentModel* joining = nullptr; // it has not begun
    int lastSubmittedScore = 0;               // until the player has seen it arrive
    Engine::Completion<Shown> turn;
    Base::Connections screenEvents, ratingEvents, popupEvents, panelEvents;
    Pace updates{0.5};
    Base::Lifetime lifetime;
};

} // namespace Dodi

/*
 * Declares the single object that owns the tournament rules and both windows, and receives the
 * game's events for them. Update() drives everything that depends on time, level events bring in
 * scores, and the show chain asks for the priority and the input lock before it calls Show(). The
 * private fields carry state from one event to a later one: points from the end of a level to its
 * animation, and the end of a turn from Show() to Update().
 */
#pragma once

#include "app/time/Pace.h"
#include "features/GameFeature.h"
#include "features/leaderboards/StandingsPanel.h"
#include "features/tournaments/TournamentManager.h"
#include "features/tournaments/TournamentRatingWindowController.h"
#include "features/tournaments/TournamentScreenController.h"

namespace Dodi {

/// Shows tournaments on the home screen, before and after levels, and in their windows. TournamentManager has the
/// rules.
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

    // Must stay above Rating and Screen. Members are built in the order of declaration, and both
    // windows take a reference to this one; Screen takes Rating too.
    TournamentManager Tournaments;
    TournamentRatingWindowController Rating;
    TournamentScreenController Screen;

    // --- for developers
    Progress GetProgress() const override;
    void AddScore_ByCheats(int score) override;
    void CompleteEvent_ByCheats() override;

    // --- moments of the game
    void Update() override;
    void CompleteMatch3(bool isWin, int pointsFactor) override;
    std::shared_ptr<Engine::Sprite> CollectionItemIcon() const override;
    int EndLevelAnimationOrder() const override { return config.EndLevelAnimationOrder; }
    // Also needs the button, as the points fly to it. While it is absent they stay in
    // lastSubmittedScore.
    bool HasEndLevelAnimation() const override { return lastSubmittedScore != 0 && button; }
    void PlayEndLevelAnimation(Engine::Completion<> done) override;
    // Refreshes at once, so the button isn't out of date until the next turn of `updates`.
    void EnterMeta(GameState) override { RefreshWidget(); }
    int GetPriority() const override;
    bool IsNeedLockInputBeforeShowChain() const override;
    void Show(GameState from, Engine::Completion<Shown> done) override;
    int BottomContentPriority(LevelWindow window) const override;
    void SetupBottomContent(LevelWindow window, Engine::SceneObject& container) override;

private:
    void End() override;
    bool IsInvitationDue() const;
    void EndTurnIfClosed() const;
    void RefreshWidget();
    void WidgetPressed();
    void FillPanel(StandingsPanel::Content& content) const;

    EventButton button{game, config, config.Data.Button, [this] { WidgetPressed(); }};
    int lastSubmittedScore = 0;         // points of the last level that the button has not shown yet
    // Empty while no window of the chain belongs to this feature, for example when the player
    // opened one with the button.
    Engine::Completion<Shown> turnDone; // ends this feature's turn in the chain of windows at home
    Base::Connections panelEvents;
    // Seconds between two refreshes of the rules, windows and button.
    Pace updates{0.5};
};

} // namespace Dodi

#pragma once

#include "engine/time/OwnRoutine.h"
#include "features/duel/DuelScreens.h"
#include "features/duel/PvpFeature.h"
#include "features/duel/PvpShield.h"
#include "features/duel/PvpWindows.h"

namespace Dodi {

/// Shows the duels: the windows behind the shield beside the room, and both sides around each level.
class PvpScreens final : DuelScreens {
public:
    PvpScreens(MainManager& game, PvpFeature& feature, const PvpConfig& config, PvpStorage& save);

    /// Each frame.
    void Update();
    /// The event is gone.
    void Close();

    // --- at home

    PvpShield& Shield() { return shield; }
    /// What the player has to know now, if anything.
    void ShowNews(Engine::Completion<Shown> done);

    // --- in levels

    /// The opponent may disturb the player.
    void SetPlaying(bool value) { isPlaying = value; }
    void ShowVersus(std::function<void()> done);
    void ShowStanding(Engine::SceneObject& above);

private:
    struct Scores {
        int player, opponent;
    };
    /// For this duel.
    std::function<std::string()> TimeLeft() const;
    std::vector<PvpProgressRewardsController::Milestone> Milestones() const;
    std::optional<int> OnlineCount() const;
    void ShowSides(PvpPlayerWidget& left, PvpPlayerWidget& right, Scores scores) const;
    Scores CurrentScores() const { return {feature.PlayerScore(), feature.OpponentScore()}; }

    void Touched();
    void ShowOnlineCount();
    bool MayDisturb() const;
    bool HasToWait() const;
    void ShowDamage(Scores before);

    /// The announcement of the event, its duels, and how it has ended.
    Engine::Routine PlayOn() override;
    bool IsAnnouncementDue() const;
    /// There is something that he should see by itself.
    bool HasNews() const;
    /// Whether he wants to play.
    Engine::Ask<bool> Announce();
    void ShowRules(std::function<void()> onClosed = {}) const;
    Engine::Ask<bool> ShowFinish(PvpFeature::FinishType type);

    /// Answers when the player goes to play levels.
    Engine::Ask<bool> ShowDuel();
    void Fill(int wins, int lives);
    Engine::Routine RunDuel();
    Engine::Routine Search();
    Engine::Routine PlayDamages(bool isOpen);
    Engine::Routine PlayFinish();
    Engine::Routine HandOut(FeatureRewardPackConfig pack, Base::Vector3 from, bool withMedal);
    void HideDuel(PvpFeature::FinishType type = PvpFeature::FinishType::None);

    PvpFeature& feature;
    const PvpConfig& config;
    PvpStorage& save;

    PvpShield shield{game, feature, config, save, [this] { Touched(); }};
    Engine::Ref<PvpDuelWindow> duelWindow;
    bool isPlaying = false, isSearchWanted = false;
    std::optional<double> newsAt;       // from then on, when the player has time
    bool wasOnline = false;             // the windows say so
    std::optional<Scores> unseenDamage; // from before it
    bool isDamageOld = false;           // it could not be shown at once
    PvpFeature::FinishType ending = PvpFeature::FinishType::None;
    Engine::OwnRoutine duelRoutine; // in a window that may outlive us
    Base::Connections events;
};

} // namespace Dodi

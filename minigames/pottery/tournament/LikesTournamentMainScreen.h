#pragma once

#include "minigames/framework/ui/ButtonGroup.h"
#include "minigames/framework/ui/HidingPart.h"
#include "minigames/pottery/MinigameEnvironment.h"

#include <set>

namespace QuonMinigames::PotterPvP {

using Potter::StateType;

/// The time that is left for the shaping, and the offer of more when it is over.
class SculptingScreen final : public Engine::Component {
public:
    Base::Signal<> OnBuyClicked;

    void SetTimer(float timeLeft);
    void ShowOffer(int price);
    void Hide();
    void SetFade(bool value);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<HidingPart> timerGroup, buyGroup;
    /// Lies over the workshop while time is offered, and takes its touches.
    Engine::Ref<Engine::Image> shade;
    Engine::Ref<Engine::Text> timerText, buyText;
    Engine::Ref<Engine::Button> buyButton;
};

/// What a tournament adds to the panel: its stages in a row, and the clock.
class LikesTournamentMainScreen final : public Engine::Component {
public:
    Base::Signal<StateType> StageIconClicked;
    Engine::Ref<PotterPvP::SculptingScreen> SculptingScreen;

    /// With the number of vases that open it; 0: it is open.
    struct PotterStageInfo {
        StateType stage;
        int count;
    };
    void SetStages(const std::vector<PotterStageInfo>& stages);
    void ShowCurrentStage(StateType stage);
    /// Tells for a while why a stage is closed.
    void ShowUnlockInfo(int count);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// A stage in the row: the one that is played, one that waits, and one that is closed. Missing ones are like the
    /// first.
    struct IconInfo {
        std::shared_ptr<Engine::Sprite> stageActiveSprite, stageInactiveSprite, stageLockedSprite;
        void Describe(Base::Fields& f) { FIELDS(f, stageActiveSprite, stageInactiveSprite, stageLockedSprite); }
    };
    void OpenLocks();

    Engine::Ref<ButtonGroup> stageRow;
    Engine::Ref<HidingPart> unlockInfo;
    Engine::Ref<Engine::Text> unlockText;
    std::map<StateType, IconInfo> iconInfos;
    /// What lies behind the present stage at the ends of the row and between them, and behind all others.
    std::shared_ptr<Engine::Sprite> activeBackLeft, activeBackMiddle, activeBackRight, usualBack;
    std::map<std::string, int> closed; // stages, and how many vases open them
    std::set<std::string> opening;     // before the player's eyes
    float unlockTime = 2;
    int unlockInfosShown = 0;
    Base::Connections stageClicks;
};

} // namespace QuonMinigames::PotterPvP

#pragma once

#include "engine/time/Routine.h"
#include "features/races/RaceLine.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class CanvasGroup;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

class LiveText;
class PrizeView;
class RewardListTooltip;

/// The whole race. Since the player has last seen it the others have got on, and so has he. Who has won takes his chest
/// from his line, or from a podium that rises in place of the track.
class RaceScreen final : public BaseFrame {
public:
    Base::Signal<> ClosePressed, InfoPressed;
    Base::Signal<Engine::SceneObject& /*the chest*/> ClaimPressed;
    /// Everybody is where he is now, or nobody wants to see it.
    Base::Signal<> Presented;

    void Show(const RacePage& page);

    /// Not while they are under way.
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    void Claim(const RaceLine& line);
    void Reset();
    Engine::Routine ShowPodium(PrizeView& chest);
    Engine::Sequence BringPodium() const;
    void HideText() const;
    /// Only a copy of the chest stays.
    Engine::SceneObject& LeaveOnly(Engine::SceneObject& chest) const;

    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Text> title, description;
    std::vector<Engine::Ref<RaceLine>> lines; // the player's is in the middle
    std::vector<Engine::Ref<PrizeView>> prizeViews;
    Engine::Ref<RewardListTooltip> tooltip, laneTooltip; // the second one beside a lane; may be missing
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<Engine::SceneObject> inputLocker;  // over all, while what is won is shown
    Engine::Ref<Engine::SceneObject> finishButton; // calls the player to the goal, for as long as he is not there
    float previewDelay = 1, lineDelay = 0;         // before they move; the second one also when nobody does
    std::string moveSound, fallSound;

    // The podium, where there is one. Times are seconds.
    Engine::Ref<Engine::SceneObject> track, podium, openPosition;
    Engine::Ref<Engine::Button> podiumButton;
    float punchTime = 0.9f, punchValue = 50;
    TweenConfig hideTrack{1, "Linear"};
    float closeButtonOffset = 200;
    Engine::Ref<Engine::Text> tapToOpenText;
    float textAppearMoment = 0.8f; // a share of the time until the track is gone
    float textScaleTime = 0.2f, cycledTextScaleTime = 2, cycledTextScaleValue = 1.2f; // then it breathes
    Engine::Ref<Engine::Image> fade;                       // over all but the chest that he opens,
    std::vector<Engine::Ref<Engine::CanvasGroup>> leaving; // and what goes below it
    float fadeTime = 2, endFadeValue = 0.9f;
    std::string hideRaceTrackSound, hideRaceTrackCompletedSound, jumpSound;

    std::function<bool()> isOnline;
    std::optional<Base::Vector3> trackPlace, podiumPlace, closeButtonPlace;
    std::size_t prizePlace = 0; // of what the podium has for him; 0 as soon as he takes it
    bool isMoving = false, isTouched = false;
    Engine::Sequence motion;
    Base::Connections clicks;
};

} // namespace Dodi

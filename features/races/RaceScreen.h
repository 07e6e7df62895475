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

/// Window of a race. Animates how all racers have moved since the player last saw them. A winner takes their chest from
/// their lane, or from a podium that replaces the track.
class RaceScreen final : public BaseFrame {
public:
    Base::Signal<> ClosePressed, InfoPressed;
    Base::Signal<Engine::SceneObject& /*the chest*/> ClaimPressed;
    /// Raised when all racers have reached their present places, or when their animation is cut short.
    Base::Signal<> Presented;

    void Show(const RacePage& page);

    /// The back button does not close the screen while racers move.
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnShow() override;
    void OnHide() override;

private:
    /// Puts all racers in their lanes, and lets them move to their present places.
    void ShowLanes(const RacePage& page);
    void Claim(const RaceLine& line);
    void Reset();
    Engine::Routine ShowPodium(PrizeView& chest);
    Engine::Sequence PlayPodiumArrival() const;
    void HideText() const;
    /// Fades out everything except a copy of the chest. Returns the copy.
    Engine::SceneObject& IsolateChest(Engine::SceneObject& chest) const;

    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::Text> title, description;
    std::vector<Engine::Ref<RaceLine>> lines; // the player's lane is in the middle
    std::vector<Engine::Ref<PrizeView>> prizeViews;
    /// laneTooltip shows the prizes of lanes; if it is missing, `tooltip` does.
    Engine::Ref<RewardListTooltip> tooltip, laneTooltip;
    Engine::Ref<Engine::Button> infoButton;
    Engine::Ref<Engine::SceneObject> inputLocker;  // covers the window and takes all touches while a prize is presented
    Engine::Ref<Engine::SceneObject> finishButton; // visible until the player has reached the goal
    /// Seconds before the racers start. Only lineDelay counts if none of them has moved.
    float previewDelay = 1, lineDelay = 0;
    std::string moveSound, fallSound;

    // The podium. All of this may be missing. Times are in seconds.
    Engine::Ref<Engine::SceneObject> track, podium, openPosition;
    Engine::Ref<Engine::Button> podiumButton;
    float punchTime = 0.9f, punchValue = 50;
    TweenConfig hideTrack{1, "Linear"};
    float closeButtonOffset = 200;
    Engine::Ref<Engine::Text> tapToOpenText;
    float textAppearMoment = 0.8f; // as a fraction of the time until the track is gone
    /// The text pops up, and then pulsates.
    float textScaleTime = 0.2f, cycledTextScaleTime = 2, cycledTextScaleValue = 1.2f;
    Engine::Ref<Engine::Image> fade;                       // dims everything except the opened chest
    std::vector<Engine::Ref<Engine::CanvasGroup>> leaving; // fades out meanwhile
    float fadeTime = 2, endFadeValue = 0.9f;
    std::string hideRaceTrackSound, hideRaceTrackCompletedSound, jumpSound;

    std::function<bool()> isOnline;
    std::optional<Base::Vector3> trackPosition, podiumPosition, closeButtonPosition;
    std::size_t prizePlace = 0; // place whose prize waits on the podium; 0 = none, or already taken
    bool isMoving = false, isTouched = false;
    Engine::Sequence motion;
    Base::Connections clicks;
};

} // namespace Dodi

#pragma once

#include "minigames/pottery/ContourTemplate.h"
#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// A step in which the piece gets its shape. An outline shows what is wanted; near enough to it, the piece takes that
/// shape by itself and the step is done. The player may also start anew, skip, or be content with what there is.
class BlankChangingGameplayState : public GameplayState {
public:
    void OnUIEvent(const MainPanelEvent& event) override;

    /// Whether the shape is as good as the wanted one.
    bool CheckContourReached() const;
    /// Back to a shape that was kept. When that is as good as the wanted one, it snaps to that.
    void ResetTo(const TurningObjectParameters& kept);

protected:
    bool BeginsAnew() const override { return true; }
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

    /// Goes on with what is on the wheel. When that is fresh, it is clay or wood as it comes.
    virtual void PrepareBlank();
    /// What it is turning into by itself: something to begin with, what is wanted, or what it once was.
    enum class ResettingType : std::uint8_t { ToDefaults, ToReachedContour, ToCached };
    struct Target {
        std::vector<float> radiuses;
        float height, unevenness;
        ResettingType type = ResettingType::ToDefaults;
        std::vector<float> forcedUnevenness = {}; // of each row; none: all are the same
        float time = 0, speed = 1;
    };
    /// What it is when the player begins anew, with this shape.
    virtual Target Fresh(Contour blank);
    /// It takes that shape before his eyes also at the beginning.
    virtual bool GrowsAtFirst() const { return false; }
    /// The player works on the piece.
    virtual void OnShaping(const MainPanelEvent& event) = 0;
    /// Lets go of it.
    virtual void EndShaping() = 0;

    /// None: free work.
    const Contour* Wanted() const;
    /// The same while its outline is seen, and holds the piece.
    const Contour* Shown() const { return outline ? Wanted() : nullptr; }
    /// It is shown, and the piece snaps to it.
    bool IsContourAvailable() const;
    bool IsDone() const { return isDone; }
    bool IsResetting() const { return target.has_value(); }
    /// The player has got there. Once it has snapped, nothing holds the piece until the outline is back.
    bool IsContourReached() const { return outline && CheckContourReached(); }
    /// It takes the wanted shape by itself, and the step ends so many seconds later.
    void CompleteContour(float time = 0);
    /// He works on it, and may have left the wanted shape again.
    void ShowContourAgain();
    /// Nothing more is to be done.
    virtual void OnDone() {}
    virtual void DelayedStateChange(float time);
    virtual void GoToNextState() { Controller().EnterNextState(); }

private:
    /// On the way from where it was to what it is turning into.
    void ShowChange(float share);
    void CompleteSculpting(float time);
    void SnapToContour();
    void ShowContour();
    void CloseContour();
    float WayToContour(const std::vector<float>& rows) const;

    std::optional<Target> target;
    Engine::Ref<ContourTemplate> outline; // none while the piece has the wanted shape
    Modules::Sound::SoundHandle wheelSound;
    float wayAtStart = 0;
    bool isDone = false;
    bool isApplyAway = false; // until he touches the new blank
};

} // namespace QuonMinigames::Potter

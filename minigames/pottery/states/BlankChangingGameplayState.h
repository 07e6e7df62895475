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

protected:
    void OnEntered() override;
    void UpdateSelf() override;
    void OnClose() override;

    /// Puts something on the wheel: clay or wood in one of the usual shapes.
    virtual void PrepareBlank();
    /// What it is turning into by itself.
    struct Target {
        std::vector<float> radiuses;
        float height, unevenness;
        bool isLast;
        float time = 0;
    };
    /// What it is when the player begins anew.
    virtual Target Fresh();
    /// It takes that shape before his eyes also at the beginning.
    virtual bool GrowsAtFirst() const { return false; }
    /// The player works on the piece.
    virtual void OnShaping(const MainPanelEvent& event) = 0;
    /// Lets go of it.
    virtual void EndShaping() = 0;

    /// None: free work.
    const Contour* Wanted() const;
    bool IsDone() const { return isDone; }
    bool IsResetting() const { return target.has_value(); }
    void CompleteContour() { Finish(Wanted()); }
    /// Nothing more is to be done: the piece takes its last shape by itself.
    virtual void OnDone() {}
    /// When it has that.
    virtual void GoToNextState() { Controller().EnterNextState(); }

private:
    void StartResetting();
    void MeasureTargets() const;
    /// Lets it take this shape, or become smooth as it is, and goes on.
    void Finish(const Contour* wanted);
    void ShowContour();
    float WayToContour(const std::vector<float>& rows) const;

    std::optional<Target> target;
    Engine::Ref<ContourTemplate> outline;
    Modules::Sound::SoundHandle wheelSound;
    int lastDefault = -1;
    float wayAtStart = 0;
    bool isDone = false, wasSkipped = false;
};

} // namespace QuonMinigames::Potter

#pragma once

#include "base/Curve.h"
#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class SpriteRenderer;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class PvpEventNotificationCellObjectData;

/// Note that rises from the cell in which the player has gained something for an event, and disappears.
class NotificationView : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return true; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool IgnoreBoardMask() const override { return true; }

    /// While true, the note stays visible, because its number may still grow.
    virtual bool IsCounting() const { return false; }
    void ShowCount(int count);

private:
    /// Updates position, size and colours for the current `time`.
    void UpdateLook();

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> icon, iconShadow; // may be empty
    Engine::Ref<Engine::Text> count;                      // may be empty
    Base::Curve height, size;                             // over time in seconds
    float countingTime = 0.4f;                            // seconds; time stops here while IsCounting()
    /// Colours at the end.
    std::shared_ptr<ColorAnimation> dissolve = std::make_shared<ColorAnimation>(
        ColorAnimation{{200, {}, {}, {}, {Base::Curve::EaseInOut({0, 1}, {1, 0}), true}}, ""});

    float time = 0;
    bool isDissolving = false;
};

/// Shows the points that a lightning has gained for a duel. The number counts up if all points come at once.
class PvpNotificationView final : public NotificationView {
public:
    void Describe(Base::Fields& f) override {
        NotificationView::Describe(f);
        FIELDS(f, doubleLightingDelayMs);
    }

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool IsCounting() const override;

private:
    const PvpEventNotificationCellObjectData& Points() const;

    int doubleLightingDelayMs = 1500; // after this time at the latest, the whole number is shown

    DeltaTime countTime, countDuration; // only for points that come all at once
};

} // namespace Puzzle::Match3

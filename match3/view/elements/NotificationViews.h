#pragma once

#include "base/Curve.h"
#include "match3/view/pieces/CellObjectView.h"

namespace Engine {
class SpriteRenderer;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class PvpEventNotificationCellObjectData;

/// Rises from where an event outside the level has gained something, and vanishes.
class NotificationView : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return true; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    bool IgnoreBoardMask() const override { return true; }

    /// While there is more to come it stays in sight.
    virtual bool IsCounting() const { return false; }
    void ShowCount(int count);

private:
    void Pose();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> icon, iconShadow; // of what was gained; may be empty
    Engine::Ref<Engine::Text> count;                      // may be empty
    Base::Curve height, size;                             // over the seconds
    float countingTime = 0.4f;                            // where it stops while it counts
    /// What becomes of its colours in the end.
    std::shared_ptr<ColorAnimation> dissolve = std::make_shared<ColorAnimation>(
        ColorAnimation{{200, {}, {}, {}, {Base::Curve::EaseInOut({0, 1}, {1, 0}), true}}, ""});

    float time = 0;
    bool isDissolving = false;
};

/// The points of a lightning for a duel. Those that come all at once are counted up.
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

    int doubleLightingDelayMs = 1500; // in which those are counted

    DeltaTime counted, countUp; // for points that come all at once
};

} // namespace Puzzle::Match3

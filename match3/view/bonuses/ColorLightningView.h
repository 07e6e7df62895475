#pragma once

#include "match3/view/bonuses/BonusPieceView.h"

namespace Puzzle::Match3 {

/// Stretches its object from one thing to another, and follows both.
class LightningLine final : public Engine::Component {
public:
    void Connect(Engine::SceneObject& newFrom, Engine::SceneObject& newTo);
    void SetTarget(Engine::SceneObject& newTo) { to = &newTo; }

    void Describe(Base::Fields& f) override { f("growSeconds", growSeconds)("width", width); }

protected:
    void LateUpdate() override;

private:
    float growSeconds = 0.12f, width = 0.35f;
    Engine::Ref<Engine::SceneObject> from, to;
    float time = 0;
};

/// A colour lightning holds all that it clears by a ray of light until it has them all.
class ColorLightningView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    void GoOff() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;

private:
    struct Ray {
        ObjectId Target;
        Engine::Ref<CellObjectView> View;
        Effect Line;
    };

    void Hold(const ICellObject& chip);
    void Exchange(const ICellObject& piece, const ICellObject& chip);
    void LetGo();

    Effect line, aura, burst;
    std::vector<Ray> rays;
    Effect shownAura;
};

} // namespace Puzzle::Match3

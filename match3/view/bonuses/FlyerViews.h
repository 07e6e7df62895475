#pragma once

#include "match3/view/animation/PathFlight.h"
#include "match3/view/pieces/CellObjectView.h"

/// What flies over the board to hit something.
namespace Puzzle::Match3 {

/// Follows a path from the rules, head first: the rockets of a firework, and seekers of old levels, birds.
class FlyerView final : public CellObjectView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    void Fly(std::shared_ptr<const IPath> path, Base::Vector3 newOrigin, DeltaTime duration);
    void Strike(const Cell* target);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body, hit;
    int staysMs = 400;         // for its trail, after the hit
    bool turns = true;         // into the direction of its flight
    bool staysUpright = false; // mirrored when it flies to the left
    Base::Curve speed;         // how much of its way lies behind it, over the time

    Base::Connections events;
    PathFlight flight; // off: it waits
    Base::Vector3 origin;
    bool hasStruck = false;
};

/// Flies up to a bank.
class FireballView final : public CellObjectView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SceneObject> bounce, strike; // off a bank that is shut; at anything else
    int delayAfterDieMs = 500;

    Base::Connections events;
    bool isGone = false;
};

} // namespace Puzzle::Match3

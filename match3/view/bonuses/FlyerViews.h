#pragma once

#include "match3/view/pieces/CellObjectView.h"

namespace Puzzle {
class IPath;
}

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
    void Fly(std::shared_ptr<const IPath> newPath, Base::Vector3 newOrigin, DeltaTime newDuration);
    void Strike(const Cell* target);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body, hit;
    int staysMs = 400;         // for its trail, after the hit
    bool turns = true;         // into the direction of its flight
    bool staysUpright = false; // mirrored when it flies to the left

    Base::Connections events;
    std::shared_ptr<const IPath> path; // null: it waits
    Base::Vector3 origin;
    DeltaTime flown, duration;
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

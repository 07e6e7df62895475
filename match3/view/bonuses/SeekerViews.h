#pragma once

#include "match3/view/bonuses/BonusPieceView.h"

namespace Puzzle::Match3 {

class IHelicopter;

/// A seeker is still to be seen until its helicopter leaves.
class SeekerView final : public BonusPieceView {
protected:
    void OnInit() override;
    DeltaTime StaysAfterDeath() const override;

private:
    Base::Connections hits;
};

/// What a seeker sends out flies its way, leans into its turns, and carries what it has been given.
class HelicopterView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    const IHelicopter& Flight() const;
    void Arrive();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> body, shadow, bomb, rocket;
    Engine::Ref<Engine::SceneObject> hit;
    float leanDegrees = 9; // for each cell a second
    float height = 0.5f;   // of the flight, in cells
    float size = 1.25f;    // in flight

    Base::Connections events;
    DeltaTime flown;
    Base::Vector3 place;
    float lean = 0;
};

} // namespace Puzzle::Match3

#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/animation/FlightShadow.h"
#include "match3/view/animation/PathFlight.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <algorithm>

/// What flies over the board to hit something.
namespace Puzzle::Match3 {

class IColorlessSeekerInstanceCellObject;

struct ClampFloat {
    float Min = 0, Max = 0;

    float GetClampValue(float value) const { return std::clamp(value, Min, Max); }
    void Describe(Base::Fields& f) { f("min", Min)("max", Max); }
};

/// Follows a path from the rules: bees and birds, seekers of old levels, the rockets of a firework.
class FlyerView : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return hasStruck; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

    /// Before it sets off.
    void WaitAt(Base::Vector3 place, float degrees);
    void Fly(std::shared_ptr<const IPath> path, Base::Vector3 newOrigin, DeltaTime duration);
    /// It hits a cell, or none: seen and heard there.
    void ShowStrike();
    /// And nothing is left of it.
    void Strike();
    virtual void PlayStrikeSound() const { PlayOwn("Destroy"); }

    Engine::Ref<Engine::SceneObject> body;

private:
    void Wait();
    TransformPose Moves() const;
    void Lean(DeltaTime dTime, Base::Vector3 scale);
    void LookAhead(Base::Vector2 way, DeltaTime dTime);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> hit, aim; // effects: where it strikes, and of that cell when it sets off
    FlightShadow flightShadow;
    float artAngle = 0;                  // into which the picture looks, in degrees
    ClampFloat beeAngleClamp{-180, 180}; // how far it can lean from that
    float beeLerpSpeed = 0;              // which part of the way that is left it leans in a second; 0: all at once
    Base::Curve speed; // how much of its way lies behind it, over the time; bees go by the default animations
    Base::Curve size = Base::Curve::Constant(1);
    TransformCurves launch;                // what is added to its flight, over the time of that
    Engine::Ref<Engine::SceneObject> eyes; // look where it flies; may be empty
    ClampFloat eyesClampX, eyesClampY;     // where they can stand
    float eyesLerpSpeed = 2;               // the same for them

    PathFlight flight; // off: it waits
    Base::Vector3 origin, start;
    float angle = 0;
    bool isMirrored = false; // its target is on the left, and it is never upside down
    bool hasStruck = false;
};

/// A seeker of old levels, with what it carries. What that does where it lands is heard by itself.
class SeekerInstanceView final : public FlyerView {
public:
    void Describe(Base::Fields& f) override {
        FlyerView::Describe(f);
        FIELDS(f, art, bomb, rocket);
    }

protected:
    void OnInit() override;
    void OnChangedCell() override;
    void OnBeforeDestroy() override;
    void PlayStrikeSound() const override;

private:
    const IColorlessSeekerInstanceCellObject& Seeker() const;

    // --- what the designer sets
    Engine::Ref<IMeshAnimator> art;                // with "start", "fly", and "explosion" as it arrives
    Engine::Ref<Engine::SceneObject> bomb, rocket; // what the load can be
};

/// The box of a firework, in which its rockets stand.
class FireworkView final : public StateBasedCellObjectView {
public:
    /// Where the rocket of this number stands.
    const Engine::SceneObject& GetSpawnTransform(int index) const;
    void Describe(Base::Fields& f) override;

protected:
    void FatalDamageReceived() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> projectileSpawnPoints;
};

/// Leaves the box, when its turn comes, for its target.
class FireworkProjectileView final : public FlyerView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    Engine::Ref<Engine::SpriteRenderer> picture;
    std::vector<std::shared_ptr<Engine::Sprite>> looks; // by number

    bool isInBox = false; // it stands where it is going to leave
};

/// A chip that flies up to a bank, in its colour.
class FireballView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return isDying; }
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> root;                     // in which a skin burns
    std::vector<Engine::Ref<Engine::SceneObject>> skins;       // templates with an IMeshAnimator, by colour
    Engine::Ref<Engine::SceneObject> colorless;                // another one
    Engine::Ref<Engine::SceneObject> bounce, strike, guardHit; // off a bank that is shut; at an open one; at its guards
    int delayAfterDieMs = 500;

    Engine::Ref<Engine::SceneObject> skin;
    IMeshAnimator* art = nullptr; // of the skin
    bool isDying = false;
};

} // namespace Puzzle::Match3

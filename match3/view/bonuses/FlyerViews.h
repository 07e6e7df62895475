#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/view/animation/FlightShadow.h"
#include "match3/view/animation/PathFlight.h"
#include "match3/view/elements/StateBasedCellObjectView.h"

#include <algorithm>

// Views of objects that fly over the board to a target.
namespace Puzzle::Match3 {

class IColorlessSeekerInstanceCellObject;

struct ClampFloat {
    float Min = 0, Max = 0;

    float GetClampValue(float value) const { return std::clamp(value, Min, Max); }
    void Describe(Base::Fields& f) { f("min", Min)("max", Max); }
};

/// Base of the views of flying objects. Follows a path that the rules have chosen. Used without a subclass for bees and
/// birds.
class FlyerView : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return hasStruck; }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

    /// Shows the object at a position before its flight.
    void WaitAt(Base::Vector3 position, float degrees);
    /// Starts the flight. The positions of `path` are relative to `newOrigin`.
    void Fly(std::shared_ptr<const IPath> path, Base::Vector3 newOrigin, DeltaTime duration);
    /// Plays the effect and the sound at the target.
    void ShowStrike();
    /// Plays the end at the target, and destroys the view when its last particles have gone.
    void Strike();
    virtual void PlayStrikeSound() const { PlayOwn("Destroy"); }

    Engine::Ref<Engine::SceneObject> body;

private:
    void Wait();
    TransformPose AnimatedPose() const;
    void OrientArt(DeltaTime dTime, Base::Vector3 scale);
    void MoveEyes(Base::Vector2 direction, DeltaTime dTime);

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> hit, aim; // effects: at the target; on its own cell at the start
    FlightShadow flightShadow;
    float artAngle = 0;                  // direction of the art, in degrees
    ClampFloat beeAngleClamp{-180, 180}; // limits of the rotation, relative to `artAngle`
    float beeLerpSpeed = 0;              // rate per second at which the art turns to its direction; 0: at once
    Base::Curve speed;                   // covered fraction of the path over time; for bees see DefaultAnimations
    Base::Curve size = Base::Curve::Constant(1);
    TransformCurves launch;                // added to the flight
    Engine::Ref<Engine::SceneObject> eyes; // move in the direction of the flight; may be empty
    ClampFloat eyesClampX, eyesClampY;     // limits of their position
    float eyesLerpSpeed = 2;               // rate per second at which they move there

    PathFlight flight; // not started while the object waits
    Base::Vector3 origin, start;
    float angle = 0;
    bool isMirrored = false; // flips the art if the target is on the left, so that it isn't upside down
    bool hasStruck = false;
};

/// Shows the cargo of a seeker: a bomb, or a rocket in its direction. Without cargo, hides both.
void ShowCargo(const ICellObjectData* cargo, Engine::SceneObject& bomb, Engine::SceneObject& rocket);

/// View of a flying seeker of old levels, with its cargo. If it has cargo, there is no sound at the target, because the
/// cargo has its own.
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

    // --- fields of the template
    Engine::Ref<IMeshAnimator> art;                // with the clips "start", "fly" and "explosion"
    Engine::Ref<Engine::SceneObject> bomb, rocket; // possible cargo
};

/// View of a box with the rockets of a firework.
class FireworkView final : public StateBasedCellObjectView {
public:
    /// Returns the position of a rocket in the box, or of the last one if `index` is too high.
    const Engine::SceneObject& GetSpawnTransform(int index) const;
    void Describe(Base::Fields& f) override;

protected:
    void FatalDamageReceived() override;

private:
    std::vector<Engine::Ref<Engine::SceneObject>> projectileSpawnPoints;
};

/// View of a rocket that waits in the box of a firework, and then flies to its target.
class FireworkProjectileView final : public FlyerView {
public:
    bool SmartDestroy() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;

private:
    Engine::Ref<Engine::SpriteRenderer> picture;
    std::vector<std::shared_ptr<Engine::Sprite>> looks; // by the number of the rocket

    bool isInBox = false; // has been placed in the box
};

/// View of a fireball that flies to a bank, in the colour of a piece.
class FireballView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return isDying; }
    void OnInit() override;
    void OnBeforeDestroy() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- fields of the template
    Engine::Ref<Engine::SceneObject> root;                     // parent of the skin
    std::vector<Engine::Ref<Engine::SceneObject>> skins;       // templates with an IMeshAnimator, by colour
    Engine::Ref<Engine::SceneObject> colorless;                // skin for colourless
    Engine::Ref<Engine::SceneObject> bounce, strike, guardHit; // effects at a locked bank, an open one, and its guards
    int delayAfterDieMs = 500;

    Engine::Ref<Engine::SceneObject> skin;
    IMeshAnimator* art = nullptr; // of the skin
    bool isDying = false;
};

} // namespace Puzzle::Match3

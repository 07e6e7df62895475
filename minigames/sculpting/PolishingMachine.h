#pragma once

#include "engine/motion/Tween.h"
#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/rendering/FigureView.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace Engine {
class Animator;
}

namespace QuonMinigames::DigIt {

class MainSculptureObject;

/// Tool that polishes the figure. Glides after the finger, works where it meets the figure, and returns to its rest
/// place when the finger is lifted.
class PolishingMachine final : public Engine::Component {
public:
    using Needs = Engine::Components<FigureView>;

    void Init(const MachineAsset& asset, const MinigameGameplaySettings& settings, Engine::Camera& camera,
              MainSculptureObject& sculpture);
    /// Colours the dust in lighter tones of `color`, the colour of the stone that is ground off.
    void SetDustColor(Base::Color color);
    /// Called when a finger touches the screen. Returns true if the finger holds the tool, because it touches the tool
    /// or the figure.
    bool Take(Base::Vector2 point);
    void MoveTo(Base::Vector2 point) { finger = point; }
    void Release() { isTaken = false; }
    /// Lets the tool shrink until it is gone.
    void Leave();
    bool IsTaken() const { return isTaken; }
    bool IsOverSculpture() const { return isOverSculpture; }

    void Describe(Base::Fields& f) override { FIELDS(f, dust, water, turningPart); }

protected:
    void Update() override;
    void Disabled() override;

private:
    /// Returns true if a ray in the world hits the tool, or passes it by less than the width of a thumb.
    bool IsHitBy(const Engine::Ray& ray) const;
    void CreateEffects();
    void SetOverSculpture(bool value);
    /// Shows the effects while the player works with the tool.
    void UpdateEffects();
    /// Returns the position of the cursor in the world, in front of the figure.
    Base::Vector3 CursorInWorld() const;
    /// Turns the tool into the direction in which the finger leads it. `target` is the position to which it is led.
    void TurnAlongMovement(Base::Vector3 target, float seconds);

    Engine::Ref<Engine::ParticleEffect> dust, water;
    Engine::Ref<FigureView> turningPart;
    std::vector<Engine::Ref<Engine::ParticleEffect>> workEffects, stoneColoredEffects;
    std::vector<Engine::Ref<Engine::Animator>> animators;
    std::vector<Engine::Ref<Engine::SceneObject>> assetEffects; // effects from templates of the asset

    const MachineAsset* asset = nullptr;
    const MinigameGameplaySettings* settings = nullptr;
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<MainSculptureObject> sculpture;
    Base::Vector2 finger, cursor;       // on the screen; the cursor follows the finger
    Base::Vector3 position, lastTarget; // where the tool is; where it was led in the last frame
    bool isTaken = false, isOverSculpture = false;
    Engine::Tween leaving;
    float polishTime = 0;               // seconds for which the player has held the tool
    float partAngle = 0, partSpeed = 0; // of `turningPart`: turns; turns per second
};

} // namespace QuonMinigames::DigIt

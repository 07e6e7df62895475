#pragma once

#include "engine/particles/ParticleEffect.h"
#include "minigames/framework/rendering/FigureView.h"
#include "minigames/sculpting/SculptingAssets.h"

namespace Engine {
class Animator;
}

namespace QuonMinigames::DigIt {

class MainSculptureObject;

/// The tool that polishes the figure. It glides after the finger, works where it touches the figure, and goes back to
/// its place when the finger leaves.
class PolishingMachine final : public Engine::Component {
public:
    using Needs = Engine::Components<FigureView>;

    void Init(const MachineAsset& asset, const MinigameGameplaySettings& settings, Engine::Camera& camera,
              MainSculptureObject& sculpture);
    /// Of what it grinds off.
    void SetDustColor(Base::Color color);
    /// The finger touches a point of the screen. Answers whether it takes the machine: it must begin on that or on the
    /// figure.
    bool Take(Base::Vector2 point);
    void MoveTo(Base::Vector2 point) { finger = point; }
    void Release() { isTaken = false; }
    bool IsTaken() const { return isTaken; }
    bool IsOverSculpture() const { return isOverSculpture; }

    void Describe(Base::Fields& f) override { FIELDS(f, dust, water, turningPart); }

protected:
    void Update() override;
    void Disabled() override;

private:
    /// A ray in the world meets it, or passes it by less than a thumb.
    bool IsMetBy(const Engine::Ray& ray) const;
    void BringEffects();
    void SetOverSculpture(bool value);
    /// They are seen while it is held at work.
    void UpdateEffects();
    /// Where the cursor is, before the figure.
    Base::Vector3 BesideSculpture() const;
    /// It turns to where it is led.
    void TurnTowards(Base::Vector3 heading, float seconds);

    Engine::Ref<Engine::ParticleEffect> dust, water;
    Engine::Ref<FigureView> turningPart;
    std::vector<Engine::Ref<Engine::ParticleEffect>> atWork, ofStone;
    std::vector<Engine::Ref<Engine::Animator>> animators;
    std::vector<Engine::Ref<Engine::SceneObject>> own; // copies for this machine

    const MachineAsset* asset = nullptr;
    const MinigameGameplaySettings* settings = nullptr;
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<MainSculptureObject> sculpture;
    Base::Vector2 finger, cursor;     // on the screen
    Base::Vector3 place, prevHeading; // where it is, and where it was last led
    bool isTaken = false, isOverSculpture = false;
    float polishTime = 0;          // since it was taken
    float turned = 0, turning = 0; // in turns, and in a second
};

} // namespace QuonMinigames::DigIt

#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/drawing/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "minigames/repair/Dynamics.h"

#include <vector>

namespace Minigames::Screws {

enum class ShakeType : std::uint8_t { None, Small, Medium, Big, VerySmall };
ENUM_NAMES(ShakeType, None, Small, Medium, Big, VerySmall);

/// Lets the camera beside it feel the blows, and step back a little while somebody works.
class CameraShaker final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;

    /// Several may run at once, also of one kind.
    void Shake(ShakeType type);
    /// By so many degrees; 0 when nobody works. Forced: at once.
    void SetZooming(float additionalFov, bool forced = false);
    /// What hangs in the room swings with it.
    Engine::Ref<PhysicalPendulum> pendulum;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;
    void FixedUpdate() override;

private:
    struct ShakeConfig {
        ShakeType shakeType = ShakeType::None;
        float speed = 1, amplitude = 1;
        Base::Curve moveXCurve, moveYCurve;
        void Describe(Base::Fields& f);
    };
    struct ActiveShake {
        ShakeType type;
        float time;
    };
    std::vector<ShakeConfig> allShakes;
    std::vector<ActiveShake> activeShakes;
    /// The share of the way that is made in a step of physics.
    float fovChangingLerp = 0.2f;
    float defaultFov = 60, zooming = 0;
    Base::Vector3 home;
};

/// A view of the bench that a designer has chosen. The camera below it only shows him how that looks.
class CameraState final : public Engine::Component {
public:
    enum class StateID : std::uint8_t { None, Default, ZoomIn, ZoomOut };
    friend ENUM_NAMES(StateID, None, Default, ZoomIn, ZoomOut);

    struct StateParams {
        Base::Vector3 Position;
        Base::Quaternion Rotation;
        float Fov = 90, OrthographicSize = 1;

        /// So far on the way to another one.
        StateParams LerpTo(const StateParams& to, float coefficient) const;
        void Apply(Engine::SceneObject& cameraRoot, Engine::Camera& camera) const;
    };
    StateID ID() const { return stateID; }
    StateParams Params() const;

    void Describe(Base::Fields& f) override { FIELDS(f, stateID); }

protected:
    void Created() override;

private:
    StateID stateID = StateID::None;
};

} // namespace Minigames::Screws

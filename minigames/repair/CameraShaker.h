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

/// Shakes the camera of its object, and widens its view a little while the player works.
class CameraShaker final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Camera>;

    /// Several shakes can run at once, also of the same type.
    void Shake(ShakeType type);
    /// Adds degrees to the field of view; 0 = the usual view. The change is gradual, or with `forced` at once.
    void SetZooming(float additionalFov, bool forced = false);
    /// Object in the room that swings when the camera shakes, such as a lamp. Can be null.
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
    /// Part of the remaining change of the field of view that each fixed update makes, from 0 to 1.
    float fovChangingLerp = 0.2f;
    float defaultFov = 60, zooming = 0;
    Base::Vector3 restPosition;
};

/// View of the workbench that designers have chosen. The camera below this object only holds its settings, and is
/// disabled.
class CameraState final : public Engine::Component {
public:
    enum class StateID : std::uint8_t { None, Default, ZoomIn, ZoomOut };
    friend ENUM_NAMES(StateID, None, Default, ZoomIn, ZoomOut);

    struct StateParams {
        Base::Vector3 Position;
        Base::Quaternion Rotation;
        float Fov = 90, OrthographicSize = 1;

        /// Returns a view between this one (0) and `to` (1). Outside of this range, only the rotation goes on.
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

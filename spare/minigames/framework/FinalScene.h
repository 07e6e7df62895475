#pragma once

#include "base/Curve.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "spare/minigames/framework/MultiTimer.h"

#include <optional>

namespace QuonMinigames {

/// Presents a finished craft in a dark room: lights are turned on one after the other, each with its own background and
/// colours, while the camera moves. The original light and colours are restored when this component is destroyed. The
/// steps follow the game's time, the movements between them the unscaled time.
class FinalSceneController final : public Engine::Component {
public:
    struct Light {
        float time = 0; // seconds since the beginning
        std::shared_ptr<Engine::Sprite> background;
        Base::Color light{1, 0.95f, 0.86f, 1}, emission = Base::Color::Clear, albedo{0.5f, 0.5f, 0.5f, 1};
        /// lightIntensity is the brightness by seconds since the light was turned on; the first light is always fully
        /// on. ambientIntensity is what surfaces get that the light does not reach.
        Base::Curve lightIntensity = Base::Curve::EaseInOut({0, 0}, {0.4f, 1});
        float ambientIntensity = 0.2f;
        /// Strength of the reflections on the craft.
        float reflectionProbeIntensity = 0.8f;
        /// Beam of the light in the air, or null. It stays active when the next light is turned on, except for that of
        /// the first light.
        Engine::Ref<Engine::SceneObject> volumeLightFX;
        void Describe(Base::Fields& f) {
            FIELDS(f, time, background, light, emission, albedo, lightIntensity, ambientIntensity,
                   reflectionProbeIntensity, volumeLightFX);
        }
    };

    /// Moves the camera and the craft to their places, and starts the presentation. `newOnFinalTouch` is called after
    /// the last light was turned on, `newOnSceneFinished` at the end. From now on only shadows near the camera are
    /// drawn.
    void Init(std::function<void()> newOnSceneFinished, std::function<void()> newOnFinalTouch, Engine::Camera& camera,
              Engine::SceneObject& sceneObject, std::optional<Base::Vector3> customCameraStartPos = {},
              std::optional<Base::Vector3> customCameraFinalPos = {},
              const std::vector<Engine::SceneObject*>& additionalSceneObjects = {});

    /// Steps of the presentation, in their order. They run by themselves, but can be called earlier.
    void TurnOnLight1() { TurnOnLight(1); }
    void TurnOnLight2() { TurnOnLight(2); }
    void TurnOnLight3() { TurnOnLight(3); }
    void OnFinalTouch() const;
    /// Ends the presentation. No further step runs.
    void FinishScene();
    /// Restores the original light and colours. Also runs when this component is destroyed.
    void RestoreFinalScene();

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Destroyed() override { RestoreFinalScene(); }

private:
    void TurnOnLight(std::size_t index);
    void ShowLight() const;

    Engine::Ref<Engine::SceneObject> objectRoot, cameraRoot;
    Engine::Ref<Engine::SpriteRenderer> backgroundSpriteRenderer;
    /// The first light is on from the beginning.
    std::vector<Light> lights{{}, {.time = 1}, {.time = 1.5f}, {.time = 2.25f}};
    /// Other objects whose colours follow the lights.
    std::vector<Engine::Ref<Engine::SceneObject>> additionalObjects;
    Base::Vector3 cameraStartPosition, cameraEndPosition;
    Base::Curve cameraMoving = Base::Curve::EaseInOut({0, 0}, {3.6f, 1});
    /// Brightness of the background, by seconds since a light was turned on.
    Base::Curve backgroundIntensity = Base::Curve::EaseInOut({0, 0}, {0.3f, 1});
    float darkReflectionsIntensivity = 1;
    float shadowDistance = 4, forcedFOV = 20;

    std::function<void()> onSceneFinished, onFinalTouch;
    struct LitRenderer {
        Engine::Ref<Engine::Renderer> renderer;
        Engine::ShaderValues before;
    };
    std::vector<LitRenderer> renderers;
    std::optional<Engine::ShaderValues> sharedValuesBefore; // of all shaders; empty = they are unchanged
    std::optional<MultiTimer> timeline;
    std::size_t currentLight = 0;                 // index of the last light that was turned on
    float timeSinceStart = 0, timeSinceLight = 0; // seconds since the start, and since that light
};

} // namespace QuonMinigames

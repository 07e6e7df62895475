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

/// For crafts that present the finished thing in a room that gets dark: one light after the other comes on, each with a
/// background and colours of its own, while the camera glides by. Once it is gone, everything has its own light and
/// colours again. Its steps follow the game's time, the movements between them go on also when that is slow.
class FinalSceneController final : public Engine::Component {
public:
    struct Light {
        float time = 0; // since the beginning
        std::shared_ptr<Engine::Sprite> background;
        Base::Color light{1, 0.95f, 0.86f, 1}, emission = Base::Color::Clear, albedo{0.5f, 0.5f, 0.5f, 1};
        /// How bright it is, by seconds from when it came on, and what is left where it does not reach. The first one
        /// is simply on.
        Base::Curve lightIntensity = Base::Curve::EaseInOut({0, 0}, {0.4f, 1});
        float ambientIntensity = 0.2f;
        /// How clearly the thing mirrors the room.
        float reflectionProbeIntensity = 0.8f;
        /// Its beam in the air. It stays when the next light takes over, but for that of the first one, which is
        /// switched off then; there may be none.
        Engine::Ref<Engine::SceneObject> volumeLightFX;
        void Describe(Base::Fields& f) {
            FIELDS(f, time, background, light, emission, albedo, lightIntensity, ambientIntensity,
                   reflectionProbeIntensity, volumeLightFX);
        }
    };

    /// Takes the camera and the thing to their places; from then on shadows are only near the camera. The touch comes
    /// at its time, when all lights are on.
    void Init(std::function<void()> newOnSceneFinished, std::function<void()> newOnFinalTouch, Engine::Camera& camera,
              Engine::SceneObject& sceneObject, std::optional<Base::Vector3> customCameraStartPos = {},
              std::optional<Base::Vector3> customCameraFinalPos = {},
              const std::vector<Engine::SceneObject*>& additionalSceneObjects = {});

    /// Its steps, in their order. Whoever shows it may take one before its time.
    void TurnOnLight1() { TurnOnLight(1); }
    void TurnOnLight2() { TurnOnLight(2); }
    void TurnOnLight3() { TurnOnLight(3); }
    void OnFinalTouch() const;
    /// No further step comes.
    void FinishScene();
    /// Its own light and colours for everything, before the scene is gone.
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
    /// The first one is there from the beginning.
    std::vector<Light> lights{{}, {.time = 1}, {.time = 1.5f}, {.time = 2.25f}};
    /// Further things whose colours follow the lights.
    std::vector<Engine::Ref<Engine::SceneObject>> additionalObjects;
    Base::Vector3 cameraStartPosition, cameraEndPosition;
    Base::Curve cameraMoving = Base::Curve::EaseInOut({0, 0}, {3.6f, 1});
    /// How the background shines up with each light.
    Base::Curve backgroundIntensity = Base::Curve::EaseInOut({0, 0}, {0.3f, 1});
    float darkReflectionsIntensivity = 1;
    float shadowDistance = 4, forcedFOV = 20;

    std::function<void()> onSceneFinished, onFinalTouch;
    struct Lit {
        Engine::Ref<Engine::Renderer> body;
        Engine::ShaderValues before;
    };
    std::vector<Lit> renderers;
    std::optional<Engine::ShaderValues> roomBefore; // while it is changed
    std::optional<MultiTimer> timeline;
    std::size_t shown = 0;            // of the lights
    float moving = 0, sinceLight = 0; // seconds, of the camera and of that light
};

} // namespace QuonMinigames

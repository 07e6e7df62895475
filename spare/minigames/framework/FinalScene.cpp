/*
 * Plays a closing shot: an object is put on a stage and lit by a sequence of lights while the
 * camera moves between two points. Init() saves the shader values, switches on the first light and
 * sets up the timeline. Update() refreshes light and camera and advances the timeline, which
 * triggers the light changes and the two callbacks. RestoreFinalScene() puts the saved shader
 * values back and thereby stops the updates; until then the changed shared values stay in force
 * for all shaders.
 */
#include "spare/minigames/framework/FinalScene.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

namespace {
// Has to list each name that ShowLight() writes; one left out here would keep its changed value
// after RestoreFinalScene().
constexpr Engine::ShaderName ChangedValues[] = {"_LightColor",    "_SkyColor", "_GroundColor",
                                                "_EmissionColor", "_Color",    "_Reflections"};

void RestoreValues(Engine::ShaderValues& values, const Engine::ShaderValues& before) {
    for (const Engine::ShaderName name : ChangedValues) {
        // Removed first, so that a name with no earlier value ends up unset again.
        values.Remove(name);
        if (const auto* value = before.Find(name)) values.SetVector(name, value->number);
    }
}

} // namespace

void FinalSceneController::Describe(Base::Fields& f) {
    FIELDS(f, objectRoot, cameraRoot, backgroundSpriteRenderer, lights, additionalObjects, cameraStartPosition,
           cameraEndPosition, cameraMoving, darkReflectionsIntensivity, backgroundIntensity, shadowDistance, forcedFOV);
}

void FinalSceneController::Init(std::function<void()> newOnSceneFinished, std::function<void()> newOnFinalTouch,
                                Engine::Camera& camera, Engine::SceneObject& sceneObject,
                                std::optional<Base::Vector3> customCameraStartPos,
                                std::optional<Base::Vector3> customCameraFinalPos,
                                const std::vector<Engine::SceneObject*>& additionalSceneObjects) {
    onSceneFinished = std::move(newOnSceneFinished);
    onFinalTouch = std::move(newOnFinalTouch);
    // A single custom position is ignored: without both, the positions from the fields stay.
    if (customCameraStartPos && customCameraFinalPos) {
        cameraStartPosition = *customCameraStartPos;
        cameraEndPosition = *customCameraFinalPos;
    }
    const std::pair<Engine::SceneObject*, Engine::SceneObject*> placed[] = {{&camera.Object(), cameraRoot.Get()},
                                                                            {&sceneObject, objectRoot.Get()}};
    // With the local transform reset, the two roots decide where camera and object stand; Update()
    // moves the camera by its root.
    for (const auto& [object, parent] : placed) {
        object->SetParent(parent, Engine::Keep::Local);
        object->SetLocalPosition({});
        object->SetLocalRotation({});
        object->SetLocalScale(Base::Vector3::One);
    }
    Engine::App().drawing.shadows.ShadowDistance = shadowDistance;
    camera.fieldOfView = forcedFOV;
    camera.clear = Engine::Clear::Color;
    camera.background = Base::Color::Black;
    // Passed objects must not be null, while empty entries in the field are skipped below.
    std::vector<Engine::SceneObject*> litObjects = additionalSceneObjects;
    litObjects.push_back(&sceneObject);
    for (const auto& object : additionalObjects)
        if (object) litObjects.push_back(object.Get());
    // Objects may lie below one another, so a renderer found twice is stored once. Its own values
    // are saved before the first light changes them.
    for (const auto* object : litObjects)
        for (auto* renderer : object->GetAllBelow<Engine::MeshRenderer>())
            if (std::ranges::find(renderers, renderer, [](auto& entry) { return entry.renderer.Get(); }) ==
                renderers.end())
                renderers.push_back({renderer, renderer->OwnValues()});
    // Taken before TurnOnLight(0) overwrites the shared values. Having a value here also marks the
    // scene as running for Update().
    sharedValuesBefore = Engine::App().drawing.forAllShaders;
    for (const Light& light : lights)
        if (light.volumeLightFX) light.volumeLightFX->SetActive(false);
    timeSinceStart = 0;
    TurnOnLight(0);
    // A missing light gets time 0; TurnOnLight() ignores an index without a light.
    const auto timeOf = [this](std::size_t light) { return light < lights.size() ? lights[light].time : 0; };
    timeline.emplace(std::vector<MultiTimer::Action>{{timeOf(1), [this] { TurnOnLight1(); }},
                                                     {timeOf(2), [this] { TurnOnLight2(); }},
                                                     {timeOf(3), [this] { TurnOnLight3(); }},
                                                     {3.083f, [this] { OnFinalTouch(); }},
                                                     {3.666f, [this] { FinishScene(); }}});
}

void FinalSceneController::OnFinalTouch() const {
    if (onFinalTouch) onFinalTouch();
}

void FinalSceneController::FinishScene() {
    timeline.reset();
    if (onSceneFinished) onSceneFinished();
}

void FinalSceneController::TurnOnLight(std::size_t index) {
    if (index >= lights.size()) return;
    currentLight = index;
    // Restarts the intensity curves, which are read by the time since the current light came on.
    timeSinceLight = 0;
    if (const auto& beam = lights[index].volumeLightFX) beam->SetActive(true);
    // Just the first beam goes off, when the second light comes; this method leaves the others on.
    if (const auto& first = lights[0].volumeLightFX; first && index == 1) first->SetActive(false);
    ShowLight();
}

// Needs at least one light: TurnOnLight() and Update() return before calling it if there is none.
void FinalSceneController::ShowLight() const {
    const Light& light = lights[currentLight];
    const bool isFirst = currentLight == 0;
    // The first light stays at full brightness and its curve is not read. For later ones, 0.5
    // turns a colour (1, 0.8, 0.6) into (0.5, 0.4, 0.3); alpha is kept.
    const float brightness = isFirst ? 1 : light.lightIntensity.At(timeSinceLight);
    const auto scaled = [](Base::Color color, float factor) {
        return Base::Color(color.r * factor, color.g * factor, color.b * factor, color.a);
    };
    const auto applyLight = [&](Engine::ShaderValues& values) {
        values.SetColor("_LightColor", scaled(light.light, brightness));
        values.SetColor("_SkyColor", scaled(light.light, light.ambientIntensity));
        // Half of the sky's factor: an ambient intensity of 0.6 gives 0.6 above and 0.3 here.
        values.SetColor("_GroundColor", scaled(light.light, light.ambientIntensity / 2));
        values.SetFloat("_Reflections", light.reflectionProbeIntensity * darkReflectionsIntensivity);
    };
    applyLight(Engine::App().drawing.forAllShaders);
    for (const auto& [renderer, before] : renderers) {
        if (!renderer) continue;
        Engine::ShaderValues& values = renderer->OwnValues();
        applyLight(values);
        values.SetColor("_EmissionColor", light.emission.WithAlpha(0));
        values.SetColor("_Color", light.albedo);
    }
    if (!backgroundSpriteRenderer) return;
    backgroundSpriteRenderer->sprite = light.background;
    backgroundSpriteRenderer->color = scaled(Base::Color::White, isFirst ? 1 : backgroundIntensity.At(timeSinceLight));
}

void FinalSceneController::Update() {
    if (!sharedValuesBefore || lights.empty()) return;
    const auto& clock = Engine::App().clock;
    timeSinceStart += clock.UnscaledDelta();
    timeSinceLight += clock.UnscaledDelta();
    ShowLight();
    cameraRoot->SetLocalPosition(
        Base::Mix(cameraStartPosition, cameraEndPosition, Base::Clamp01(cameraMoving.At(timeSinceStart))));
    // Runs on scaled time, unlike light and camera. It is empty after FinishScene(), while those
    // two go on until RestoreFinalScene().
    if (timeline) timeline->UpdateSelf(clock.Delta());
}

void FinalSceneController::RestoreFinalScene() {
    // Emptying the saved state on the way makes a second call do nothing.
    if (const auto before = std::exchange(sharedValuesBefore, {}))
        RestoreValues(Engine::App().drawing.forAllShaders, *before);
    for (const auto& [renderer, before] : std::exchange(renderers, {}))
        if (renderer) RestoreValues(renderer->OwnValues(), before);
}

} // namespace QuonMinigames

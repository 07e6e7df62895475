#include "spare/minigames/framework/FinalScene.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

namespace {
constexpr Engine::ShaderName OwnValues[] = {"_LightColor",    "_SkyColor", "_GroundColor",
                                            "_EmissionColor", "_Color",    "_Reflections"};

void GiveBack(Engine::ShaderValues& values, const Engine::ShaderValues& before) {
    for (const Engine::ShaderName name : OwnValues) {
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
    if (customCameraStartPos && customCameraFinalPos) {
        cameraStartPosition = *customCameraStartPos;
        cameraEndPosition = *customCameraFinalPos;
    }
    const std::pair<Engine::SceneObject*, Engine::SceneObject*> placed[] = {{&camera.Object(), cameraRoot.Get()},
                                                                            {&sceneObject, objectRoot.Get()}};
    for (const auto& [object, place] : placed) {
        object->SetParent(place, Engine::Keep::Local);
        object->SetLocalPosition({});
        object->SetLocalRotation({});
        object->SetLocalScale(Base::Vector3::One);
    }
    Engine::App().drawing.shadows.ShadowDistance = shadowDistance;
    camera.fieldOfView = forcedFOV;
    camera.clear = Engine::Clear::Color;
    camera.background = Base::Color::Black;
    std::vector<Engine::SceneObject*> lit = additionalSceneObjects;
    lit.push_back(&sceneObject);
    for (const auto& object : additionalObjects)
        if (object) lit.push_back(object.Get());
    for (const auto* object : lit)
        for (auto* body : object->GetAllBelow<Engine::MeshRenderer>())
            if (std::ranges::find(renderers, body, [](auto& known) { return known.body.Get(); }) == renderers.end())
                renderers.push_back({body, body->OwnValues()});
    roomBefore = Engine::App().drawing.forAllShaders;
    for (const Light& light : lights)
        if (light.volumeLightFX) light.volumeLightFX->SetActive(false);
    moving = 0;
    TurnOnLight(0);
    const auto at = [this](std::size_t light) { return light < lights.size() ? lights[light].time : 0; };
    timeline.emplace(std::vector<MultiTimer::Action>{{at(1), [this] { TurnOnLight1(); }},
                                                     {at(2), [this] { TurnOnLight2(); }},
                                                     {at(3), [this] { TurnOnLight3(); }},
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
    shown = index;
    sinceLight = 0;
    if (const auto& beam = lights[index].volumeLightFX) beam->SetActive(true);
    if (const auto& first = lights[0].volumeLightFX; first && index == 1) first->SetActive(false);
    ShowLight();
}

void FinalSceneController::ShowLight() const {
    const Light& light = lights[shown];
    const bool isFirst = shown == 0;
    const float bright = isFirst ? 1 : light.lightIntensity.At(sinceLight);
    const auto scaled = [](Base::Color color, float share) {
        return Base::Color(color.r * share, color.g * share, color.b * share, color.a);
    };
    const auto shineOn = [&](Engine::ShaderValues& values) {
        values.SetColor("_LightColor", scaled(light.light, bright));
        values.SetColor("_SkyColor", scaled(light.light, light.ambientIntensity));
        values.SetColor("_GroundColor", scaled(light.light, light.ambientIntensity / 2));
        values.SetFloat("_Reflections", light.reflectionProbeIntensity * darkReflectionsIntensivity);
    };
    shineOn(Engine::App().drawing.forAllShaders);
    for (const auto& [body, before] : renderers) {
        if (!body) continue;
        Engine::ShaderValues& values = body->OwnValues();
        shineOn(values);
        values.SetColor("_EmissionColor", light.emission.WithAlpha(0));
        values.SetColor("_Color", light.albedo);
    }
    if (!backgroundSpriteRenderer) return;
    backgroundSpriteRenderer->sprite = light.background;
    backgroundSpriteRenderer->color = scaled(Base::Color::White, isFirst ? 1 : backgroundIntensity.At(sinceLight));
}

void FinalSceneController::Update() {
    if (!roomBefore || lights.empty()) return;
    const auto& clock = Engine::App().clock;
    moving += clock.UnscaledDelta();
    sinceLight += clock.UnscaledDelta();
    ShowLight();
    cameraRoot->SetLocalPosition(
        Base::Mix(cameraStartPosition, cameraEndPosition, Base::Clamp01(cameraMoving.At(moving))));
    if (timeline) timeline->UpdateSelf(clock.Delta());
}

void FinalSceneController::RestoreFinalScene() {
    if (const auto before = std::exchange(roomBefore, {})) GiveBack(Engine::App().drawing.forAllShaders, *before);
    for (const auto& [body, before] : std::exchange(renderers, {}))
        if (body) GiveBack(body->OwnValues(), before);
}

} // namespace QuonMinigames

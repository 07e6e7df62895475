/*
 * Shows the finished object in a scene of its own, where lights, background and camera follow one
 * running time. Init() puts the camera and the object in their places, saves the shader values it
 * finds and starts the time. From then on Update() chooses the light for the current time, moves
 * the camera and reports two moments through callbacks. The lights overwrite shader values that
 * the rest of the game uses as well, so Destroyed() puts the saved ones back.
 */
#include "minigames/framework/FinalScene.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames {

namespace {
// Must name each value that ShowLight() sets. GiveBack() restores just these, so one that is
// missing here would keep the light of this scene after its end.
constexpr Engine::ShaderName OwnValues[] = {"_LightColor",    "_SkyColor", "_GroundColor",
                                            "_EmissionColor", "_Color",    "_Reflections"};

// Removes each value first, so that one that wasn't set before the scene is unset again
// afterwards.
void GiveBack(Engine::ShaderValues& values, const Engine::ShaderValues& before) {
    for (const Engine::ShaderName name : OwnValues) {
        values.Remove(name);
        if (const auto* value = before.Find(name)) values.SetVector(name, value->number);
    }
}

} // namespace

void FinalSceneController::Describe(Base::Fields& f) {
    FIELDS(f, objectRoot, cameraRoot, backgroundSpriteRenderer, lights, additionalObjects, cameraStartPosition,
           cameraEndPosition, cameraMoving, darkReflectionsIntensivity, backgroundIntensity, shadowDistance, forcedFOV,
           finalTouchTime, finishTime);
}

void FinalSceneController::Init(std::function<void()> newOnSceneFinished, std::function<void()> newOnFinalTouch,
                                Engine::Camera& camera, Engine::SceneObject& sceneObject,
                                std::optional<Base::Vector3> customCameraStartPos,
                                std::optional<Base::Vector3> customCameraFinalPos,
                                const std::vector<Engine::SceneObject*>& additionalSceneObjects) {
    onSceneFinished = std::move(newOnSceneFinished);
    onFinalTouch = std::move(newOnFinalTouch);
    // Custom positions count only as a pair. With just one of them, both positions from the fields
    // stay.
    if (customCameraStartPos && customCameraFinalPos) {
        cameraStartPosition = *customCameraStartPos;
        cameraEndPosition = *customCameraFinalPos;
    }
    const std::pair<Engine::SceneObject*, Engine::SceneObject*> placed[] = {{&camera.Object(), cameraRoot.Get()},
                                                                            {&sceneObject, objectRoot.Get()}};
    // With a local transform of zero, the camera sits exactly on `cameraRoot`, so Update() can
    // move it by moving that root.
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
    // A mesh can be found twice if one of these objects lies below another. It is kept once, with
    // a copy of its values from before the first light.
    for (const auto* object : lit)
        for (auto* body : object->GetAllBelow<Engine::MeshRenderer>())
            if (std::ranges::find(renderers, body, [](auto& known) { return known.body.Get(); }) == renderers.end())
                renderers.push_back({body, body->OwnValues()});
    // Must be saved before ShowLight(0) overwrites the shared values. Otherwise Destroyed() would
    // restore the light of this scene.
    roomBefore = Engine::App().drawing.forAllShaders;
    time = 0;
    ShowLight(0);
}

// Applies the last light whose time has come. The search stops at the first later one, so `lights`
// must be sorted by time. With lights at 0, 2 and 5 seconds, second 3 finds the third as `later`,
// uses the second, and reads its curves at 3 - 2 = 1.
void FinalSceneController::ShowLight(float seconds) const {
    // The effect of the first light goes out when the second light begins. Effects of the other
    // lights stay on once their time has come.
    const bool isFirstOver = lights.size() > 1 && lights[1].time <= seconds;
    for (const Light& light : lights)
        if (light.volumeLightFX)
            light.volumeLightFX->SetActive(light.time <= seconds && !(isFirstOver && &light == &lights.front()));
    const auto later = std::ranges::find_if(lights, [&](const Light& light) { return light.time > seconds; });
    // True for an empty list, and before the time of the first light. There is no light to apply
    // then, and `later - 1` would point before the list.
    if (later == lights.begin()) return;
    const Light& light = *(later - 1);
    const float since = seconds - light.time, bright = light.lightIntensity.At(since);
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
        // Set only on the meshes of this scene, not for all shaders, so that other objects don't
        // take on this colour.
        values.SetColor("_EmissionColor", light.emission);
        values.SetColor("_Color", light.albedo);
    }
    if (!backgroundSpriteRenderer) return;
    backgroundSpriteRenderer->sprite = light.background;
    const bool isFirst = later == lights.begin() + 1;
    // The first background is shown at full brightness. Later ones follow the curve, counted from
    // the start of their light.
    backgroundSpriteRenderer->color = scaled(Base::Color::White, isFirst ? 1 : backgroundIntensity.At(since));
}

void FinalSceneController::Update() {
    if (time < 0) return;
    time += Engine::App().clock.Delta();
    ShowLight(time);
    cameraRoot->SetLocalPosition(
        Base::Mix(cameraStartPosition, cameraEndPosition, Base::Clamp01(cameraMoving.At(time))));
    // The condition stays true in all later frames, so the callback is taken out of its member
    // before the call and runs once. If a long frame passes both times, the final touch is still
    // reported before the finish.
    if (time >= finalTouchTime)
        if (const auto tell = std::exchange(onFinalTouch, {})) tell();
    if (time >= finishTime)
        if (const auto tell = std::exchange(onSceneFinished, {})) tell();
}

void FinalSceneController::Destroyed() {
    // The time is negative until Init() has run. Nothing has been saved by then, and giving back
    // would just remove the values of the room.
    if (time >= 0) GiveBack(Engine::App().drawing.forAllShaders, roomBefore);
    for (const auto& [body, before] : renderers)
        if (body) GiveBack(body->OwnValues(), before);
}

} // namespace QuonMinigames

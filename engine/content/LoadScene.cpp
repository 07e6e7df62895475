/*
 * Starts a routine that loads a scene template as an asset, copies its content into a newly
 * created scene and hands that scene to the callback.
 */
#include "engine/content/LoadScene.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"

namespace Engine {

namespace {

Routine Load(std::string name, std::function<void(Scene*)> done) {
    co_await NextFrame(); // `done` must not be called inside LoadScene()
    const auto loading = App().content.StartLoading<SceneObject>("Scenes/" + name);
    co_await loading;
    Scene* scene = nullptr;
    if (const auto sceneTemplate = loading.Result()) {
        scene = &App().scenes.Create(name);
        // The template stays as it is, since only a copy goes into the scene.
        App().scenes.Fill(*scene, CopyTemplate(*sceneTemplate));
    } else {
        Log::Error("There is no scene '" + name + "'");
    }
    if (done) done(scene);
}

} // namespace

void LoadScene(const std::string& name, std::function<void(Scene*)> done) {
    // Captures copies, because the routine runs on after the caller's arguments are gone.
    App().scenes.routines.Start([=] { return Load(name, done); });
}

} // namespace Engine

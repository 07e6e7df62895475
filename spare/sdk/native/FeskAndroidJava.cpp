#include "spare/sdk/native/FeskAndroidJava.h"

#include "engine/scene/Scenes.h"

namespace Modules::General {

namespace {

/// Owner of the delayed callbacks, which end with its scene.
struct AndroidCallbacksDummy final : Engine::Component {};

} // namespace

void FeskAndroidCallback::OnCallback(const JavaArguments& args) const {
    if (!callback) return;
    if (!(time >= 0)) return callback(args); // negative, or not a number
    Engine::App().Post([callback = callback, args, time = time] {
        auto& scenes = Engine::App().scenes;
        auto* owner = scenes.Find<AndroidCallbacksDummy>();
        if (!owner) owner = &scenes.Add("AndroidCallbacksDummy").Add<AndroidCallbacksDummy>();
        owner->StartRoutine([=]() -> Engine::Routine {
            co_await Engine::RealSeconds(time);
            callback(args);
        });
    });
}

} // namespace Modules::General

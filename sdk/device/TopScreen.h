#pragma once

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"

#include <functional>
#include <limits>

namespace Modules::General {

/// A screen above the whole game, whichever scenes come and go. Below 0 it is behind those with 0.
inline Engine::SceneObject& AddTopScreen(std::string name, int order = 0) {
    Engine::Canvas& canvas = Engine::AddCanvas(std::move(name), nullptr, {1125, 2436});
    canvas.SetOrder(std::numeric_limits<std::int16_t>::max() + order);
    Engine::App().scenes.MakeSurvive(canvas.Object());
    return canvas.Object();
}

/// For a top screen that covers the game, which feels neither fingers nor keys meanwhile. The back key is for the
/// topmost one of them.
class TakesInput final : public Engine::Component {
public:
    std::function<void()> GoBack;
    int UpdateOrder() const override { return order; }

protected:
    void Attached() override { order = -Object().Get<Engine::Canvas>()->Order(); }
    void Update() override {
        Engine::Input& input = Engine::App().input;
        const bool isBack = input.WentDown(Engine::Key::Escape);
        input.Forget();
        if (isBack) GoBack();
    }

private:
    int order = 0;
};

} // namespace Modules::General

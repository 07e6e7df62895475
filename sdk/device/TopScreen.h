#pragma once

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Build.h"
#include "engine/ui/Canvas.h"

#include <functional>
#include <limits>

namespace Modules::General {

/// Adds a canvas above the whole game, which survives changes of the scene. Canvases with a lower `order` are below
/// those with a higher one.
inline Engine::SceneObject& AddTopScreen(std::string name, int order = 0) {
    Engine::Canvas& canvas = Engine::AddCanvas(std::move(name), nullptr, {1125, 2436});
    canvas.SetOrder(std::numeric_limits<std::int16_t>::max() + order);
    Engine::App().scenes.MakeSurvive(canvas.Object());
    return canvas.Object();
}

/// For canvases that cover the game: the game gets no touches and keys while this component is active. The back key
/// calls GoBack() of the topmost one.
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

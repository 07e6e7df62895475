#pragma once

#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// Changes the alpha of its image over time.
class FadeImageCurved final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Image>;

    /// Begins a fade; the curve is the alpha over seconds. Calls `newOnFinished` at the end, or when the next fade
    /// begins.
    void MakeFade(const Base::Curve& newCurve, std::function<void()> newOnFinished);
    /// Disables the image if it is nearly transparent.
    void SetValue(float alpha);
    bool IsImageEnabled() const { return Object().Get<Engine::Image>()->IsEnabled(); }

protected:
    void Update() override;

private:
    Base::Curve curve;
    std::function<void()> onFinished;
    bool isWorking = false;
    float workingTime = 0;
};

} // namespace QuonMinigames

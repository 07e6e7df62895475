#pragma once

#include "base/Curve.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace QuonMinigames {

/// Lets its image fade as a curve says, over seconds, and tells when that is over.
class FadeImageCurved final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::Image>;

    /// Whoever waits for the last one is told now.
    void MakeFade(const Base::Curve& newCurve, std::function<void()> newOnFinished);
    /// What is as good as clear is not drawn.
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

#pragma once

#include "base/Curve.h"
#include "engine/ui/Button.h"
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

/// For tools of developers: counts quick taps on its button. Each series begins with a flash.
class DebugPanelLauncher final : public Engine::Component {
public:
    bool IsSeriesFull() const { return fastClicksCounter >= fastClicksCount; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

private:
    Engine::Ref<Engine::Button> ownButton;
    Engine::Ref<Engine::Image> ownImage;
    float fastClickDTime = 0.5f; // seconds between two taps of a series
    int fastClicksCount = 3;
    float viewBrightnessSpeed = 2; // by which the flash fades in a second

    int fastClicksCounter = 0;
    double lastClickTime = 0;
    float viewBrightness = 0; // below 0: the flash has gone
};

} // namespace QuonMinigames

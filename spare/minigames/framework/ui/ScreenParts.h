#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

// Small UI components for templates of crafts.
namespace QuonMinigames {

/// Keeps its object within a horizontal range around another one.
class UIFloatingAnchor final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> anchored;
    /// leftRange is how far `anchored` may be to the left of this object, if limitLeft is set; rightRange and
    /// limitRight are for the other side.
    bool limitLeft = false, limitRight = false;
    float leftRange = 0, rightRange = 0;

    void Describe(Base::Fields& f) override { FIELDS(f, anchored, limitLeft, leftRange, limitRight, rightRange); }

protected:
    void LateUpdate() override {
        Base::Vector3 position = Object().Position();
        const float anchoredX = anchored->Position().x;
        if (limitLeft && position.x >= anchoredX) position.x = std::min(position.x, anchoredX + leftRange);
        if (limitRight && position.x <= anchoredX) position.x = std::max(position.x, anchoredX - rightRange);
        Object().SetPosition({position.x, position.y, 0});
    }
};

/// Limits the width of an object that is as wide as its content.
class UIMaxWidthLimiter final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::SizeFitter>;

    float maxWidth = 100;

    void Describe(Base::Fields& f) override { FIELDS(f, maxWidth); }

protected:
    void LateUpdate() override {
        using enum Engine::SizeFitter::Fit;
        auto& fitter = *Object().Get<Engine::SizeFitter>();
        const bool isLimited = Engine::WishOf(Object(), Engine::Axis::Horizontal).preferred >= maxWidth;
        if ((fitter.Width() == Free) != isLimited) fitter.SetFit(isLimited ? Free : Preferred, fitter.Height());
        if (isLimited) Object().Rectangle()->SetWidth(maxWidth);
    }
};

/// Counts quick clicks on its button, to open tools of developers. The button flashes when a series begins.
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
    float fastClickDTime = 0.5f; // longest time between two clicks of a series, in seconds
    int fastClicksCount = 3;
    float viewBrightnessSpeed = 2; // brightness that the flash loses in a second

    int fastClicksCounter = 0;
    double lastClickTime = 0;
    float viewBrightness = 0; // negative = the flash is over
};

} // namespace QuonMinigames

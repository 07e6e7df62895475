#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

/// For designers of crafts: small helpers on the screen.
namespace QuonMinigames {

/// Stays within reach of another part, however that moves to the sides.
class UIFloatingAnchor final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> anchored;
    /// How far to its left the other one may be, and to its right, where that is limited.
    bool limitLeft = false, limitRight = false;
    float leftRange = 0, rightRange = 0;

    void Describe(Base::Fields& f) override { FIELDS(f, anchored, limitLeft, leftRange, limitRight, rightRange); }

protected:
    void LateUpdate() override {
        Base::Vector3 place = Object().Position();
        const float other = anchored->Position().x;
        if (limitLeft && place.x >= other) place.x = std::min(place.x, other + leftRange);
        if (limitRight && place.x <= other) place.x = std::max(place.x, other - rightRange);
        Object().SetPosition({place.x, place.y, 0});
    }
};

/// Lets a part that is as wide as its content grow only so far.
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

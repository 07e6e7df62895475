#pragma once

#include "base/Curve.h"
#include "base/EnumNames.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Tween.h"
#include "engine/ui/Image.h"

#include <map>

namespace Dodi {

/// Lets its object jump or grow for a moment.
class BounceAnimator final : public Engine::Component {
public:
    enum BounceType { PositionX = 1, PositionY = 2, ScaleX = 4, ScaleY = 8 };
    friend ENUM_NAMES(BounceType, PositionX, PositionY, ScaleX, ScaleY);

    /// All of these that the designer has settings for, at once: `Animate(PositionY | ScaleY)`.
    void Animate(int bounceTypes);
    void UpdateSourcePosition(Base::Vector3 value) { sourcePosition = value; }

    void Describe(Base::Fields& f) override { FIELDS(f, bounceSettings); }

protected:
    void Started() override;

private:
    struct BounceSettings {
        float shift = 0; // is added to a position; a scale is multiplied by it
        Base::Curve upAnimationCurve, downAnimationCurve;
        float upDuration = 0.1f, downDuration = 0.1f;
        void Describe(Base::Fields& f);
    };

    std::map<BounceType, BounceSettings> bounceSettings;
    Base::Vector3 sourcePosition, startScale;
};

/// Sends a picture from time to time along one of many ways: a bird, a leaf, a car behind the fence.
class LinearAnimator final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override { Wait(); }
    void Disabled() override { moving.Kill(); }

private:
    struct Route {
        Engine::Ref<Engine::SceneObject> start, finish;
        void Describe(Base::Fields& f) { FIELDS(f, start, finish); }
    };
    void Wait();
    void Setup();

    std::vector<std::shared_ptr<Engine::Sprite>> sprites;
    std::vector<Route> routes;
    float minVelocity = 1, maxVelocity = 2, minScale = 1, maxScale = 1, minDelay = 1, maxDelay = 2;
    Engine::Ref<Engine::SpriteRenderer> spriteRenderer;
    Engine::Tween moving;
};

/// A ring that fills while the player holds something down, and then calls.
class RoundFillHolder final : public Engine::Component {
public:
    void Execute(std::function<void()> newCallback);
    void Cancel();
    /// Eight parts of the ring; the first one shows at once.
    void SetFill(float value);

    void Describe(Base::Fields& f) override { FIELDS(f, backImage, fillImage); }

protected:
    void Created() override { Cancel(); }
    void Update() override;

private:
    Engine::Ref<Engine::Image> backImage, fillImage;
    float fill = 0;
    std::function<void()> callback;
};

} // namespace Dodi

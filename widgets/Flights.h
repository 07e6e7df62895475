#pragma once

#include "base/Curve.h"
#include "engine/content/Config.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "widgets/TweenConfig.h"

#include <optional>

namespace Engine {
class CanvasGroup;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

/// How things fly across the screen. Times are seconds, lengths units of the canvas; curves go over the way of one
/// thing, from 0 to 1.
class TrajectoryConfig final : public Engine::Config {
public:
    /// To the right of the way and along it, at each share of it; or to the right and up.
    struct MoveOffsetConfig {
        Base::Curve MoveXOffset, MoveYOffset;
        void Describe(Base::Fields& f) { FIELDS(f, MoveXOffset, MoveYOffset); }
    };

    std::string Template = "ui/FlyingTarget";              // has a UiFlyingTarget
    int MinProjectilesCount = 1, MaxProjectilesCount = 10; // they share the amount
    float ProjectilesDelay = 0.1f;                         // between two
    bool IsHeap = false;         // all of them come at the same time; else each when it leaves
    bool IsNewestLowest = false; // each lies below those that came before it

    // First each comes out of its place, and to rest somewhere between these two.
    float HoldTime = 0.4f;
    Base::Curve HoldScaleCurve = Base::Curve::EaseInOut();
    Base::Curve HoldScaleCurveY; // where it grows in height otherwise
    Base::Vector2 SpawnSquareOffsetMin{-100, -100}, SpawnSquareOffsetMax{100, 100};
    bool IsFirstInPlace = false; // of what stood there; only those after it lie around
    float FadeInDuration = 0;
    // With these it is there at once, and drifts on, between these two, until it lands.
    Base::Vector2 DriftMin, DriftMax;

    // Then it is on its way. Two different curves for the position bend it.
    float Duration = 0.9f;
    Base::Curve DistanceToTimeScale = Base::Curve::Constant(1); // how many times as fast, over shares of the screen
    Base::Curve PositionXCurve = Base::Curve::EaseInOut(), PositionYCurve = Base::Curve::EaseInOut();
    std::vector<MoveOffsetConfig> MoveOffsetConfigs; // each thing draws one, unless the flight has chosen
    bool OffsetsTurnWithWay = true;
    Base::Curve ScaleCurveX = Base::Curve::Constant(1), ScaleCurveY = Base::Curve::Constant(1);
    Base::Curve AlphaCurve = Base::Curve::Constant(1), TrailAlphaCurve = Base::Curve::Constant(1);
    Base::Curve ShadowMoveXOffset = Base::Curve::Constant(0), ShadowMoveYOffset = Base::Curve::Constant(0);
    Base::Curve ShadowAlpha = Base::Curve::Constant(1), ShadowScaleX = Base::Curve::Constant(1),
                ShadowScaleY = Base::Curve::Constant(1);
    float RotationAngle = 0; // degrees, in the end
    Base::Curve RotationEase = Base::Curve::Linear();
    float CompletionCallbackOffset = 0; // so long before it is there it counts as landed
    float EndPause = 0;                 // so long after the last landing it is over

    std::string CountTemplate; // has a FloatingCount, which says over the start how much it is; empty for none
    bool CountsOne = false;    // it also says "+1"
    std::string StartSound, ProjectileSound, LandingSound;
    std::string DepartureEffect; // stays where a single object has left from; empty for none

    void Describe(Base::Fields& f) override;
};

/// A picture that flies, with a shadow and a trail if it has them.
class UiFlyingTarget final : public Engine::Component {
public:
    /// Without a shadow of its own it casts that of its picture.
    void Init(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> itsShadow = nullptr) const;
    /// Its shadow lies beside it from now on, below all that come after this place.
    void LayShadow(std::size_t siblingIndex) const;
    /// Where it is on its way, from 0 to 1, and how far it has faded in.
    void Follow(const TrajectoryConfig& look, float share, float presence = 1) const;

    void Describe(Base::Fields& f) override;

protected:
    // The shadow comes and goes with it.
    void Enabled() override { ShowShadow(true); }
    void Disabled() override { ShowShadow(false); }
    void Destroyed() override;

private:
    void ShowShadow(bool isShown) const;

    Engine::Ref<Engine::Image> iconImage;
    Engine::Ref<Engine::CanvasGroup> canvasGroup, trailCanvasGroup;
    Engine::Ref<Engine::SceneObject> shadow;
};

/// "+25": grows over a place, rises and is gone.
class FloatingCount final : public Engine::Component {
public:
    void Play(const std::string& newText);
    void Describe(Base::Fields& f) override;

private:
    void KeepInside();

    Engine::Ref<Engine::Text> text;
    /// It stands at least so far to the right of the middle, and so far from the side. Without this it is only kept
    /// from being cut off.
    std::optional<Base::Vector2> counterOffset;
    float scale = 1.4f, growTime = 0.56f;
    float rise = 20, riseDelay = 0.24f, riseTime = 1.6f;
    float fadeDelay = 0.8f, fadeTime = 0.56f;
};

/// Pictures of something that fly from anywhere on the screen to a counter, a button or whatever takes it.
struct Flight {
    std::string look;                                       // a TrajectoryConfig
    std::shared_ptr<Engine::Sprite> what, shadow = nullptr; // without the second one it is that of the first
    struct Picture {
        std::shared_ptr<Engine::Sprite> what, shadow;
    };
    std::vector<Picture> each = {}; // where the things differ
    Base::Vector3 from;             // in the world
    Engine::Ref<Engine::SceneObject> to;
    int amount = 1;
    float delay = 0; // seconds
    float rest = 0;  // so much longer it stands before it leaves
    /// Each part of the amount is told once, when it has landed: at the latest when the flight is over, however it
    /// ends.
    std::function<void(int portion)> landed = {};
    /// The same when it leaves.
    std::function<void(int portion)> departed = {};
    /// "-25" is said over the start, not "+25".
    bool isPaid = false;
    /// It is said when the heap stands there, not when it begins to grow.
    bool isCountedLate = false;
    /// Which of the look's MoveOffsetConfigs; below 0 chance decides.
    int bend = -1;
    /// It takes the place of something that has stood there, and so it is seen while its delay lasts.
    bool isThere = false;
};

/// Over all that is in `over`; the flight goes with it. It ends with the last landing.
Engine::Sequence Fly(Engine::SceneObject& over, Flight flight);

/// The player need not wait: whatever flies has landed. A longer movement with flights in it has the tag itself.
void LandAllFlights();
inline constexpr const char* FlightTag = "flight";

/// The same way for something that is on the screen already. Its start is heard at once, also when it leaves later.
Engine::Tween FlyTo(Engine::SceneObject& object, Engine::SceneObject& target, const std::string& look, float delay = 0);

/// Where the player sees a thing, in the world of another one: windows of levels have a camera of their own.
Base::Vector3 PlaceBeside(const Engine::SceneObject& other, const Engine::SceneObject& thing);

} // namespace Dodi

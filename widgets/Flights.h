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

/// Look and course of a flight, as designers set it. Times are in seconds, lengths in canvas units. Unless noted,
/// curves run along the path of one picture, from 0 (departure) to 1 (arrival).
class TrajectoryConfig final : public Engine::Config {
public:
    /// Distance from the straight path: to the right of the flight's direction, and along it. If OffsetsTurnWithWay is
    /// false: to the right and upwards on the screen.
    struct MoveOffsetConfig {
        Base::Curve MoveXOffset, MoveYOffset;
        void Describe(Base::Fields& f) { FIELDS(f, MoveXOffset, MoveYOffset); }
    };

    std::string Template = "ui/FlyingTarget";              // template with a UiFlyingTarget
    int MinProjectilesCount = 1, MaxProjectilesCount = 10; // number of pictures, which share the amount
    float ProjectilesDelay = 0.1f;                         // between two pictures
    bool IsHeap = false;                                   // true: all appear together, and leave one by one
    bool IsNewestLowest = false;                           // later pictures are drawn below earlier ones

    // First phase: during HoldTime, each picture grows, and moves to a random offset between the two
    // SpawnSquareOffsets. A single picture stays where it is, unless IsHeap is set.
    float HoldTime = 0.4f;
    Base::Curve HoldScaleCurve = Base::Curve::EaseInOut();
    Base::Curve HoldScaleCurveY; // for the height, if that grows differently
    Base::Vector2 SpawnSquareOffsetMin{-100, -100}, SpawnSquareOffsetMax{100, 100};
    bool IsFirstInPlace = false; // the first picture has no offset
    float FadeInDuration = 0;
    // If not 0: pictures appear at their offset at once, and drift on by a random distance between these two until they
    // land.
    Base::Vector2 DriftMin, DriftMax;

    // Second phase: the path to the target. Different curves for x and y bend it.
    float Duration = 0.9f;
    Base::Curve DistanceToTimeScale = Base::Curve::Constant(1); // speed factor, by distance (1: across the screen)
    Base::Curve PositionXCurve = Base::Curve::EaseInOut(), PositionYCurve = Base::Curve::EaseInOut();
    std::vector<MoveOffsetConfig> MoveOffsetConfigs; // a random one for each picture; see Flight::offsetIndex
    bool OffsetsTurnWithWay = true;
    Base::Curve ScaleCurveX = Base::Curve::Constant(1), ScaleCurveY = Base::Curve::Constant(1);
    Base::Curve AlphaCurve = Base::Curve::Constant(1), TrailAlphaCurve = Base::Curve::Constant(1);
    Base::Curve ShadowMoveXOffset = Base::Curve::Constant(0), ShadowMoveYOffset = Base::Curve::Constant(0);
    Base::Curve ShadowAlpha = Base::Curve::Constant(1), ShadowScaleX = Base::Curve::Constant(1),
                ShadowScaleY = Base::Curve::Constant(1);
    float RotationAngle = 0; // degrees at the end of the path
    Base::Curve RotationEase = Base::Curve::Linear();
    float CompletionCallbackOffset = 0; // a picture counts as landed this long before its arrival
    float EndPause = 0;                 // the flight ends this long after the last arrival

    std::string CountTemplate; // template with a FloatingCount, which shows the amount at the start; may be empty
    bool CountsOne = false;    // shows the amount even if it is 1
    std::string StartSound, ProjectileSound, LandingSound;
    std::string DepartureEffect; // effect that FlyTo() leaves at the start; may be empty

    void Describe(Base::Fields& f) override;
};

/// Flying picture, with an optional shadow and trail.
class UiFlyingTarget final : public Engine::Component {
public:
    /// Without `shadowSprite`, the shadow has the shape of the picture.
    void Init(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> shadowSprite = nullptr) const;
    /// Makes the shadow a sibling of this object, at this index, so that it lies below all pictures of the flight.
    void PutShadowBelow(std::size_t siblingIndex) const;
    /// Updates transparency, trail and shadow. `progress` says how far the picture has come, `fadeIn` how far it has
    /// faded in; both from 0 to 1.
    void ShowProgress(const TrajectoryConfig& config, float progress, float fadeIn = 1) const;

    void Describe(Base::Fields& f) override;

protected:
    // The shadow is a sibling of this object: it has to be shown, hidden and destroyed together with it.
    void Enabled() override { ShowShadow(true); }
    void Disabled() override { ShowShadow(false); }
    void Destroyed() override;

private:
    void ShowShadow(bool isShown) const;

    Engine::Ref<Engine::Image> iconImage;
    Engine::Ref<Engine::CanvasGroup> canvasGroup, trailCanvasGroup;
    Engine::Ref<Engine::SceneObject> shadow;
};

/// Text such as "+25" that grows, rises, fades out and destroys itself.
class FloatingCount final : public Engine::Component {
public:
    void Play(const std::string& newText);
    void Describe(Base::Fields& f) override;

private:
    void KeepInside();

    Engine::Ref<Engine::Text> text;
    /// x: least distance from the middle of the parent, to the right; y: least distance from the parent's right edge.
    /// Empty: the text is only kept inside of the parent.
    std::optional<Base::Vector2> counterOffset;
    // Times are in seconds, `rise` is in canvas units.
    float scale = 1.4f, growTime = 0.56f;
    float rise = 20, riseDelay = 0.24f, riseTime = 1.6f;
    float fadeDelay = 0.8f, fadeTime = 0.56f;
};

/// Parameters of Fly(): pictures fly from a point on the screen to a counter, a button or another target.
struct Flight {
    std::string trajectory;                                   // name of a TrajectoryConfig
    std::shared_ptr<Engine::Sprite> sprite, shadow = nullptr; // without `shadow`, it has the shape of `sprite`
    struct Picture {
        std::shared_ptr<Engine::Sprite> sprite, shadow;
    };
    std::vector<Picture> pictures = {}; // one for each picture, instead of `sprite`
    Base::Vector3 from;                 // world position
    Engine::Ref<Engine::SceneObject> to;
    int amount = 1;
    float delay = 0;    // seconds
    float waitTime = 0; // seconds that the pictures wait before they leave
    /// Called for each portion of the amount when it has landed. If the flight ends early, the rest is reported then,
    /// so that the portions always add up to `amount`.
    std::function<void(int portion)> onLanded = {};
    /// Called like `onLanded`, but for each portion when it leaves the start.
    std::function<void(int portion)> onDeparted = {};
    /// Shows "-25" at the start instead of "+25".
    bool isPaid = false;
    /// Shows the amount at the end of HoldTime, not at its beginning.
    bool isCountedLate = false;
    /// Index in MoveOffsetConfigs; below 0: random.
    int offsetIndex = -1;
    /// The pictures are visible during `delay`, too, because they replace an object that was there before.
    bool isVisibleDuringDelay = false;
};

/// Starts a flight. Its pictures are children of `parent`, above the others. The flight ends if `parent` is destroyed.
/// The result ends after the last landing. Without a target, the whole amount is reported at once.
Engine::Sequence Fly(Engine::SceneObject& parent, Flight flight);

/// Completes all flights at once, for players who do not want to wait. An animation that contains flights must be
/// tagged with FlightTag itself.
void LandAllFlights();
inline constexpr const char* FlightTag = "flight";

/// Lets an existing object fly to a target. The start sound plays at once, even if there is a delay.
Engine::Tween FlyTo(Engine::SceneObject& object, Engine::SceneObject& target, const std::string& trajectory,
                    float delay = 0);

/// Returns the world position at which `object` has to be to cover `target` on the screen. The two positions differ if
/// their canvases have different cameras, as in windows of levels.
Base::Vector3 PositionToCover(const Engine::SceneObject& object, const Engine::SceneObject& target);

} // namespace Dodi

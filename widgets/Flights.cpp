/*
 * Lets pictures fly to a target and reports, portion by portion, how much has left and how much
 * has arrived. Fly() uses a Swarm to copy the pictures and to put their motions, sounds and
 * reports into one sequence at times worked out beforehand. FlightMotion computes a picture's
 * place from the target's current position, so it follows a target that moves. The callbacks of
 * the sequence share two Portions objects, whose reports add up to the full amount even if the
 * flight is cut short. FlyTo() applies the same motion to an existing object, without portions.
 */
#include "widgets/Flights.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/input/ScreenPoint.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/Copy.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector2;
using Base::Vector3;
using Engine::App;
using Engine::Ease;
using Engine::SceneObject;

void TrajectoryConfig::Describe(Base::Fields& f) {
    FIELDS(f, Template, MinProjectilesCount, MaxProjectilesCount, ProjectilesDelay, IsHeap, IsNewestLowest, HoldTime,
           HoldScaleCurve, HoldScaleCurveY, SpawnSquareOffsetMin, SpawnSquareOffsetMax, IsFirstInPlace, FadeInDuration,
           DriftMin, DriftMax, Duration, DistanceToTimeScale, PositionXCurve, PositionYCurve, MoveOffsetConfigs,
           OffsetsTurnWithWay, ScaleCurveX, ScaleCurveY, AlphaCurve, TrailAlphaCurve, ShadowMoveXOffset,
           ShadowMoveYOffset, ShadowAlpha, ShadowScaleX, ShadowScaleY, RotationAngle, RotationEase,
           CompletionCallbackOffset, EndPause, CountTemplate, CountsOne, StartSound, ProjectileSound, LandingSound,
           DepartureEffect);
}

// --- flying objects

void UiFlyingTarget::Describe(Base::Fields& f) { FIELDS(f, iconImage, canvasGroup, trailCanvasGroup, shadow); }

void UiFlyingTarget::Init(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> shadowSprite) const {
    iconImage->SetSprite(sprite);
    if (!shadow) return;
    // A shadow without a sprite of its own takes the shape of the icon.
    if (auto* image = shadow->Get<Engine::Image>()) image->SetSprite(std::move(shadowSprite ? shadowSprite : sprite));
}

void UiFlyingTarget::PutShadowBelow(std::size_t siblingIndex) const {
    if (!shadow) return;
    // The shadow becomes a sibling of its picture, so that it can lie below other pictures as
    // well. From then on it no longer moves with the picture, and ShowProgress() has to place it.
    shadow->SetParent(Object().Parent(), Engine::Keep::World);
    shadow->SetSiblingIndex(siblingIndex);
    // As a sibling, the shadow does not follow the active state of the picture by itself.
    ShowShadow(Object().IsActive());
}

void UiFlyingTarget::ShowShadow(bool isShown) const {
    if (shadow) shadow->SetActive(isShown);
}

void UiFlyingTarget::Destroyed() {
    // After PutShadowBelow() the shadow is no child any more and would be left behind.
    if (shadow) shadow->Destroy();
}

void UiFlyingTarget::ShowProgress(const TrajectoryConfig& config, float progress, float fadeIn) const {
    // The fade also reaches the shadow: 0.8 from the curve, a fade of 0.5 and a shadow alpha of
    // 0.5 give the shadow 0.2. The trail has its own curve and does not fade in.
    const float alpha = config.AlphaCurve.At(progress) * fadeIn;
    if (canvasGroup) canvasGroup->SetAlpha(alpha);
    // Progress is 0 while the picture waits or holds, so the trail first shows when the picture
    // leaves for the target.
    if (trailCanvasGroup) trailCanvasGroup->SetAlpha(progress > 0 ? config.TrailAlphaCurve.At(progress) : 0);
    if (!shadow) return;
    const Vector3 offset(config.ShadowMoveXOffset.At(progress), config.ShadowMoveYOffset.At(progress), 0);
    // Local values fit, because PutShadowBelow() has given both the same parent.
    shadow->SetLocalPosition(Object().LocalPosition() + offset);
    shadow->SetLocalRotation(Object().LocalRotation());
    shadow->SetLocalScale(Object().LocalScale() *
                          Vector3(config.ShadowScaleX.At(progress), config.ShadowScaleY.At(progress), 1));
    shadow->GetOrAdd<Engine::CanvasGroup>().SetAlpha(config.ShadowAlpha.At(progress) * alpha);
}

void FloatingCount::Describe(Base::Fields& f) {
    FIELDS(f, text, counterOffset, scale, growTime, rise, riseDelay, riseTime, fadeDelay, fadeTime);
}

/// Moves the text so that the side of the screen does not cut it off.
void FloatingCount::KeepInside() {
    constexpr float Margin = 40, Overshoot = 1.1f; // canvas units; factor for the width
    const auto* const parent = Object().Parent() ? Object().Parent()->Rectangle() : nullptr;
    const Base::Rect area = parent ? parent->OwnRect() : Base::Rect();
    // Space needed on each side of the middle: a text 200 wide at scale 1 takes (200 * 1.1 + 40) /
    // 2 = 130 units.
    const float halfWidth = (text->PreferredSize().x * scale * Overshoot + Margin) / 2;
    // If set, counterOffset replaces the half width: its x counts from the middle of the area, its
    // y from the right side. In an area from -500 to 500, an offset of (50, 100) keeps the text
    // between 50 and 400.
    const float minX = counterOffset ? area.Center().x + counterOffset->x : area.x + halfWidth,
                maxX = area.Max().x - (counterOffset ? counterOffset->y : halfWidth);
    // A text too wide for the area stays where it is; std::clamp also needs its limits in order.
    if (maxX < minX) return;
    const Vector3 position = Object().LocalPosition();
    Object().SetLocalPosition({std::clamp(position.x, minX, maxX), position.y, position.z});
}

void FloatingCount::Play(const std::string& newText) {
    text->SetText(newText);
    // Needs the new text, since the limits depend on its width.
    KeepInside();
    text->SetAlpha(0);
    Object().SetLocalScale(Vector3::Zero);
    // The times all count from the start, so growing, rising and fading may overlap. The object
    // destroys itself at the end, so each text needs a fresh copy.
    Engine::NewSequence()
        .Insert(0, Engine::ScaleTo(Object(), Vector3::One * scale, growTime).SetEase(Ease::InSine))
        .Insert(0, Engine::FadeTo(*text, 1, growTime).SetEase(Ease::InOutSine))
        .Insert(riseDelay, Engine::MoveLocalBy(Object(), {0, rise, 0}, riseTime).SetEase(Ease::InOutSine))
        .Insert(fadeDelay, Engine::FadeTo(*text, 0, fadeTime).SetEase(Ease::InOutSine))
        .Insert(fadeDelay + fadeTime, [this] { Object().Destroy(); })
        .TieTo(Object());
}

// --- motion

namespace {

float Interpolate(float from, float to, const Base::Curve& curve, float progress) {
    // Curve values outside 0 to 1 overshoot: from 100 to 200, a value of 1.2 gives 220.
    return from + (to - from) * curve.At(progress);
}

/// Parameters that differ between the pictures of one flight.
struct Course {
    Vector2 restOffset;   // offset of the resting place
    Vector2 drift;        // see TrajectoryConfig::DriftMin
    float waitTime = 0;   // seconds at the resting place
    int offsetIndex = -1; // see Flight::offsetIndex
    float fadeIn = 0;     // seconds
};

/// Returns a random point in a rectangle.
Vector2 RandomBetween(Vector2 low, Vector2 high) {
    return {App().random.Float(low.x, high.x), App().random.Float(low.y, high.y)};
}

/// Moves an object from its position, through a resting place, to the current position of the target.
class FlightMotion final : public Engine::Motion {
public:
    FlightMotion(SceneObject& object, SceneObject& target, std::shared_ptr<const TrajectoryConfig> config,
                 Course course)
        : object(&object), target(&target), config(std::move(config)), course(course) {
        const auto& pathOffsets = this->config->MoveOffsetConfigs;
        if (pathOffsets.empty()) return;
        // A negative index picks a path at random, and one past the end takes the last path: index
        // 7 with three paths uses the third.
        if (course.offsetIndex < 0)
            pathOffset = App().random.Pick(pathOffsets);
        else
            pathOffset = pathOffsets[std::min(static_cast<std::size_t>(course.offsetIndex), pathOffsets.size() - 1)];
    }

    void Begin() override {
        start = object->LocalPosition();
        // The scales in Apply() are multiplied by this one, so an object that was hidden by a
        // scale of 0 would never appear.
        scale = object->LocalScale() == Vector3::Zero ? Vector3::One : object->LocalScale();
        picture = object->Get<UiFlyingTarget>();
    }

    void Apply(float progress) override {
        const bool drifts = course.drift != Vector2();
        // Turns progress back into the seconds of the config. The speed is not needed here, as it
        // has only changed the length of the tween.
        const float moveDuration = config->HoldTime + config->Duration,
                    time = progress * (moveDuration + course.waitTime);
        const float moveTime = drifts ? std::max(time - course.waitTime, 0.0f) : time; // drifting begins after the wait
        // Without a hold time this is 1 from the start: the picture is at its resting place at
        // once, and the hold curves are not used.
        const float holdProgress = config->HoldTime > 0 ? std::min(moveTime / config->HoldTime, 1.0f) : 1;
        // The way to the target is the last part. With 0.2 seconds of hold, 0.3 of waiting and a
        // Duration of 0.5, a progress of 0.75 is 0.75 seconds, and so half of this way.
        const float flightProgress =
            config->Duration > 0 ? std::max(time - config->HoldTime - course.waitTime, 0.0f) / config->Duration : 1;
        // Drifting pictures appear at their resting place. Others move there, ever more slowly.
        const float restProgress = drifts ? 1 : 1 - (1 - holdProgress) * (1 - holdProgress);
        // Halfway through the hold, a picture that does not drift has gone 1 - 0.5 * 0.5 = 0.75 of
        // the way to its resting place.
        const Vector2 restOffset = course.restOffset * restProgress;
        // The drift is spread over hold and flight together, so the starting point of the way to
        // the target still moves while the picture is leaving it.
        const Vector2 offset =
            restOffset + course.drift * Engine::Ease(Ease::OutCirc).At(moveDuration > 0 ? moveTime / moveDuration : 1);
        Vector3 restPosition = start + Vector3(offset.x, offset.y);
        // Pictures that rest beside each other move up and down, each at its own pace.
        if (course.waitTime > 0 && flightProgress <= 0 && !drifts)
            restPosition.y += 5 * holdProgress * std::sin(7 * time + course.restOffset.x);
        // Once the target is gone, the last known position stays the goal, and the picture
        // finishes its way.
        if (target) {
            targetPosition = PositionToCover(*object, *target);
            if (object->Parent()) targetPosition = object->Parent()->WorldToLocal(targetPosition);
        }
        // Separate curves for x and y bend the path. Both ends may move during the flight, so the
        // place is computed from them and not from the previous place.
        Vector3 position(Interpolate(restPosition.x, targetPosition.x, config->PositionXCurve, flightProgress),
                         Interpolate(restPosition.y, targetPosition.y, config->PositionYCurve, flightProgress),
                         start.z);
        const Vector3 direction =
            config->OffsetsTurnWithWay ? (targetPosition - restPosition).Normalized() : Vector3(0, 1, 0);
        // MoveYOffset acts along the direction and MoveXOffset to the right of it: for the
        // direction (0, 1), the right is (1, 0).
        position += Vector3(direction.y, -direction.x) * pathOffset.MoveXOffset.At(flightProgress) +
                    direction * pathOffset.MoveYOffset.At(flightProgress);
        object->SetLocalPosition(position);
        // After the hold the curves of the flight take over. They stay at their first value while
        // a picture waits at its resting place, because flightProgress is still 0.
        const bool isHolding = holdProgress < 1;
        const float holdScaleX = config->HoldScaleCurve.At(holdProgress),
                    holdScaleY = config->HoldScaleCurveY ? config->HoldScaleCurveY.At(holdProgress) : holdScaleX;
        object->SetLocalScale(scale * Vector3(isHolding ? holdScaleX : config->ScaleCurveX.At(flightProgress),
                                              isHolding ? holdScaleY : config->ScaleCurveY.At(flightProgress), 1));
        // Without an angle the object keeps the rotation it has.
        if (config->RotationAngle != 0)
            object->SetLocalEuler({0, 0, config->RotationAngle * config->RotationEase.At(flightProgress)});
        if (picture)
            picture->ShowProgress(*config, flightProgress,
                                  course.fadeIn > 0 ? std::min(time / course.fadeIn, 1.0f) : 1);
    }

    // Asks for the moving object, not for the target of the flight, whose loss must not stop the
    // motion.
    bool IsTargetGone() const override { return !object; }

private:
    const Engine::Ref<SceneObject> object, target;
    const std::shared_ptr<const TrajectoryConfig> config;
    const Course course;
    TrajectoryConfig::MoveOffsetConfig pathOffset;
    Vector3 start, targetPosition, scale;
    Engine::Ref<UiFlyingTarget> picture;
};

std::shared_ptr<const TrajectoryConfig> LoadTrajectory(const std::string& address) {
    auto config = App().content.Load<TrajectoryConfig>(address);
    // A missing config gives one with default values, so callers need no check for null.
    return config ? config : std::make_shared<TrajectoryConfig>();
}

Engine::Tween StartFlight(SceneObject& object, SceneObject& target, std::shared_ptr<const TrajectoryConfig> config,
                          Course course, float speed = 1) {
    // A speed of 2 halves all phases: 0.2 + 0.3 + 0.5 seconds take 0.5. The easing below is linear
    // because Apply() uses curves of its own for each phase.
    const float seconds = (config->HoldTime + course.waitTime + config->Duration) / speed;
    return Engine::StartTween(std::make_unique<FlightMotion>(object, target, std::move(config), course), seconds)
        .SetEase(Ease::Linear);
}

/// Returns the speed factor for the distance of this flight (see TrajectoryConfig::DistanceToTimeScale).
float SpeedOf(const TrajectoryConfig& config, const SceneObject& parent, const Flight& flight) {
    constexpr float minSpeed = 0.01f;
    const auto* canvas = parent.GetAbove<Engine::Canvas>();
    const Engine::View view = Engine::ViewOf(canvas ? canvas->GetCamera() : nullptr);
    // Measured in parts of the view, so that the resolution does not change the speed. The target
    // is first moved to where the parent's canvas shows it, as both points must be seen by the
    // same camera.
    const Vector3 delta = view.WorldToViewport(PositionToCover(parent, *flight.to)) - view.WorldToViewport(flight.from);
    // Times are divided by this value, so it must stay above 0.
    return std::max(config.DistanceToTimeScale.At(delta.XY().Length()), minSpeed);
}

/// Detaches the particles that the object has left behind, so that they can fade out after it is hidden.
void LeaveTrail(SceneObject& object, SceneObject& parent) {
    constexpr float lifetime = 2; // seconds
    for (auto* trail : object.GetAllBelow<Engine::ParticleEffect>()) {
        // Other particles move with the object and can disappear with it.
        if (!trail->inWorld) continue;
        trail->Stop();
        trail->Object().SetParent(&parent, Engine::Keep::World);
        trail->Object().DestroyAfter(lifetime);
    }
}

/// Does nothing: sequences use it for its OnEnd() callback.
struct EmptyMotion final : Engine::Motion {
    void Apply(float) override {}
};

/// Splits the amount of a flight into portions, and reports each of them once.
class Portions {
public:
    Portions(int amount, int count, std::function<void(int)> onPortion)
        : remaining(amount), remainingCount(count), portion(amount / count), onPortion(std::move(onPortion)) {}

    void ReportNext() {
        // The last portion takes what the division leaves over: 10 in four portions are 2, 2, 2
        // and 4. With more portions than amount some are 0, as 2 in three gives 0, 0 and 2, so the
        // callback must accept 0.
        if (remainingCount > 0) Report(--remainingCount == 0 ? remaining : portion);
    }
    void ReportRemaining() {
        // Turns later calls of ReportNext() into no-ops, so that nothing is reported twice.
        remainingCount = 0;
        if (remaining > 0) Report(remaining);
    }

private:
    void Report(int amount) {
        // Subtracted before the callback runs. If that ends the flight, ReportRemaining() does not
        // count this portion again.
        remaining -= amount;
        if (onPortion) onPortion(amount);
    }
    int remaining, remainingCount;
    const int portion;
    const std::function<void(int)> onPortion;
};

/// Builds the sequence of one flight.
class Swarm {
public:
    // Relies on the order in which the members are declared: the speed and the count need the
    // config, and the portions need the count. With limits of 3 and 10, an amount of 2 gets 3
    // pictures and 50 gets 10; a maximum below the minimum is raised to it.
    Swarm(SceneObject& parent, Flight newFlight)
        : parent(parent), flight(std::move(newFlight)), config(LoadTrajectory(flight.trajectory)),
          speed(SpeedOf(*config, parent, flight)),
          count(std::clamp(flight.amount, MinCount(), std::max(config->MaxProjectilesCount, MinCount()))),
          departures(std::make_shared<Portions>(flight.amount, count, std::move(flight.onDeparted))),
          landings(std::make_shared<Portions>(flight.amount, count, std::move(flight.onLanded))) {}

    Engine::Sequence Start() {
        const auto start = std::make_shared<Beginning>();
        // The sound and the time are known only when the delay is over, so they go into an object
        // that the callback at the end shares.
        sequence.Insert(flight.delay, [config = config, start] {
            *start = {PlaySound(config->StartSound), App().clock.Now()};
        });
        // Without the template nothing flies and no portion is reported on the way; the callback
        // at the end then reports the whole amount.
        if (const auto original = App().content.Load<UiFlyingTarget>(config->Template))
            for (int i = 0; i < count; ++i) AnimatePicture(AddPicture(*original, i), i);
        if (flight.amount > (config->CountsOne ? 0 : 1)) ShowAmount();
        sequence.AppendPause(config->EndPause);
        // Must follow everything that makes the sequence longer, because it reads the duration,
        // and also the pictures, whose list it copies.
        AddFinish(start);
        sequence.TieTo(parent).SetTag(FlightTag);
        return sequence;
    }

private:
    struct Beginning {
        Modules::Sound::SoundHandle sound;
        double time = 0;
    };

    int MinCount() const { return std::max(config->MinProjectilesCount, 1); }

    const UiFlyingTarget& AddPicture(const UiFlyingTarget& original, int index) {
        auto& picture = Engine::Copy(original, &parent);
        const auto pictureIndex = static_cast<std::size_t>(index);
        const auto& [sprite, shadow] = pictureIndex < flight.pictures.size()
                                           ? flight.pictures[pictureIndex]
                                           : Flight::Picture{flight.sprite, flight.shadow};
        picture.Init(sprite, shadow);
        SceneObject& object = picture.Object();
        object.SetPosition(flight.from);
        // Each picture put at this index pushes the earlier ones up.
        if (config->IsNewestLowest) object.SetSiblingIndex(bottomIndex);
        // Comes after the picture is placed, so that its shadow gets below it. Unless the newest
        // picture is the lowest, all shadows gather below all pictures.
        picture.PutShadowBelow(bottomIndex);
        object.SetActive(flight.isVisibleDuringDelay);
        pictures.emplace_back(&object);
        return picture;
    }

    void AnimatePicture(const UiFlyingTarget& picture, int index) {
        SceneObject& object = picture.Object();
        const Vector3 size = object.LocalScale();
        if (flight.isVisibleDuringDelay) {
            // A picture seen during the delay must already look as it will when its motion begins,
            // or it would jump.
            object.SetLocalScale(size * (config->HoldTime > 0 ? config->HoldScaleCurve : config->ScaleCurveX).At(0));
            picture.ShowProgress(*config, 0);
        }
        const Vector2 offset = RandomBetween(config->SpawnSquareOffsetMin, config->SpawnSquareOffsetMax);
        const Vector2 drift = RandomBetween(config->DriftMin, config->DriftMax);
        // The pictures of a heap start together and leave one by one; others start one by one.
        // With a ProjectilesDelay of 0.1, picture 3 waits 0.3 seconds longer in a heap, and
        // otherwise starts 0.3 seconds later.
        const float startDelay = config->ProjectilesDelay * static_cast<float>(index),
                    waitTime = flight.waitTime + (config->IsHeap ? startDelay : 0);
        const float startTime = flight.delay + (config->IsHeap ? 0 : startDelay);
        // Must match the length in StartFlight(), so that sounds and reports fit the motion. A
        // hold of 0.2, a wait of 0.3 and a Duration of 0.5 at speed 2 mean leaving after 0.25
        // seconds and arriving after 0.5.
        const float departure = startTime + (config->HoldTime + waitTime) / speed,
                    arrival = departure + config->Duration / speed;
        // The motion takes the scale it finds in Begin() as its full size, so the one reduced for
        // the delay must be restored first.
        sequence.Insert(startTime, [&object, size] {
            object.SetLocalScale(size);
            object.SetActive(true);
        });
        // In a heap all pictures appear at once, so a portion counts as gone when its picture
        // leaves the heap.
        sequence.Insert(config->IsHeap ? departure : startTime,
                        [departures = departures] { departures->ReportNext(); });
        // A single picture outside a heap has no others to keep clear of.
        const bool hasOffset = (count > 1 || config->IsHeap) && !(index == 0 && config->IsFirstInPlace);
        const Course course{.restOffset = hasOffset ? offset : Vector2(),
                            .drift = drift,
                            .waitTime = waitTime,
                            .offsetIndex = flight.offsetIndex,
                            .fadeIn = config->FadeInDuration};
        sequence.Insert(startTime, StartFlight(object, *flight.to, config, course, speed));
        sequence.Insert(departure, [config = config] { PlaySound(config->ProjectileSound); });
        // The landing may be reported before the picture arrives. An offset longer than the whole
        // motion gives startTime, so nothing lands before it has started.
        sequence.Insert(std::max(arrival - config->CompletionCallbackOffset / speed, startTime),
                        [config = config, landings = landings] {
                            PlaySound(config->LandingSound);
                            landings->ReportNext();
                        });
        sequence.Insert(arrival, [&object, &parent = parent] {
            // Must come before the object is switched off, which would hide the particles too. The
            // picture itself is destroyed at the end of the sequence.
            LeaveTrail(object, parent);
            object.SetActive(false);
        });
    }

    void ShowAmount() {
        const auto label = App().content.Load<FloatingCount>(config->CountTemplate);
        if (!label) return;
        const char* sign = flight.isPaid ? "-" : "+";
        sequence.Insert(flight.delay + (flight.isCountedLate ? config->HoldTime / speed : 0),
                        [&parent = parent, label, from = flight.from, amount = sign + std::to_string(flight.amount)] {
                            auto& text = Engine::Copy(*label, &parent);
                            text.Object().SetPosition(from);
                            text.Play(amount);
                        });
    }

    /// Destroys the pictures and reports the rest of the amount at the end, also if the flight is cut short.
    void AddFinish(const std::shared_ptr<const Beginning>& start) {
        constexpr double tolerance = 0.1; // seconds
        // Counts from the end of the delay, where start->time is taken. If the sequence lasts 2.5
        // seconds with a delay of 0.5, an end less than 1.9 seconds after the start means that it
        // was cut short.
        const double seconds = sequence.Duration() - flight.delay - tolerance;
        // Holds copies and shared pointers, because the Swarm no longer exists when this runs.
        const auto finish = [start, seconds, pictures = pictures, departures = departures, landings = landings] {
            for (const auto& picture : pictures)
                if (picture) picture->Destroy();
            const bool isCutShort = App().clock.Now() < start->time + seconds; // if so, its sound must stop, too
            if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && start->sound && isCutShort)
                sounds->Stop(start->sound);
            departures->ReportRemaining();
            landings->ReportRemaining();
        };
        sequence.Insert(0, Engine::StartTween(std::make_unique<EmptyMotion>(), 0).OnEnd(finish));
    }

    SceneObject& parent;
    Flight flight;
    const std::shared_ptr<const TrajectoryConfig> config;
    const float speed;
    const int count;
    const std::shared_ptr<Portions> departures, landings;
    // Read before the first picture is added, so it is the index of the first new child, after all
    // that the parent had before.
    const std::size_t bottomIndex = parent.ChildCount();
    Engine::Sequence sequence = Engine::NewSequence();
    std::vector<Engine::Ref<SceneObject>> pictures;
};

} // namespace

Vector3 PositionToCover(const SceneObject& object, const SceneObject& target) {
    const auto *targetCanvas = target.GetAbove<Engine::Canvas>(), *canvas = object.GetAbove<Engine::Canvas>();
    const Vector3 position = target.Position();
    if (!targetCanvas || !canvas || targetCanvas->GetCamera() == canvas->GetCamera()) return position;
    // With different cameras, equal world positions appear at different points of the screen. So
    // the target's screen point is looked up on the plane of the object's canvas; if there is
    // none, the world position has to do.
    const Engine::Camera* const camera = targetCanvas->GetCamera();
    const Engine::View view = Engine::ViewOnScreen(camera).value_or(Engine::ViewOf(camera));
    const auto found = Engine::FindOnPlane(canvas->Object(), view.WorldToScreen(position).XY(), canvas->GetCamera());
    return found ? found->world : position;
}

Engine::Sequence Fly(SceneObject& parent, Flight flight) {
    // Nothing moves, and no callback is called.
    if (flight.amount < 1) return Engine::NewSequence();
    if (!flight.to) { // without a target, all of it arrives at once
        for (const auto& callback : {flight.onDeparted, flight.onLanded})
            if (callback) callback(flight.amount);
        return Engine::NewSequence();
    }
    // The constructor dereferences flight.to, so the check above must come first. The Swarm only
    // builds the sequence and is gone after this line.
    return Swarm(parent, std::move(flight)).Start();
}

// Reaches the flights made by Fly(), which carry this tag; FlyTo() sets none.
void LandAllFlights() { App().tweens.CompleteAll(FlightTag); }

// Moves the object itself, and leaves it active at the target. The empty Course means no wait,
// spread or drift and a random path offset, and the speed does not depend on the distance.
Engine::Tween FlyTo(SceneObject& object, SceneObject& target, const std::string& trajectory, float delay) {
    const auto config = LoadTrajectory(trajectory);
    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(0, [config] { PlaySound(config->StartSound); });
    sequence.Insert(delay, StartFlight(object, target, config, {}));
    sequence.Insert(delay + config->HoldTime, [config, object = Engine::Ref(&object)] {
        PlaySound(config->ProjectileSound);
        if (object && !config->DepartureEffect.empty())
            PlayEffectAt(config->DepartureEffect, *object->Parent(), *object);
    });
    // Added before the pause, so that the duration still ends with the arrival and the offset
    // counts back from there.
    sequence.Insert(std::max(sequence.Duration() - config->CompletionCallbackOffset, 0.0),
                    [config] { PlaySound(config->LandingSound); });
    return sequence.AppendPause(config->EndPause);
}

} // namespace Dodi

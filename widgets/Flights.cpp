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

void UiFlyingTarget::Init(std::shared_ptr<Engine::Sprite> sprite, std::shared_ptr<Engine::Sprite> itsShadow) const {
    iconImage->SetSprite(sprite);
    if (!shadow) return;
    if (auto* image = shadow->Get<Engine::Image>()) image->SetSprite(std::move(itsShadow ? itsShadow : sprite));
}

void UiFlyingTarget::LayShadow(std::size_t siblingIndex) const {
    if (!shadow) return;
    shadow->SetParent(Object().Parent(), Engine::Keep::World);
    shadow->SetSiblingIndex(siblingIndex);
    ShowShadow(Object().IsActive());
}

void UiFlyingTarget::ShowShadow(bool isShown) const {
    if (shadow) shadow->SetActive(isShown);
}

void UiFlyingTarget::Destroyed() {
    if (shadow) shadow->Destroy();
}

void UiFlyingTarget::Follow(const TrajectoryConfig& look, float share, float presence) const {
    const float alpha = look.AlphaCurve.At(share) * presence;
    if (canvasGroup) canvasGroup->SetAlpha(alpha);
    if (trailCanvasGroup) trailCanvasGroup->SetAlpha(share > 0 ? look.TrailAlphaCurve.At(share) : 0);
    if (!shadow) return;
    const Vector3 aside(look.ShadowMoveXOffset.At(share), look.ShadowMoveYOffset.At(share), 0);
    shadow->SetLocalPosition(Object().LocalPosition() + aside);
    shadow->SetLocalRotation(Object().LocalRotation());
    shadow->SetLocalScale(Object().LocalScale() * Vector3(look.ShadowScaleX.At(share), look.ShadowScaleY.At(share), 1));
    shadow->GetOrAdd<Engine::CanvasGroup>().SetAlpha(look.ShadowAlpha.At(share) * alpha);
}

void FloatingCount::Describe(Base::Fields& f) {
    FIELDS(f, text, counterOffset, scale, growTime, rise, riseDelay, riseTime, fadeDelay, fadeTime);
}

/// Moves the text so that the side of the screen does not cut it off.
void FloatingCount::KeepInside() {
    constexpr float Margin = 40, Overshoot = 1.1f; // canvas units; factor for the width
    const auto* const over = Object().Parent() ? Object().Parent()->Rectangle() : nullptr;
    const Base::Rect room = over ? over->OwnRect() : Base::Rect();
    const float half = (text->PreferredSize().x * scale * Overshoot + Margin) / 2;
    const float least = counterOffset ? room.Center().x + counterOffset->x : room.x + half,
                most = room.Max().x - (counterOffset ? counterOffset->y : half);
    if (most < least) return;
    const Vector3 at = Object().LocalPosition();
    Object().SetLocalPosition({std::clamp(at.x, least, most), at.y, at.z});
}

void FloatingCount::Play(const std::string& newText) {
    text->SetText(newText);
    KeepInside();
    text->SetAlpha(0);
    Object().SetLocalScale(Vector3::Zero);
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

float Along(float from, float to, const Base::Curve& curve, float share) {
    return from + (to - from) * curve.At(share);
}

/// Parameters that differ between the pictures of one flight.
struct Course {
    Vector2 aside;    // offset of the resting place
    Vector2 drift;    // see TrajectoryConfig::DriftMin
    float waits = 0;  // seconds at the resting place
    int bend = -1;    // see Flight::bend
    float fadeIn = 0; // seconds
};

/// Returns a random point in a rectangle.
Vector2 Between(Vector2 low, Vector2 high) {
    return {App().random.Real(low.x, high.x), App().random.Real(low.y, high.y)};
}

/// Moves an object from its position, through a resting place, to the current position of the target.
class FlightMotion final : public Engine::Motion {
public:
    FlightMotion(SceneObject& object, SceneObject& target, std::shared_ptr<const TrajectoryConfig> look, Course course)
        : object(&object), target(&target), look(std::move(look)), course(course) {
        const auto& bends = this->look->MoveOffsetConfigs;
        if (bends.empty()) return;
        const auto chosen = static_cast<std::size_t>(std::max(course.bend, 0));
        offset = course.bend < 0 ? App().random.Pick(bends) : bends[std::min(chosen, bends.size() - 1)];
    }

    void Begin() override {
        start = object->LocalPosition();
        scale = object->LocalScale() == Vector3::Zero ? Vector3::One : object->LocalScale();
        picture = object->Get<UiFlyingTarget>();
    }

    void Apply(float share) override {
        const bool drifts = course.drift != Vector2();
        const float own = look->HoldTime + look->Duration, time = share * (own + course.waits);
        const float moving = drifts ? std::max(time - course.waits, 0.0f) : time; // drifting begins after the wait
        const float held = look->HoldTime > 0 ? std::min(moving / look->HoldTime, 1.0f) : 1;
        const float way =
            look->Duration > 0 ? std::max(time - look->HoldTime - course.waits, 0.0f) / look->Duration : 1;
        const Vector2 aside = course.aside * (drifts ? 1 : 1 - (1 - held) * (1 - held));
        const Vector2 drifted = aside + course.drift * Engine::Ease(Ease::OutCirc).At(own > 0 ? moving / own : 1);
        Vector3 rest = start + Vector3(drifted.x, drifted.y);
        // Pictures that rest beside each other move up and down, each at its own pace.
        if (course.waits > 0 && way <= 0 && !drifts) rest.y += 5 * held * std::sin(7 * time + course.aside.x);
        if (target) {
            end = PlaceBeside(*object, *target);
            if (object->Parent()) end = object->Parent()->WorldToLocal(end);
        }
        Vector3 place(Along(rest.x, end.x, look->PositionXCurve, way), Along(rest.y, end.y, look->PositionYCurve, way),
                      start.z);
        const Vector3 ahead = look->OffsetsTurnWithWay ? (end - rest).Normalized() : Vector3(0, 1, 0);
        place += Vector3(ahead.y, -ahead.x) * offset.MoveXOffset.At(way) + ahead * offset.MoveYOffset.At(way);
        object->SetLocalPosition(place);
        const bool isHeld = held < 1;
        const float wide = look->HoldScaleCurve.At(held),
                    high = look->HoldScaleCurveY ? look->HoldScaleCurveY.At(held) : wide;
        object->SetLocalScale(
            scale * Vector3(isHeld ? wide : look->ScaleCurveX.At(way), isHeld ? high : look->ScaleCurveY.At(way), 1));
        if (look->RotationAngle != 0) object->SetLocalEuler({0, 0, look->RotationAngle * look->RotationEase.At(way)});
        if (picture) picture->Follow(*look, way, course.fadeIn > 0 ? std::min(time / course.fadeIn, 1.0f) : 1);
    }

    bool IsTargetGone() const override { return !object; }

private:
    const Engine::Ref<SceneObject> object, target;
    const std::shared_ptr<const TrajectoryConfig> look;
    const Course course;
    TrajectoryConfig::MoveOffsetConfig offset;
    Vector3 start, end, scale;
    Engine::Ref<UiFlyingTarget> picture;
};

std::shared_ptr<const TrajectoryConfig> LookOf(const std::string& address) {
    auto look = App().content.Load<TrajectoryConfig>(address);
    return look ? look : std::make_shared<TrajectoryConfig>();
}

Engine::Tween StartFlight(SceneObject& object, SceneObject& target, std::shared_ptr<const TrajectoryConfig> look,
                          Course course, float speed = 1) {
    const float seconds = (look->HoldTime + course.waits + look->Duration) / speed;
    return Engine::StartTween(std::make_unique<FlightMotion>(object, target, std::move(look), course), seconds)
        .SetEase(Ease::Linear);
}

/// Returns the speed factor for the distance of this flight (see TrajectoryConfig::DistanceToTimeScale).
float SpeedOf(const TrajectoryConfig& look, const SceneObject& over, const Flight& flight) {
    constexpr float slowest = 0.01f;
    const auto* canvas = over.GetAbove<Engine::Canvas>();
    const Engine::View view = Engine::ViewOf(canvas ? canvas->GetCamera() : nullptr);
    const Vector3 way = view.WorldToViewport(PlaceBeside(over, *flight.to)) - view.WorldToViewport(flight.from);
    return std::max(look.DistanceToTimeScale.At(way.XY().Length()), slowest);
}

/// Detaches the particles that the object has left behind, so that they can fade out after it is hidden.
void LeaveTrail(SceneObject& object, SceneObject& over) {
    constexpr float longest = 2; // seconds
    for (auto* trail : object.GetAllBelow<Engine::ParticleEffect>()) {
        if (!trail->inWorld) continue;
        trail->Stop();
        trail->Object().SetParent(&over, Engine::Keep::World);
        trail->Object().DestroyAfter(longest);
    }
}

/// Does nothing: sequences use it for its OnEnd() callback.
struct Nothing final : Engine::Motion {
    void Apply(float) override {}
};

/// Splits the amount of a flight into portions, and reports each of them once.
class Portions {
public:
    Portions(int amount, int count, std::function<void(int)> tell)
        : left(amount), toCome(count), portion(amount / count), tell(std::move(tell)) {}

    void TellOne() {
        if (toCome > 0) Tell(--toCome == 0 ? left : portion);
    }
    void TellAll() {
        toCome = 0;
        if (left > 0) Tell(left);
    }

private:
    void Tell(int part) {
        left -= part;
        if (tell) tell(part);
    }
    int left, toCome;
    const int portion;
    const std::function<void(int)> tell;
};

/// Builds the sequence of one flight.
class Swarm {
public:
    Swarm(SceneObject& over, Flight itsFlight)
        : over(over), flight(std::move(itsFlight)), look(LookOf(flight.look)), speed(SpeedOf(*look, over, flight)),
          count(std::clamp(flight.amount, Least(), std::max(look->MaxProjectilesCount, Least()))),
          departures(std::make_shared<Portions>(flight.amount, count, std::move(flight.departed))),
          landings(std::make_shared<Portions>(flight.amount, count, std::move(flight.landed))) {}

    Engine::Sequence Start() {
        const auto start = std::make_shared<Beginning>();
        all.Insert(flight.delay, [look = look, start] { *start = {PlaySound(look->StartSound), App().clock.Now()}; });
        if (const auto original = App().content.Load<UiFlyingTarget>(look->Template))
            for (int i = 0; i < count; ++i) AddWay(AddPicture(*original, i), i);
        if (flight.amount > (look->CountsOne ? 0 : 1)) SayAmount();
        all.AppendPause(look->EndPause);
        AddEnd(start);
        all.TieTo(over).SetTag(FlightTag);
        return all;
    }

private:
    struct Beginning {
        Modules::Sound::SoundHandle sound;
        double time = 0;
    };

    int Least() const { return std::max(look->MinProjectilesCount, 1); }

    const UiFlyingTarget& AddPicture(const UiFlyingTarget& original, int index) {
        auto& picture = Engine::Copy(original, &over);
        const auto own = static_cast<std::size_t>(index);
        const auto& [what, shadow] =
            own < flight.each.size() ? flight.each[own] : Flight::Picture{flight.what, flight.shadow};
        picture.Init(what, shadow);
        SceneObject& object = picture.Object();
        object.SetPosition(flight.from);
        if (look->IsNewestLowest) object.SetSiblingIndex(ground);
        picture.LayShadow(ground);
        object.SetActive(flight.isThere);
        pictures.emplace_back(&object);
        return picture;
    }

    void AddWay(const UiFlyingTarget& picture, int index) {
        SceneObject& object = picture.Object();
        const Vector3 size = object.LocalScale();
        if (flight.isThere) {
            object.SetLocalScale(size * (look->HoldTime > 0 ? look->HoldScaleCurve : look->ScaleCurveX).At(0));
            picture.Follow(*look, 0);
        }
        const Vector2 aside = Between(look->SpawnSquareOffsetMin, look->SpawnSquareOffsetMax);
        const Vector2 drift = Between(look->DriftMin, look->DriftMax);
        const bool isInPlace = index == 0 && look->IsFirstInPlace;
        const float turn = look->ProjectilesDelay * static_cast<float>(index),
                    waits = flight.rest + (look->IsHeap ? turn : 0);
        const float begin = flight.delay + (look->IsHeap ? 0 : turn);
        const float departure = begin + (look->HoldTime + waits) / speed, arrival = departure + look->Duration / speed;
        all.Insert(begin, [&object, size] {
            object.SetLocalScale(size);
            object.SetActive(true);
        });
        all.Insert(look->IsHeap ? departure : begin, [departures = departures] { departures->TellOne(); });
        all.Insert(begin, StartFlight(object, *flight.to, look,
                                      {(count > 1 || look->IsHeap) && !isInPlace ? aside : Vector2(), drift, waits,
                                       flight.bend, look->FadeInDuration},
                                      speed));
        all.Insert(departure, [look = look] { PlaySound(look->ProjectileSound); });
        all.Insert(std::max(arrival - look->CompletionCallbackOffset / speed, begin),
                   [look = look, landings = landings] {
                       PlaySound(look->LandingSound);
                       landings->TellOne();
                   });
        all.Insert(arrival, [&object, &over = over] {
            LeaveTrail(object, over);
            object.SetActive(false);
        });
    }

    void SayAmount() {
        const auto label = App().content.Load<FloatingCount>(look->CountTemplate);
        if (!label) return;
        const char* sign = flight.isPaid ? "-" : "+";
        all.Insert(flight.delay + (flight.isCountedLate ? look->HoldTime / speed : 0),
                   [&over = over, label, from = flight.from, amount = sign + std::to_string(flight.amount)] {
                       auto& text = Engine::Copy(*label, &over);
                       text.Object().SetPosition(from);
                       text.Play(amount);
                   });
    }

    /// Destroys the pictures and reports the rest of the amount at the end, also if the flight is cut short.
    void AddEnd(const std::shared_ptr<const Beginning>& start) {
        constexpr double tolerance = 0.1; // seconds
        const double seconds = all.Duration() - flight.delay - tolerance;
        const auto end = [start, seconds, pictures = pictures, departures = departures, landings = landings] {
            for (const auto& picture : pictures)
                if (picture) picture->Destroy();
            const bool isHurried = App().clock.Now() < start->time + seconds; // if so, its sound must stop, too
            if (auto* sounds = Modules::Sound::SoundManager::Current(); sounds && start->sound && isHurried)
                sounds->Stop(start->sound);
            departures->TellAll();
            landings->TellAll();
        };
        all.Insert(0, Engine::StartTween(std::make_unique<Nothing>(), 0).OnEnd(end));
    }

    SceneObject& over;
    Flight flight;
    const std::shared_ptr<const TrajectoryConfig> look;
    const float speed;
    const int count;
    const std::shared_ptr<Portions> departures, landings;
    const std::size_t ground = over.ChildCount();
    Engine::Sequence all = Engine::NewSequence();
    std::vector<Engine::Ref<SceneObject>> pictures;
};

} // namespace

Vector3 PlaceBeside(const SceneObject& other, const SceneObject& thing) {
    const auto *from = thing.GetAbove<Engine::Canvas>(), *to = other.GetAbove<Engine::Canvas>();
    const Vector3 place = thing.Position();
    if (!from || !to || from->GetCamera() == to->GetCamera()) return place;
    const Engine::Camera* const camera = from->GetCamera();
    const Engine::View view = Engine::ViewOnScreen(camera).value_or(Engine::ViewOf(camera));
    const auto found = Engine::FindOnPlane(to->Object(), view.WorldToScreen(place).XY(), to->GetCamera());
    return found ? found->world : place;
}

Engine::Sequence Fly(SceneObject& over, Flight flight) {
    if (flight.amount < 1) return Engine::NewSequence();
    if (!flight.to) { // without a target, all of it arrives at once
        for (const auto& tell : {flight.departed, flight.landed})
            if (tell) tell(flight.amount);
        return Engine::NewSequence();
    }
    return Swarm(over, std::move(flight)).Start();
}

void LandAllFlights() { App().tweens.CompleteAll(FlightTag); }

Engine::Tween FlyTo(SceneObject& object, SceneObject& target, const std::string& look, float delay) {
    const auto numbers = LookOf(look);
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(0, [numbers] { PlaySound(numbers->StartSound); });
    way.Insert(delay, StartFlight(object, target, numbers, {}));
    way.Insert(delay + numbers->HoldTime, [numbers, object = Engine::Ref(&object)] {
        PlaySound(numbers->ProjectileSound);
        if (object && !numbers->DepartureEffect.empty())
            PlayEffectAt(numbers->DepartureEffect, *object->Parent(), *object);
    });
    way.Insert(std::max(way.Duration() - numbers->CompletionCallbackOffset, 0.0),
               [numbers] { PlaySound(numbers->LandingSound); });
    return way.AppendPause(numbers->EndPause);
}

} // namespace Dodi

/*
 * Animates a gain on its way to a target: Send() places the flyer and launches the pictures,
 * Count() shows the number and lets it rise and fade. Both return their sequence to the caller and
 * take their timing from an AnimationConfig. Send() belongs first, since Count() judges the side
 * of the screen by the position of the flyer.
 */
#include "features/common/WidgetGain.h"

#include "base/Text.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

namespace Dodi {

using Base::Vector3;

void WidgetGain::Describe(Base::Fields& f) { FIELDS(f, flyer, flyerIcon, flyerText, flyerDouble); }

void WidgetGain::AnimationConfig::Describe(Base::Fields& f) {
    FIELDS(f, startDistance, flight, fliesAsOne, countsOne, growTime, doubleAppear, doubleFlight, counterAppear,
           counterDelay, counterRise, counterDistance, counterColor);
}

// Counted from the end of growTime. A doubled number has to wait until the sign has reached it: a
// flight of 0.4 seconds gives 0.6.
float WidgetGain::AnimationConfig::DepartureOfCount(bool isDoubled) const {
    constexpr float timeToRead = 0.2f; // seconds from the doubling until the number leaves
    return isDoubled ? doubleFlight.Time() + timeToRead : counterDelay;
}

std::shared_ptr<Engine::Sprite> WidgetGain::DefaultSprite() const { return flyerIcon->GetSprite(); }

Engine::Sequence WidgetGain::Send(Flight flight, bool isDoubled, const AnimationConfig& config) const {
    const Vector3 middle = UiManager::Instance()->Object().Position(), target = flight.to->Position();
    // startDistance is the share of the way from the middle to the target, measured sideways only:
    // with 0.25, a middle at 0 and a target at 400, the flyer starts at 100, at the height of the
    // target.
    flyer->SetPosition({middle.x + (target.x - middle.x) * config.startDistance, target.y, target.z});
    flight.trajectory = config.flight;
    flight.from = flyerIcon->Object().Position();
    if (config.fliesAsOne) flight.amount = 1;
    if (config.growTime > 0) {
        PlayEffect("ui/Sparks", *flyer);
        // Gives the pictures the same wait that Count() gives a doubled number after growTime.
        if (isDoubled) flight.waitTime = config.DepartureOfCount(true);
    }
    Engine::Sequence sequence = Fly(*flyer->Parent(), std::move(flight));
    flyer->SetAsLastSibling(); // draws the number above the flying pictures
    return sequence;
}

/// A doubled amount starts with its half, which a flying sign then doubles.
Engine::Sequence WidgetGain::Count(int amount, bool isDoubled, const AnimationConfig& config) const {
    Engine::SceneObject &counter = flyerText->Object(), &sign = *flyerDouble;
    // Positions and color are read before anything is moved or recolored, because OnComplete puts
    // these values back for the next call.
    const Vector3 counterPosition = counter.LocalPosition(), signPosition = sign.LocalPosition();
    const Base::Color color = flyerText->GetColor();
    // The template is made for buttons on the right; it is mirrored for those on the left.
    const Vector3 mirror(flyer->Position().x < UiManager::Instance()->Object().Position().x ? -1 : 1, 1, 1);
    const Vector3 position = counterPosition * mirror;
    counter.SetLocalPosition(position);
    counter.SetActive(true);
    flyerText->SetText(Base::Format("+{0}", isDoubled ? amount / 2 : amount));

    Engine::Sequence sequence = Engine::NewSequence();
    sequence.Insert(config.growTime, config.counterAppear.PopIn(counter));
    if (isDoubled) {
        sign.SetLocalPosition(signPosition * mirror);
        sign.SetActive(true);
        // The sign pops in, moves to the number and shrinks, all from the same moment.
        sequence.Insert(config.growTime, config.doubleAppear.PopIn(sign));
        sequence.Insert(config.growTime, config.doubleFlight.MoveLocal(sign, position));
        sequence.Insert(config.growTime, config.doubleFlight.Scale(sign, 0.1f));
        // Runs as the sign reaches the number. For an amount of 10 the text changes here from +5
        // to +10.
        sequence.Insert(config.growTime + config.doubleFlight.Time(),
                        [text = flyerText, &sign, amount, doubledColor = config.counterColor] {
                            sign.SetActive(false);
                            text->SetText(Base::Format("+{0}", amount));
                            text->SetColor(doubledColor);
                            Engine::Pulse(text->Object());
                            PlayEffect("ui/Sparks", text->Object());
                        });
    }
    const float departure = config.growTime + config.DepartureOfCount(isDoubled);
    sequence.Insert(departure, config.counterRise.MoveLocal(counter, position + Vector3{0, config.counterDistance, 0}));
    sequence.Insert(departure, config.counterRise.Fade(*flyerText, 0));
    sequence.OnComplete([=, text = flyerText, &counter, &sign] { // restores the state of the template
        for (auto* object : {&counter, &sign}) object->SetActive(false);
        counter.SetLocalPosition(counterPosition);
        sign.SetLocalPosition(signPosition);
        text->SetColor(color);
    });
    // Asks for completion rather than a mere stop, because the template is restored in OnComplete.
    sequence.TieTo(*flyer->Parent(), Engine::WhenGone::CompleteWhenNotLive);
    return sequence;
}

} // namespace Dodi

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

void WidgetGain::Look::Describe(Base::Fields& f) {
    FIELDS(f, startDistance, flight, fliesAsOne, countsOne, growTime, doubleAppear, doubleFlight, counterAppear,
           counterDelay, counterRise, counterDistance, counterColor);
}

float WidgetGain::Look::DepartureOfCount(bool isDoubled) const {
    return isDoubled ? doubleFlight.Time() + 0.2f : counterDelay;
}

std::shared_ptr<Engine::Sprite> WidgetGain::Picture() const { return flyerIcon->GetSprite(); }

Engine::Sequence WidgetGain::Send(Flight flight, bool isDoubled, const Look& look) const {
    const Vector3 middle = UiManager::Instance()->Object().Position(), target = flight.to->Position();
    flyer->SetPosition({middle.x + (target.x - middle.x) * look.startDistance, target.y, target.z});
    flight.look = look.flight;
    flight.from = flyerIcon->Object().Position();
    if (look.fliesAsOne) flight.amount = 1;
    if (look.growTime > 0) {
        PlayEffect("ui/Sparks", *flyer);
        if (isDoubled) flight.rest = look.DepartureOfCount(true);
    }
    Engine::Sequence way = Fly(*flyer->Parent(), std::move(flight));
    flyer->SetAsLastSibling(); // draws the number above the flying pictures
    return way;
}

/// A doubled amount starts with its half, which a flying sign then doubles.
Engine::Sequence WidgetGain::Count(int amount, bool isDoubled, const Look& look) const {
    Engine::SceneObject &counter = flyerText->Object(), &sign = *flyerDouble;
    const Vector3 counterPlace = counter.LocalPosition(), signPlace = sign.LocalPosition();
    const Base::Color color = flyerText->GetColor();
    // The template is made for buttons on the right; it is mirrored for those on the left.
    const Vector3 side(flyer->Position().x < UiManager::Instance()->Object().Position().x ? -1 : 1, 1, 1);
    const Vector3 place = counterPlace * side;
    counter.SetLocalPosition(place);
    counter.SetActive(true);
    flyerText->SetText(Base::Format("+{0}", isDoubled ? amount / 2 : amount));

    Engine::Sequence way = Engine::NewSequence();
    way.Insert(look.growTime, look.counterAppear.PopIn(counter));
    if (isDoubled) {
        sign.SetLocalPosition(signPlace * side);
        sign.SetActive(true);
        way.Insert(look.growTime, look.doubleAppear.PopIn(sign));
        way.Insert(look.growTime, look.doubleFlight.MoveLocal(sign, place));
        way.Insert(look.growTime, look.doubleFlight.Scale(sign, 0.1f));
        way.Insert(look.growTime + look.doubleFlight.Time(),
                   [text = flyerText, &sign, amount, doubled = look.counterColor] {
                       sign.SetActive(false);
                       text->SetText(Base::Format("+{0}", amount));
                       text->SetColor(doubled);
                       Engine::Pulse(text->Object());
                       PlayEffect("ui/Sparks", text->Object());
                   });
    }
    const float leaves = look.growTime + look.DepartureOfCount(isDoubled);
    way.Insert(leaves, look.counterRise.MoveLocal(counter, place + Vector3{0, look.counterDistance, 0}));
    way.Insert(leaves, look.counterRise.Fade(*flyerText, 0));
    way.Append([=, text = flyerText, &counter, &sign] { // restores the state of the template
        for (auto* one : {&counter, &sign}) one->SetActive(false);
        counter.SetLocalPosition(counterPlace);
        sign.SetLocalPosition(signPlace);
        text->SetColor(color);
    });
    way.TieTo(*flyer->Parent(), Engine::WhenGone::CompleteWhenNotLive);
    return way;
}

} // namespace Dodi

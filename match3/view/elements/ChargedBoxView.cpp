#include "match3/view/elements/ChargedBoxView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/kinds/ChargedBoxes.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/board/MainCamera.h"

#include <algorithm>

namespace Puzzle::Match3 {

void ChargedBoxView::Look::Describe(Base::Fields& f) { FIELDS(f, sprite, taken); }

void ChargedBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, content, places, takesAnyOfColor, looks, uncolored, tapAnimations, charges, barrelsCountForChargeChange,
           clock, blast, rest, explodeDelayOffsetMs, hit, delayBeforePunchMs, punch, tap);
}

void ChargedBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& box = static_cast<const IChargedBox&>(Observer());
    events += box.ColorsUpdated.Subscribe([this] { Fill(); });
    events += box.Damaged.Subscribe([this](Color color, int left) { TakeOut(color, left); });
    if (const auto* dynamite = dynamic_cast<const IDynamiteBoxCellObject*>(&box))
        events += dynamite->Explode.Subscribe([this](DeltaTime delay) { Explode(delay); });
    if (clock) clock->SetActive(true);
    Burn(None);
    if (things.empty())
        for (auto* picture : content->GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
            things.push_back({picture, picture->Object().Parent()->Get<IMeshAnimator>(), {}, false});
    Fill();
}

const ChargedBoxView::Look& ChargedBoxView::LookOf(Color color) const {
    const Look* look = FindOfColor(looks, color);
    return look ? *look : uncolored;
}

void ChargedBoxView::Fill() {
    std::vector<Color> colors(places.begin(), places.end());
    if (colors.empty()) colors = static_cast<const IChargedBox&>(Observer()).Colors();
    for (std::size_t i = 0; i < things.size(); ++i) {
        Thing& thing = things[i];
        thing.IsThere = i < colors.size();
        if (thing.Art) thing.Art->CleanState();
        thing.Picture->Object().SetActive(thing.IsThere);
        if (!thing.IsThere) continue;
        thing.ItsColor = colors[i];
        thing.Picture->sprite = LookOf(thing.ItsColor).sprite;
    }
}

std::vector<ChargedBoxView::Thing>::iterator ChargedBoxView::Find(Color color) {
    const auto isOfColor = [&](const Thing& each) { return each.IsThere && each.ItsColor == color; };
    auto found = std::ranges::find_if(things, isOfColor);
    const auto all = static_cast<int>(std::ranges::count_if(things, isOfColor));
    for (int skipped = takesAnyOfColor && all > 1 ? Engine::App().random.Whole(0, all) : 0; skipped > 0; --skipped)
        found = std::find_if(found + 1, things.end(), isOfColor);
    return found;
}

void ChargedBoxView::TakeOut(Color color, int left) {
    const auto thing = Find(color);
    if (thing == things.end()) return void(PlayAt(hit, content->Position()));
    thing->IsThere = false;
    if (thing->Art)
        thing->Art->LaunchAnimation(AnimationMode::SetTrack, {"damage" + std::to_string(thing - things.begin() + 1)});
    else
        thing->Picture->Object().SetActive(false);
    const Base::Vector3 place = thing->Picture->Object().Position();
    takenFrom = place - Object().Position();
    takenLook = thing->Picture->sprite;
    PlayAt(LookOf(color).taken, place);
    Burn(left > barrelsCountForChargeChange ? Small : Big);
    if (!punch) return Rattle();
    ActionScheduler.AddAction("punch" + std::to_string(left), DeltaTime(delayBeforePunchMs),
                              [this, place, left] { JumpAwayFrom(place, *punch, "Jolt " + std::to_string(left)); });
}

void ChargedBoxView::Burn(Charge charge) {
    for (std::size_t i = 0; i < charges.size(); ++i) charges[i]->SetActive(i == static_cast<std::size_t>(charge));
}

void ChargedBoxView::JumpAwayFrom(Base::Vector3 place, const PunchTransformAnimationFactory& jolt,
                                  const std::string& name) {
    const Base::Vector3 way = content->Position() - place;
    Animator.AddAnimation(name, RootLayer, jolt.Construct(Base::Vector3(way.x, way.y).Normalized()));
}

void ChargedBoxView::Tap() {
    if (!tap) {
        StateBasedCellObjectView::Tap();
        return Rattle();
    }
    PlayOwn("Tap " + std::to_string(Health()));
    if (const MainCamera* camera = MainCamera::Instance()) // away from the finger
        JumpAwayFrom(camera->Camera().ScreenToWorld(Base::Vector3(Engine::App().input.PointerPosition())), *tap, "Tap");
}

/// Each in another way.
void ChargedBoxView::Rattle() {
    Engine::App().random.Shuffle(tapAnimations);
    auto next = tapAnimations.begin();
    for (const Thing& thing : things)
        if (thing.IsThere && thing.Art && next != tapAnimations.end())
            thing.Art->LaunchAnimation(AnimationMode::SetTrack, *next++);
}

void ChargedBoxView::OnDamaged(const Damage& damage) {
    if (Health() < 1) PlayAt(hit, content->Position());
    StateBasedCellObjectView::OnDamaged(damage);
}

void ChargedBoxView::FatalDamageReceived() {
    if (!blast) StateBasedCellObjectView::FatalDamageReceived(); // or it goes with the blast
}

void ChargedBoxView::Explode(DeltaTime delay) {
    Burn(Last);
    ActionScheduler.AddAction("explode", delay + DeltaTime(explodeDelayOffsetMs), [this] {
        PlayAt(blast, content->Position());
        PlayOwn("Explode");
    });
    ActionScheduler.AddAction("rest", delay + DeltaTime(-explodeDelayOffsetMs / 2), [this] {
        Burn(None);
        if (clock) clock->SetActive(false);
        PlayAt(rest, content->Position());
        Finish();
    });
}

} // namespace Puzzle::Match3

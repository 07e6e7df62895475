/*
 * Shows a box whose coloured objects are removed one by one. Fill() matches the pictures below
 * `content` with colours, and TakeOut() removes one for each Damaged event. It also records
 * position and sprite, which the goal asks for when a piece flies off. Pushes and rattling answer
 * hits and taps, and fuses show how near the end is. A box with a `blast` is ended by Explode()
 * and not by its fatal damage.
 */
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

void ChargedBoxView::Skin::Describe(Base::Fields& f) { FIELDS(f, sprite, taken); }

void ChargedBoxView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, content, places, takesAnyOfColor, looks, uncolored, tapAnimations, charges, barrelsCountForChargeChange,
           clock, blast, rest, explodeDelayOffsetMs, hit, delayBeforePunchMs, punch, tap);
}

void ChargedBoxView::OnInit() {
    StateBasedCellObjectView::OnInit();
    const auto& box = static_cast<const IChargedBox&>(Observer());
    events += box.ColorsUpdated.Subscribe([this] { Fill(); });
    events += box.Damaged.Subscribe([this](Color color, int remaining) { TakeOut(color, remaining); });
    if (const auto* dynamite = dynamic_cast<const IDynamiteBoxCellObject*>(&box))
        events += dynamite->Explode.Subscribe([this](DeltaTime delay) { Explode(delay); });
    if (clock) clock->SetActive(true);
    Burn(None);
    // Collected once and kept if OnInit() runs again. Inactive renderers are included, since
    // Fill() and TakeOut() switch pictures off. The second field is the animator on the parent of
    // the picture.
    if (objects.empty())
        for (auto* renderer : content->GetAllBelow<Engine::SpriteRenderer>(Engine::Inactive::Too))
            objects.push_back({renderer, renderer->Object().Parent()->Get<IMeshAnimator>(), {}, false});
    Fill();
}

const ChargedBoxView::Skin& ChargedBoxView::SkinOf(Color color) const {
    const Skin* skin = FindOfColor(looks, color);
    return skin ? *skin : uncolored;
}

void ChargedBoxView::Fill() {
    // Colours set in the template win over those of the level.
    std::vector<Color> colors(places.begin(), places.end());
    if (colors.empty()) colors = static_cast<const IChargedBox&>(Observer()).Colors();
    for (std::size_t i = 0; i < objects.size(); ++i) {
        BoxedObject& object = objects[i];
        // With 3 colours and 4 pictures the last picture is hidden. Colours beyond the number of
        // pictures are not shown.
        object.IsInBox = i < colors.size();
        // Undoes a "damage" clip that removed the object earlier.
        if (object.Art) object.Art->CleanState();
        object.Picture->Object().SetActive(object.IsInBox);
        if (!object.IsInBox) continue;
        object.ItsColor = colors[i];
        object.Picture->sprite = SkinOf(object.ItsColor).sprite;
    }
}

ChargedBoxView::BoxedObject* ChargedBoxView::ChooseToTakeOut(Color color) {
    std::vector<BoxedObject*> candidates;
    for (BoxedObject& object : objects)
        if (object.IsInBox && object.ItsColor == color) candidates.push_back(&object);
    if (candidates.empty()) return nullptr;
    if (!takesAnyOfColor || candidates.size() == 1) return candidates.front();
    return Engine::App().random.Pick(candidates);
}

void ChargedBoxView::TakeOut(Color color, int remaining) {
    BoxedObject* const object = ChooseToTakeOut(color);
    // If no object of this colour is left, just the effect plays, and the fuse and the recorded
    // piece stay as they are.
    if (!object) return void(PlayAt(hit, content->Position()));
    // Cleared before Rattle() can run, which would otherwise replace the clip that removes this
    // object.
    object->IsInBox = false;
    if (object->Art)
        object->Art->LaunchAnimation(AnimationMode::SetTrack, {"damage" + std::to_string(object - objects.data() + 1)});
    else
        object->Picture->Object().SetActive(false);
    const Base::Vector3 position = object->Picture->Object().Position();
    // Kept relative to the view for NextPieceOffset(), together with the sprite for
    // NextPieceSprite().
    takenFrom = position - Object().Position();
    takenSprite = object->Picture->sprite;
    PlayAt(SkinOf(color).taken, position);
    // With the default limit of 3, four objects left still burn the small fuse, and three the big
    // one.
    Burn(remaining > barrelsCountForChargeChange ? Small : Big);
    if (!punch) return Rattle();
    ActionScheduler.AddAction(
        "punch" + std::to_string(remaining), DeltaTime(delayBeforePunchMs),
        [this, position, remaining] { JumpAwayFrom(position, *punch, "Jolt " + std::to_string(remaining)); });
}

void ChargedBoxView::Burn(Charge charge) {
    // Compares each index with the enum value, so the order of `charges` must follow Charge. None
    // is 3 and matches no index while there are at most three fuses.
    for (std::size_t i = 0; i < charges.size(); ++i) charges[i]->SetActive(i == static_cast<std::size_t>(charge));
}

void ChargedBoxView::JumpAwayFrom(Base::Vector3 position, const PunchTransformAnimationFactory& jolt,
                                  const std::string& name) {
    // Points from the given place to the middle of the box: an object on the left pushes the box
    // to the right. Depth is dropped, so the push stays in the plane of the board.
    const Base::Vector3 offset = content->Position() - position;
    Animator.AddAnimation(name, RootLayer, jolt.Construct(Base::Vector3(offset.x, offset.y).Normalized()));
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

/// Lets each object in the box play a different clip.
void ChargedBoxView::Rattle() {
    // Shuffling and then handing out the clips in order means no clip entry is used twice. With
    // four clips and six animated objects, two objects stay still.
    Engine::App().random.Shuffle(tapAnimations);
    auto next = tapAnimations.begin();
    for (const BoxedObject& object : objects)
        if (object.IsInBox && object.Art && next != tapAnimations.end())
            object.Art->LaunchAnimation(AnimationMode::SetTrack, *next++);
}

void ChargedBoxView::OnDamaged(const Damage& damage) {
    if (Health() < 1) PlayAt(hit, content->Position());
    StateBasedCellObjectView::OnDamaged(damage);
}

void ChargedBoxView::FatalDamageReceived() {
    // Calling the base class here would compete with the scheduled explosion for the end of the
    // view.
    if (!blast) StateBasedCellObjectView::FatalDamageReceived(); // otherwise Explode() ends the view
}

void ChargedBoxView::Explode(DeltaTime delay) {
    Burn(Last);
    // With a delay of 1000 and the default offset of -100, the blast begins at 900 and the rest at
    // 1050. Fuse and clock thus vanish while the explosion is already on screen.
    ActionScheduler.AddAction("explode", delay + DeltaTime(explodeDelayOffsetMs), [this] {
        PlayAt(blast, content->Position());
        PlayOwn("Explode");
    });
    ActionScheduler.AddAction("rest", delay + DeltaTime(-explodeDelayOffsetMs / 2), [this] {
        Burn(None);
        if (clock) clock->SetActive(false);
        PlayAt(rest, content->Position());
        // Ends the view here, in place of the fatal damage that was held back. It has to come
        // last, after the remains have been placed.
        Finish();
    });
}

} // namespace Puzzle::Match3

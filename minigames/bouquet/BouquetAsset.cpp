/*
 * Arranges flowers and decor twigs in rings of slots around the middle of a bouquet, and animates
 * them while the table turns, the vase changes or flowers collide. Init has to come first, since
 * it creates the slots and sets the settings that nearly everything reads. Items are children of
 * their slot's object: moving one means attaching it elsewhere, and Update then glides it to the
 * origin of the new slot while the slots themselves follow the current shape. Flowers are listed
 * both in `flowers` and in their slot, twigs in their slot alone, so code that removes a flower
 * has to clear both places.
 */
#include "minigames/bouquet/BouquetAsset.h"

#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

#include <algorithm>

namespace QuonMinigames::Florist {

using Base::Vector3;
using State = FlowerState;

namespace {

// Drops the height, so that distances and directions are compared in the plane of the table.
Vector3 Flat(Vector3 v) { return {v.x, 0, v.z}; }

} // namespace

// One unit along the slot's own axis, so a leaning slot has its tip elsewhere than above its base.
Vector3 BouquetSlot::Tip() const { return object->LocalToWorld(Vector3::Up); }

// Keeps pointers to the environment and the settings, so both must outlive the bouquet. Slots are
// appended, so this is meant to run once.
void BouquetAsset::Init(const MinigameEnvironment& newEnvironment, const MinigameGameplaySettings& newSettings,
                        Vector3 newCameraPosition) {
    environment = &newEnvironment;
    settings = &newSettings;
    cameraPosition = newCameraPosition;
    // Each entry permits one petal at a time, see ShowPetal. Without entries no petals are shown.
    petalTimes.assign(std::size_t(std::max(settings->amountPermissionControllers, 0)), 0);
    int orbit = 0;
    for (const Orbit& ring : environment->orbits) {
        for (int i = 0; i < ring.count; ++i) {
            // Spreads the slots evenly: a ring of 4 with turn 45 gets 45, 135, 225 and 315
            // degrees.
            const float angle = ring.turn + 360 * float(i) / float(ring.count);
            const auto rotation = Base::Quaternion::About(Vector3::Up, angle);
            // The lean is applied before the turn, so that all slots of a ring lean alike as seen
            // from the middle.
            BouquetSlot slot{.isDecor = ring.isDecor,
                             .orbit = orbit,
                             .object = &Object().AddChild(ring.isDecor ? "Decor" : "Flower"),
                             .basePosition = rotation * Vector3(0, ring.height, ring.radius),
                             .baseRotation = rotation * Base::Quaternion::Euler({ring.lean, 0, 0})};
            slot.object->SetLocalPosition(slot.basePosition);
            slot.object->SetLocalRotation(slot.baseRotation);
            slots.push_back(std::move(slot));
        }
        ++orbit;
    }
}

int BouquetAsset::MaxAmountFlowers() const {
    return static_cast<int>(std::ranges::count(slots, false, &BouquetSlot::isDecor));
}

// Flowers on their way don't count yet, so the number rises when they are seated, not when they
// are added.
int BouquetAsset::GetCurrentAmountAllFlowers() const {
    return static_cast<int>(
        std::ranges::count_if(flowers, [](const auto& flower) { return flower->CurrentState != State::Fly; }));
}

int BouquetAsset::GetCurrentAmountFlowersByIndex(int group) const {
    return static_cast<int>(std::ranges::count_if(flowers, [&](const auto& flower) {
        return flower->GroupIndex == group && flower->CurrentState != State::Fly;
    }));
}

// Group and index must exist, as `at` throws otherwise. The flower belongs to no slot and isn't
// counted until AddFlower gets it.
FlowerAsset& BouquetAsset::NewFlower(int group, int flower) {
    const auto& designs = environment->flowerGroups.at(std::size_t(group)).flowerAssets;
    auto& newFlower = Object().AddChild("Flower").Add<FlowerAsset>();
    newFlower.Init(designs.at(std::size_t(flower)), settings->stems, detail);
    newFlower.GroupIndex = group;
    newFlower.FlowerInGroupIndex = flower;
    return newFlower;
}

// Returns -1 when no flower slot is free. Otherwise the result may be a taken slot: it is only
// certain that its ring has room, and AddFlower then shifts the neighbours.
int BouquetAsset::GetFreeFlowerSlot() const {
    int orbit = -1;
    for (const BouquetSlot& slot : slots)
        if (!slot.isDecor && !slot.item && (orbit < 0 || slot.orbit < orbit)) orbit = slot.orbit;
    // Takes the innermost ring with a free slot, and there the slot that faces the player.
    const Vector3 middle = Object().Position(), toCamera = Flat(cameraPosition - middle).Normalized();
    int best = -1;
    float bestScore = 0;
    for (std::size_t i = 0; i < slots.size() && orbit >= 0; ++i) {
        if (slots[i].isDecor || slots[i].orbit != orbit) continue;
        // Largest for the tip that is farthest towards the camera: with tips 1 away from the
        // middle, 1 in front, 0 at the side and -1 behind.
        const float score = Base::Dot(toCamera, Flat(slots[i].Tip() - middle));
        // The first slot is taken whatever its score, and on a tie the earlier one stays.
        if (best >= 0 && score <= bestScore) continue;
        best = static_cast<int>(i);
        bestScore = score;
    }
    return best;
}

// Keeps the place in the world, so that the item doesn't jump and UpdatePositions can glide it
// into the slot. An item already in the slot would be overwritten, so callers make room first.
void BouquetAsset::AttachItem(FlowerAsset& item, int slot) {
    slots[std::size_t(slot)].item = &item;
    item.Object().SetParent(slots[std::size_t(slot)].object.Get(), Engine::Keep::World);
}

// The slot `from` must hold an item.
void BouquetAsset::MoveItem(int from, int to) {
    FlowerAsset& item = *slots[std::size_t(from)].item;
    slots[std::size_t(from)].item = nullptr;
    AttachItem(item, to);
}

// Shifts the items between the slot and the nearest gap of its ring by one place, which leaves the
// slot empty. Does nothing if the ring has no gap.
void BouquetAsset::FreeSlotWithMovingFlowers(int slot) {
    // The slots of a ring are in order, one after the other.
    const int orbit = slots[std::size_t(slot)].orbit;
    const auto inRing = [&](const BouquetSlot& other) { return other.orbit == orbit; };
    const int first = static_cast<int>(std::ranges::find_if(slots, inRing) - slots.begin());
    const int count = static_cast<int>(std::ranges::count_if(slots, inRing));
    // Wraps around in both directions. The second remainder is for negative steps: with first 10,
    // count 5 and slot 11, two steps back give -1, then 4, so slot 14.
    const auto slotAt = [&](int steps) { return first + ((slot - first + steps) % count + count) % count; };
    // Distance to the next free slot that way, or `count` if there is none.
    const auto stepsToFree = [&](int direction) {
        int steps = 1;
        while (steps < count && slots[std::size_t(slotAt(steps * direction))].item) ++steps;
        return steps;
    };
    const int back = stepsToFree(-1), forth = stepsToFree(1);
    if (std::min(back, forth) >= count) return;                                      // the ring is full
    const int direction = back > forth ? 1 : back < forth ? -1 : -rotationDirection; // against the turn of the table
    const double now = Engine::App().clock.Now();
    // Starts at the gap, so that each item moves into a slot that is empty. With a gap 3 steps
    // away the moves are 2 to 3, 1 to 2 and 0 to 1; the other way round they would overwrite each
    // other.
    for (int steps = direction > 0 ? forth : back; steps > 0; --steps) {
        const int to = slotAt(steps * direction);
        MoveItem(slotAt((steps - 1) * direction), to);
        double& startTime = slots[std::size_t(to)].itemMoveTime;
        // UpdatePositions leaves the item where it is until then. A delay that is already running
        // isn't prolonged.
        if (now >= startTime) startTime = now + settings->delayBeforeSettingBouquetItem;
    }
}

// A negative slot means any. If the bouquet is full, the flower is not added. A flower in flight
// only reserves its slot here and is seated by SeatFlower; any other is put in place at once.
void BouquetAsset::AddFlower(FlowerAsset& flower, int slot) {
    if (slot < 0) slot = GetFreeFlowerSlot();
    if (slot < 0) return;
    if (slots[std::size_t(slot)].item) FreeSlotWithMovingFlowers(slot);
    AttachItem(flower, slot);
    flowers.emplace_back(&flower);
    if (flower.CurrentState == State::Fly) return;
    // AttachItem kept the place in the world, so the offset from the slot is removed here.
    flower.Object().SetLocalPosition({});
    flower.Object().SetLocalRotation({});
    flower.SetState(StateAtRest());
    flower.WasBumped = true; // no effects for flowers that didn't fly
}

// The state has to change first: from then on the flower counts, collides and follows its slot.
void BouquetAsset::SeatFlower(FlowerAsset& flower) {
    flower.SetState(StateAtRest());
    PushAllFlowers(flower);
}

// Nudges the other seated flowers away from one that has just arrived. The pushes are only
// recorded here, and UpdatePushes spreads them over time.
void BouquetAsset::PushAllFlowers(const FlowerAsset& pusher) {
    for (auto& flower : flowers) {
        if (flower.Get() == &pusher || flower->CurrentState == State::Fly) continue;
        const Vector3 offset = flower->BudPosition() - pusher.BudPosition();
        // 1 at the pusher, 0 at the radius. Together with the squared distance below, the push is
        // strongest at two thirds of the radius: for radius 3, distance 1 gives 0.67, distance 2
        // gives 1.33 and distance 3 nothing.
        const float nearness = 1 - offset.Length() / settings->pushFlowersRadius;
        if (nearness <= 0) continue;
        // The nearest flowers have no room to give way, so they are pushed less.
        const float force =
            Base::Dot(offset, offset) * settings->pushFlowersForce / 100 * pusher.Design().pushForceMultiplier;
        activeExplosions.push_back({flower, offset.Normalized() * (nearness * force)});
    }
}

// Effects appear at the first touch only, though FixedUpdate reports a collision again in each
// step while it lasts.
void BouquetAsset::Bump(FlowerAsset& flower) {
    if (std::exchange(flower.WasBumped, true)) return;
    ShowPetal(flower);
    flower.ShowDewDrop();
    if (flower.Design().particleDewDrop.empty()) EmitSparks(flower, 1);
}

void BouquetAsset::FixedUpdate() {
    // Colliding heads push each other apart, the more they overlap.
    constexpr float firmness = 0.05f;
    // Both lists are filled in step, so that an index from the collision test fits either.
    std::vector<FlowerAsset*> standing;
    std::vector<Ball> buds;
    for (const auto& flower : flowers) {
        if (flower->CurrentState == State::Fly) continue;
        standing.push_back(flower.Get());
        buds.push_back(flower->Bud());
    }
    ForEachCollision(buds, buds.size(), [&](std::size_t i, std::size_t j, Vector3 direction, float depth) {
        // Both get the same push in opposite directions: an overlap of 0.2 gives 0.01 each.
        standing[i]->Push(direction * (-depth * firmness));
        standing[j]->Push(direction * (depth * firmness));
        for (const std::size_t bumped : {i, j}) Bump(*standing[bumped]);
    });
}

// Plays the recorded pushes along the curve and drops those that are over or whose flower is gone.
// Scaling by the frame time keeps the total about the same at any frame rate.
void BouquetAsset::UpdatePushes() {
    const Base::Curve& curve = settings->pushFlowersForceChanging;
    const float seconds = Engine::App().clock.Delta();
    std::erase_if(activeExplosions, [&](ContinuesForces& push) {
        if (!push.flower || push.time >= curve.Duration()) return true;
        push.flower->Push(push.force * (curve.At(push.time) * seconds));
        push.time += seconds;
        return false;
    });
}

// The flower is destroyed last, since the effects still need its position and design.
void BouquetAsset::RemoveLastFlower() {
    if (flowers.empty()) return;
    FlowerAsset& flower = *flowers.back();
    flowers.pop_back();
    for (BouquetSlot& slot : slots)
        if (slot.item.Get() == &flower) slot.item = nullptr;
    const std::string& effect = flower.Design().particleDestroyFlower;
    if (const auto effectTemplate =
            effect.empty() ? nullptr : Engine::App().content.Load<Engine::SceneObject>(effect)) {
        constexpr float seconds = 1;
        Engine::SceneObject& copy = Engine::Copy(*effectTemplate); // doesn't turn with the table
        copy.SetPosition(flower.BudPosition());
        copy.DestroyAfter(seconds);
    }
    // Stands in for designs that name no effect: three petals in the flower's colour.
    for (int i = 0; petals && effect.empty() && i < 3; ++i) {
        ColorPetals(flower);
        petals->Object().SetPosition(flower.BudPosition());
        petals->Emit(1);
    }
    flower.Object().Destroy();
}

// Empties the slots but leaves the flower objects alive, each returned with the index of its slot,
// so that the caller can put them back or remove them.
std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> BouquetAsset::UnsetAllFlowers() {
    std::vector<std::pair<int, Engine::Ref<FlowerAsset>>> removed;
    for (auto& flower : std::exchange(flowers, {})) {
        const auto found = std::ranges::find_if(slots, [&](auto& slot) { return slot.item.Get() == flower.Get(); });
        if (found == slots.end()) continue;
        found->item = nullptr;
        removed.emplace_back(static_cast<int>(found - slots.begin()), flower);
    }
    return removed;
}

void BouquetAsset::Describe(Base::Fields& f) {
    FIELDS(f, petals, petalShadows, sparks, ribbon);
    shape.Describe(f); // clips animate the shape
    f.Action<&BouquetAsset::LookVariant1>("LookVariant1", this);
    f.Action<&BouquetAsset::LookVariant2>("LookVariant2", this);
    f.Action<&BouquetAsset::LookVariant3>("LookVariant3", this);
    f.Action<&BouquetAsset::ClearDecorSlots>("ClearDecorSlots", this);
}

// Goes by the children, not by `item`, so it also removes twigs that LookVariant has left without
// an entry. The loop relies on DestroyNow taking the child away at once.
void BouquetAsset::ClearDecorSlots() {
    for (BouquetSlot& slot : slots) {
        if (!slot.isDecor) continue;
        slot.item = nullptr;
        while (slot.object->ChildCount() > 0) slot.object->Child(0).DestroyNow();
    }
}

// Shows a variant without changing the chosen one, which is restored after ShowDecor has
// overwritten it. The twigs stay as children of their slots, but with no entry UpdatePositions no
// longer moves them.
void BouquetAsset::LookVariant(int variant) {
    const int chosen = decor;
    ShowDecor(variant);
    decor = chosen;
    for (BouquetSlot& slot : slots)
        if (slot.isDecor) slot.item = nullptr;
}

// A variant out of range just removes the decor and is stored as -1.
void BouquetAsset::ShowDecor(int variant, const std::vector<int>& twigs) {
    ClearDecorSlots();
    decor = variant >= 0 && std::size_t(variant) < environment->decorVariants.size() ? variant : -1;
    if (decor < 0) return;
    const auto& objects = environment->decorVariants[std::size_t(decor)].decorObjects;
    std::size_t next = 0;
    for (std::size_t i = 0; i < slots.size() && !objects.empty(); ++i) {
        if (!slots[i].isDecor) continue;
        // `twigs` is indexed by slot, flower slots included. Slots beyond its end take the objects
        // in turn: with 3 objects 0, 1, 2, 0. A negative entry becomes a huge index and so leaves
        // the slot empty.
        const std::size_t index = i < twigs.size() ? std::size_t(twigs[i]) : next++ % objects.size();
        if (index >= objects.size() || !objects[index]) continue;
        auto& twig = Object().AddChild("Twig").Add<FlowerAsset>();
        twig.Init(objects[index], settings->stems, detail);
        // The same number that `twigs` takes, so an arrangement can be shown again.
        twig.FlowerInGroupIndex = static_cast<int>(index);
        twig.SetOpenness(1);
        twig.SetState(StateAtRest());
        AttachItem(twig, static_cast<int>(i));
        twig.Object().SetLocalRotation({});
        twig.Object().SetLocalPosition({});
    }
}

// Twigs shrink to 0.3 at once and grow back, a little beyond full size at first because of the
// easing.
void BouquetAsset::AnimateDecorGrowth() {
    constexpr float seconds = 0.35f;
    for (const BouquetSlot& slot : slots) {
        if (!slot.isDecor || !slot.item) continue;
        slot.item->Object().SetLocalScale({0.3f, 0.3f, 0.3f});
        Engine::ScaleTo(slot.item->Object(), Vector3::One, seconds).SetEase(Engine::Ease::OutBack);
    }
}

void BouquetAsset::ClearPetals() {
    for (Engine::ParticleEffect* effect : {petals.Get(), petalShadows.Get()})
        if (effect) effect->StopAndClear(false);
    for (const BouquetSlot& slot : slots)
        if (auto* ownPetals = slot.item ? slot.item->OwnPetals() : nullptr) ownPetals->StopAndClear();
}

// The first match wins. The default is static, so that SetVase may keep a pointer to the result.
const Transition& BouquetAsset::GetTransition(const std::string& from, const std::string& to) const {
    static const Transition defaultTransition;
    const auto found = std::ranges::find_if(
        environment->transitions, [&](const Transition& t) { return t.StartVase == from && t.EndVase == to; });
    return found != environment->transitions.end() ? *found : defaultTransition;
}

// Moves the running transition on by one frame. With a clip the shape is left to the clip, else it
// is mixed from old and new along the course.
void BouquetAsset::UpdateShape() {
    if (!transition) return;
    const auto& clip = transition->TransitionAnimation;
    const float duration = clip ? clip->length : transition->course.Duration();
    // The bouquet jolts once, in the frame that passes 90% of the time: at 1.8 s of 2 s.
    const float joltTime = 0.9f * duration, previousTime = transitionTime;
    transitionTime += Engine::App().clock.Delta();
    if (previousTime < joltTime && transitionTime >= joltTime) ShakePetals(settings->lowThreshold.Threshold, 10);
    const float progress = transition->course.At(transitionTime);
    if (!clip)
        shape = {.Height = Base::Mix(oldShape.Height, newShape.Height, progress),
                 .Width = Base::Mix(oldShape.Width, newShape.Width, progress),
                 .Rotation = Base::Mix(oldShape.Rotation, newShape.Rotation, progress)};
    if (transitionTime < duration) return;
    transition = nullptr;
    SetStateToFlowers(StateAtRest());
}

// Goes through the slots, so twigs change as well. Flowers in flight keep their state, else they
// would be taken for seated.
void BouquetAsset::SetStateToFlowers(State state) {
    for (BouquetSlot& slot : slots)
        if (slot.item && slot.item->CurrentState != State::Fly) slot.item->SetState(state);
}

// Changes to the shape that goes with a vase, or to the default shape for null. Only a vase that
// the bouquet stands in is kept as `currentVase`, which IsBehindVase reads later, so it must stay
// alive.
void BouquetAsset::SetVase(const VaseAsset* vase, VaseChange change, bool standsInVase) {
    const bool immediately = change == VaseChange::Immediate;
    const std::string newId = vase ? vase->id : "";
    if (!immediately && newId == vaseId && (standsInVase ? vase : nullptr) == currentVase) return; // already running
    // Starts from the shape as it is now, so a change in the middle of a transition doesn't jump.
    oldShape = shape;
    newShape = vase ? vase->bouquet : BouquetStateParametres();
    const std::string oldId = std::exchange(vaseId, newId);
    const Transition& newTransition = GetTransition(oldId, newId);
    transition = immediately ? nullptr : &newTransition;
    transitionTime = 0;
    if (auto* player = Object().Get<Engine::ClipPlayer>()) player->Stop();
    if (immediately) shape = newShape;
    if (const auto& clip = newTransition.TransitionAnimation) {
        PlayClip(Object(), "transition", clip);
        if (immediately) { // shows the end of the clip
            auto& player = *Object().Get<Engine::ClipPlayer>();
            player.SetTime(clip->length);
            player.ApplyFields();
            player.Stop();
        }
    }
    const bool wasInVase = std::exchange(currentVase, standsInVase ? vase : nullptr), isInVase = currentVase;
    activeExplosions.clear();
    const double now = Engine::App().clock.Now();
    for (BouquetSlot& slot : slots) {
        const float delay =
            random.Float(settings->minDelayBeforeChangePosition, settings->maxDelayBeforeChangePosition);
        // Random delays let the slots set off one after the other. Immediate changes have none, so
        // that UpdatePositions below moves them all.
        slot.moveTime = now + (immediately ? 0 : delay);
        if (slot.item) slot.item->ClearForces();
    }
    // The sum is 0 if the bouquet stood in no vase before and doesn't now; then there is nothing
    // to fly into or out of.
    SetStateToFlowers(immediately || isInVase + wasInVase == 0 ? StateAtRest()
                      : !isInVase                              ? State::FlyFromVase
                      : !wasInVase                             ? State::FlyToVase
                                                               : State::FlyWhileChangingVase);
    if (immediately) UpdatePositions(1);
}

// `fraction` is the share of the remaining way to cover in this call; 1 puts slots and
// waiting-free items right at their goal.
void BouquetAsset::UpdatePositions(float fraction) {
    const double now = Engine::App().clock.Now();
    // Items have a pace of their own: a frame of 0.02 s covers a tenth of what remains.
    const float itemFraction = fraction >= 1 ? 1 : Base::Clamp01(5 * Engine::App().clock.Delta());
    for (BouquetSlot& slot : slots) {
        if (now >= slot.moveTime) {
            const Vector3 up = slot.baseRotation * Vector3::Up;
            // Adds a share of the slot's own lean: with Rotation 0.5, a lean of 20 degrees becomes
            // 30.
            const auto rotation = Base::Slerp({}, Base::Turn(Vector3::Up, up), shape.Rotation) * slot.baseRotation;
            const Vector3 base = slot.basePosition;
            // Width and height are relative changes: Width 0.5 takes a radius of 2 to 3, and 0
            // leaves it.
            const Vector3 position(base.x * (1 + shape.Width), base.y * (1 + shape.Height), base.z * (1 + shape.Width));
            slot.object->SetLocalRotation(Base::Slerp(slot.object->LocalRotation(), rotation, fraction));
            slot.object->SetLocalPosition(Base::Mix(slot.object->LocalPosition(), position, fraction));
        }
        if (!slot.item || slot.item->CurrentState == State::Fly || now < slot.itemMoveTime) continue;
        Engine::SceneObject& item = slot.item->Object();
        if (item.LocalPosition() == Vector3() && item.LocalRotation() == Base::Quaternion()) continue;
        item.SetLocalPosition(item.LocalPosition() * (1 - itemFraction));
        item.SetLocalRotation(Base::Slerp(item.LocalRotation(), {}, itemFraction));
    }
}

// Tries the detail levels in order, each with a fresh measurement, and moves on when one fails.
// Detail is never raised again here. Twigs aren't in `flowers`, so they keep the level they were
// made with.
void BouquetAsset::AdaptDetail() {
    if (std::size_t(detail) < settings->lods.size()) {
        if (!quality) quality.emplace(settings->lods[std::size_t(detail)]);
        quality->UpdateSelf(Engine::App().clock.UnscaledDelta());
        if (!quality->QualityLevelPassed) {
            ++detail;
            quality.reset();
        }
    }
    // Simplifies one flower per frame, so that this doesn't cost time itself.
    const auto richer = std::ranges::find_if(flowers, [&](const auto& flower) { return flower->Detail() < detail; });
    if (richer != flowers.end()) (*richer)->SetDetail(detail);
}

// The shape is updated before the positions, so that slots head for the shape of this frame.
void BouquetAsset::Update() {
    if (!settings) return;
    AdaptDetail();
    UpdateShape();
    UpdatePushes();
    if (ribbon) ribbon->SetActive(GetCurrentAmountAllFlowers() > 0);
    UpdatePositions(Base::Clamp01(settings->speedOfMovingBouquetItems * Engine::App().clock.Delta()));
    // Takes the short way round: from 359 to 1 degrees is 2, not -358. The petals would leap
    // otherwise.
    const float angle = Object().Euler().y, degrees = std::remainder(angle - std::exchange(lastAngle, angle), 360.0f);
    rotationDirection = degrees < 0 ? -1 : 1;
    if (petals && petalShadows) UpdateFallenPetals(degrees);
}

// --- moving flowers outwards

void BouquetAsset::OptimizeBouquet() {
    // A second run would clear the moves that DeoptimizeBouquet needs to undo the first.
    if (std::exchange(isOptimized, true)) return;
    moves.clear();
    // Flowers and twigs are handled apart, so that neither ends up in a slot of the other kind.
    Optimize(false);
    Optimize(true);
}

void BouquetAsset::Optimize(bool isDecor) {
    const Vector3 middle = Object().Position();
    struct Candidate {
        int slot;
        Vector3 offset;
    };
    std::vector<Candidate> candidates; // sorted, the outermost first
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (slots[i].isDecor == isDecor) candidates.push_back({static_cast<int>(i), Flat(slots[i].Tip() - middle)});
    // Free slots keep this order too, so an item takes the outermost one that suits it.
    std::ranges::stable_sort(candidates, std::ranges::greater(), [](const Candidate& c) { return c.offset.Length(); });
    // Repeats until nothing moves. This ends, because each move goes outwards. Slots that become free are filled in the
    // next round.
    for (std::size_t previousCount = moves.size() + 1; previousCount != moves.size();) {
        previousCount = moves.size();
        std::vector<Candidate> free;
        std::ranges::copy_if(candidates, std::back_inserter(free),
                             [&](auto& c) { return !slots[std::size_t(c.slot)].item; });
        for (const Candidate& from : candidates) {
            if (!slots[std::size_t(from.slot)].item) continue;
            // Suits if it is farther out and in nearly the same direction; a `rangeOptimization`
            // of 0.9 allows about 26 degrees. The small margin keeps rounding from moving items
            // within a ring.
            const auto to = std::ranges::find_if(free, [&](const Candidate& c) {
                return c.offset.Length() > from.offset.Length() + 0.001f &&
                       Base::Dot(c.offset.Normalized(), from.offset.Normalized()) >= settings->rangeOptimization;
            });
            if (to == free.end()) continue;
            MoveItem(from.slot, to->slot);
            moves.emplace_back(from.slot, to->slot);
            free.erase(to);
        }
    }
}

// Undoes the moves backwards, since a slot may have been left by one item and then taken by
// another: after 1 to 2 and 3 to 1, slot 1 must be cleared first. Moves whose item is gone or
// whose old slot is taken are skipped.
void BouquetAsset::DeoptimizeBouquet() {
    isOptimized = false;
    for (; !moves.empty(); moves.pop_back()) {
        const auto [from, to] = moves.back();
        if (slots[std::size_t(to)].item && !slots[std::size_t(from)].item) MoveItem(to, from);
    }
}

// --- opening, and petals

void BouquetAsset::PlayFinalizationAnimation() {
    const Vector3 middle = Object().Position();
    // Not 0, as it is divided by below.
    float maxDistance = 0.001f;
    for (const BouquetSlot& slot : slots)
        if (!slot.isDecor) maxDistance = std::max(maxDistance, Flat(slot.Tip() - middle).Length());
    // Flowers open from the middle outwards: with a process time of 2 s, one halfway out opens
    // after 1 s and the outermost after 2 s.
    for (const BouquetSlot& slot : slots)
        if (!slot.isDecor && slot.item)
            Engine::CallAfter(settings->openingFlowersProcessTime * Flat(slot.Tip() - middle).Length() / maxDistance,
                              *slot.item, [this, flower = slot.item, number = openingNumber] {
                                  // StopFinalizationAnimation has raised the number since, so this
                                  // opening is off.
                                  if (number != openingNumber) return;
                                  flower->PlayFinalAnimation();
                                  if (flower->Design().particleFinalizeAnimationSparks.empty()) EmitSparks(*flower, 3);
                              });
}

void BouquetAsset::StopFinalizationAnimation() {
    ++openingNumber; // cancels flowers that would open later
    for (auto& flower : flowers) flower->StopFinalAnimation();
}

void BouquetAsset::ShowFallLeafFXOnRotate(Base::Vector2 delta) {
    // Petals fall when a swing is stopped or reversed, not when it merely slows down. From 20 to 5
    // nothing happens; from 20 to 0.5 or to -5 they are shaken, with the earlier speed of 20.
    const Base::Vector2 lastDelta = std::exchange(lastTouchDelta, delta);
    const float lastSpeed = lastDelta.Length();
    const bool hasTurned = std::signbit(lastDelta.x) != std::signbit(delta.x);
    const bool isStill = std::min(std::abs(lastDelta.x), std::abs(delta.x)) < 1;
    if (delta.Length() < lastSpeed / 2 && (hasTurned || isStill)) ShakePetals(lastSpeed, 1);
}

void BouquetAsset::ShakePetals(float speed, float chanceMultiplier) {
    if (speed < settings->lowThreshold.Threshold) return;
    const float range = settings->highThreshold.Threshold - settings->lowThreshold.Threshold;
    // Between the thresholds the chance grows evenly: with 10 and 30, and chances 0.1 and 0.5, a
    // speed of 20 gives 0.3. If the thresholds don't span a range, the low chance applies.
    const float fraction = range > 0 ? Base::Clamp01((speed - settings->lowThreshold.Threshold) / range) : 0;
    const float chance = Base::Mix(settings->lowThreshold.ChanceOfEmit, settings->highThreshold.ChanceOfEmit, fraction);
    if (random.Fraction() > chance * chanceMultiplier) return;
    // Shuffles a copy, because RemoveLastFlower relies on the order of `flowers`. The shuffle
    // matters as ShowPetal may run out of permits before all flowers have had a turn.
    auto shaken = flowers;
    random.Shuffle(shaken);
    for (auto& flower : shaken)
        if (flower->CurrentState != State::Fly) ShowPetal(*flower, settings->showPetalsParticleStartSpeed);
}

void BouquetAsset::EmitSparks(const FlowerAsset& flower, int count) {
    if (!sparks) return;
    sparks->Object().SetPosition(flower.BudPosition());
    sparks->Emit(count);
}

bool BouquetAsset::IsBehindVase(Vector3 point) const {
    if (!currentVase) return false;
    // Point of the line of sight that is nearest to the axis of the vase.
    const Vector3 vasePosition = Object().Parent()->Position(), sightLine = point - cameraPosition;
    // Share of the way from camera to point, seen from above: with the axis 4 away and the point 5
    // away in line with it, 0.8. Clamping keeps to the stretch between the two, so a point in
    // front of the vase is compared by its own position.
    const float fraction =
        Base::Dot(Flat(vasePosition - cameraPosition), Flat(sightLine)) / Base::Dot(Flat(sightLine), Flat(sightLine));
    const Vector3 nearest = cameraPosition + sightLine * Base::Clamp01(fraction) - vasePosition;
    const Potter::Contour& shape = currentVase->contour;
    // Only this one point of the line is held against the contour.
    return nearest.y < shape.height && Flat(nearest).Length() < shape.GetRadius(nearest.y);
}

// Particles don't turn with the table by themselves, so those lying on it are turned here by the
// degrees of this frame.
void BouquetAsset::UpdateFallenPetals(float degrees) {
    constexpr float radius = 0.72f; // radius of the table
    const Vector3 tablePosition = Object().Parent()->Position();
    const auto rotation = Base::Quaternion::About(Vector3::Up, degrees);
    const auto removeHidden = [this](Engine::ParticleEffect& effect) {
        std::erase_if(effect.Particles(), [this](const Engine::Particle& p) { return IsBehindVase(p.position); });
    };
    const auto layDown = [&](Engine::ParticleEffect& falling) {
        removeHidden(falling);
        for (Engine::Particle& petal : falling.Particles()) {
            const Vector3 offset = petal.position - tablePosition;
            if (offset.y > 0.02f || Flat(offset).Length() > radius) continue;
            // At this height the petal passes the test above again in the next frame, and so goes
            // on turning with the table.
            petal.position = tablePosition + rotation * Vector3(offset.x, 0.02f, offset.z);
            petal.velocity = {};
            // A petal that no longer spins has landed, so that it gets just one shadow.
            if (std::exchange(petal.turning, 0.0f) == 0) continue; // has been lying there before
            petalShadows->Object().SetPosition(petal.position - Vector3::Up * 0.01f);
            petalShadows->Emit(1);
            // The shadow lives as long as the petal has left: 3 s for a life of 5 at age 2.
            petalShadows->Particles().back().life = petal.life - petal.age;
        }
    };
    // Shadows come before the petals: those that layDown adds are already at the turned position
    // and would be turned twice.
    removeHidden(*petalShadows);
    for (Engine::Particle& shadow : petalShadows->Particles())
        shadow.position = tablePosition + rotation * (shadow.position - tablePosition);
    layDown(*petals);
    for (const BouquetSlot& slot : slots)
        if (auto* ownPetals = slot.item ? slot.item->OwnPetals() : nullptr) layDown(*ownPetals);
}

// Without petals in the design, the effect keeps the colour it had.
void BouquetAsset::ColorPetals(const FlowerAsset& flower) {
    if (!flower.Design().petals.empty()) petals->colorFrom = petals->colorTo = flower.Design().petals[0].tip;
}

// Each petal uses up a permit for a random time, which limits how many appear: with 3 permits
// blocked for 2 s each, no more than 3 in 2 s. If none is free, nothing is shown.
void BouquetAsset::ShowPetal(FlowerAsset& flower, float speed) {
    const double now = Engine::App().clock.Now();
    const auto free = std::ranges::find_if(petalTimes, [&](double from) { return now >= from; });
    Engine::ParticleEffect* const ownEffect = flower.OwnPetals();
    Engine::ParticleEffect* const effect = ownEffect ? ownEffect : petals.Get();
    if (!effect || free == petalTimes.end()) return;
    *free = now + random.Float(settings->minBlockPermissionTime, settings->maxBlockPermissionTime);
    if (!ownEffect) {
        petals->Object().SetPosition(flower.BudPosition());
        ColorPetals(flower);
    }
    effect->Emit(1);
    if (speed <= 0) return;
    Vector3& velocity = effect->Particles().back().velocity;
    // Changes the speed only and keeps the direction that the effect gave the new petal.
    velocity = velocity.Normalized() * speed;
}

} // namespace QuonMinigames::Florist

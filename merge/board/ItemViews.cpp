#include "merge/board/ItemViews.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "match3/view/pool/ObjectPool.h"
#include "merge/rules/Generators.h"

#include <cmath>

namespace MergeGame {

using Base::Vector3;

namespace {

void SetActive(const Engine::Ref<Engine::SceneObject>& object, bool active) {
    if (object && object->IsActive() != active) object->SetActive(active);
}

/// A badge that comes does so with a swing.
void ShowBadge(const Engine::Ref<Engine::SceneObject>& badge, bool isShown) {
    if (badge->IsActive() == isShown) return;
    badge->SetActive(isShown);
    if (!isShown) return;
    badge->SetLocalScale({0, 0, 1});
    Engine::ScaleTo(*badge, Vector3::One, 0.3f).SetEase({Engine::Ease::OutBack, 2.5f});
}

} // namespace

// --- movements

void AnimationSetConfig::Movement::Describe(Base::Fields& f) {
    f("seconds", seconds)("width", width)("height", height)("turn", turn)("lift", lift);
}

const AnimationSetConfig::Movement& AnimationSetConfig::At(Moment moment) const {
    static const Movement none;
    const auto found = Movements.find(moment);
    return found == Movements.end() ? none : found->second;
}

// --- both

void PieceView::Describe(Base::Fields& f) {
    f("animations", animations)("body", body)("picture", picture)("group", group);
}

void PieceView::Created() {
    Pose({}, 0);
    picture->color = Base::Color::White;
    SetRaised(false);
}

void PieceView::SetPicture(const std::string& sprite) {
    picture->sprite = Engine::App().content.Load<Engine::Sprite>(sprite);
}

void PieceView::SetRaised(bool raised) { group->SetOrder(raised ? 100 : 0); }

void PieceView::Pose(const AnimationSetConfig::Movement& its, float share) {
    constexpr float Feet = 0.42f; // below the middle
    const float width = its.width ? its.width.At(share) : 1, height = its.height ? its.height.At(share) : 1;
    body->SetLocalScale({width, height, 1});
    body->SetLocalPosition({0, its.lift.At(share) + (height - 1) * Feet, 0});
    body->SetLocalEuler({0, 0, its.turn.At(share)});
}

void PieceView::Play(Moment moment, float delay) {
    movement.Kill();
    const auto& its = animations->At(moment);
    if (delay <= 0) Pose(its, 0);
    movement = Engine::Animate([] { return 0.0f; }, [this, &its](float share) { Pose(its, share); }, 1.0f, its.seconds)
                   .SetEase(Engine::Ease::Linear)
                   .SetDelay(delay)
                   .TieTo(Object());
    if (moment == Moment::Beg) movement.SetLoops(Engine::Tween::Endless);
}

void PieceView::Leave(Moment moment) {
    Play(moment);
    movement.OnComplete([this] { Puzzle::Match3::DestroyWithPool(Object()); });
}

// --- items

void ObjectView::Describe(Base::Fields& f) {
    PieceView::Describe(f);
    f("energy", energy)("clock", clock)("hand", hand)("crown", crown)("bubble", bubble)("glow", glow)("ready", ready);
    f("meal", meal)("mealBar", mealBar)("speech", speech)("firstWish", firstWish)("secondWish", secondWish);
}

void ObjectView::Created() {
    PieceView::Created();
    // Of the item that was shown before.
    for (const auto& badge : {energy, clock, bubble, glow, speech, ready}) SetActive(badge, false);
}

void ObjectView::Show(const ObjectLogic& item) {
    SetPicture(item.Skin().icon);
    SetActive(crown, item.IsFinalStage() && item.Chain.MaxStage() > 0);
    Refresh(item);
}

void ObjectView::Refresh(const ObjectLogic& item) {
    const auto* generator = item.Get<GeneratorAddon>();
    const auto state = generator ? generator->GetState() : GeneratorAddon::State::Active;
    const BlockerLogic* const blocker = item.Cell ? item.Cell->ChildBlocker : nullptr;
    const bool isReady = generator && state == GeneratorAddon::State::Active && !blocker;
    ShowBadge(energy, isReady && generator->Settings().spawnEnergyCost > 0);
    SetActive(ready, isReady);
    ShowRest(state == GeneratorAddon::State::Inactive ? item.Get<TimedGeneratorAddon>() : nullptr);
    if (item.IsBubbled()) ShowBadge(bubble, true);

    const auto* piggy = item.Get<MultiMergeAddon>();
    SetActive(meal, piggy);
    if (piggy) {
        const float full = mealBar->Object().LocalScale().x;
        const float share = Base::Clamp01(8 * Engine::App().clock.Delta());
        mealBar->Object().SetLocalScale({Base::Mix(full, piggy->GetTargetsPercents(), share), 1, 1});
    }

    const auto hiding = blocker ? blocker->StageConfig().objectHideActionType : ObjectHideActionType::None;
    SetActive(body.Get(), hiding != ObjectHideActionType::Disable);
    const bool isDull = hiding == ObjectHideActionType::Tint || state != GeneratorAddon::State::Active;
    picture->color = isDull ? Base::Color{0.8f, 0.8f, 0.88f, 1} : Base::Color::White;
    if (!movement) Breathe(isReady);
}

void ObjectView::ShowRest(const TimedGeneratorAddon* resting) {
    if (resting && !clock->IsActive()) shownProgress = 0;
    ShowBadge(clock, resting);
    if (!resting) return;
    shownProgress = Base::Mix(shownProgress, resting->Progress(), Base::Clamp01(10 * Engine::App().clock.Delta()));
    hand->SetLocalEuler({0, 0, -360 * shownProgress});
}

/// All generators at the same time.
void ObjectView::Breathe(bool isBreathing) {
    const auto& idle = animations->At(Moment::Idle);
    const auto rounds = Engine::App().clock.RealSinceStart() / std::max(idle.seconds, 0.1f);
    if (isBreathing)
        Pose(idle, static_cast<float>(rounds - std::floor(rounds)));
    else if (isIdling)
        Pose({}, 0);
    isIdling = isBreathing;
}

void ObjectView::SetHighlighted(bool highlighted) {
    if (glow->IsActive() == highlighted) return;
    glow->SetActive(highlighted);
    if (!highlighted) return;
    glow->SetLocalScale({0.6f, 0.6f, 1});
    Engine::ScaleTo(*glow, {1.35f, 1.35f, 1}, 0.2f).SetEase(Engine::Ease::OutBack);
}

void ObjectView::BurstBubble() { SetActive(bubble, false); }

void ObjectView::SetTalking(const ObjectLogic& item, bool talking) {
    if (talking && !speech->IsActive()) {
        speech->SetLocalScale({0.3f, 0.3f, 1});
        Engine::ScaleTo(*speech, Vector3::One, 0.3f).SetEase(Engine::Ease::OutBack);
    }
    SetActive(speech, talking);
    if (!talking) return;
    std::vector<std::string> icons;
    for (const auto& wish : item.Get<MultiMergeAddon>()->MergeTargetsStatus())
        if (const auto* chain = item.Board.Config.Find(wish.Type); chain && !wish.IsFull())
            icons.push_back(chain->GetSkinsData(wish.Stage, item.Board.Config.SkinType).icon);
    const auto show = [&](const Engine::Ref<Engine::SpriteRenderer>& place, std::size_t index) {
        place->Object().SetActive(index < icons.size());
        if (index < icons.size()) place->sprite = Engine::App().content.Load<Engine::Sprite>(icons[index]);
    };
    show(firstWish, 0);
    show(secondWish, 1);
    const float x = icons.size() > 1 ? 0.36f : 0;
    constexpr float WishesY = 0.11f; // above the bubble's tail
    firstWish->Object().SetLocalPosition({-x, WishesY, 0});
    secondWish->Object().SetLocalPosition({x, WishesY, 0});
}

// --- blockers

void BlockerView::Describe(Base::Fields& f) {
    PieceView::Describe(f);
    f("lock", lock)("level", level)("light", light);
}

void BlockerView::Show(const BlockerLogic& blocker) {
    SetPicture(blocker.Config.GetSkinsData(blocker.Stage(), blocker.Board.Config.SkinType).icon);
    const bool isLocked = blocker.UnlockLevelIndex > 0 && !blocker.IsWeb();
    SetActive(lock, isLocked);
    if (isLocked) level->SetText(std::to_string(blocker.UnlockLevelIndex));
    SetActive(light, blocker.IsHighlighted());
    if (blocker.IsHighlighted()) Play(Moment::Beg);
}

} // namespace MergeGame

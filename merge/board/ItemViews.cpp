#include "merge/board/ItemViews.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Moves.h"
#include "match3/view/pool/ObjectPool.h"
#include "merge/rules/Generators.h"

namespace MergeGame {

using Base::Vector3;

namespace {

void SetActive(const Engine::Ref<Engine::SceneObject>& object, bool active) {
    if (object && object->IsActive() != active) object->SetActive(active);
}

} // namespace

// --- both

void PieceView::Describe(Base::Fields& f) { f("body", body)("picture", picture)("group", group); }

void PieceView::Created() {
    body->SetLocalScale(Vector3::One);
    body->SetLocalPosition({});
    body->SetLocalEuler({});
    picture->color = Base::Color::White;
    SetRaised(false);
}

void PieceView::Destroyed() { movement.Kill(); }

void PieceView::SetPicture(const std::string& sprite) {
    picture->sprite = Engine::App().content.Load<Engine::Sprite>(sprite);
}

void PieceView::SetRaised(bool raised) { group->SetOrder(raised ? 100 : 0); }

void PieceView::Move(Engine::Tween tween) {
    movement.Kill();
    movement = std::move(tween);
}

void PieceView::Bounce(float strength) {
    body->SetLocalScale(Vector3::One);
    Move(Engine::PunchScale(*body, {strength, -strength, 0}, 0.4f, 4));
}

void PieceView::PopUp(float from) {
    body->SetLocalScale({from, from, 1});
    Move(Engine::ScaleTo(*body, Vector3::One, 0.35f).SetEase({Engine::Ease::OutBack, 2.5f}));
}

void PieceView::Vanish(float seconds) {
    Move(Engine::ScaleTo(*body, {0, 0, 1}, seconds).SetEase(Engine::Ease::InBack).OnComplete([this] {
        Puzzle::Match3::DestroyWithPool(Object());
    }));
}

void PieceView::Shake() {
    body->SetLocalEuler({});
    Move(Engine::PunchRotation(*body, {0, 0, 9}, 0.5f, 8));
}

// --- items

void ObjectView::Describe(Base::Fields& f) {
    PieceView::Describe(f);
    f("energy", energy)("clock", clock)("hand", hand)("crown", crown)("bubble", bubble)("glow", glow);
    f("meal", meal)("mealBar", mealBar)("speech", speech)("firstWish", firstWish)("secondWish", secondWish);
}

void ObjectView::Created() {
    PieceView::Created();
    SetHighlighted(false);
    BurstBubble(); // of the item that was shown before
    SetActive(speech, false);
}

void ObjectView::Show(const ObjectLogic& item) {
    SetPicture(item.Skin().icon);
    SetActive(crown, item.IsFinalStage() && item.Chain.MaxStage() > 0);
    Refresh(item);
}

void ObjectView::Refresh(const ObjectLogic& item) {
    const auto* generator = item.Get<GeneratorAddon>();
    const auto* timed = item.Get<TimedGeneratorAddon>();
    const auto state = generator ? generator->GetState() : GeneratorAddon::State::Active;
    SetActive(energy, generator && state == GeneratorAddon::State::Active && generator->Settings().spawnEnergyCost > 0);
    SetActive(clock, timed && state == GeneratorAddon::State::Inactive);
    if (timed && clock->IsActive()) hand->SetLocalEuler({0, 0, -360 * timed->Progress()});
    if (item.IsBubbled()) SetActive(bubble, true);

    const auto* piggy = item.Get<MultiMergeAddon>();
    SetActive(meal, piggy);
    if (piggy) mealBar->Object().SetLocalScale({piggy->GetTargetsPercents(), 1, 1});

    const BlockerLogic* const blocker = item.Cell ? item.Cell->ChildBlocker : nullptr;
    const auto hiding = blocker ? blocker->StageConfig().objectHideActionType : ObjectHideActionType::None;
    SetActive(body.Get(), hiding != ObjectHideActionType::Disable);
    const bool isDull = hiding == ObjectHideActionType::Tint || state != GeneratorAddon::State::Active;
    picture->color = isDull ? Base::Color{0.8f, 0.8f, 0.88f, 1} : Base::Color::White;
}

void ObjectView::SetHighlighted(bool highlighted) { SetActive(glow, highlighted); }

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
    f("lock", lock);
}

void BlockerView::Show(const BlockerLogic& blocker) {
    SetPicture(blocker.Config.GetSkinsData(blocker.Stage(), blocker.Board.Config.SkinType).icon);
    SetActive(lock, blocker.UnlockLevelIndex > 0 && !blocker.IsWeb());
}

} // namespace MergeGame

/*
 * Shows coins that leave the board and fly to a goal or a counter. CoinView waits unseen until its
 * object dies; then PopOut places the coin and Collect sends it off, at once or, for a bank coin,
 * after a fall. BonusLevelCoinView is visible from the start and delays its fatal damage until it
 * has drifted aside. In both, the movement before the flight shifts the view itself, so the flight
 * gets the opposite shift as its target delta.
 */
#include "match3/view/elements/CoinViews.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/TransformAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/pieces/Collecting.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

namespace {

constexpr int HighestCoinLayer = 13;

float Random(Base::Vector2 range) { return Engine::App().random.Float(range.x, range.y); }

Vector3 PointAt(float degrees, float distance) {
    const float angle = degrees * Base::Pi / 180;
    return {std::cos(angle) * distance, std::sin(angle) * distance, 0};
}

} // namespace

void CoinView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, coin, created, trail, spawnRadius, bankCoinDegrees, startMoveOffset, bankPlace, durationStartMoveMs,
           bankTrail, flight, bankFlight, fall, onlyIfWanted, arrived);
}

void CoinView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, /*hasOwnEnd*/ false, /*isSilent*/ true);
    collecting = collect.get();
    components.push_back(std::move(collect));
}

void CoinView::OnInit() {
    CellObjectView::OnInit();
    coin->SetActive(false);
    collecting->SetTargetDelta({});
    // The offset is read now and kept for PopOut. Without a source the coin starts from the centre
    // of its cell.
    const IGoalSourceView* source = FindGoalSource(*this);
    startOffset = source ? source->NextPieceOffset() : Vector3();
    events += Observer().Died.Subscribe([this] { PopOut(); });
}

void CoinView::OnBeforeDestroy() {
    // The coin is inactive if it has not popped out or if no goal wanted it. In the second case
    // PopOut has played this effect already, so it does not come twice.
    if (coin->IsActive()) PlayAt(arrived, coin->Position());
    Release(shownTrail);
    CellObjectView::OnBeforeDestroy();
}

void CoinView::PopOut() {
    if (onlyIfWanted && !collecting->CanCollect()) {
        PlayBeside(arrived, CellViewPosition() + startOffset);
        return Finish();
    }
    coin->SetActive(true);
    PlayOwn("Appear");
    const auto* money = dynamic_cast<const ICoinCellObject*>(&Observer());
    // A higher priority gives a lower layer: 0 gives 13, 5 gives 8, and 13 or more gives 0. An
    // object that is no coin gets 13.
    Sorter.SetActiveOn2(std::clamp(HighestCoinLayer - (money ? money->SorterPriority() : 0), 0, HighestCoinLayer));
    const bool isFromBank = money && money->IsBankCoin();
    shownTrail = PlayVFX(isFromBank && bankTrail ? bankTrail : trail, coin.Get(), false);
    // A bank coin uses its own flight, another one the flight of the template, and a null pointer
    // stands for the default flight.
    collecting->SetCollectAnimation(isFromBank ? &bankFlight : flight ? &*flight : nullptr);
    if (!isFromBank) {
        PlayVFX(created, coin.Get());
        coin->SetLocalPosition(startOffset + PointAt(Random({0, 360}), Random(spawnRadius)));
        return Collect();
    }
    const Vector3 direction = PointAt(Random(bankCoinDegrees), 1);
    coin->SetLocalPosition(direction + Vector3(bankPlace));
    PlayVFX(created, coin.Get());
    const DeltaTime time(durationStartMoveMs);
    const float speed = Random(startMoveOffset); // a faster coin also flies longer, so the distance grows by the square
    // The direction has length 1, so the default range of 1 to 1.5 gives a fall of 1 to 2.25
    // cells.
    const Vector3 fallOffset = direction * speed * speed;
    Animator.AddAnimation("fall", RootLayer,
                          std::make_shared<FromToPointTransformAnimation>(fall, time, Vector3(), fallOffset),
                          {.endless = true});
    // The fall moves the view and not the coin within it. This takes the shift back, so that the
    // target stays where it was.
    collecting->SetTargetDelta(-fallOffset);
    // The delay equals the duration of the fall, so the flight starts where the fall ends.
    ActionScheduler.AddAction("collect", time, [this] { Collect(); });
}

void CoinView::Collect() {
    constexpr DeltaTime Vanishing(400);
    // Coins are no goal in the rules, but the goals panel counts them, too.
    auto* goals = Game().Board().GetBoardComponent<ICollectTarget>();
    const bool isMoney = dynamic_cast<const ICoinCellObject*>(&Observer());
    // Without this check, other objects would be sent to the panel as well. If the panel has no
    // place for this coin, the earlier target stays.
    if (isMoney && goals && goals->FindTargetTransform(Observer().GetData())) collecting->SetTarget(goals);
    collecting->Gather(*coin);
    if (collecting->CanCollect()) return collecting->DoCollect(nullptr);
    Animator.AddAnimation("vanish", RootLayer, Defaults().objectDespawned);
    // The view ends after 400 ms at the latest, even if the clip is longer.
    ActionScheduler.AddAction("vanish", std::min(Defaults().objectDespawned->Duration(), Vanishing),
                              [this] { Finish(); });
}

void BonusLevelCoinView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, glare, created, maxItemsForGlareEnable, maxRandomSpawnRadius, durationStartMoveMs);
}

void BonusLevelCoinView::OnInit() {
    StateBasedCellObjectView::OnInit();
    glare->SetActive(false);
    // Only the glow of the coin flies.
    events += ToGoal().Flight().OnCollectBefore.Subscribe([this](auto&) { Body().sprite = nullptr; });
    events += static_cast<const BonusCoin&>(Observer()).ObjectsCountChanged.Subscribe([this](int count) {
        // With the default limit the glare is on for counts up to 3. It stays off until the first
        // change of the count, and a dead coin leaves it as it is.
        if (!Observer().IsDead()) glare->SetActive(count <= maxItemsForGlareEnable);
    });
}

void BonusLevelCoinView::FatalDamageReceived() {
    const Vector3 offset =
        PointAt(Random({0, 360}), maxRandomSpawnRadius * maxRandomSpawnRadius * Engine::App().random.Fraction());
    const DeltaTime time(durationStartMoveMs);
    Sorter.SetActiveOn(); // in front of pieces that fall past it
    ResetArt();
    Animator.AddAnimation("drift", RootLayer, std::make_shared<MoveVectorTransformAnimation>(Vector3(), offset, time),
                          {.endless = true});
    ToGoal().Flight().SetTargetDelta(-offset);
    // The base class handles the fatal damage after the drift, so the goal flight cannot start
    // before the coin has reached its new place.
    ActionScheduler.AddAction("delay_collect", time, [this] {
        PlayBeside(created);
        PlayOwn("Destroy");
        StateBasedCellObjectView::FatalDamageReceived();
        glare->SetActive(false);
    });
}

} // namespace Puzzle::Match3

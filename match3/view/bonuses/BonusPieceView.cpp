#include "match3/view/bonuses/BonusPieceView.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/movement/Move.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "puzzle/game/Game.h"

namespace Puzzle::Match3 {

using Base::Vector3;

namespace {

void Glow(const CellObjectView& view, CellPosition cell) {
    if (auto* glow = view.Game().Board().GetBoardComponent<GlowCellView>()) glow->GlowCell(cell);
}

} // namespace

void BonusPieceView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("art", art)("explosion", explosion)("mergeEffect", mergeEffect)("fusionEffect", fusionEffect);
    f("boardShake", boardShake)("staysAfterDeathMs", staysAfterDeathMs);
}

void BonusPieceView::OnInit() {
    CellObjectView::OnInit();
    isFusing = isLeaving = isGone = false;
    SetShown(true);
    Play(Game().Observer().CurrentTime() > Time() ? "appear" : "idle");
    events += Observer().Died.Subscribe([this] {
        if (!isFusing) GoOff();
    });
    if (const auto* bomb = dynamic_cast<const IColorlessBombCellObject*>(&Observer()))
        events += bomb->Damaged.Subscribe([this](Puzzle::CellPosition cell) { Glow(*this, cell); });
    if (const auto* fusion = Observer().GetComponent<IFusionCellObjectComponent>())
        events += fusion->BeforeMerge.Subscribe(
            [this](const ICellObject& other, bool isFirstRole) { Fuse(other, isFirstRole); });
}

void BonusPieceView::OnBeforeDestroy() {
    events.Clear();
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

void BonusPieceView::Play(const char* clip) {
    art->LaunchAnimation(AnimationMode::SetTrack, {clip, 0, true});
    art->LaunchAnimation(AnimationMode::SetNextTrack, {"idle"});
}

void BonusPieceView::PlayHere(const Effect& effect) {
    Engine::SceneObject* played = PlayVFX(effect, Object().Parent());
    if (!played) return;
    played->SetLocalPosition(Object().LocalPosition());
    played->SetLocalScale(Vector3::One * Context().CellObjectScale);
}

void BonusPieceView::SetShown(bool isShown) { Colors.SetAlpha(isShown ? 1 : 0); }

void BonusPieceView::Tap() {
    if (Observer().IsDead() || isFusing) return;
    Play("tap");
    PlayOwn("Tap");
}

void BonusPieceView::MergePrepare() { SetShown(false); }

void BonusPieceView::WindShake() {
    if (!Observer().IsDead() && !isFusing) Play("shake");
}

void BonusPieceView::Merge() {
    constexpr DeltaTime Raised(300);
    SetShown(true);
    if (Observer().IsDead() || isFusing) return;
    Play("appear");
    PlayVFX(mergeEffect);
    RaiseUpToLayer();
    ActionScheduler.AddAction("merge", Raised, [this] { ResetToInitialLayer(); });
}

void BonusPieceView::ReshufflePlay(Puzzle::CellPosition from, Puzzle::CellPosition to) {
    Animator.AddAnimation("ReshufflePlay", RootLayer, Defaults().ConstructReshuffle(from, to), {.endless = true});
    Sorter.SetActiveOn();
}

void BonusPieceView::ReshuffleFinish() {
    Sorter.SetActiveOff();
    Animator.CancelAllAnimations();
    Compose();
}

void BonusPieceView::Fuse(const ICellObject& other, bool isFirstRole) {
    if (Observer().IsDead() || isFusing) return;
    isFusing = true;
    const Animation flight =
        Defaults().simpleMerge.Construct(ToVector(other.Owner()->Position() - CellPosition()), isFirstRole, false);
    Animator.AddAnimation("OnFusion", TranslateSquashLayer, flight);
    PlayVFX(fusionEffect);
    Sorter.SetSwapOn(isFirstRole);
    if (isFirstRole) PlayShared("Merge");
    isLeaving = true;
    ActionScheduler.AddAction("dst", flight->Duration(), [this] { Leave(); });
}

void BonusPieceView::GoOff() {
    PlayHere(explosion);
    PlayOwn("Destroy");
    if (auto* shake = Game().Board().GetBoardComponent<BoardShakeView>()) shake->Shake(boardShake);
    isLeaving = true;
    ActionScheduler.AddAction("delay_destroy", StaysAfterDeath(), [this] { Leave(); });
}

void BonusPieceView::Leave() {
    isGone = true;
    Game().Board().Destroy(Observer());
}

bool BonusPieceView::SmartDestroy() {
    if (isLeaving && !isGone) return false;
    Destroy();
    return true;
}

// --- rockets

void RocketView::OnInit() {
    BonusPieceView::OnInit();
    const auto& rocket = static_cast<const IColorlessRocketCellObject&>(Observer());
    const bool isVertical = rocket.CurrentDirection() == ColorlessRocketCellObjectDirection::Vertical;
    body->SetLocalEuler({0, 0, isVertical ? 90.0f : 0.0f});
}

void RocketView::GoOff() {
    BonusPieceView::GoOff();
    SetShown(false); // its halves fly away
}

void BulletView::OnInit() {
    CellObjectView::OnInit();
    body->SetActive(false);
    const auto& bullet = static_cast<const IBullet&>(Observer());
    body->SetLocalEuler({0, 0, AngleOf(bullet.Way().Direction)});
    events += bullet.BeforeDamaged.Subscribe([this](const Cell& cell) {
        if (cell.IsActive()) Glow(*this, cell.Position());
    });
    Sorter.SetActiveOn();
}

void BulletView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    if (!body->IsActive() && Movement()->Offset() != FixedVector2::Zero) body->SetActive(true);
}

void BulletView::OnBeforeDestroy() {
    events.Clear();
    CellObjectView::OnBeforeDestroy();
}

bool BulletView::SmartDestroy() {
    Destroy();
    return true;
}

// --- combinations

void CombinationView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("charge", charge)("blast", blast)("secondBlast", secondBlast)("boardShake", boardShake)("flashes", flashes);
    f("breaksGlass", breaksGlass);
}

void CombinationView::OnInit() {
    CellObjectView::OnInit();
    const ICellObject& combination = Observer();
    if (const auto* rockets = dynamic_cast<const IDoubleColorlessRocketCellObject*>(&combination)) {
        events += rockets->Started.Subscribe([this] { Blast(blast); });
    } else if (const auto* bombs = dynamic_cast<const IDoubleColorlessBombCellObject*>(&combination)) {
        events += bombs->Explosed.Subscribe([this] { Blast(blast); });
        events += bombs->Damaged.Subscribe([this](Puzzle::CellPosition cell) { Glow(*this, cell); });
    } else if (const auto* both = dynamic_cast<const IBombRocketCellObject*>(&combination)) {
        events += both->HorizontalStarted.Subscribe([this] { Blast(blast); });
        events += both->VerticalStarted.Subscribe([this] { Blast(secondBlast); });
    }
    if (Engine::SceneObject* effect = PlayVFX(charge, Object().Parent())) effect->SetLocalPosition(CellViewPosition());
    PlayOwn("Appear");
}

void CombinationView::Blast(const Effect& effect) {
    if (Engine::SceneObject* played = PlayVFX(effect, Object().Parent())) played->SetLocalPosition(CellViewPosition());
    PlayOwn("Destroy");
    const BoardViewBinding& board = Game().Board();
    if (auto* shake = board.GetBoardComponent<BoardShakeView>()) shake->Shake(boardShake);
    if (auto* flash = board.GetBoardComponent<ScreenLightningView>(); flash && flashes) flash->Show();
    if (auto* glass = board.GetBoardComponent<GlassBreakView>(); glass && breaksGlass) glass->Break();
}

void CombinationView::OnBeforeDestroy() {
    events.Clear();
    CellObjectView::OnBeforeDestroy();
}

// --- cargo

void SeekerCargoView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("effect", effect)("boardShake", boardShake);
}

void SeekerCargoView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    CellOffset offset;
    float turn = 0;
    if (const auto* rocket = dynamic_cast<const IColorlessSeekerCargoRocketCellObject*>(&Observer())) {
        offset = rocket->Offset();
        if (rocket->Data().Line() == Direction::Vertical) turn = 90;
    }
    if (Engine::SceneObject* played = PlayVFX(effect, Object().Parent())) {
        played->SetLocalPosition(CellViewPosition() +
                                 Vector3(static_cast<float>(offset.X), static_cast<float>(offset.Y)));
        played->SetLocalEuler({0, 0, turn});
    }
    PlayOwn("Activate");
    if (auto* shake = Game().Board().GetBoardComponent<BoardShakeView>()) shake->Shake(boardShake);
}

} // namespace Puzzle::Match3

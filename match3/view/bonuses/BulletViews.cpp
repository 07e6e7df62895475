/*
 * Shows pieces that fly along a line of cells. The base view keeps its body hidden until the piece
 * leaves the centre of its cell, lights up cells just before they are damaged, and answers a
 * request for removal with a fade instead of vanishing. The booster view picks one of two looks by
 * its direction and plays effects one cell ahead of its flight. In a column it decides by itself
 * when the flight is over and reports that to the rules.
 */
#include "match3/view/bonuses/BulletViews.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/movement/Move.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

namespace Puzzle::Match3 {

void BulletView::OnInit() {
    CellObjectView::OnInit();
    hasEnded = false;
    body->SetActive(false);
    const auto& bullet = static_cast<const IBullet&>(Observer());
    body->SetLocalEuler({0, 0, AngleOf(bullet.Flight().Direction)});
    events += bullet.BeforeDamaged.Subscribe([this](const Cell& cell) { BeforeHit(cell); });
    Sorter.SetActiveOn();
}

void BulletView::BeforeHit(const Cell& cell) {
    if (cell.IsActive()) GlowCell(cell.Position());
}

void BulletView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    // A bullet that still waits in its cell has a zero offset and stays hidden. The check of
    // hasEnded keeps a late movement from showing the body again.
    if (!hasEnded && !body->IsActive() && Movement()->Offset() != FixedVector2::Zero) body->SetActive(true);
}

bool BulletView::SmartDestroy() {
    // The flag is set before the fade, so a second call, such as one that follows the booster's
    // own call from OnUpdate(), neither fades nor plays the end effect again.
    if (std::exchange(hasEnded, true)) return false;
    FadeOut();
    OnEnd();
    return false;
}

// --- boosters

void BoosterBulletView::Describe(Base::Fields& f) {
    BulletView::Describe(f);
    FIELDS(f, across, down, aim, cellHit, endAcross, endDown, bulletOffset, boardShake, destroyTimeOutMs);
}

void BoosterBulletView::OnInit() {
    BulletView::OnInit();
    hasShaken = false;
    const auto& bullet = static_cast<const IBoosterBulletCellObject&>(Observer());
    const bool isDown = bullet.Direction() == Direction::Bottom;
    across->SetActive(!isDown);
    down->SetActive(isDown);
    events += bullet.ChangePosition.Subscribe([this](Puzzle::CellPosition cell) { Reach(cell); });
    ShowAim(isDown);
}

void BoosterBulletView::ShowAim(bool isDown) {
    const auto bounds = Game().Board().Observer().Bounds();
    // Only the coordinate along the line is replaced: with X from 0 to 7 the light of a row stands
    // at x = 3.5, and y stays that of the booster's cell.
    Base::Vector3 middle = CellViewPosition();
    (isDown ? middle.y : middle.x) =
        static_cast<float>(isDown ? bounds.MinY + bounds.MaxY : bounds.MinX + bounds.MaxX) / 2;
    if (Engine::SceneObject* light = PlayBeside(aim, middle)) light->SetLocalEuler({0, 0, isDown ? 90.0f : 0.0f});
}

void BoosterBulletView::Reach(Puzzle::CellPosition cell) {
    const Direction direction = static_cast<const IBoosterBulletCellObject&>(Observer()).Direction();
    const Puzzle::CellPosition next = cell + ToOffset(direction);
    const Cell* hit = Game().Board().Observer().GetCell(next);
    if (HasEnded()) return;
    // This looks at the reached cell, not the next one: with MinY = 0 the board shakes at Y = -1.
    // It has to come before the return for a missing cell, because there is usually none below the
    // board.
    const bool isBelowBoard = direction == Direction::Bottom && cell.Y < Game().Board().Observer().Bounds().MinY;
    if (isBelowBoard && !std::exchange(hasShaken, true)) ShakeBoard(boardShake);
    if (!hit) return;
    if (hit->IsActive()) GlowCell(next);
    if (direction == Direction::Bottom) PlayBeside(cellHit, Game().Board().CellPositionToViewPosition(next));
}

/// Returns true if the booster has reached the upper edge of the boosters panel.
bool BoosterBulletView::IsAtPanel() const {
    return Context().BoostersPanel &&
           Object().Position().y < Context().BoostersPanel->WorldCorners()[1].y - bulletOffset.y;
}

void BoosterBulletView::OnUpdate(DeltaTime dTime) {
    BulletView::OnUpdate(dTime);
    if (HasEnded() || !down->IsActive()) return;
    if (!IsAtPanel()) return;
    // SmartDestroy() sets hasEnded right after this, so the check above keeps the command from
    // being sent again in the next frame.
    Context().GameController().Action(std::make_shared<EndVerticalBoosterCommand>(Observer().Id()));
    SmartDestroy(); // at once, without waiting for the rules
}

void BoosterBulletView::OnEnd() { PlayBeside(down->IsActive() ? endDown : endAcross); }

void BoosterBulletView::FadedOut() {
    if (destroyTimeOutMs < 1) return Finish();
    ActionScheduler.AddAction("destroy", DeltaTime(destroyTimeOutMs), [this] { Finish(); });
}

} // namespace Puzzle::Match3

/*
 * Repaints the pieces of one colour into another after the coil has died. Timers lead from OnDie
 * through ChooseColors and StartRepainting to Repaint, while the board, the turn and the player's
 * input are held. Every path ends in Finish, also when there is nothing to repaint, since
 * otherwise those holds would stay.
 */
#include "match3/rules/mechanisms/TeslaCoil.h"

#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/playing/UserInputLock.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

bool IsOnBoard(const ICellObject& piece) { return piece.Owner() && !piece.IsDead(); }

} // namespace

void TeslaCoilCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    HealthData::Serialize(s);
    // Data before version 1 has a list of offsets here. It is read and discarded to keep the
    // reading position right.
    if (s.Version() >= 1) return;
    std::vector<CellOffset> dropped;
    s.AddAny(dropped);
}

ITeslaCoilCellObject::ITeslaCoilCellObject(const Origin& origin, const TeslaCoilCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature) {
    Add<IHealthCellObjectComponent>(
        Data().Health, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    BlockCells(TwoByTwo);
}

void ITeslaCoilCellObject::OnDie() {
    for (const CellOffset offset : {CellOffset{0, 0}, {0, 1}, {1, 1}, {1, 0}})
        LockGravity(game.Board().GetCell(Owner()->Position() + offset), feature.ReleaseTime.Value());
    HoldBoard();
    HoldTurn();
    game.Board().GetComponent<IUserInputLockBoardComponent>()->AddLock(repaintLock);
    After(feature.DelayBeforeStartDistribution.Value(), "choose", [this] { ChooseColors(); });
}

/// Chooses both colours among those that no other element is destroying or repainting.
void ITeslaCoilCellObject::ChooseColors() {
    auto& counter = *game.Board().GetComponent<IColorCounterBoardComponent>();
    std::vector<Color> colors = counter.AllColorsOnBoard();
    std::erase_if(colors, [&](Color color) { return counter.IsColorLocked(color); });
    // Returns before any colour is locked. At least two are needed, one to repaint and one to
    // repaint into.
    if (colors.size() < 2) return Finish();
    // The most frequent colour comes first. With counts 12, 9 and 9, the pieces turn into the
    // first colour, and the tie for the one repainted keeps the counter's order.
    std::ranges::stable_sort(colors, std::greater(), [&](Color color) { return counter.GetColorCount(color); });

    const Color to = colors[0], from = colors[1];
    counter.LockColor(from, repaintLock);
    counter.LockColor(to, repaintLock);
    OnStartDistribution.Raise(from);
    // Both delays count from the death. With 300 and 1000 ms, 700 ms are left; if the second is
    // shorter, the strike follows at once.
    const DeltaTime delay = feature.DelayBeforeStartRepainting.Value() - feature.DelayBeforeStartDistribution.Value();
    After(std::max(delay, DeltaTime::Zero), "strike", [=, this] { StartRepainting(from, to); });
}

void ITeslaCoilCellObject::StartRepainting(Color from, Color to) {
    // Pieces are collected only now, since they may have changed during the delay.
    const auto pieces = game.Board().GetComponent<IColorCounterBoardComponent>()->GetObjectsWithColor(from);
    if (pieces.empty()) return Finish();
    DeltaTime delay;
    for (const ICellObject* piece : pieces) {
        // With three pieces, an interval of 50 ms and a build time of 300 ms, lines start at 0, 50
        // and 100 ms, and all pieces are repainted at 400 ms.
        if (piece != pieces.front()) delay += feature.IntervalBetweenLines.Value();
        After(delay, "strike " + piece->Id().ToString(), [this, piece] {
            if (IsOnBoard(*piece)) OnStartRepaintCellObject.Raise(*piece, feature.LineBuildTime.Value());
        });
    }
    After(delay + feature.LineBuildTime.Value(), "repaint", [=, this] { Repaint(pieces, to); });
}

void ITeslaCoilCellObject::Repaint(const std::vector<ICellObject*>& pieces, Color color) {
    for (ICellObject* piece : pieces) {
        // The list dates from the start of the strikes, so pieces may have died or left the board
        // since.
        if (!IsOnBoard(*piece)) continue;
        OnEndRepaintCellObject.Raise(*piece);
        piece->GetComponent<IColorCellObjectComponent>()->SetColor(color);
    }
    // The counts are refreshed once, after all colours are set.
    game.Board().GetComponent<IColorCounterBoardComponent>()->UpdateCaches();
    Finish();
}

void ITeslaCoilCellObject::Finish() {
    OnStartDie.Raise();
    Release();
}

void ITeslaCoilCellObject::OnRelease() {
    // The same lock object holds the input and both colours, so this one call ends all three
    // locks.
    repaintLock->Release();
    SpecialPiece::OnRelease();
}

std::vector<std::shared_ptr<ICellObjectActions>> TeslaCoilCellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(), std::make_shared<TeslaCoilCellObjectData>(MaxHealth), "Катушка Тесла")};
}

} // namespace Puzzle::Match3

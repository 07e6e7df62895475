/*
 * Chooses which combination two swapped rockets or bombs make, and carries out the three
 * combinations. ComboOf only builds the record; the work starts when the created piece dies. OnDie
 * then holds the board, waits for the delays from the feature, and fires bullets or launches an
 * explosion. The piece has to outlive its delayed actions, so Release comes from the last of them.
 */
#include "match3/rules/pieces/Combos.h"

#include "puzzle/diagnostics/Debug.h"

namespace Puzzle::Match3 {

// Both pieces must still be in a cell, because the positions are read before the kinds are
// checked. The turn flag comes from the target alone.
std::shared_ptr<ICellObjectData> ComboOf(const ICellObject& moved, const ISpecialPiece& target) {
    const auto isRocket = [](const ICellObject& piece) {
        return dynamic_cast<const IColorlessRocketCellObject*>(&piece) != nullptr;
    };
    const auto isBomb = [](const ICellObject& piece) {
        return dynamic_cast<const IColorlessBombCellObject*>(&piece) != nullptr;
    };
    const CellPosition active = moved.Owner()->Position(), passive = target.Owner()->Position();
    if (isRocket(moved) && isRocket(target))
        return std::make_shared<DoubleColorlessRocketCellObjectData>(active, passive, target.HoldsTurn());
    // Carries no turn flag, since the double bomb holds the turn in every case.
    if (isBomb(moved) && isBomb(target)) return std::make_shared<DoubleColorlessBombCellObjectData>(active, passive);
    if ((isBomb(moved) && isRocket(target)) || (isRocket(moved) && isBomb(target)))
        return std::make_shared<BombRocketCellObjectData>(active, passive, target.HoldsTurn());
    return nullptr;
}

// --- rocket and rocket

void IDoubleColorlessRocketCellObject::OnDie() {
    if (Data().ShouldLockBoardState) HoldTurn();
    HoldBoard();
    After(feature.LaunchDelay.Value(), "Launch", [this] {
        // Made once outside the loop, so that the column and the row share it. The damage is built
        // anew for each line because it carries the line's direction.
        auto& context = *game.Make<DamageOnceAoeDamageContext>();
        for (const Direction line : {Direction::Vertical, Direction::Horizontal}) {
            const Damage damage(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this),
                                {.LaneDirection = line});
            FireBullets(*this, *Owner(), line, damage, context, feature);
        }
        Started.Raise();
        Release();
    });
}

void DoubleColorlessRocketCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(LaunchDelay);
    SerializeFlight(s);
}

// --- bomb and rocket

void IBombRocketCellObject::OnDie() {
    if (Data().ShouldLockBoardState) {
        Debug::Log("BOMB ROCKET: Lock board status");
        HoldTurn();
    }
    HoldBoard();
    // Kept in members because four later actions share them. FireFrom dereferences both, so they
    // must be set before the first shot.
    context = game.Make<DamageOnceAoeDamageContext>();
    damage.emplace(game, DamageType::Explosion, 1, game.Make<SkipChipAnimationDamageCustomData>(this));

    // Of the actions that are due in the same tick, the one that was added last runs first. So the last shot is added
    // first.
    After(feature.LaunchDelay4.Value(), "Side columns", [this] {
        // The release belongs to this shot, so LaunchDelay4 must not be shorter than the other
        // delays. By default the shots come at 350, 400, 600 and 650; with four equal delays the
        // order would stay the same.
        FireFrom(Direction::Vertical, {{-1, 0}, {1, 0}});
        Release();
    });
    After(feature.LaunchDelay3.Value(), "Column", [this] {
        FireFrom(Direction::Vertical, {{0, 0}});
        VerticalStarted.Raise();
    });
    After(feature.LaunchDelay2.Value(), "Side rows", [this] { FireFrom(Direction::Horizontal, {{0, -1}, {0, 1}}); });
    After(feature.LaunchDelay1.Value(), "Row", [this] {
        FireFrom(Direction::Horizontal, {{0, 0}});
        HorizontalStarted.Raise();
    });
}

void IBombRocketCellObject::OnRelease() {
    Debug::Log("BOMB ROCKET: Unlock board status");
    SpecialPiece::OnRelease();
}

void IBombRocketCellObject::FireFrom(Direction line, std::initializer_list<CellOffset> offsets) {
    // A lane is dropped if its starting cell is missing or inactive, and the others still fire.
    // From (4, 2), the side columns start at (3, 2) and (5, 2).
    for (const CellOffset offset : offsets)
        if (Cell* cell = game.Board().GetCell(Owner()->Position() + offset); cell && cell->IsActive())
            FireBullets(*this, *cell, line, *damage, *context, feature);
}

void BombRocketCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(LaunchDelay1, LaunchDelay2, LaunchDelay3, LaunchDelay4);
    SerializeFlight(s);
}

// --- bomb and bomb

IDoubleColorlessBombCellObject::IDoubleColorlessBombCellObject(const Origin& origin,
                                                               const DoubleColorlessBombCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature), explosion(*Add<IExplosionComponent>()) {
    connections += explosion.Damaged.Subscribe([this](CellPosition cell) { Damaged.Raise(cell); });
}

void IDoubleColorlessBombCellObject::OnDie() {
    HoldTurn();
    HoldBoard();
    After(feature.LaunchDelay.Value(), "Launch", [this] {
        // A radius of 4 gives 4 + 1 + 4 = 9 cells a side.
        ExplosionSettings blast =
            feature.Square(DoubleColorlessBombCellObjectFeature::DamageRadius, DoubleColorlessBombCellObjectData::Name);
        blast.CustomData = game.Make<DefaultCustomData>(this);
        explosion.Launch(std::move(blast));
        Explosed.Raise();
        // Counted from the launch, not from the death: by default the piece goes at 300 plus
        // TimeTillDestroy.
        After(feature.TimeTillDestroy.Value(), "Release", [this] { Release(); });
    });
}

void DoubleColorlessBombCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    s.AddAny(LaunchDelay);
    SerializeTimes(s);
}

} // namespace Puzzle::Match3

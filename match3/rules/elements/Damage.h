#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/movement/Direction.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Puzzle {
class Border;
class Cell;
class Game;
class IEntity;
} // namespace Puzzle

namespace Puzzle::Match3 {

/// Types of hits, as flags. A hit can have several types; each element lists the types that damage it.
enum class DamageType : std::int64_t {
    Invalid = 0,
    Custom = 1,
    Explosion = 2,
    Match = 4,
    MatchSibling = 8,      // the cell is next to a match
    ExplosionSibling = 16, // the cell is next to an explosion
    Tap = 32,
    DoubleTap = 64,
    Swipe = 128,
    Fireball = 256,
};

constexpr DamageType operator|(DamageType a, DamageType b) {
    return static_cast<DamageType>(static_cast<std::int64_t>(a) | static_cast<std::int64_t>(b));
}
constexpr bool HasAny(DamageType types, DamageType flags) {
    return (static_cast<std::int64_t>(types) & static_cast<std::int64_t>(flags)) != 0;
}

/// Additional data of a hit, mostly for views. The game owns it: `game.Make<SeekerCustomData>(…)`.
class IDamageCustomData {
public:
    virtual ~IDamageCustomData() = default;
    virtual std::string_view CustomTypeName() const = 0;
};

/// Marks a hit that ends at the first object with a DefaultDamageApplicator, even if some of its value is left.
class IDamageStopPropagationCustomData : public IDamageCustomData {};

/// Names the source of a hit, and the cell at which it was aimed. Both can be null.
class DefaultCustomData : public IDamageCustomData {
public:
    const IEntity* const Source;
    const Cell* const TargetCell;

    explicit DefaultCustomData(const IEntity* source, const Cell* targetCell = nullptr)
        : Source(source), TargetCell(targetCell) {}
    std::string_view CustomTypeName() const override { return "DefaultCustomData"; }
};

/// Hit after which a destroyed chip disappears without its long animation, and with `DisableVfx` also without its
/// effect.
class SkipChipAnimationDamageCustomData : public DefaultCustomData {
public:
    const bool DisableVfx;

    explicit SkipChipAnimationDamageCustomData(const IEntity* source, const Cell* targetCell = nullptr,
                                               bool disableVfx = false)
        : DefaultCustomData(source, targetCell), DisableVfx(disableVfx) {}
    std::string_view CustomTypeName() const override { return "SkipChipAnimation"; }
};

/// Like SkipChipAnimationDamageCustomData, for hits of seekers.
class SeekerCustomData : public SkipChipAnimationDamageCustomData {
public:
    using SkipChipAnimationDamageCustomData::SkipChipAnimationDamageCustomData;
    std::string_view CustomTypeName() const override { return "SeekerCustomData"; }
};

/// Marks the hits that a colour lightning deals beside the chips that it has destroyed. Nothing reads this mark.
class MultipleWithSameIdDamageCustomData : public IDamageCustomData {
public:
    std::string_view CustomTypeName() const override { return "MultipleWithSameId"; }
};

/// What elements and views can know about the source of a hit. Fields that don't apply keep their defaults.
struct DamageInflictor {
    Match3::Color Color;                               // of the match or piece
    Direction LaneDirection = Direction::None;         // flight direction along a row or column
    const std::vector<const Cell*>* Damaged = nullptr; // all cells hit by the same wave; owned by the game

    friend bool operator==(const DamageInflictor&, const DamageInflictor&) = default;
};

/// One hit. Its value decreases while it passes through the objects of a cell. Hits on several cells that belong
/// together can share one id.
struct Damage {
    std::int32_t Id;
    DamageType Type;
    std::int32_t Value;
    const IDamageCustomData* CustomData;
    DamageInflictor Inflictor;

    Damage(std::int32_t id, DamageType type, std::int32_t value, const IDamageCustomData* customData = nullptr,
           const DamageInflictor& inflictor = {})
        : Id(id), Type(type), Value(value), CustomData(customData), Inflictor(inflictor) {}

    /// Creates a hit with a new id.
    Damage(Game& game, DamageType type, std::int32_t value, const IDamageCustomData* customData = nullptr,
           const DamageInflictor& inflictor = {})
        : Damage(GenerateDamageId(game), type, value, customData, inflictor) {}

    /// Returns the next id; they begin with 1 in each game.
    static std::int32_t GenerateDamageId(Game& game);

    Damage Reduce(std::int32_t amount) const {
        Damage reduced = *this;
        reduced.Value -= amount;
        return reduced;
    }

    /// Returns a description for logs.
    std::string ToString() const;
};

/// Result of a hit on one object: whether the object was damaged, and whether the hit ends there instead of going on to
/// the objects below.
struct DamageResult {
    bool DamageApplied, DamageStopped;

    /// Both DamageNotApplied and DamagePassThrought mean that the object was not damaged. The former also ends the hit,
    /// the latter lets it go on to the objects below.
    static const DamageResult DamageNormalyApplied, DamageAppliedAndStopped, DamageNotApplied, DamagePassThrought;

    friend constexpr bool operator==(DamageResult, DamageResult) = default;
};

inline constexpr DamageResult DamageResult::DamageNormalyApplied{true, false};
inline constexpr DamageResult DamageResult::DamageAppliedAndStopped{true, true};
inline constexpr DamageResult DamageResult::DamageNotApplied{false, true};
inline constexpr DamageResult DamageResult::DamagePassThrought{false, false};

/// Keeps the waves and bullets of one activation from hitting the same cell or border twice. Where a pointer to it is
/// expected, null means no such limit.
class DamageOnceAoeDamageContext {
public:
    bool CanDamage(const Cell& cell) const { return IsNew(&cell); }
    bool CanDamage(const Border& border) const { return IsNew(&border); }
    void RegisterDamageTo(const Cell& cell) { damaged.push_back(&cell); }
    void RegisterDamageTo(const Border& border) { damaged.push_back(&border); }

private:
    bool IsNew(const void* place) const;

    std::vector<const void*> damaged;
};

} // namespace Puzzle::Match3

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

/// What kind of hit it is. A hit may be of several kinds, and elements list those that hurt them.
enum class DamageType : std::int64_t {
    Invalid = 0,
    Custom = 1,
    Explosion = 2,
    Match = 4,
    MatchSibling = 8,      // of a match beside the cell
    ExplosionSibling = 16, // of an explosion beside the cell
    Tap = 32,
    DoubleTap = 64,
    Swipe = 128,
    Fireball = 256,
};

constexpr DamageType operator|(DamageType a, DamageType b) {
    return static_cast<DamageType>(static_cast<std::int64_t>(a) | static_cast<std::int64_t>(b));
}
constexpr bool HasAny(DamageType all, DamageType wanted) {
    return (static_cast<std::int64_t>(all) & static_cast<std::int64_t>(wanted)) != 0;
}

/// What some dealers add to their hits, mostly for views. It belongs to the game: `game.Make<SeekerCustomData>(…)`.
class IDamageCustomData {
public:
    virtual ~IDamageCustomData() = default;
    virtual std::string_view CustomTypeName() const = 0;
};

/// Such a hit goes no further than the object that it lands on.
class IDamageStopPropagationCustomData : public IDamageCustomData {};

/// Who deals the hit, and to which cell; either may be null.
class DefaultCustomData : public IDamageCustomData {
public:
    const IEntity* const Source;
    const Cell* const TargetCell;

    explicit DefaultCustomData(const IEntity* source, const Cell* targetCell = nullptr)
        : Source(source), TargetCell(targetCell) {}
    std::string_view CustomTypeName() const override { return "DefaultCustomData"; }
};

/// A chip that is destroyed by it does without its long animation, and perhaps without the effect as well.
class SkipChipAnimationDamageCustomData : public DefaultCustomData {
public:
    const bool DisableVfx;

    explicit SkipChipAnimationDamageCustomData(const IEntity* source, const Cell* targetCell = nullptr,
                                               bool disableVfx = false)
        : DefaultCustomData(source, targetCell), DisableVfx(disableVfx) {}
    std::string_view CustomTypeName() const override { return "SkipChipAnimation"; }
};

/// The same for what a seeker hits.
class SeekerCustomData : public SkipChipAnimationDamageCustomData {
public:
    using SkipChipAnimationDamageCustomData::SkipChipAnimationDamageCustomData;
    std::string_view CustomTypeName() const override { return "SeekerCustomData"; }
};

class MultipleWithSameIdDamageCustomData : public IDamageCustomData {
public:
    std::string_view CustomTypeName() const override { return "MultipleWithSameId"; }
};

/// What elements and views may ask about the dealer of a hit. It says only what it knows.
struct DamageInflictor {
    Match3::Color Color;                               // of the match or the piece
    Direction LaneDirection = Direction::None;         // of what flies along a row or column
    const std::vector<const Cell*>* Damaged = nullptr; // all that the same wave hits; belongs to the game

    friend bool operator==(const DamageInflictor&, const DamageInflictor&) = default;
};

/// One hit. It gets weaker on its way through the objects of a cell; the copies that a dealer sends to several cells
/// can share one id.
struct Damage {
    std::int32_t Id;
    DamageType Type;
    std::int32_t Value;
    const IDamageCustomData* CustomData;
    DamageInflictor Inflictor;

    Damage(std::int32_t id, DamageType type, std::int32_t value, const IDamageCustomData* customData = nullptr,
           const DamageInflictor& inflictor = {})
        : Id(id), Type(type), Value(value), CustomData(customData), Inflictor(inflictor) {}

    /// With an id of its own.
    Damage(Game& game, DamageType type, std::int32_t value, const IDamageCustomData* customData = nullptr,
           const DamageInflictor& inflictor = {})
        : Damage(GenerateDamageId(game), type, value, customData, inflictor) {}

    /// 1, 2, 3, … in each game.
    static std::int32_t GenerateDamageId(Game& game);

    Damage Reduce(std::int32_t amount) const {
        Damage reduced = *this;
        reduced.Value -= amount;
        return reduced;
    }

    /// For logs.
    std::string ToString() const;
};

/// What became of a hit on one object: whether it took effect, and whether it ends there.
struct DamageResult {
    bool DamageApplied, DamageStopped;

    static const DamageResult DamageNormalyApplied, DamageAppliedAndStopped, DamageNotApplied, DamagePassThrought;

    friend constexpr bool operator==(DamageResult, DamageResult) = default;
};

inline constexpr DamageResult DamageResult::DamageNormalyApplied{true, false};
inline constexpr DamageResult DamageResult::DamageAppliedAndStopped{true, true};
inline constexpr DamageResult DamageResult::DamageNotApplied{false, true};
inline constexpr DamageResult DamageResult::DamagePassThrought{false, false};

/// Keeps the waves and bullets of one activation from hitting a cell or border twice. Whoever has no such limit takes
/// null for it.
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

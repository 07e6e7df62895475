#pragma once

#include "match3/rules/elements/Element.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>

// Objects that are put onto the board mainly to be counted by objectives.
namespace Puzzle::Match3 {

class ILockToken;

class UserActionTokenCellObjectData : public CellObjectData<UserActionTokenCellObjectData> {
public:
    static constexpr std::string_view Name = "UserActionToken", Guid = "9ECD2DCB-D19C-4DB2-A8ED-1563AD102E5E";

    static const std::shared_ptr<UserActionTokenCellObjectData>& Instance();
};

/// Stands for one move of the player. It is released right after it has been put onto the board, and the objective for
/// the moves counts that.
class UserActionTokenCellObject : public CellObject<UserActionTokenCellObjectData> {
public:
    explicit UserActionTokenCellObject(const Origin& origin) : CellObject(origin) {}
};

class UserActionTokenCellObjectFeature
    : public CellObjectFeature<UserActionTokenCellObjectFeature, UserActionTokenCellObject> {
public:
    static constexpr std::string_view Guid = "5A3FCE02-B2B4-4520-970E-D8F71536598B";
};

struct AutoObjectiveTimes {
    ValueRef<DeltaTime> SpawnTime = DeltaTime(600);
};

/// Object that an element creates for each step towards its goal. It dies after a moment, and is counted then.
class IAutoObjective : public ICellObject {
public:
    /// Hit for views that show how the object is collected. Not used yet.
    static inline const Damage KillDamage{0, DamageType::Custom, 0};

    IAutoObjective(const Origin& origin, const AutoObjectiveTimes& times) : ICellObject(origin), times(times) {}

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnRelease() override;

private:
    const AutoObjectiveTimes& times;
    Time dieAt;
    ILockToken* stabilityLock = nullptr;
};

template <class TData>
class AutoObjective : public EntityOf<IAutoObjective, TData> {
public:
    using EntityOf<IAutoObjective, TData>::EntityOf;
};

/// Base of the features of AutoObjectives. Each element that creates them needs a feature of its own:
///
///     class LampObjectiveCellObjectFeature
///         : public AutoObjectiveCellObjectFeature<LampObjectiveCellObjectFeature, LampObjectiveCellObjectData> {
template <class Self, class TData>
class AutoObjectiveCellObjectFeature : public CellObjectFeature<Self, AutoObjective<TData>>, public AutoObjectiveTimes {
public:
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, AutoObjective<TData>>::Serialize(s);
        s.AddAny(SpawnTime);
    }
};

class BonusLevelCoinCellObjectData : public CellObjectData<BonusLevelCoinCellObjectData> {
public:
    static constexpr std::string_view Name = "BonusLevelCoin", Guid = "605777DB-557E-4E82-8709-46006E667747";
};

/// Coin of bonus levels. Explosions and matches beside it collect it.
class BonusCoin : public Element<BonusLevelCoinCellObjectData> {
public:
    mutable Base::Signal<int /*coins on the board*/> ObjectsCountChanged;

    explicit BonusCoin(const Origin& origin);

protected:
    void OnInit() override;
};

class BonusLevelCoinCellObjectFeature : public CellObjectFeature<BonusLevelCoinCellObjectFeature, BonusCoin> {
public:
    static constexpr std::string_view Guid = "E6527435-7694-43EE-B0BC-40CC6BEE1D7B";

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

} // namespace Puzzle::Match3

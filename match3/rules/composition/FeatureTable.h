#pragma once

#include "base/TypeName.h"
#include "match3/rules/elements/Parameters.h"
#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/values/FixedVector2.h"
#include "puzzle/values/ValueRef.h"

#include <initializer_list>
#include <memory>
#include <string_view>
#include <vector>

namespace Puzzle::Match3 {

struct RulesSettings;

/// Adds features to the rules, one by one. Each call names the class of a feature, sets its fields, and lists its
/// traits:
///
///     rules.Add<class BoxCellObjectFeature>([&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
///                                           {Tapable(), Layer(LayerType::Box), Group('B')});
///
/// The features are created through the registry of stored classes, because that compiles faster.
class FeatureTable {
public:
    using Traits = std::vector<std::shared_ptr<FeatureParameter>>;

    explicit FeatureTable(GameRules& rules) : rules(rules) {}

    template <class T, class SetUp>
    void Add(const SetUp& setUp, const Traits& traits = {}) {
        setUp(static_cast<T&>(Add(Base::TypeName<T>(), T::Guid, traits)));
    }
    template <class T>
    void Add(const Traits& traits = {}) {
        Add(Base::TypeName<T>(), T::Guid, traits);
    }

private:
    Feature& Add(std::string_view className, std::string_view guid, const Traits& traits);

    GameRules& rules;
};

void AddCommandFeatures(FeatureTable& rules, const RulesSettings& s);
void AddCellFeatures(FeatureTable& rules);
void AddCellObjectFeatures(FeatureTable& rules, const RulesSettings& s);
void AddCellObjectComponentFeatures(FeatureTable& rules);
void AddBoardFeatures(FeatureTable& rules, const RulesSettings& s);

// Values that read their setting again at each use, so that running games follow changes. Ms is for milliseconds,
// Decimal for numbers with up to three decimals. The setting must outlive the rules.

ValueRef<DeltaTime> Ms(const int& setting);
ValueRef<Fixed> Decimal(const float& setting);
ValueRef<Fixed> WholeNumber(const int& setting);
ValueRef<Fixed> Tenths(const int& setting);
ValueRef<FixedVector2> Hundredths(const int& x, const int& y);

template <class T>
ValueRef<T> Live(const T& setting) {
    return [&setting] { return setting; };
}

/// Sets the times and speeds of a feature whose objects fly along a row or column.
void SetUpFlight(auto& f, const auto& settings) {
    f.LifetimeTimeout = Ms(settings.LifetimeTimeout);
    f.DamageDelay = Ms(settings.DamageDelay);
    f.OffsetDelay = Ms(settings.OffsetDelay);
    f.ShakeDelay = Ms(settings.ShakeDelay);
    f.DamageSpeed = Decimal(settings.DamageSpeed);
    f.OffsetSpeed = Decimal(settings.OffsetSpeed);
    f.ShakeSpeed = Decimal(settings.ShakeSpeed);
}

// Records of elements, as arguments for the traits below.

using Records = std::vector<std::shared_ptr<ICellObjectData>>;

// Returns a new record. Avoids std::make_shared, which would cost compile time for each class of records.
template <class T, class... Args>
std::shared_ptr<ICellObjectData> Record(const Args&... args) {
    return std::shared_ptr<ICellObjectData>(static_cast<ICellObjectData*>(new T(args...)));
}

/// Returns one record for each argument.
template <class T, class Arg>
Records RecordsOf(std::initializer_list<Arg> args) {
    Records records;
    for (const Arg& arg : args) records.push_back(Record<T>(arg));
    return records;
}

/// Returns one record for each health from 1 to `health`.
template <class T>
Records RecordsUpTo(int health) {
    Records records;
    for (int i = 1; i <= health; ++i) records.push_back(Record<T>(i));
    return records;
}

std::shared_ptr<CellObjectGroupData> GroupOf(Records records);

// Traits: parameters that describe an element to the other rules.

using Trait = std::shared_ptr<FeatureParameter>;

/// Priority for seekers of one layer of an element: while it counts for a goal, and while it doesn't.
struct LayerPriority {
    int InTargets, OutTargets;
    constexpr LayerPriority(int both) : InTargets(both), OutTargets(both) {}
    constexpr LayerPriority(int inTargets, int outTargets) : InTargets(inTargets), OutTargets(outTargets) {}
};

// what the player can do with the element
Trait Swappable(int selectionTimeoutMs = 0); // until a selected piece is deselected; 0 = never
Trait SwapBlocker();                         // pieces can't be swapped into its cell or out of it
Trait Tapable();
Trait TapableOnDrag();
Trait Shakable(bool isBlocking = false, bool isMaster = false,
               int shakeType = 0); // see ShakableParameter

// where the element can be
Trait Layer(LayerType layers);
Trait Group(char letter); // GroupRelations.cpp says which groups can share a cell
Trait DoNotClean();       // the element stays when its cell is cleaned
Trait DoNotHide();

// how many of its views are created in advance
Trait Pooling(PrebuildType type = PrebuildType::Newer, int count = 2, int priority = 1);
Trait Prewarmed(std::string_view element);

// seekers
Trait RichSeekerTarget(std::initializer_list<LayerPriority> layers); // the element's value for them; without it: 0
/// Says how seekers approach the element. Of these values, they only use PositionSelectorType and CellReservationType.
Trait SeekerTarget(int inTargets = 0, int outTargets = 0, SeekerPriorities priorities = {});
Trait NoSeekerTarget();

// how the element gets onto the board
Trait Emits(Records records, std::vector<Records> limitGroups = {}); // by spawners; levels can limit these groups
Trait HasSpecialSpawnRules();                                        // by other elements, not by spawners
Trait LeavesBehind(std::string_view element);
Trait BoosterReplacement(bool canBeReplaced, bool isBooster);

// goals of a level: what can be one, which pieces count for it, and whether all or only some must be collected
Trait MayBeGoal(std::vector<Records> goals);
Trait BonusGoal(std::vector<Records> goals);
Trait AllAreGoals(Records goals);
Trait SomeAreGoals(Records goals, Records spawners = {}, int minGoalCount = 1);
Trait CollectAllObjects();
Trait CollectNObjects();

} // namespace Puzzle::Match3

#pragma once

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

/// The rules as they are put together, row by row. A row names the class of a feature, sets what it is tuned with, and
/// says what it is like:
///
///     rules.Add<class BoxCellObjectFeature>([&](auto& f) { f.ReleaseTime = Ms(s.ChipDeathDuration); },
///                                           {Tapable(), Layer(LayerType::Box), Group('B')});
///
/// It is made as a reader of stored rules would make it, so the compiler has no work with the class here.
class FeatureTable {
public:
    using Traits = std::vector<std::shared_ptr<FeatureParameter>>;

    explicit FeatureTable(GameRules& rules) : rules(rules) {}

    template <class T, class SetUp>
    void Add(const SetUp& setUp, const Traits& traits = {}) {
        setUp(static_cast<T&>(Add(T::Guid, traits)));
    }
    template <class T>
    void Add(const Traits& traits = {}) {
        Add(T::Guid, traits);
    }

private:
    Feature& Add(std::string_view guid, const Traits& traits);

    GameRules& rules;
};

void AddCommandFeatures(FeatureTable& rules, const RulesSettings& s);
void AddCellFeatures(FeatureTable& rules);
void AddCellObjectFeatures(FeatureTable& rules, const RulesSettings& s);
void AddCellObjectComponentFeatures(FeatureTable& rules);
void AddBoardFeatures(FeatureTable& rules, const RulesSettings& s);

// Values that follow the settings as long as the rules are in use.

ValueRef<DeltaTime> Ms(const int& setting);
ValueRef<Fixed> Fx(const float& setting);
ValueRef<Fixed> Whole(const int& setting);
ValueRef<Fixed> Tenths(const int& setting);
ValueRef<FixedVector2> Hundredths(const int& x, const int& y);

template <class T>
ValueRef<T> Live(const T& setting) {
    return [&setting] { return setting; };
}

/// What all that flies along a line is tuned with.
void SetUpFlight(auto& f, const auto& settings) {
    f.LifetimeTimeout = Ms(settings.LifetimeTimeout);
    f.DamageDelay = Ms(settings.DamageDelay);
    f.OffsetDelay = Ms(settings.OffsetDelay);
    f.ShakeDelay = Ms(settings.ShakeDelay);
    f.DamageSpeed = Fx(settings.DamageSpeed);
    f.OffsetSpeed = Fx(settings.OffsetSpeed);
    f.ShakeSpeed = Fx(settings.ShakeSpeed);
}

// Records of elements, for their parameters.

using Records = std::vector<std::shared_ptr<ICellObjectData>>;

// Not by std::make_shared, which the compiler takes up anew for each of them.
template <class T, class... Args>
std::shared_ptr<ICellObjectData> Record(const Args&... args) {
    return std::shared_ptr<ICellObjectData>(static_cast<ICellObjectData*>(new T(args...)));
}

/// One for each of the arguments.
template <class T, class Arg>
Records RecordsOf(std::initializer_list<Arg> args) {
    Records records;
    for (const Arg& arg : args) records.push_back(Record<T>(arg));
    return records;
}

/// Of health 1 and up.
template <class T>
Records RecordsUpTo(int health) {
    Records records;
    for (int i = 1; i <= health; ++i) records.push_back(Record<T>(i));
    return records;
}

std::shared_ptr<CellObjectGroupData> GroupOf(Records records);

// What elements are like.

using Trait = std::shared_ptr<FeatureParameter>;

/// The priorities of seekers for one layer of an element, for when it is a goal and for when it is not.
struct LayerPriority {
    int InTargets, OutTargets;
    constexpr LayerPriority(int both) : InTargets(both), OutTargets(both) {}
    constexpr LayerPriority(int inTargets, int outTargets) : InTargets(inTargets), OutTargets(outTargets) {}
};

// what the player may do with them
Trait Swappable(int selectionTimeout = 0);
Trait SwapBlocker(); // nothing can be swapped out of its cell
Trait Tapable();
Trait TapableOnDrag();
Trait Shakable(bool isBlocking = false, bool isMaster = false,
               int shakeType = 0); // blocking: nothing below shakes; master: others do with it

// where they are
Trait Layer(LayerType layers);
Trait Group(char letter); // with which others it may share a cell: GroupRelations.cpp
Trait DoNotClean();       // it stays when its cell is cleaned
Trait DoNotHide();

// how their views are kept at hand
Trait Pooling(PrebuildType type = PrebuildType::Newer, int count = 2, int priority = 1);
Trait Prewarmed(std::string_view element);

// how much seekers want them; of a rich one, each layer
Trait SeekerTarget(int inTargets = 0, int outTargets = 0, SeekerPriorities others = {});
Trait NoSeekerTarget();
Trait RichSeekerTarget(std::initializer_list<LayerPriority> layers);

// where they come from
Trait Emits(Records records, std::vector<Records> limitGroups = {}); // spawners make them, and levels may limit these
Trait HasSpecialSpawnRules();                                        // others bring them
Trait LeavesBehind(std::string_view element);
Trait BoosterReplacement(bool canBeReplaced, bool isBooster);

// as goals of a level: which can be one, which pieces count for it, and whether it wants all of them or some
Trait MayBeGoal(std::vector<Records> goals);
Trait BonusGoal(std::vector<Records> goals);
Trait AllAreGoals(Records goals);
Trait SomeAreGoals(Records goals, Records spawners = {}, int minGoalCount = 1);
Trait CollectAllObjects();
Trait CollectNObjects();

} // namespace Puzzle::Match3

/*
 * Builds, joins and restores rule sets, and keeps alive the settings from which their features
 * read. ConstructRules() sends a new ComposedRules through AddAllFeatures(), where a FeatureTable
 * creates features by guid from the registry that AddMatch3Classes() fills. Helpers such as Ms()
 * give features a function that reads a setting through a reference instead of a fixed number. For
 * this reason every ComposedRules owns its settings and its source rule sets, and must hold the
 * settings before features are added.
 */
#include "match3/rules/composition/Rules.h"

#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/movement/Wall.h"
#include "puzzle/data/LevelDataClasses.h"
#include "puzzle/editor/EditorValues.h"
#include "puzzle/tools/EditorGame.h"
#include "serializer/DataClasses.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

namespace {

// The order of these calls decides the order of the features, also of those that RestoreRules()
// appends to stored rules.
void AddAllFeatures(GameRules& gameRules, const RulesSettings& settings) {
    FeatureTable rules(gameRules);
    AddCommandFeatures(rules, settings);
    AddCellFeatures(rules);
    AddCellObjectFeatures(rules, settings);
    AddCellObjectComponentFeatures(rules);
    AddBoardFeatures(rules, settings);
    rules.Add<class WallBorderObjectFeature>();
}

} // namespace

// Creates a new feature from its guid; `className` serves the error text alone. The registry is
// static, so it is filled on the first call and shared by all later ones.
Feature& FeatureTable::Add(std::string_view className, std::string_view guid, const Traits& traits) {
    static const auto classes = [] {
        OrderedSerializer::DataClasses registry;
        AddMatch3Classes(registry);
        return registry;
    }();
    const auto* dataClass = classes.Find(guid);
    if (!dataClass)
        throw std::logic_error(std::string(className) + " is in the rules, but not registered by AddFeatures()");
    // The cast is unchecked, and the registry also holds classes that are no features, such as
    // GameRules. The guid must therefore belong to a subclass of Feature.
    const auto feature = std::static_pointer_cast<Feature>(dataClass->make());
    feature->AddParameters(traits);
    rules.Register(feature);
    return *feature;
}

// The function keeps a reference and reads the setting anew on each call. The int must outlive it,
// so pass a member of the settings and not a temporary.
ValueRef<DeltaTime> Ms(const int& setting) {
    return [&setting] { return DeltaTime(setting); };
}
ValueRef<Fixed> Decimal(const float& setting) {
    return [&setting] { return ToFixed(setting); };
}
ValueRef<Fixed> WholeNumber(const int& setting) {
    return [&setting] { return Fixed(setting); };
}
// A setting of 25 gives 25/10, that is 2.5.
ValueRef<Fixed> Tenths(const int& setting) {
    return [&setting] { return Fixed(setting, 10); };
}
ValueRef<FixedVector2> Hundredths(const int& x, const int& y) {
    return [&x, &y] { return FixedVector2(Fixed(x, 100), Fixed(y, 100)); };
}

namespace {

/// Rules with their settings. They are stored like ordinary GameRules.
struct ComposedRules final : OrderedSerializer::DataClass<ComposedRules, GameRules> {
    static constexpr std::string_view Guid = GameRules::Guid;
    // Null after restoring without settings, or after joining sources that have none.
    std::shared_ptr<const RulesSettings> Settings;
    std::vector<std::shared_ptr<const GameRules>> Sources; // kept alive, because the features refer to them
};

/// Adds features to `result`: first the stored ones in their order, then the current ones that were missing. Unless
/// `keepsStored` is set, a stored feature is replaced by the current one with the same name.
template <class T>
void Renew(const FeatureSet<T>& stored, const FeatureSet<T>& current, bool keepsStored, FeatureSet<T>& result) {
    // With stored A, B and current B', C the result is A, B', C, or A, B, C if `keepsStored` is
    // set. A has no current counterpart and stays in both cases.
    const auto currentFeatures = current.All();
    for (auto& feature : stored.All()) {
        const auto same = std::ranges::find_if(
            currentFeatures, [&](auto& candidate) { return candidate->Id().Name == feature->Id().Name; });
        result.Add(keepsStored || same == currentFeatures.end() ? feature : *same);
    }
    // Has to follow the first loop, so that names already taken over are found and skipped.
    for (auto& feature : currentFeatures)
        if (!result.Find(feature->Id().Name)) result.Add(feature);
}

} // namespace

// Features are shared with the sources, not copied. SettingsOf() on the result gives the settings
// of the first source that has some.
std::shared_ptr<const GameRules> JoinRules(std::vector<std::shared_ptr<const GameRules>> sources) {
    auto joined = std::make_shared<ComposedRules>();
    for (const auto& source : sources) {
        GameRules::ForEachKind([&](auto kind) {
            for (auto& feature : ((*source).*kind).All()) ((*joined).*kind).Add(feature);
        });
        const auto* composed = dynamic_cast<const ComposedRules*>(source.get());
        if (composed && !joined->Settings) joined->Settings = composed->Settings;
    }
    joined->Sources = std::move(sources);
    return joined;
}

// `settings` must not be null, because it is dereferenced here.
std::shared_ptr<const GameRules> ConstructRules(std::shared_ptr<const RulesSettings> settings) {
    auto composed = std::make_shared<ComposedRules>();
    composed->Settings = std::move(settings);
    AddAllFeatures(*composed, *composed->Settings);
    return composed;
}

std::shared_ptr<const GameRules> RestoreRules(std::shared_ptr<const GameRules> stored,
                                              std::shared_ptr<const RulesSettings> settings) {
    auto current = ConstructRules(settings ? settings : std::make_shared<RulesSettings>());
    auto restored = std::make_shared<ComposedRules>();
    // Tests `settings` before the next line moves it away.
    GameRules::ForEachKind([&](auto kind) { Renew((*stored).*kind, (*current).*kind, !settings, (*restored).*kind); });
    restored->Settings = std::move(settings);
    // `current` owns the default settings to which added features refer when `settings` is null.
    restored->Sources = {std::move(current), std::move(stored)};
    return restored;
}

const RulesSettings* SettingsOf(const GameRules& rules) {
    const auto* composed = dynamic_cast<const ComposedRules*>(&rules);
    return composed ? composed->Settings.get() : nullptr;
}

// A feature class that is not reached from here makes FeatureTable::Add() throw.
void AddMatch3Classes(OrderedSerializer::DataClasses& classes) {
    AddLevelDataClasses(classes);
    AbstractData::AddEditorClasses(classes);
    classes.Add<GameRules, EditorRules>();
    AddElementClasses(classes);
    AddMovementClasses(classes);
    AddMatchingClasses(classes);
    AddPlayingClasses(classes);
    AddSpawningClasses(classes);
    AddPieceClasses(classes);
    AddBoosterClasses(classes);
    AddBlockerClasses(classes);
    AddMechanismClasses(classes);
    AddGeneratorClasses(classes);
    AddKindClasses(classes);
    AddEventClasses(classes);
    AddFinishClasses(classes);
    AddGuideClasses(classes);
}

} // namespace Puzzle::Match3

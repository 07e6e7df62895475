/*
 * Turns the config of the bouquet game into usable data and rebuilds a finished bouquet from saved
 * slots. The Describe() methods name the fields that a Base::Fields visits. Loaded() numbers the
 * flower groups and then puts them in button order, so a group's `number` and its index can differ
 * afterwards; ButtonOf() maps the first to the second. Check() reports the first thing that makes
 * an environment unplayable. RestoreResultObject() combines an environment with saved data: it
 * fills the slots of a new BouquetAsset and then gives it its twigs, shape and bends.
 */
#include "minigames/bouquet/BouquetAssets.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Scenes.h"
#include "minigames/bouquet/BouquetAsset.h"
#include "minigames/bouquet/VaseView.h"
#include "minigames/framework/rendering/FigureView.h"

#include <algorithm>

namespace QuonMinigames::Florist {

void VaseAsset::Describe(Base::Fields& f) {
    FIELDS(f, id, icon, contour, surface, bouquet, gameplayShadow, finalizationShadow, depth);
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    FIELDS(f, minFlowersAmountForNextStage, unremovableFlowersCount, startFlowers, willGoToNextStateIfBouquetIsFull,
           addFlowersTimingCurve, removeFlowersTimingCurve, addFlowerOnPressDown, removeFlowerOnPressDown,
           bezierPointBound, amplitudeBezier, gameplayFlyFlowerDuration, timelapseFlyFlowerDuration,
           gameplayFlyFlowerMovingCurve, gameplayFlyFlowerRotationCurve, maxDelayBeforeChangePosition,
           speedOfMovingBouquetItems, isOptimization, delayBeforeSettingBouquetItem, lods, showPetalsParticleStartSpeed,
           rangeOptimization, pushFlowersForce, pushFlowersForceChanging, pushFlowersRadius, openingFlowersProcessTime,
           amountPermissionControllers, minBlockPermissionTime, maxBlockPermissionTime, lowThreshold, highThreshold,
           addRemoveFlowerRotorConfig, changeVaseRotorConfig, stems, timelapseAddFlowersTimingCurve, fillBySpiral,
           timelapseFlyFlowerMovingCurve, timelapseFlyFlowerRotationCurve, minDelayBeforeChangePosition,
           mcapTransitionCurve, finalAnimationClip);
}

void MinigameEnvironment::Describe(Base::Fields& f) {
    QuonMinigames::MinigameEnvironment::Describe(f);
    FIELDS(f, flowerGroups, flowersOrder, decorVariants, vases, orbits, transitions, isDecorationStateSkippable,
           isTimelapseStateSkippable, isChoosingVaseStateSkippable, customGameplaySettings);
}

// A linear search by `number`. If `flowersOrder` listed a group twice, the first of its buttons is
// returned.
int MinigameEnvironment::ButtonOf(int number) const {
    const auto found = std::ranges::find(flowerGroups, number, &FlowerGroup::number);
    return found == flowerGroups.end() ? -1 : static_cast<int>(found - flowerGroups.begin());
}

void MinigameEnvironment::Loaded() {
    // Must come before the reordering, because `number` keeps the position in the config.
    for (std::size_t i = 0; i < flowerGroups.size(); ++i) flowerGroups[i].number = static_cast<int>(i);
    std::vector<FlowerGroup> ordered;
    // The exchange leaves `flowersOrder` empty, as the order is now that of `flowerGroups` itself.
    // Entries count from 1, and those out of range are skipped: with three groups, {3, 1, 7} gives
    // two buttons, whose groups have the numbers 2 and 0.
    for (const int number : std::exchange(flowersOrder, {}))
        if (number > 0 && std::size_t(number) <= flowerGroups.size())
            ordered.push_back(flowerGroups[std::size_t(number) - 1]);
    // If no entry was valid, all groups stay as they are listed.
    if (!ordered.empty()) flowerGroups = std::move(ordered);
}

Base::Result<> MinigameEnvironment::Check() const {
    if (flowerGroups.empty() || vases.empty()) return Base::Error{"a bouquet needs flowers and a vase", ""};
    // Also true for an empty list of orbits, so having none is an error too.
    if (std::ranges::all_of(orbits, &Orbit::isDecor)) return Base::Error{"a bouquet needs an orbit for flowers", ""};
    for (const FlowerGroup& group : flowerGroups)
        if (group.flowerAssets.empty()) return Base::Error{"there is no flower in the group '" + group.id + "'", ""};
    // Single null twigs are allowed, since they leave slots empty; a variant of nothing but nulls
    // is not.
    for (const DecorVariant& variant : decorVariants)
        if (std::ranges::none_of(variant.decorObjects, [](const auto& twig) { return twig != nullptr; }))
            return Base::Error{"there is no twig in '" + variant.id + "'", ""};
    return {};
}

void MinigameConfig::Describe(Base::Fields& f) {
    QuonMinigames::MinigameConfig::Describe(f);
    table.Describe(f);
    FIELDS(f, defaultMinigameGameplaySettings, vaseSounds, undoSound, showVaseAnimationClip, hideVaseAnimationClip,
           changeInAnimationClip, changeOutAnimationClip);
}

Engine::SceneObject* MinigameConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* bouquetEnvironment = dynamic_cast<const MinigameEnvironment*>(&environment);
    const auto* bouquetData = dynamic_cast<const MinigameRestorableData*>(&data);
    // The cast turns a negative index into a huge one, so this one comparison rejects both ends.
    // It happens before the scene is added, so a failure leaves no empty scene behind.
    if (!bouquetEnvironment || !bouquetData || std::size_t(bouquetData->VaseIndex) >= bouquetEnvironment->vases.size())
        return nullptr;
    Engine::SceneObject& root = Engine::App().scenes.Add("Result");
    const bool isInVase = !bouquetEnvironment->isChoosingVaseStateSkippable;
    // Without a choice of vase, the saved index is ignored and the first vase only lends its
    // shape.
    const VaseAsset& vase = bouquetEnvironment->vases[isInVase ? std::size_t(bouquetData->VaseIndex) : 0];
    if (isInVase) ShowVase(root, vase);
    auto& bouquet = root.AddChild("Bouquet").Add<BouquetAsset>();
    bouquet.Init(*bouquetEnvironment, SettingsFor(*bouquetEnvironment), {});
    bouquet.Object().SetLocalPosition({0, isInVase ? HeightIn(vase) : HeightWithoutVase, 0});
    const auto ribbon = isInVase ? nullptr : Engine::App().content.Load<Figure>("minigames/figures/Ribbon");
    if (ribbon) bouquet.Object().AddChild("Ribbon").Add<FigureView>().Show(*ribbon, 0.35f);
    std::vector<int> twigs;
    // The saved data and the current orbits may differ in their number of slots; what exceeds the
    // shorter one is dropped.
    for (std::size_t i = 0; i < std::min(bouquetData->slots.size(), bouquet.Slots().size()); ++i) {
        const auto& [group, index, bend] = bouquetData->slots[i];
        // Added for flowers too, so that entry i belongs to slot i. Saved slots (group 0, flower
        // 2) and (Empty, 1) give the list {2, 1} and one flower.
        twigs.push_back(index);
        if (group == MinigameRestorableData::Empty) continue;
        FlowerAsset& flower = bouquet.NewFlower(group, index);
        bouquet.AddFlower(flower, static_cast<int>(i));
        flower.SetOpenness(1);
    }
    bouquet.ShowDecor(bouquetData->DecorIndex, twigs);
    bouquet.SetVase(&vase, VaseChange::Immediate, isInVase);
    // Needs its own loop after ShowDecor(), because the twigs get their bends here as well as the
    // flowers.
    for (std::size_t i = 0; i < std::min(bouquetData->slots.size(), bouquet.Slots().size()); ++i)
        if (FlowerAsset* item = bouquet.Slots()[i].item.Get()) item->SetBend(bouquetData->slots[i].bend);
    return &root;
}

} // namespace QuonMinigames::Florist

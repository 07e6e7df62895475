#include "minigames/bouquet/BouquetAssets.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "minigames/bouquet/BouquetAsset.h"
#include "minigames/bouquet/VaseView.h"

namespace QuonMinigames::Florist {

void VaseAsset::Describe(Base::Fields& f) {
    f("id", id)("icon", icon)("contour", contour)("surface", surface)("bouquet", bouquet)("depth", depth);
}

void MinigameGameplaySettings::Describe(Base::Fields& f) {
    f("minFlowersAmountForNextStage", minFlowersAmountForNextStage)("unremovableFlowersCount", unremovableFlowersCount);
    f("startFlowers", startFlowers)("willGoToNextStateIfBouquetIsFull", willGoToNextStateIfBouquetIsFull);
    f("addFlowersTimingCurve", addFlowersTimingCurve)("removeFlowersTimingCurve", removeFlowersTimingCurve);
    f("addFlowerOnPressDown", addFlowerOnPressDown)("removeFlowerOnPressDown", removeFlowerOnPressDown);
    f("bezierPointBound", bezierPointBound)("amplitudeBezier", amplitudeBezier);
    f("gameplayFlyFlowerDuration", gameplayFlyFlowerDuration)("timelapseFlyFlowerDuration", timelapseFlyFlowerDuration);
    f("flyFlowerMovingCurve", flyFlowerMovingCurve);
    f("flyFlowerRotationCurve", flyFlowerRotationCurve)("maxDelayBeforeChangePosition", maxDelayBeforeChangePosition);
    f("speedOfMovingBouquetItems", speedOfMovingBouquetItems)("isOptimization", isOptimization);
    f("delayBeforeSettingBouquetItem", delayBeforeSettingBouquetItem)("lods", lods);
    f("showPetalsParticleStartSpeed", showPetalsParticleStartSpeed);
    f("rangeOptimization", rangeOptimization)("pushFlowersForce", pushFlowersForce);
    f("pushFlowersForceChanging", pushFlowersForceChanging);
    f("pushFlowersRadius", pushFlowersRadius)("openingFlowersProcessTime", openingFlowersProcessTime);
    f("amountPermissionControllers", amountPermissionControllers)("minBlockPermissionTime", minBlockPermissionTime);
    f("maxBlockPermissionTime", maxBlockPermissionTime)("lowThreshold", lowThreshold)("highThreshold", highThreshold);
    f("actionRotorConfig", actionRotorConfig)("timeOfActionConfig", timeOfActionConfig)("stems", stems);
    f("timelapseAddFlowersTimingCurve", timelapseAddFlowersTimingCurve)("fillBySpiral", fillBySpiral);
    f("timelapseFlyFlowerMovingCurve", timelapseFlyFlowerMovingCurve);
}

void MinigameEnvironment::Describe(Base::Fields& f) {
    QuonMinigames::MinigameEnvironment::Describe(f);
    f("flowerGroups", flowerGroups)("decorVariants", decorVariants)("vases", vases)("orbits", orbits);
    f("transitions", transitions);
    f("isDecorationStateSkippable", isDecorationStateSkippable)("isTimelapseStateSkippable", isTimelapseStateSkippable);
    f("isChoosingVaseStateSkippable", isChoosingVaseStateSkippable)("customGameplaySettings", customGameplaySettings);
}

void MinigameConfig::Describe(Base::Fields& f) {
    QuonMinigames::MinigameConfig::Describe(f);
    table.Describe(f);
    f("defaultMinigameGameplaySettings", defaultMinigameGameplaySettings);
}

Engine::SceneObject* MinigameConfig::RestoreResultObject(const QuonMinigames::MinigameEnvironment& environment,
                                                         const IMinigameRestorableData& data) const {
    const auto* own = dynamic_cast<const MinigameEnvironment*>(&environment);
    const auto* made = dynamic_cast<const MinigameRestorableData*>(&data);
    if (!own || !made || std::size_t(made->VaseIndex) >= own->vases.size()) return nullptr;
    Engine::SceneObject& root = Engine::App().scenes.Add("Result");
    const VaseAsset& vase = own->vases[std::size_t(made->VaseIndex)];
    ShowVase(root, vase);
    auto& bouquet = root.AddChild("Bouquet").Add<BouquetAsset>();
    bouquet.Init(*own, SettingsFor(*own), {});
    bouquet.Object().SetLocalPosition({0, HeightIn(vase), 0});
    for (std::size_t i = 0; i < std::min(made->places.size(), bouquet.Slots().size()); ++i) {
        const auto& [group, index, bend] = made->places[i];
        if (group == MinigameRestorableData::Empty) continue;
        FlowerAsset& flower = bouquet.NewFlower(group, index);
        bouquet.AddFlower(flower, static_cast<int>(i));
        flower.SetOpenness(1);
    }
    bouquet.ShowDecor(made->DecorIndex);
    bouquet.SetVase(&vase, true);
    for (std::size_t i = 0; i < std::min(made->places.size(), bouquet.Slots().size()); ++i)
        if (FlowerAsset* item = bouquet.Slots()[i].item.Get()) item->SetBend(made->places[i].bend);
    root.SetEuler({0, made->Rotation, 0});
    return &root;
}

} // namespace QuonMinigames::Florist

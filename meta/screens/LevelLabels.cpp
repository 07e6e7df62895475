/*
 * Picks the one label that announces a bonus of the next level, and shows it with its icon. Active
 * features that give moves offer their labels, and the remote config chooses among them by
 * priority and place. Icons are children named after their labels, and ShowLevelLabel finds the
 * right one by that name. Icons are added before a label is shown, because ShowLevelLabel is what
 * switches each of them on or off.
 */
#include "meta/screens/LevelLabels.h"

#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "online/configs/RemoteFeaturesContainer.h"

#include <algorithm>

namespace Dodi {

void ABMatch3LevelStickersConfig::Describe(Base::Fields& f) {
    BaseFeatureRemoteConfig::Describe(f);
    f.Remote("match3LevelLabelInfos", match3LevelLabelInfos);
}

Match3LevelLabelsType ABMatch3LevelStickersConfig::GetHighestType(std::span<const Match3LevelLabelsType> available,
                                                                  Match3LevelLabelsAvailabilityType place) const {
    const Match3LevelLabelInfo* best = nullptr;
    for (const auto& info : match3LevelLabelInfos) {
        const bool isAllowed = std::ranges::find(available, info.Type) != available.end() &&
                               std::ranges::find(info.AvailabilityTypes, place) != info.AvailabilityTypes.end();
        // The first allowed entry is taken whatever its priority. After that only a higher one
        // replaces it, so of two entries with priority 5 the earlier wins.
        if (isAllowed && (!best || info.Priority > best->Priority)) best = &info;
    }
    return best ? best->Type : Match3LevelLabelsType::None;
}

void LevelLabelIcons::AddLabels(const FeaturesManager& features) {
    for (const auto* feature : features.GetActiveFeatures<ILevelLabelProvider>())
        AddLabel(feature->LevelLabel(), feature->LevelLabelView());
}

void LevelLabelIcons::AddLabel(Match3LevelLabelsType label, const std::string& view) {
    // The new address is remembered even if loading fails below, so repeated calls don't load the
    // same template again. An empty address keeps the present icon.
    if (view.empty() || std::exchange(views[label], view) == view) return;
    const auto newIcon = Engine::App().content.Load<Engine::SceneObject>(view);
    if (!newIcon) return;
    const std::string name(Base::NameOf(label));
    // The old icon must go first: ShowLevelLabel would show both children if they had the same
    // name. It is removed only after the new template has loaded, so a failure leaves it in place.
    if (auto* oldIcon = Object().FindChild(name)) oldIcon->DestroyNow();
    Engine::Copy(*newIcon, &Object()).SetName(name);
}

void ShowLevelLabel(Match3LevelLabelsType label, Engine::SceneObject* x2, Engine::SceneObject& moves,
                    const Engine::SceneObject& icons) {
    if (x2) x2->SetActive(label == Match3LevelLabelsType::X2);
    // Relies on the order of the enum: all values after X2 are announced by `moves`. With None,
    // both objects are hidden.
    moves.SetActive(label > Match3LevelLabelsType::X2);
    for (const auto& icon : icons.Children()) icon->SetActive(icon->Name() == Base::NameOf(label));
}

Match3LevelLabelsType FindLevelLabel(const FeaturesManager& features, Match3LevelLabelsAvailabilityType place,
                                     bool isDouble) {
    std::vector<Match3LevelLabelsType> available;
    if (isDouble) available.push_back(Match3LevelLabelsType::X2);
    for (const auto* feature : features.GetActiveFeatures<IAdditionalMovesBeforeHandler>())
        if (const auto* label = dynamic_cast<const ILevelLabelProvider*>(feature);
            label && feature->GetAdditionalMoves() > 0)
            available.push_back(label->LevelLabel());
    const auto* config = ABMatch3LevelStickersConfig::Instance();
    return config ? config->GetHighestType(available, place) : Match3LevelLabelsType::None;
}

void ExtraMovesLabel::Describe(Base::Fields& f) { FIELDS(f, text, icons); }

void ExtraMovesLabel::Show(const FeaturesManager& features, int moves) const {
    icons->GetOrAdd<LevelLabelIcons>().AddLabels(features);
    // The component passes its own object as `moves`, so a result of None hides the component
    // itself.
    ShowLevelLabel(FindLevelLabel(features, Match3LevelLabelsAvailabilityType::LevelBriefing), nullptr, Object(),
                   *icons);
    text->SetText(Base::Format(Engine::Translate("briefing.moves"), moves));
}

} // namespace Dodi

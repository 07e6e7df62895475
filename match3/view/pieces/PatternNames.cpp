/*
 * Builds the name of a piece's icon from its type and state, and turns such names into sprites or
 * addresses. An IconFactory passes the data to FeatureIconFactory, which joins the fixed parts and
 * then appends the state, and asks the asset repository for the resulting name. PatternIcons maps
 * names of this form to addresses, and falls back to less specific names when a state has no
 * entry. Init() must have set the repository before an icon is requested, or the result is null.
 */
#include "match3/view/pieces/PatternNames.h"

#include "engine/drawing/Sprite.h"
#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/session/Assets.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "puzzle/data/CellObjectGroupData.h"

#include <numeric>
#include <stdexcept>

namespace Puzzle::Match3 {

// Parts are joined in the order of PatternType, not in that of the Add() calls, and without
// separators. Parts that were never added are empty and leave no gap.
std::string PatternNameBuilder::Build() const { return std::accumulate(parts.begin(), parts.end(), std::string()); }

std::string PatternNameUtils::GenerateColorIconName(const std::string& baseName, Color color) {
    return color.IsColorless() ? baseName : baseName + "_C" + std::to_string(color.ColorId());
}

std::string PatternNameUtils::GenerateHealthIconName(const std::string& baseName, int health) {
    return baseName + "_H" + std::to_string(health);
}

std::string FeatureIconFactory::BuildIconName(const IEntityData& entity, IconType iconType) const {
    if (iconType != IconType::Icon && iconType != IconType::Shadow) throw std::out_of_range("iconType");
    // The cast to a reference throws std::bad_cast if the entity is no cell object.
    const auto& data = dynamic_cast<const ICellObjectData&>(entity);
    const EntityTypeId kind = data.EntityTypeId();
    std::string name = PatternNameBuilder()
                           .Add(PatternType::Name, iconType)
                           .Add(PatternType::FeatureType, std::string("CellObject"))
                           .Add(PatternType::FeatureName, kind.Id)
                           .Build();
    if (iconType == IconType::Shadow && kind.Id != "Chip") return name; // shadows don't depend on the state
    if (kind.Id == "Candy" || kind.Id == "Box") return name;
    if (const auto* box = dynamic_cast<const ColorBoxCellObjectData*>(&data))
        return PatternNameUtils::GenerateColorIconName(name, box->Color);
    // The direction follows without '_', so AddressOf() doesn't treat it as a state that can be
    // cut off.
    if (const auto* rocket = dynamic_cast<const ColorlessRocketCellObjectData*>(&data))
        return name + Base::NameOf(rocket->Direction);
    if (const auto color = data.TryGetComponent<ColorCellObjectComponentData>())
        name = PatternNameUtils::GenerateColorIconName(name, color->Color);
    // Health comes after colour, so AddressOf() drops it first: a name ending in "_C2_H1" is tried
    // next with "_C2", then without both.
    if (const auto health = data.TryGetComponent<HealthCellObjectComponentData>())
        name = PatternNameUtils::GenerateHealthIconName(name, health->HealthValue);
    return name;
}

std::string PatternIcons::AddressOf(std::string name) const {
    if (name.starts_with(Base::NameOf(IconType::Shadow))) return shadow;
    // The most specific name with an entry wins. Without entries, "IconCellObjectTile_H2" is cut
    // to "IconCellObjectTile", which has no '_' left, and the result is "match3/Tile".
    for (;;) {
        if (const auto icon = icons.find(name); icon != icons.end()) return icon->second;
        const auto state = name.rfind('_');
        if (state == name.npos) break;
        name.resize(state);
    }
    constexpr std::string_view Start = "IconCellObject";
    return "match3/" + (name.starts_with(Start) ? name.substr(Start.size()) : name);
}

std::shared_ptr<Engine::Sprite> IconFactory::Find(const IEntityData* data, IconType type) const {
    if (!data || !assets) return nullptr;
    return assets->GetAsset<Engine::Sprite>(Match3AssetRepositoryKeys::MatchIconsBundle,
                                            AssetId{featureIconFactory.BuildIconName(*data, type)});
}

namespace {

// The first kind stands for the whole group. An empty group gives null, for which Find() returns
// no icon.
const ICellObjectData* FirstOf(const CellObjectGroupData& group) {
    const auto& kinds = group.CellObjectDatas();
    return kinds.empty() ? nullptr : kinds.front().get();
}

} // namespace

std::shared_ptr<Engine::Sprite> IconFactory::ConstructIcon(const IEntityData& data) {
    return Find(&data, IconType::Icon);
}
std::shared_ptr<Engine::Sprite> IconFactory::ConstructObjectiveIcon(const CellObjectGroupData& group) {
    return Find(FirstOf(group), IconType::Icon);
}
std::shared_ptr<Engine::Sprite> IconFactory::ConstructObjectiveShadow(const CellObjectGroupData& group) {
    return Find(FirstOf(group), IconType::Shadow);
}

std::unique_ptr<IObjectIconFactory> MakeIconFactory(const ViewContext& context, IObjectAssetRepository& assets) {
    if (!context.HasPatternIcons) return std::make_unique<ObjectIconFactory>();
    auto icons = std::make_unique<IconFactory>();
    icons->Init(assets);
    return icons;
}

} // namespace Puzzle::Match3

#pragma once

#include "puzzle/data/EntityTypeId.h"
#include "puzzle/features/Feature.h"
#include "puzzle/tools/FeatureControl.h"

#include <string_view>

namespace Puzzle {

// Kinds of features of a grid game. The numbers are stored.
namespace FeatureType {
inline constexpr AnyFeatureType Unknown{0, "Unknown"};
inline constexpr AnyFeatureType Command{1, "Command"};
inline constexpr AnyFeatureType BoardComponent{2, "BoardComponent"};
inline constexpr AnyFeatureType CellComponent{3, "CellComponent"};
inline constexpr AnyFeatureType CellObject{4, "CellObject"};
inline constexpr AnyFeatureType CellObjectComponent{5, "CellObjectComponent"};
inline constexpr AnyFeatureType BorderComponent{6, "BorderComponent"};
inline constexpr AnyFeatureType BorderObject{7, "BorderObject"};
inline constexpr AnyFeatureType BorderObjectComponent{8, "BorderObjectComponent"};

/// Returns the kind of the features that create such entities.
constexpr AnyFeatureType Of(EntityType entity) {
    switch (entity) {
    case EntityType::BoardComponent: return BoardComponent;
    case EntityType::CellComponent: return CellComponent;
    case EntityType::CellObjectComponent: return CellObjectComponent;
    case EntityType::BorderObjectComponent: return BorderObjectComponent;
    case EntityType::CellObject: return CellObject;
    case EntityType::BorderObject: return BorderObject;
    case EntityType::BorderComponent: return BorderComponent;
    }
    return Unknown;
}

/// Returns the kind with a stored number. It has no name if a grid game has no such kind.
constexpr AnyFeatureType Of(std::uint8_t value) {
    for (const AnyFeatureType type : {Unknown, Command, BoardComponent, CellComponent, CellObject, CellObjectComponent,
                                      BorderComponent, BorderObject, BorderObjectComponent})
        if (type.Value == value) return type;
    return AnyFeatureType(value);
}
} // namespace FeatureType

/// Feature that creates entities from records which have its name as their TypeId().
class IEntityFeature : public Feature, public IFeatureEditorController {
public:
    const EntityTypeId& EntityType() const { return entityType; }

protected:
    IEntityFeature(Puzzle::EntityType type, std::string_view name)
        : Feature(FeatureType::Of(type), name), entityType{type, std::string(name)} {}

private:
    const EntityTypeId entityType;
};

} // namespace Puzzle

#pragma once

#include "match3/view/binding/IconFactory.h"

namespace Engine {
class SpriteRenderer;
}

namespace Puzzle::Match3 {

/// Uses the pictures of the pieces themselves as icons. They are found by name: "match3/ChipRed" is a red chip,
/// "match3/Tile2" a tile with two layers. Bombs, seekers and colour lightnings have the icons of their boosters.
class ObjectIconFactory final : public IObjectIconFactory {
public:
    std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) override;
    /// Returns null: these icons include their shadows.
    std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData&) override { return nullptr; }
};

/// Shows an icon with a size of one unit, whatever the size of its sprite.
void ShowIcon(Engine::SpriteRenderer& renderer, std::shared_ptr<Engine::Sprite> icon);

} // namespace Puzzle::Match3

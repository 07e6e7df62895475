#pragma once

#include "match3/view/binding/IconFactory.h"

namespace Engine {
class SpriteRenderer;
}

namespace Puzzle::Match3 {

/// Finds the pictures of pieces by name: "match3/ChipRed" is a red chip, "match3/Tile2" a tile with two layers.
/// Special pieces look like the boosters that bring them.
class ObjectIconFactory final : public IObjectIconFactory {
public:
    std::shared_ptr<Engine::Sprite> ConstructIcon(const IEntityData& data) override;
    std::shared_ptr<Engine::Sprite> ConstructObjectiveIcon(const CellObjectGroupData& group) override;
    /// The drawings have theirs.
    std::shared_ptr<Engine::Sprite> ConstructObjectiveShadow(const CellObjectGroupData&) override { return nullptr; }
};

/// Shows an icon one unit large, whatever the size of its drawing.
void ShowIcon(Engine::SpriteRenderer& renderer, std::shared_ptr<Engine::Sprite> icon);

} // namespace Puzzle::Match3
